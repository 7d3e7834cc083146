// The front of a city across the bay, as the water mirrors it: one look at a strip in place of all its buildings.
uniform sampler2D bay_strip;  // 6 m a texel: height / 320 m, how much is lit by night, in which colour, 1 where something stands
uniform vec4 bay_plane;       // the line on which it stands: its normal, its place along that, the strip's middle on it

// What is left of the sky that a pixel mirrors, and what the city adds.
vec3 across_bay(vec3 sky, vec2 slope, float sigma, vec3 v)
{
    vec2 from = place + sea_now.xy, away = -normalize(v.xz + vec2(1e-6));
    float toward = dot(away, bay_plane.xy), off = bay_plane.z - dot(from, bay_plane.xy);
    if (toward * off <= 0.0) return sky;  // behind the eye, or there is none
    float far = max(off / toward, 300.0);
    float along = (dot(from + away * far, vec2(-bay_plane.y, bay_plane.x)) - bay_plane.w) / 6144.0 + 0.5;
    if (along != clamp(along, 0.0, 1.0)) return sky;
    float wide = 2.0 * sigma * max(v.y, 0.004) * far;  // m of the front in a pixel: columns, narrow from afar
    vec4 front = textureLod(bay_strip, vec2(along, 0.5), log2(1.0 + wide / 6.0));

    // Few of a pixel's facets throw light from so low to the eye: the lower it stands, the fewer.
    float high = 320.0 * front.r / far, spread = 2.0 * sigma + 0.01, missed = (v.y + 2.0 * dot(slope, away)) / spread;
    float seen = front.a * min(high / (2.5 * spread), 1.0) * exp(-0.5 * missed * missed - fog.w * far);
    float dark = 1.0 - smoothstep(0.02, 0.2, sky.g);
    vec3 lamps = mix(vec3(1.0, 0.72, 0.38), vec3(0.75, 0.87, 1.0), smoothstep(0.4, 0.8, front.b));
    return sky * (1.0 - 0.45 * seen) + lamps * (12.0 * dark * front.g * front.g * seen);
}

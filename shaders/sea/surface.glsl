// The surface of the sea in a pixel, once a program knows its waves: ripples, foam, wakes and light. It includes
// this and writes `water`.
#include "sea/mirror.glsl"
#include "sea/foam.glsl"
#include "sea/wake.glsl"

// What is known of the water in a pixel.
struct Water {
    vec2 slope;
    float rough;  // variance of all slopes that the pixel can't tell apart
    float crest;  // how far crests lean over, in deviations
    vec4 crests;  // 0.4, 0.9, 1.6 and 2.6 s ago
    float rest;   // deviation of what the pixel can't tell
};

Water water(vec2 at, vec2 dx, vec2 dy, float pixel);  // the last: m that it covers across the view
float own_shadow(vec3 position);                       // 1: none

// Slope x, z and their squares, in deviations.
vec3 ripples(int i, vec2 at)
{
    mat2 turn = mat2(ripple[i].z, -ripple[i].w, ripple[i].w, ripple[i].z);
    vec3 t = texture(slopes, turn * at + ripple[i].xy).xyz;
    vec2 along = (t.xy * 255.0 - 127.5) / 32.0;
    return vec3(along * turn / length(ripple[i].zw), t.z * 255.0 / 16.0);
}

// In light airs the wind touches the water in patches; between them it is smooth.
float wind_on(vec2 at)
{
    vec2 q = at - ruffled.xy;
    float n = 0.6 * texture(patches, q / 2048.0).r + 0.4 * texture(patches, q / 512.0).g;
    return mix(ruffled.w, 1.0, smoothstep(ruffled.z - 0.1, ruffled.z + 0.1, n));
}

// A tile that lies along the wind, longer than it is wide.
vec2 wind_place(int i, vec2 at)
{
    return vec2(dot(at, downwind()), dot(at, vec2(-downwind().y, downwind().x))) * streak[i].zw + streak[i].xy;
}

// How much of the water is white: crests that break, and what they have left behind.
float white_horses(Water w, vec2 at, float pixel)
{
    float limit = wave_a[46].x;
    if (limit > 50.0) return 0.0;
    float gusty = 1.4 * (texture(patches, (at - ruffled.xy) / 2048.0).g - 0.5), near = 1.0 - smoothstep(1.0, 6.0, pixel);
    vec2 combed = wind_place(2, at);
    float torn = (texture(patches, combed).b + 0.6 * texture(patches, at / 32.0).r - 0.8) * 1.3 * near;
    limit = 0.87 * limit - 0.28;
    vec4 old = (w.crests + gusty + torn - limit) / max(w.rest, 0.5);
    vec4 left = vec4(0.5, 0.36, 0.24, 0.14) * vec4(normal_share(old.x), normal_share(old.y), normal_share(old.z), normal_share(old.w));
    float over = w.crest + gusty + torn - limit;
    float now = mix(0.9 * smoothstep(0.0, 2.4 / limit, over), 0.4 * normal_share(over / w.rest), smoothstep(0.2, 0.6, w.rest));
    return max(max(now, left.x), max(left.y, max(left.z, left.w)));
}

// From a near gale on foam lies in long lines down the wind.
float streaks(vec2 at, float pixel)
{
    if (sea_now.z <= 0.0) return 0.0;
    float line = 1.0 - abs(2.0 * texture(patches, wind_place(0, at)).r - 1.0);
    float broken = smoothstep(0.35, 0.8, texture(patches, wind_place(1, at)).g);
    return sea_now.z * mix(smoothstep(0.8 - 0.06 * pixel, 1.0, line) * broken, 0.07, smoothstep(2.0, 12.0, pixel));
}

void surface(inout Surface s)
{
    if (in_quay(place)) discard;
    vec2 dx = dFdx(place), dy = dFdy(place);
    float across = min(length(dx), length(dy)), along = max(length(dx), length(dy));
    Water w = water(place, dx, dy, across);

    Wake wake = wakes(place, along);
    if (wake.inside) discard;
    w.slope += wake.slope;

    float wind = wind_on(place) * wake.ripples;
    vec3 share = wind * wave_b[WAVES].z * vec3(0.45, 0.35, 0.2);
    for (int i = 0; i < 3; ++i) {
        vec3 r = ripples(i, place);
        w.slope += r.xy * sqrt(share[i]);
        w.rough += share[i] * max(r.z - dot(r.xy, r.xy), 0.0);
    }
    w.rough += wind * wave_a[46].w + 0.00002;

    float least = min(1.0, 3.0 * across / along);  // sharper than the tile's own copies at a glancing angle
    float foam = foam_cover(white_horses(w, place, across), place, dx * least, dy * least, along * least);
    foam = max(foam, 0.5 * streaks(place, across));
    foam = max(foam, foam_cover(wake.foam, place + wake.run, dx * least, dy * least, along * least));

    vec3 above = light_from_above();
    float sunny = sunlit(s.position, vec3(0.0, 1.0, 0.0)) * own_shadow(s.position);
    vec3 down = above + sun_light.rgb * max(sun_direction.y, 0.0) * sunny + moon_light.rgb * max(moon_direction.y, 0.0);
    vec3 color = water_light(w.slope, w.rough, s.view, sunny, (mix(vec3(0.004, 0.022, 0.040), vec3(0.030, 0.044, 0.032), harbour.y) + wake.milk * vec3(0.05, 0.13, 0.14)) * down);
    vec3 n = normalize(vec3(-w.slope.x, 2.0, -w.slope.y));
    vec3 white = (0.5 + 0.2 * foam) * (above + sun_light.rgb * sunny * max(dot(n, sun_direction.xyz), 0.0) + moon_light.rgb * max(moon_direction.y, 0.0));
    s.albedo = vec3(0.0);
    s.emission = mix(color, white, foam);
    s.alpha = 1.0;
}

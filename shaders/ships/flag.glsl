// A house flag in the funnel's colours, with a white disc on the band. Its uv runs from the hoist to the fly and down.
uniform vec2 air;          // s; strength of the wind, 0 to 1
uniform vec4 field, band;

const float FLY = 2.95, DROP = 1.75;  // m

#ifdef VERTEX
// The hoist is fast at its halyard. The weaker the wind, the steeper the cloth falls away from it, in folds.
vec3 cloth(vec2 at)
{
    float limp = 1.0 - air.y, fall = 1.35 * limp * limp + 0.12 * limp, x = at.x * FLY, run = air.x * (2.5 + 5.0 * air.y);
    // fast at two corners, it hangs from the upper one: what lies lower is drawn together
    vec3 p = vec3(x * cos(fall) * (1.0 - 0.25 * limp * at.y), -at.y * DROP * (1.0 - 0.2 * limp * at.x) - x * sin(fall), 0.0);
    float free = smoothstep(0.0, 0.45, at.x), wave = run - x * (3.1 + 0.6 * limp) + 0.8 * at.y;
    p.z = free * (0.17 + 0.10 * air.y * at.x) * (sin(wave) + 0.35 * sin(2.3 * wave + 1.7 * at.y + 0.6 * air.x)) * (0.45 + 0.55 * air.y);
    p.z += 0.28 * limp * sin(5.0 * at.x + 1.1 * at.y) * free;
    p.y += 0.05 * free * sin(0.6 * wave + 2.0 * at.y);
    return p;
}

void vertex(inout Vertex v)
{
    vec3 p = cloth(v.uv), along = cloth(v.uv + vec2(0.02, 0.0)) - p, down = cloth(v.uv + vec2(0.0, 0.03)) - p;
    v.position = p;
    v.normal = normalize(cross(down, along));
}
#else
void surface(inout Surface s)
{
    vec2 at = s.uv * vec2(FLY, DROP);
    float pixel = 0.7 * fwidth(at.y) + 0.004;
    float middle = 1.0 - smoothstep(-pixel, pixel, abs(at.y - 0.5 * DROP) - 0.22);
    float disc = 1.0 - smoothstep(-pixel, pixel, length(at - 0.5 * vec2(FLY, DROP)) - 0.46);
    float ring = 1.0 - smoothstep(-pixel, pixel, abs(length(at - 0.5 * vec2(FLY, DROP)) - 0.33) - 0.05);
    vec3 dark = field.g < band.g ? field.rgb : band.rgb;
    s.albedo = mix(mix(mix(field.rgb, band.rgb, middle), linear(vec3(0.88, 0.89, 0.86)), disc), dark, ring);
    s.roughness = 0.9;
    s.specular = 0.2;
    s.emission = 0.25 * s.albedo * sun_light.rgb * max(-dot(s.normal, sun_direction.xyz), 0.0) * 0.3;  // the sun shines through bunting
}
#endif

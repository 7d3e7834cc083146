// Foam where waves run up a shore: strips that come in, one behind the other, and a breaker that rises and falls.
uniform sampler2D grain;
uniform float bf;
VARYING vec2 kind;  // 1 strip, 0 breaker; how much of it there is

#ifdef VERTEX
void vertex(inout Vertex v)
{
    kind = v.uv2;
}
#else
void surface(inout Surface s)
{
    float sea = clamp(bf / 7.0, 0.08, 1.0) * kind.y, t = clock.y;
    float along = s.uv.y, out_at_sea = s.uv.x;
    float swash = 0.5 + 0.5 * sin(t * 0.55 + along * 0.013 + 2.0 * sin(along * 0.0021));
    float lace = texture(grain, vec2(along / 19.0, out_at_sea * 0.8 - t * 0.02)).r * 0.6 + texture(grain, vec2(along / 5.0 + t * 0.03, out_at_sea * 2.1)).r * 0.4;
    float foam;
    if (kind.x > 0.5) {
        float front = mix(0.25, 0.8, swash);
        foam = smoothstep(front + 0.25, front, out_at_sea) * smoothstep(0.36, 0.62, lace + 0.28 * sea);
        foam += 0.6 * smoothstep(0.12, 0.0, abs(out_at_sea - front)) * smoothstep(0.45, 0.6, lace + 0.1);
    } else {
        foam = smoothstep(swash * sea * 1.1, swash * sea * 0.6, out_at_sea) * smoothstep(0.4, 0.65, lace + 0.2);
    }
    s.albedo = vec3(0.86, 0.89, 0.9);
    s.normal = vec3(0.0, 1.0, 0.0);
    s.alpha = clamp(foam, 0.0, 1.0) * (0.25 + 0.7 * sea);
    s.roughness = 0.95;
}
#endif

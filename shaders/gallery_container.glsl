// Corrugated sides; `data.x` is how weathered the paint is.
void surface(inout Surface s)
{
    vec3 p = s.local * s.size;
    float along = abs(s.local_normal.x) > 0.5 ? p.z : p.x;
    float fine = 1.0 - smoothstep(0.02, 0.14, fwidth(along));
    float wave = sin(along * 22.0) * fine * step(abs(s.local_normal.y), 0.5);
    s.albedo *= (1.0 + 0.16 * wave) * (0.9 - 0.25 * s.data.x);
    s.roughness = mix(0.5, 0.8, s.data.x);
}

// Concrete: pours of different grey, stains that run down, and grain under the eye. What lies flat is laid in slabs,
// patched and driven over.
uniform sampler2D grain;

vec3 laid(vec2 p)
{
    vec2 slab = p / 7.5, pixel = fwidth(p) + 0.003, pour = floor(p / vec2(30.0, 15.0));
    vec2 joint = clamp((0.05 + 0.5 * pixel - abs(fract(slab + 0.5) - 0.5) * 7.5) / pixel, 0.0, 1.0) * min(vec2(0.1) / pixel, 1.0);
    float tone = fract(sin(dot(pour, vec2(12.99, 78.23))) * 437.5), worn = texture(grain, p / 210.0).r, oily = texture(grain, p / vec2(19.0, 83.0)).r;
    return vec3(0.84 + 0.16 * tone + 0.5 * (worn - 0.5) - 0.07 * smoothstep(0.45, 0.85, oily)) * (1.0 - 0.45 * max(joint.x, joint.y));
}

void surface(inout Surface s)
{
    vec3 p = s.local;
    vec2 wall = vec2(p.x + p.z, p.y), at = abs(s.local_normal.y) > 0.7 ? p.xz : wall;
    float near = texture(grain, at * 0.9).r, far = texture(grain, at * 0.031).r, runs = texture(grain, vec2(wall.x * 0.35, wall.y * 0.012)).r;
    float upright = 1.0 - abs(s.local_normal.y);
    s.albedo *= 0.86 + 0.22 * far + 0.12 * (near - 0.5) - 0.22 * upright * smoothstep(0.5, 0.75, runs);
    if (s.local_normal.y > 0.7) s.albedo *= laid(p.xz);
    s.roughness = 0.92;
}

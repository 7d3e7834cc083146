// Concrete: pours of different grey, stains that run down, and grain under the eye.
uniform sampler2D grain;
void surface(inout Surface s)
{
    vec3 p = s.local;
    vec2 wall = vec2(p.x + p.z, p.y), at = abs(s.local_normal.y) > 0.7 ? p.xz : wall;
    float near = texture(grain, at * 0.9).r, far = texture(grain, at * 0.031).r, runs = texture(grain, vec2(wall.x * 0.35, wall.y * 0.012)).r;
    float upright = 1.0 - abs(s.local_normal.y);
    s.albedo *= 0.86 + 0.22 * far + 0.12 * (near - 0.5) - 0.22 * upright * smoothstep(0.5, 0.75, runs);
    s.roughness = 0.92;
}

// A whole block of containers as one box: rows, tiers and bays in the colours of the trade, with gaps between them
// and here and there a stack that is lower.
uniform float night;

const int COLOURS[14] = int[14](0xa43825, 0xb1512d, 0x214575, 0x40789e, 0x9ca19d, 0xdfd9ca, 0x287354, 0xbc8738, 0x87533f, 0x177e85, 0xe77824, 0x565b63, 0xc6b391, 0x8c2733);

float dice(vec3 p)
{
    p = fract(p * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yxz + 33.33);
    return fract((p.x + p.y) * p.z);
}

void surface(inout Surface s)
{
    vec3 one = vec3(2.7, 2.59, 12.7), p = (s.local + 0.5) * s.size, n = abs(s.local_normal);
    vec3 cell = floor((p - 0.01 * s.local_normal) / one), at = fract(p / one) * one;
    float pixel = length(s.position) * 2.0 * eye.w / clock.z, near = 1.0 - smoothstep(0.3, 1.5, pixel);
    int colour = COLOURS[int(13.99 * dice(cell + 40.0 * s.data.x))];
    vec3 paint = linear(vec3(float(colour >> 16), float(colour >> 8 & 255), float(colour & 255)) / 255.0);
    s.albedo = mix(vec3(0.19, 0.15, 0.12), paint * (0.75 + 0.3 * dice(cell.zxy + 7.0)), 0.35 + 0.65 * (1.0 - smoothstep(1.5, 6.0, pixel)));

    vec3 edge = min(at, one - at);
    float gap = n.x > 0.5 ? min(edge.z - 0.2, edge.y) : n.z > 0.5 ? min(edge.x - 0.1, edge.y) : min(edge.x - 0.1, edge.z - 0.2);
    s.albedo *= 1.0 - 0.7 * near * (1.0 - smoothstep(0.0, 0.06 + pixel, gap));
    float wave = n.x > 0.5 ? at.z : at.x;
    s.albedo *= 1.0 + 0.16 * sin(22.0 * wave) * (1.0 - smoothstep(0.02, 0.2, pixel));
    bool top = n.y > 0.5 || cell.y > floor(s.size.y / one.y) - 1.5;
    if (top && dice(vec3(cell.x, 3.0, cell.z) + 40.0 * s.data.x) < 0.3) s.albedo *= 0.3;  // one looks down between others
    s.roughness = 0.75;
    float lane = 0.4 + 0.6 * smoothstep(0.55, 0.9, sin(p.z * 0.2 + 30.0 * s.data.x));  // lamps along the lanes
    s.emission = s.albedo * vec3(1.0, 0.62, 0.29) * (night * 0.22 * lane * (top && n.y > 0.5 ? 0.4 : 1.0));
}

// The deck of a pier: concrete slabs under the cranes, asphalt under the stacks, and what is painted on both.
// Here and not as strips of their own, lines neither flicker nor cost triangles. By night the masts light it.
uniform sampler2D grain, contacts;
uniform float night;

// How much of a pixel `wide` lies between two lines.
float band(float at, float from, float to, float wide) { return clamp((min(at + 0.5 * wide, to) - max(at - 0.5 * wide, from)) / wide, 0.0, 1.0); }

// The same for marks `on` m long, one every `every` m.
float marks(float at, float every, float on, float wide)
{
    vec2 ends = (at + vec2(0.5, -0.5) * wide) / every, full = floor(ends) * on + min((ends - floor(ends)) * every, on);
    return clamp((full.x - full.y) / wide, 0.0, 1.0);
}

// An arrow 5.3 m long whose middle is the origin; it points along y.
float arrow(vec2 p, float wide)
{
    float head = min(1.1 * (2.65 - p.y) / 2.4 - abs(p.x), p.y - 0.25), shaft = min(min(0.27 - abs(p.x), p.y + 2.65), 0.3 - p.y);
    return clamp(max(head, shaft) / wide + 0.5, 0.0, 1.0) * (1.0 - smoothstep(0.3, 1.2, wide));
}

// Of a lamp 30 m up, on the ground r2 away from its foot.
float pool(vec2 r) { float f = 1.0 / (1.0 + dot(r, r) / 260.0); return f * f; }

void surface(inout Surface s)
{
    float lane = floor((s.uv.x + 64.0) / 128.0), sea_rail = s.uv2.x, far_edge = s.uv2.y;
    vec2 p = vec2(s.uv.x - 128.0 * lane, s.uv.y), pixel = max(fwidth(s.uv), vec2(0.003));
    float shade = lane < 3.5 ? texture(contacts, vec2(64.0 + 128.0 * lane + 1.5 * p.x, 4.0 + 1.49 * p.y) / vec2(512.0, 1024.0)).r : 0.0;

    float fine = texture(grain, p * 0.9).r, worn = texture(grain, p * 0.031).r, oily = texture(grain, p * vec2(0.11, 0.013)).r;
    float crane_side = band(p.x, -5.0, 99.0, pixel.x);
    vec2 joint = vec2(marks(p.x + 0.03, 5.0, 0.06, pixel.x), marks(p.y + 0.03, 7.5, 0.06, pixel.y));
    vec3 concrete = vec3(0.255, 0.245, 0.22) * (0.82 + 0.3 * worn) * (1.0 - 0.4 * max(joint.x, joint.y));
    vec3 asphalt = vec3(0.072, 0.072, 0.075) * (0.75 + 0.5 * worn);
    vec3 ground = mix(asphalt, concrete, crane_side) * (0.92 + 0.16 * fine);
    float driven = marks(p.x - 5.1, 4.2, 2.9, max(pixel.x, 1.0)) * band(p.x, 4.5, sea_rail - 3.0, pixel.x);
    ground *= 1.0 - 0.3 * driven * smoothstep(0.35, 0.65, oily);

    // paint, scuffed where lorries cross it
    float whole = 0.62 + 0.38 * smoothstep(0.62, 0.4, texture(grain, p * 0.21).r);
    float lanes = marks(p.x - 4.42, 4.2, 0.16, pixel.x) * band(p.x, 4.3, sea_rail - 3.0, pixel.x)
        + band(p.x, -9.08, -8.92, pixel.x) + band(p.x, far_edge + 5.32, far_edge + 5.48, pixel.x);
    float white = lanes * marks(p.y - 6.0, 9.0, 3.0, pixel.y);
    float wide = max(pixel.x, pixel.y), along = mod(p.y + 3.0, 70.0) - 35.0;
    white = max(white, max(arrow(vec2(p.x - 6.6, -along), wide), arrow(vec2(p.x - 15.0, along), wide)));
    ground = mix(ground, vec3(0.62, 0.62, 0.58), white * whole);
    float slant = p.x - sea_rail;
    float yellow = marks(p.y - slant, 3.0, 0.42, pixel.x + pixel.y) * band(slant, -1.95, -0.55, pixel.x);
    yellow = max(yellow, band(slant, 0.7, 0.9, pixel.x) + band(p.x, far_edge + 2.1, far_edge + 2.3, pixel.x));
    ground = mix(ground, vec3(0.66, 0.36, 0.02), yellow * whole);

    // rails in their beds, and the slot for the cranes' cables
    float bed = band(abs(p.x), -0.45, 0.45, pixel.x) + band(abs(slant), -0.45, 0.45, pixel.x);
    float rail = band(abs(p.x), -0.11, 0.11, pixel.x) + band(abs(slant), -0.11, 0.11, pixel.x);
    ground = mix(mix(ground, vec3(0.36, 0.35, 0.32), bed), vec3(0.05, 0.046, 0.042), min(rail + band(p.x, -1.6, -1.0, pixel.x), 1.0));

    s.albedo = ground * (1.0 - 0.8 * shade);
    s.occlusion = 1.0 - 0.6 * shade;
    s.roughness = mix(0.9, 0.75, driven);
    float mast = mod(p.y, 70.0) - 35.0, lit = 0.0;
    for (float i = -1.0; i < 1.5; i += 1.0)
        lit += pool(vec2(p.x + 3.5, mast - 70.0 * i)) + pool(vec2(p.x - far_edge - 3.0, mast - 70.0 * i));
    s.emission += s.albedo * vec3(1.0, 0.62, 0.29) * (night * 1.1 * lit * (1.0 - 0.5 * shade));
}

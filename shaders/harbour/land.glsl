// Ground from afar and near by: the mesh says sand, grass, wood, rock or pavement by its colour, this breaks it up.
uniform sampler2D grain;
uniform float dry, rocky;

void surface(inout Surface s)
{
    vec2 p = s.position.xz + eye.xz;
    float height = s.position.y + eye.y, steep = 1.0 - s.normal.y, natural = s.uv.x;
    float wide = texture(grain, p / 1700.0).r, mid = texture(grain, p / 240.0 + 0.3).r, fine = texture(grain, p / 23.0).r;
    float rough = wide * 0.5 + mid * 0.35 + fine * 0.15;

    float green = smoothstep(0.01, 0.06, s.albedo.g - s.albedo.r);
    vec3 wood = s.albedo * mix(vec3(0.55, 0.62, 0.5), vec3(1.25, 1.2, 1.0), smoothstep(0.35, 0.65, rough));
    wood = mix(wood, vec3(0.30, 0.25, 0.12), dry * 0.55 * smoothstep(0.4, 0.6, wide));
    vec3 ground = mix(s.albedo * (0.82 + 0.36 * rough), wood, green);
    float stone = natural * smoothstep(0.16, 0.4, steep + 0.22 * (mid - 0.5) + 0.08 * rocky);
    ground = mix(ground, vec3(0.19, 0.17, 0.14) * (0.6 + 0.8 * fine), stone * (0.35 + rocky));
    ground *= mix(1.0, 0.55, natural * (1.0 - smoothstep(0.6, 1.6, height)));  // wet
    s.albedo = ground;
    s.roughness = 0.95;
}

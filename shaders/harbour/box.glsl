// A container: corrugated sides within a frame, doors at one end; `data.y` is how worn its paint is. A reefer, with
// `data.x` = 1, is smooth and has its cooling machine at the other end.
uniform sampler2D grain;

// Condenser fan above, grilles and control box below.
vec3 machine(vec2 at, float pixel)
{
    vec3 c = vec3(0.5, 0.51, 0.5);
    float soft = 0.015 + pixel, fan = length(at - vec2(0.0, 0.42));
    c = mix(c, vec3(0.035), 1.0 - smoothstep(0.46, 0.46 + soft, fan));
    c = mix(c, vec3(0.3), (1.0 - smoothstep(0.09, 0.09 + soft, fan)) + 0.5 * (1.0 - smoothstep(0.0, soft, abs(fan - 0.3) - 0.01)));
    vec2 low = abs(at - vec2(-0.25, -0.62)) - vec2(0.62, 0.36);
    float slats = 0.5 + 0.5 * sin(at.y * 60.0) * (1.0 - smoothstep(0.02, 0.06, pixel));
    c = mix(c, vec3(0.05 + 0.12 * slats), 1.0 - smoothstep(0.0, soft, max(low.x, low.y)));
    vec2 box = abs(at - vec2(0.72, -0.55)) - vec2(0.24, 0.3);
    return mix(c, vec3(0.62, 0.62, 0.58), 1.0 - smoothstep(0.0, soft, max(box.x, box.y)));
}

void surface(inout Surface s)
{
    vec3 p = s.local * s.size, half_size = 0.5 * s.size;
    bool roof = abs(s.local_normal.y) > 0.5, end = abs(s.local_normal.z) > 0.5;
    vec2 at = roof ? p.xz : end ? p.xy : p.zy, reach = roof ? half_size.xz : end ? half_size.xy : half_size.zy;
    float pixel = fwidth(at.x) + fwidth(at.y), near = 1.0 - smoothstep(0.02, 0.2, pixel);
    vec2 rim = reach - abs(at);
    float frame = 1.0 - smoothstep(0.1, 0.1 + pixel, min(rim.x, rim.y));
    bool doors = end && s.local_normal.z > 0.0, cold = s.data.x > 0.5;
    if (cold) near *= 0.3;
    if (cold && end && !doors) s.albedo = mix(machine(at, pixel), s.albedo, frame), near = 0.0;
    float wave = doors ? step(fract((at.x + 0.3) / 0.6), 0.12) : sin((roof ? at.y : at.x) * 22.0);
    s.albedo *= 1.0 + (1.0 - frame) * near * (doors ? 0.35 : 0.17) * wave;
    float worn = texture(grain, at / 9.7 + s.data.y * 7.0).r;
    s.albedo = mix(s.albedo * (1.0 - 0.22 * s.data.y), vec3(0.16, 0.08, 0.05), 0.45 * smoothstep(0.7, 0.82, worn) * s.data.y);
    s.albedo *= 1.0 - 0.35 * (1.0 - smoothstep(0.0, 0.06 + pixel, min(rim.x, rim.y)));
    s.roughness = 0.7;
}

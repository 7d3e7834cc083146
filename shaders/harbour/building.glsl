// A box becomes a building: storeys and bays of windows on its walls, lit at random by night. What is low and
// wide is a hall, what is tall has more glass, unless people live in it: `data.y` = 1.
uniform float night;
uniform sampler2D grain;

float dice(vec3 p)
{
    p = fract(p * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yxz + 33.33);
    return fract((p.x + p.y) * p.z);
}

void surface(inout Surface s)
{
    vec3 n = s.local_normal, size = s.size;
    float pixel = length(s.position) * 2.0 * eye.w / clock.z;  // m
    if (abs(n.y) > 0.5) {
        s.albedo *= 0.62;
        return;
    }
    float across = abs(n.x) > 0.5 ? s.local.z * size.z : s.local.x * size.x, width = abs(n.x) > 0.5 ? size.z : size.x;
    float up = (s.local.y + 0.5) * size.y - 6.0;  // from the ground
    bool tower = size.y > 51.0 && s.data.y < 0.5, sheets = s.data.x > 0.5, hall = sheets || (size.y < 15.0 && min(size.x, size.z) > 26.0);
    float storey = 3.3, bay = tower ? 1.9 : 3.1;
    vec2 cell = vec2(across + 0.5 * width, up) / vec2(bay, storey), pane = fract(cell);
    vec2 glass = tower ? vec2(0.86, 0.66) : vec2(0.48, 0.46);
    vec2 soft = clamp(vec2(pixel) / vec2(bay, storey), 0.01, 1.0);
    vec2 edge = (glass * 0.5 - abs(pane - 0.5)) / soft + 0.5;
    float share = glass.x * glass.y, open = clamp(edge.x, 0.0, 1.0) * clamp(edge.y, 0.0, 1.0);
    open = mix(open, share, smoothstep(0.5, 1.4, max(soft.x, soft.y)));  // too small to be told apart
    if (up < 0.3 || hall || up > size.y - 6.6) open = 0.0;

    vec3 id = vec3(floor(cell), floor(size.x * 7.0 + size.z * 3.0) + n.x * 2.0 + n.z);
    vec3 mirrored = sky_light(reflect(-s.view, s.normal), 0.15) * (0.06 + 0.5 * pow(1.0 - clamp(dot(s.normal, s.view), 0.0, 1.0), 4.0));
    vec3 plain = s.albedo * (0.93 + 0.07 * step(0.12, fract(up / storey))) * (0.85 + 0.3 * texture(grain, vec2(across, up) / 31.0).r);
    if (sheets) plain *= 1.0 + 0.12 * sin(across * 6.3) * (1.0 - smoothstep(0.2, 1.0, pixel));
    s.albedo = mix(plain, vec3(0.03, 0.04, 0.05), open);
    s.roughness = mix(0.85, 0.2, open);
    float lit = step(1.0 - 0.34 * night, dice(id)) * (0.5 + 0.5 * dice(id + 9.0));
    lit = mix(lit, 0.2 * night, smoothstep(0.5, 1.4, max(soft.x, soft.y)));
    vec3 lamp = mix(vec3(1.0, 0.72, 0.38), vec3(0.85, 0.92, 1.0), step(0.65, dice(id.zxy)));
    s.emission += open * (mirrored + lamp * lit * night * 0.55);
}

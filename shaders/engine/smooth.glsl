// Smooths jagged edges of the finished picture; its alpha carries the brightness.
in vec2 place;
uniform sampler2D light;

out vec4 result;

// 1 where both ends of a stretch are brighter than its middle, or both darker: a window or a star, no edge
float lone(float middle, vec4 a, vec4 b, float contrast)
{
    return clamp(2.0 * max(min(a.a, b.a) - middle, middle - max(a.a, b.a)) / contrast, 0.0, 1.0);
}

void main()
{
    vec2 px = 1.0 / vec2(textureSize(light, 0));
    vec4 m = texture(light, place);
    float nw = texture(light, place + vec2(-px.x, px.y)).a, ne = texture(light, place + px).a;
    float sw = texture(light, place - px).a, se = texture(light, place + vec2(px.x, -px.y)).a;
    float low = min(m.a, min(min(nw, ne), min(sw, se))), high = max(m.a, max(max(nw, ne), max(sw, se)));
    result = vec4(m.rgb, 1.0);
    if (high - low < max(0.05, high * 0.125)) return;

    // along the edge, further where it runs flat
    vec2 d = vec2(nw + ne - sw - se, nw + sw - ne - se);
    float least = max((nw + ne + sw + se) * 0.03125, 0.0078);
    d = clamp(d / (min(abs(d.x), abs(d.y)) + least), -8.0, 8.0) * px;
    vec4 a = texture(light, place - d / 6.0), b = texture(light, place + d / 6.0);
    vec4 far_a = texture(light, place - d * 0.5), far_b = texture(light, place + d * 0.5);
    vec4 close = mix(0.5 * (a + b), m, lone(m.a, a, b, high - low));
    vec4 wide = mix(0.5 * close + 0.25 * (far_a + far_b), close, lone(m.a, far_a, far_b, high - low));
    result = vec4(wide.a < low || wide.a > high ? close.rgb : wide.rgb, 1.0);
}

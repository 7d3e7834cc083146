// Smooths jagged edges of the finished picture; its alpha carries the brightness.
in vec2 place;
uniform sampler2D light;

out vec4 result;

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
    vec2 d = vec2(sw + se - nw - ne, nw + sw - ne - se);
    float least = max((nw + ne + sw + se) * 0.03125, 0.0078);
    d = clamp(d / (min(abs(d.x), abs(d.y)) + least), -8.0, 8.0) * px;
    vec4 a = 0.5 * (texture(light, place - d / 6.0) + texture(light, place + d / 6.0));
    vec4 b = a * 0.5 + 0.25 * (texture(light, place - d * 0.5) + texture(light, place + d * 0.5));
    result = vec4(b.a < low || b.a > high ? a.rgb : b.rgb, 1.0);
}

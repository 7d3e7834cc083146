// A smaller picture on the whole screen, sharpened so that its edges stay.
in vec2 place;
uniform sampler2D light;

out vec4 result;

void main()
{
    vec2 px = 1.0 / vec2(textureSize(light, 0));
    vec3 c = texture(light, place).rgb;
    vec3 n = texture(light, place + vec2(0.0, px.y)).rgb, s = texture(light, place - vec2(0.0, px.y)).rgb;
    vec3 e = texture(light, place + vec2(px.x, 0.0)).rgb, w = texture(light, place - vec2(px.x, 0.0)).rgb;
    vec3 low = min(c, min(min(n, s), min(e, w))), high = max(c, max(max(n, s), max(e, w)));
    result = vec4(clamp(c + (c * 4.0 - n - s - e - w) * 0.22, low, high), 1.0);
}

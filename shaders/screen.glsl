// The face of an instrument's display: a 2D page seen at any distance and slant, behind polarised glass.
#define OWN_LIGHT
uniform sampler2D tex;  // the page, in sRGB
uniform vec3 tint;
uniform bool round_card;

// As many samples as page pixels fall into one on the screen: small figures neither crawl nor vanish.
vec3 page(vec2 uv)
{
    vec2 across = dFdx(uv), down = dFdy(uv), size = vec2(textureSize(tex, 0));
    float texels = max(length(across * size), length(down * size));
#ifdef PLAIN
    const float MOST = 2.0;
#else
    const float MOST = 5.0;
#endif
    int n = int(clamp(ceil(texels * 0.5), 1.0, MOST));
    vec3 sum = vec3(0.0);
    for (int y = 0; y < n; ++y)
        for (int x = 0; x < n; ++x) {
            vec2 at = (vec2(float(x), float(y)) + 0.5) / float(n) - 0.5;
            sum += texture(tex, uv + across * at.x + down * at.y).rgb;
        }
    return linear(sum / float(n * n));
}

void surface(inout Surface s)
{
    vec2 uv = s.uv, edge = min(uv, 1.0 - uv);
    float rim = min(edge.x, edge.y);
    vec3 color = page(uv) * tint;
    if (round_card && distance(uv, vec2(0.5)) > 0.49) discard;
    color *= 0.84 + 0.16 * smoothstep(0.0, 0.021, rim);
    color *= 1.0 - 0.16 * (1.0 - smoothstep(0.0, 0.095, uv.y));

    // What the glass throws back, a little blue: a sheen, more at a slant, a band across, a lip along the edge.
    float slant = pow(1.0 - clamp(abs(dot(s.normal, s.view)), 0.0, 1.0), 3.0);
    float band = smoothstep(0.12, 0.0, abs(uv.x * 0.6 + uv.y - 0.55));
    float film = 0.004 + 0.03 * slant + 0.004 * band + 0.012 * (1.0 - smoothstep(0.0, 0.012, rim));
    s.albedo = color;
    s.emission = vec3(0.7, 0.85, 1.0) * film * tint.b;
    s.alpha = 1.0;
}

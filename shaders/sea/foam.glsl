// Foam that covers the share c of the water: a net of bubbles that tears while it grows thin. The tile holds
// ranks, so a threshold at 1 - c covers the share c. `fine`: m that a pixel tells apart. Beside the share of the
// pixel: the net itself.
vec2 foam_cover(float c, vec2 at, float fine)
{
    float wide = textureLod(slopes, at.yx / 43.0 + 0.37, log2(max(fine * 12.0, 1.0))).a;
    float near = textureLod(slopes, at / 9.0, log2(max(fine * 57.0, 1.0))).a;
    float far = smoothstep(0.2, 0.8, fine), net = mix(0.55 * wide + 0.45 * near, wide, far);
    float soft = 0.35 + 0.4 * far, cover = clamp((net + c * (1.0 + soft) - 1.0) / soft, 0.0, 1.0) * (0.65 + 0.35 * c);
    float mean = smoothstep(1.0, 6.0, fine);
    return vec2(mix(cover, 0.75 * c, mean), mix(net, 0.5, mean));
}

// How much of the water is white where crests break, and behind them where they have left it. `torn`: noise of
// -0.5 to 0.5 that frays the edges; `gusty`: more of it where the wind is stronger.
float white_horses(Waves w, vec3 torn, float gusty, float fine)
{
    float known = max(w.known, 0.05), high = length(w.lean) * inversesqrt(known), near = 1.0 - smoothstep(4.0, 24.0, fine);
    float since = sqrt(max(2.0 - 2.0 * w.lean.x / max(length(w.lean), 1e-4), 0.0)) + 0.4 * near * torn.y;  // rad
    float over = smoothstep(0.0, 0.5, high - sea_white.x + gusty + 0.6 * near * torn.x);
    float now = 0.78 * (1.0 - smoothstep(0.0, 0.4, since)), left = w.lean.y > 0.0 ? 0.6 * exp(-2.8 * since / sea_white.z) : 0.0;
    return mix(sea_white.y, over * max(now, left), smoothstep(0.02, 0.15, w.known)) * step(1e-6, sea_white.y);
}

// From a near gale on foam lies in long lines down the wind, torn to threads where one sees it close by. `some`:
// noise by which there are more of them here than there.
float streaks(float line, float some, float net, float fine)
{
    float near = 1.0 - smoothstep(0.3, 1.5, fine), more = 0.3 * sea_now.z + 0.25 * some;
    float thin = smoothstep(0.84 - more, 1.12, line + 0.45 * near * (net - 0.6));
    return (0.35 + 0.3 * sea_now.z) * mix(thin, 0.08 + 0.12 * sea_now.z, smoothstep(4.0, 20.0, fine)) * step(0.001, sea_now.z);
}

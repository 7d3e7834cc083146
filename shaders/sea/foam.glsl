// Foam that covers the share c of the water, as a pixel of that size sees it: a net of bubbles that tears while
// it grows thin. The tile holds ranks, so a threshold at 1 - c covers the share c.
float foam_cover(float c, vec2 at, vec2 dx, vec2 dy, float pixel)
{
    if (c <= 0.0) return 0.0;
    float fine = textureGrad(slopes, at / 8.0, dx / 8.0, dy / 8.0).a, wide = textureGrad(slopes, at / 64.0 + 0.37, dx / 64.0, dy / 64.0).a, sum = (fine + wide) * 0.5;
    float both = sum < 0.5 ? 2.0 * sum * sum : 1.0 - 2.0 * (1.0 - sum) * (1.0 - sum);  // ranks again
    float net = mix(both, wide, smoothstep(0.1, 0.6, pixel)), soft = 0.12 + 0.5 * smoothstep(0.05, 2.0, pixel);
    return mix(clamp((net + c * (1.0 + soft) - 1.0) / soft, 0.0, 1.0), c, smoothstep(0.6, 4.0, pixel));
}

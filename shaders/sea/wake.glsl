// What ships do to the water around them, besides its height.
struct Wake {
    vec2 slope;
    float ripples;  // share that is left of them: she smooths the water
    float foam;     // share of the water
    float milk;     // air under the surface: it shines green
    vec2 run;       // how far the foam has run with the screw's race
    bool inside;    // of a hull
};

uniform sampler2D section_width;  // of the own ship at the waterline, as a share of her beam; other ships are much alike

float breadth(float share) { return texture(section_width, vec2((share + 0.06) / 1.12, 0.5)).r; }

Wake wakes(vec2 at, float pixel)
{
    Wake w = Wake(vec2(0.0), 1.0, 0.0, 0.0, vec2(0.0), false);
    float h = ship_waves(at), e = max(0.6, pixel);
    if (h != 0.0) w.slope = vec2(ship_waves(at + vec2(e, 0.0)) - h, ship_waves(at + vec2(0.0, e)) - h) / e;
    vec3 tatter = vec3(texture(patches, at / 64.0).rg, texture(patches, at / 16.0).b);

    for (int i = 0; i < int(ship_count.x); ++i) {
        vec4 size = ship_size[i];
        float v = size.z * 0.5144, kn = abs(size.z);
        vec2 q = behind(i, at);
        float share = q.x / size.x, half_beam = 0.5 * size.y, side = abs(q.y) - half_beam * breadth(share);
        if (share < -0.2 || share > 25.0 || side > 3.0 * size.y + 0.1 * q.x) continue;
        if (share > 0.0 && share < 1.0 && side < -0.12 * size.y) w.inside = true;

        // white water rolls off the bow and slides aft along her side
        side = max(side, -4.0 * share * size.x * step(share, 0.0));
        float fast = smoothstep(3.0, 18.0, kn), alee = clamp(share, 0.0, 1.0);
        float reach = (0.5 + 7.0 * fast * exp(-3.0 * alee)) * (0.4 + 1.2 * tatter.x);
        if (share > -0.03 && share < 1.02 && v > 0.0)
            w.foam = max(w.foam, (1.0 - smoothstep(0.2 * reach, reach, side)) * fast * (0.35 + 0.75 * exp(-5.0 * alee)) * (0.6 + 0.8 * tatter.y));
        // and laps at the plating
        w.foam = max(w.foam, 0.35 * (1.0 - smoothstep(0.1, 0.9, abs(side))) * smoothstep(0.2, 0.8, tatter.x) * step(0.0, share) * step(share, 1.0));

        // going astern the race is thrown forward past her quarters
        if (i == 0 && race.y > 0.02) {
            float ahead = (size.x - q.x) / (0.15 + 0.45 * race.y) / size.x, off = side / (0.45 * size.y);
            float thrown = race.y * (1.0 - smoothstep(0.3, 1.0, max(abs(ahead - 0.6), off) + 0.5 * (tatter.x - 0.5)));
            w.milk = max(w.milk, 0.8 * thrown), w.foam = max(w.foam, thrown * (0.3 + 0.6 * tatter.y));
        }

        float aft = q.x - 0.97 * size.x;
        if (aft < 0.0) continue;
        // the middle of the wake: smooth, with a ragged white edge, and green while the bubbles rise
        float wide = half_beam * (0.55 + 0.35 * smoothstep(0.0, 2.0 * size.x, aft)) + 0.012 * aft, off = abs(q.y) / wide;
        float age = aft / max(abs(v), 0.3), middle = 1.0 - smoothstep(0.75, 1.15, off + 0.35 * (tatter.x - 0.5));
        float drive = i == 0 ? race.x : smoothstep(0.5, 6.0, kn), moving = smoothstep(0.5, 5.0, kn);
        w.ripples *= 1.0 - 0.75 * middle * moving * exp(-age / 400.0);
        w.milk = max(w.milk, middle * drive * exp(-age / 22.0) * exp(-2.0 * off * off));
        float churn = drive * exp(-age / 14.0) * exp(-1.5 * off * off), edge = exp(-square((off - 0.95) * 5.0)) * exp(-age / 70.0) * fast;
        w.foam = max(w.foam, max(churn * (0.5 + 0.6 * tatter.y), 0.45 * edge * (0.3 + tatter.x)));
    }
    return w;
}

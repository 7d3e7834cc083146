// Clouds on a shell round the earth. A noise tile says how much cloud stands over a place; where it passes the
// threshold there is some, and the thicker it is the higher it towers over its flat base.
uniform sampler2D noise_tex;
uniform float cloud_alt, cloud_tile;           // m
uniform float cloud_soft, cloud_thr, cloud_haze_km;
uniform vec3 cloud_light_dir, cloud_sun, cloud_amb;
uniform float cirrus, towers, tower_thr;
uniform int quality;

const float EARTH = 6371000.0;

// m along a direction to a height above the eye
float way_up(float mu, float height)
{
    float a = EARTH * mu;
    return height * (2.0 * EARTH + height) / (a + sqrt(a * a + height * (2.0 * EARTH + height)));
}

// scenes/sea/cloud_field.cpp measures the same values
vec2 cloud_value(vec2 p, float lod)
{
    vec2 q = vec2(3.0 * p.x + p.y + 0.37, 3.0 * p.y - p.x + 0.11), m = vec2(0.125 * (p.x + p.y) + 0.21, 0.125 * (p.y - p.x) + 0.67);
    vec4 a = textureLod(noise_tex, p, lod), b = textureLod(noise_tex, q, lod + 1.6), far = textureLod(noise_tex, m, max(lod - 2.5, 0.0));
    float wide = far.a - 0.5;
    return vec2(0.66 * a.r + 0.22 * b.g + 0.36 * (wide + 0.5 * (far.r - 0.5)) + 0.04 * b.b, 0.74 * a.r + 0.26 * a.g + 0.55 * wide);
}

// How much brighter it is toward the light, where cloud scatters forward
float toward_light(float c, float g) { return (1.0 - g * g) / pow(1.0 + g * g - 2.0 * g * c, 1.5); }

vec4 high_wisps(vec3 d)
{
    float away = way_up(max(d.y, 0.004), 8500.0);
    vec2 p = (tarne_sky_dyn.xy + d.xz * away) / 80000.0;
    p = vec2(p.x + p.y, p.y - p.x);
    float lod = log2(max(away / 9000.0, 1.0));
    float bent = textureLod(noise_tex, p * 0.5, lod).a;
    float streaks = textureLod(noise_tex, vec2(p.x * 0.7 + bent * 0.35, p.y * 2.2 + bent), lod).b;
    float field = textureLod(noise_tex, p + 0.3, lod).r;
    float amount = cirrus * smoothstep(0.45, 0.8, field) * smoothstep(0.25, 0.95, streaks) * exp(-away / 130000.0);
    float glow = 0.75 + 0.12 * toward_light(dot(d, cloud_light_dir), 0.7);
    return vec4(cloud_amb * 0.8 + cloud_sun * 0.55 * glow, amount);
}

// Puffs on the sides of a cloud, seen across the line of sight
float puffs(vec3 d, vec2 at, float height, float lod)
{
    float along = d.z * d.z / max(dot(d.xz, d.xz), 1e-5);
    vec2 x = vec2(at.x, height) / 2600.0, z = vec2(at.y, height) / 2600.0 + 0.4;
    return mix(textureLod(noise_tex, z, lod).g, textureLod(noise_tex, x, lod).g, along) - 0.55;
}

// Light and cover in a direction
vec4 clouds(vec3 d, float pixel)
{
    if (cloud_thr > 5.0 || d.y < -0.03) return vec4(0.0);
    // From high up the sea's horizon lies below the level one, and clouds go on down to it.
    float mu = max(d.y, 0.0), base = max(cloud_alt - tarne_sky_dyn.z, 100.0);
    // Low down one sees their sides, from below their bases; at the horizon steps would show.
    float deep = min(mix(250.0, 900.0, towers), 60.0 + 4500.0 * mu) * mix(1.0, 0.1, smoothstep(0.06, 0.3, mu));
    int steps = for_map > 0.5 || quality == 0 ? 1 : quality == 1 ? 4 : 6;
    float near = way_up(d.y, base), stride = (way_up(d.y, base + deep) - near) / float(max(steps - 1, 1));
    float texel = cloud_tile / 512.0, footprint = near * pixel;
    float lod = clamp(log2(max(footprint / sqrt(mu + 0.02), steps > 1 ? stride * length(d.xz) * 0.55 : 1.0) / texel), 0.0, 4.6);
    float fine = clamp(log2(footprint / 5.0), 0.0, 8.0);
    vec2 toward = cloud_light_dir.xz / max(cloud_light_dir.y, 0.25) * (450.0 / cloud_tile);
    float glow = toward_light(dot(d, cloud_light_dir), 0.55), closed = 1.0 - smoothstep(0.25, 0.45, cloud_thr);

    float coarse = steps > 1 ? 0.05 * clamp(stride * length(d.xz) / 1500.0, 0.0, 1.0) : 0.0;  // steps must not show
    if (for_map > 0.5) coarse = 0.22 * (1.0 - smoothstep(0.1, 0.5, mu)), lod = 4.0;  // few texels: no hard edges low down

    float before = cloud_value((tarne_sky_dyn.xy + d.xz * (near + 0.3 * deep)) / cloud_tile + toward, lod + 0.5).x - cloud_thr;
    // small billows at the edges
    float billows = for_map > 0.5 ? 0.0 : 0.15 * (textureLod(noise_tex, (tarne_sky_dyn.xy + d.xz * near) / 1450.0, max(lod + 3.1, fine - 1.0)).g - 0.55);
    vec3 light = vec3(0.0);
    float open = 1.0, sides = 1.0 - smoothstep(0.08, 0.3, mu);
    for (int i = 0; i < steps; ++i) {
        float level = float(i) / float(max(steps - 1, 1));
        vec2 at = tarne_sky_dyn.xy + d.xz * way_up(d.y, base + level * deep);
        vec2 value = cloud_value(at / cloud_tile, lod);
        // the base is flat; upwards only the thick middle of a cloud remains, highest where it towers
        float heap = towers * smoothstep(tower_thr - 0.05, tower_thr + 0.2, value.y);
        float puff = steps > 1 ? puffs(d, at, level * deep, fine) * min(level * 4.0, 1.0) * sides : 0.0;  // not on their bases
        float over = value.x - cloud_thr - level * (0.42 - 0.26 * heap) + puff * 0.16 + billows;
        float here = smoothstep(-coarse, cloud_soft + coarse, over);
        if (i > 0) here *= clamp(stride / 500.0, 0.2, 1.0);  // a short way through thin cloud
        float thick = clamp((value.x - cloud_thr) / 0.4, 0.0, 1.0), shaded = smoothstep(0.0, 0.4, before - level * 0.3);
        float sunny = mix(1.0, 0.2, shaded) * mix(0.5, 1.0, steps > 1 ? level : 0.6) * (0.8 + 0.2 * glow * (1.0 - thick));
        sunny *= 1.0 + 0.5 * puff;
        vec3 c = cloud_amb * mix(1.05, 0.6, thick * (1.0 - 0.8 * level)) + cloud_sun * sunny;
        c *= mix(1.0, 1.25 - 0.9 * (value.x - 0.2), closed);  // a closed cover still has thick and thin places
        light += open * here * c;
        open *= 1.0 - here;
        if (open < 0.03) break;
    }
    float cover = 1.0 - open, seen = exp(-near / (cloud_haze_km * 1000.0));
    return vec4(light / max(cover, 1e-4), cover * seen);
}

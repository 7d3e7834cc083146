// Everything on a ship that one can't look through. A vertex's role picks the row of `finishes`; `local` is in
// the ship's frame, the design waterline at 0; uv is in metres.
uniform sampler2D grain;
uniform vec4 finishes[12];  // roughness, metallic, grain, wet
uniform float freeboard;

// Seams of plates, drawn a centimetre wide and gone where a pixel is larger.
float seam(float at, float pitch)
{
    float px = fwidth(at) + 1e-5, d = abs(fract(at / pitch + 0.5) - 0.5) * pitch;
    return (1.0 - smoothstep(0.012, 0.012 + px, d)) * clamp(0.02 / px, 0.0, 1.0);
}

// Height of the plating where frames and welds have pulled it in, m.
float dents(vec2 p)
{
    return 0.016 * texture(grain, p / 17.0).r + 0.010 * texture(grain, p / vec2(6.1, 4.7)).r;
}

void shell(inout Surface s)
{
    vec2 p = vec2(s.local.z, s.local.y);
    float wide = texture(grain, p / vec2(83.0, 37.0)).r, fine = texture(grain, p / 3.1).r;
    float runs = texture(grain, vec2(p.x / 5.3, p.y / 61.0)).r * texture(grain, vec2(p.x / 31.0, 0.4)).r;

    float below = freeboard - s.local.y;  // m under the deck's edge
    float chalk = exp(-abs(s.local.y - 1.5) / 0.8) * smoothstep(0.35, 0.65, wide);
    float rust = smoothstep(0.27, 0.46, runs) * smoothstep(0.0, 0.4, below) * exp(-max(below, 0.0) / 2.6);
    s.albedo *= 0.86 + 0.28 * wide * fine + 0.1 * fine;
    s.albedo = mix(s.albedo, vec3(0.36, 0.37, 0.36), 0.16 * chalk);
    s.albedo = mix(s.albedo, vec3(0.13, 0.05, 0.02), 0.55 * rust);
    s.roughness += 0.25 * chalk + 0.3 * rust;
    s.albedo *= 1.0 - 0.25 * seam(s.local.y + 0.7, 2.4) - 0.18 * seam(s.local.z + floor(s.local.y / 2.4) * 3.3, 9.6);

    // dents show only in glancing light
    float px = length(fwidth(p)), calm = 1.0 - smoothstep(0.1, 1.2, px);
    if (calm > 0.0) {
        float h = dents(p), e = 0.25;
        vec2 slope = vec2(dents(p + vec2(e, 0.0)) - h, dents(p + vec2(0.0, e)) - h) / e * calm;
        s.normal = normalize(s.normal - vec3(0.0, slope.y, 0.0) - cross(vec3(0.0, 1.0, 0.0), s.normal) * slope.x);
    }
}

void surface(inout Surface s)
{
    int role = int(s.role + 0.5);
    vec4 f = finishes[role];
    s.roughness = f.x, s.metallic = f.y;
    if (role == 1) {
        shell(s);
    } else {
        float wide = texture(grain, s.uv / 7.3).r, fine = texture(grain, s.uv / 0.9).r;
        s.albedo *= 1.0 - f.z * (1.0 - wide * 0.6 - fine * 0.4);
        s.roughness = clamp(s.roughness + f.z * 0.3 * (wide - 0.5), 0.05, 1.0);
    }
    if (role == 6) {  // corrugated steel, a wave in 0.28 m
        float px = fwidth(s.uv.x) / 0.28;
        s.albedo *= mix(1.0, 0.8 + 0.2 * smoothstep(-0.4, 0.4, sin(s.uv.x * 22.44)), 1.0 - smoothstep(0.25, 0.7, px));
    }
    s.albedo *= 1.0 - 0.45 * f.w * (1.0 - s.metallic);
    s.roughness = mix(s.roughness, 0.12, f.w * 0.8);
}

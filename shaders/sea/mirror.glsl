// Light on water: what it mirrors, what comes up out of it, and the glitter of sun and moon. `slope` is the
// surface as the pixel sees it, `rough` the variance of all slopes that are finer.
float normal_density(float x) { return 0.398942 * exp(-0.5 * x * x); }
float normal_share(float x) { return 0.5 * (1.0 + sign(x) * sqrt(1.0 - exp(-0.6366 * x * x))); }  // below x

vec3 light_from_above() { return texture(sky_ambient, vec3(0.0, 1.0, 0.0)).rgb * ambient.w + ambient.rgb; }

vec3 water_light(vec2 slope, float rough, vec3 v, float sunny, vec3 body)
{
    vec3 n = normalize(vec3(-slope.x, 1.0, -slope.y));
    float facing = dot(n, v);

    // At a glancing angle one sees the slopes that face the eye: mirrored there, the far sea stays darker than the sky.
    float sigma = sqrt(rough * 0.5), steep = facing / sqrt(max(1.0 - facing * facing, 1e-4)), t = steep / sigma;
    float toward = rough * 0.5 * normal_share(t) / max(steep * normal_share(t) + sigma * normal_density(t), 1e-4);
    vec3 level = normalize(v - n * facing);
    float mirror = 0.02 + 0.98 * pow(1.0 - clamp(facing, 0.0, 1.0), 5.0 * exp(-2.69 * sigma)) / (1.0 + 22.7 * pow(sigma, 1.5));
    vec3 sky = vec3(0.0);
    for (int k = -1; k <= 1; ++k) {
        vec3 r = reflect(-v, normalize(n + level * (toward + float(k) * sigma * 0.7)));
        r.y = abs(r.y) + 0.004;
        sky += sky_light(r, clamp(sigma * 1.2, 0.0, 0.3)) / 3.0;
    }
    vec3 color = mix(body, sky, mirror);

    for (int i = 0; i < 2; ++i) {  // how many facets throw the light this way
        vec3 l = i == 0 ? sun_direction.xyz : moon_direction.xyz, e = i == 0 ? sun_light.rgb * sunny : moon_light.rgb;
        if (l.y < -0.02 || e.g <= 0.0) continue;
        vec3 h = normalize(v + l);
        vec2 off = h.xz / max(h.y, 0.05) - n.xz / n.y;
        float facets = exp(-dot(off, off) / (2.0 * sigma * sigma)) / (2.0 * PI * sigma * sigma);
        float f = 0.02 + 0.98 * pow(1.0 - max(dot(v, h), 0.0), 5.0);
        color += min(PI * e * f * facets / (4.0 * pow(h.y, 4.0) * max(facing, sigma * 0.5)), vec3(60.0));
    }
    return color;
}

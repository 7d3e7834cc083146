// The surface of the sea. Three scales make one sum: a vertex carries the waves that the mesh can, a pixel the
// slopes that it can tell apart, and the rest widens what it mirrors.
#define OWN_LIGHT
#include "sea.glsl"
uniform sampler2D slopes;  // ripples: slope x, z; their squares; the pattern of broken foam

VARYING vec2 place;

#ifdef VERTEX
void vertex(inout Vertex v)
{
    place = sea_place(relative(v.position));
    v.position += sea_shift(place, v.uv.x);
}
#else
float normal_density(float x) { return 0.398942 * exp(-0.5 * x * x); }
float normal_share(float x) { return 0.5 * (1.0 + sign(x) * sqrt(1.0 - exp(-0.6366 * x * x))); }  // below x

// What is known of the water in a pixel.
struct Water {
    vec2 slope;
    float rough;  // variance of all slopes that the pixel can't tell apart
    float foam;
};

// Slope x, z and their squares, in deviations.
vec3 ripples(int i, vec2 at)
{
    mat2 turn = mat2(ripple[i].z, -ripple[i].w, ripple[i].w, ripple[i].z);
    vec3 t = texture(slopes, turn * at + ripple[i].xy).xyz;
    vec2 along = (t.xy * 255.0 - 127.5) / 32.0;
    return vec3(along * turn / length(ripple[i].zw), t.z * 255.0 / 16.0);
}

Water water(vec2 at)
{
    vec2 dx = dFdx(at), dy = dFdy(at);
    float pixel = min(length(dx), length(dy));
    Water w = Water(vec2(0.0), 0.0, 0.0);

    // The breaking index of the long waves now and a little ago, of the short ones, and how much of either is left out
    vec3 lean = vec3(0.0);
    float crisp = 0.0, lean_known = 0.0, crisp_known = 0.0;
    for (int i = 0; i < WAVES; ++i) {
        vec4 a = wave_a[i], b = wave_b[i];
        if (a.w * pixel > 3.0) {
            w.rough += b.z;
            break;
        }
        vec2 k = a.xy * a.w;
        float across = abs(dot(k, dx)) + abs(dot(k, dy)), seen = exp(-0.25 * across * across);
        float th = dot(k, at) + b.y, s = sin(th), c = cos(th);
        w.slope += seen * c * b.w * a.xy;
        w.rough += (1.0 - seen * seen) * b.w * b.w * 0.5;

        float is_short = smoothstep(breaking.x, breaking.y, a.w), long_part = 0.8 * b.w * seen;
        lean += long_part * vec3((1.0 - is_short) * s, wave_f[i].x * s + wave_f[i].y * c, wave_f[i].z * s + wave_f[i].w * c);
        lean_known += 0.5 * long_part * long_part * (1.0 - is_short) * (1.0 - is_short);
        float short_part = b.w * seen * is_short;
        crisp += short_part * sin(th + 0.5);
        crisp_known += 0.5 * short_part * short_part;
    }

    float fine = wave_b[WAVES].z;
    vec3 share = fine * vec3(0.45, 0.35, 0.2);
    vec3 strong = sqrt(share);
    for (int i = 0; i < 3; ++i) {
        vec3 r = ripples(i, at);
        w.slope += r.xy * strong[i];
        w.rough += share[i] * max(r.z - dot(r.xy, r.xy), 0.0);
    }
    w.rough += wave_a[46].w;

    if (horses.x < 50.0) {
        float gusty = 0.0;
        for (int i = 0; i < 3; ++i) gusty += sin(dot(gust[i].xy, at) + gust[i].w) / 3.0;
        float sigma = wave_b[46].x, far = smoothstep(0.12, 1.2, pixel);
        float torn = mix(texture(slopes, at / 16.0).a, 0.5, far), wide = mix(texture(slopes, at / 64.0).a, 0.5, far);
        float lean_left = sqrt(max(1.0 - lean_known / (sigma * sigma), 0.0) + 0.01);
        float crisp_left = sqrt(max(1.0 - crisp_known / (horses.y * horses.y), 0.0) + 0.02);
        float limit = horses.x * 1.08;
        vec3 index = lean / sigma + gusty;
        float now = normal_share((index.x - limit) / lean_left)
            * normal_share((crisp / horses.y + (torn - 0.5) * 2.2 - horses.x) / crisp_left);
        float young = normal_share((index.y - limit) / max(lean_left, 0.35)) * smoothstep(0.42, 0.75, mix(torn * 0.6 + wide * 0.4, 0.55, far)) * 0.45;
        float old = normal_share((index.z - limit) / max(lean_left, 0.5)) * smoothstep(0.5, 0.8, mix((torn + wide) * 0.5, 0.6, far)) * 0.28;
        w.foam = clamp(now + max(young, old), 0.0, 1.0);
    }
    return w;
}

void surface(inout Surface s)
{
    Water w = water(place);
    vec3 n = normalize(vec3(-w.slope.x, 1.0, -w.slope.y)), v = s.view;
    float facing = dot(n, v);

    // At a glancing angle one sees the slopes that face the eye: mirrored there, the far sea stays darker than the sky.
    float sigma = sqrt(w.rough * 0.5), steep = facing / sqrt(max(1.0 - facing * facing, 1e-4)), t = steep / sigma;
    float toward = w.rough * 0.5 * normal_share(t) / max(steep * normal_share(t) + sigma * normal_density(t), 1e-4);
    vec3 level = normalize(v - n * facing);
    float mirror = 0.02 + 0.98 * pow(1.0 - clamp(facing, 0.0, 1.0), 5.0 * exp(-2.69 * sigma)) / (1.0 + 22.7 * pow(sigma, 1.5));
    vec3 sky = vec3(0.0);
    for (int k = -1; k <= 1; ++k) {
        vec3 r = reflect(-v, normalize(n + level * (toward + float(k) * sigma * 0.7)));
        r.y = abs(r.y) + 0.004;
        sky += sky_light(r, clamp(sigma * 1.2, 0.05, 0.3)) / 3.0;
    }
    vec3 above = texture(sky_ambient, vec3(0.0, 1.0, 0.0)).rgb * ambient.w + ambient.rgb;
    float sun = sunlit(s.position, vec3(0.0, 1.0, 0.0));
    vec3 down = above + sun_light.rgb * max(sun_direction.y, 0.0) * sun + moon_light.rgb * max(moon_direction.y, 0.0);
    vec3 color = mix(vec3(0.006, 0.030, 0.044) * down, sky, mirror);

    // glitter: how many facets throw the light this way
    for (int i = 0; i < 2; ++i) {
        vec3 l = i == 0 ? sun_direction.xyz : moon_direction.xyz, e = i == 0 ? sun_light.rgb * sun : moon_light.rgb;
        if (l.y < -0.02 || e.g <= 0.0) continue;
        vec3 h = normalize(v + l);
        vec2 off = h.xz / max(h.y, 0.05) - n.xz / n.y;
        float facets = exp(-dot(off, off) / (2.0 * sigma * sigma)) / (2.0 * PI * sigma * sigma);
        float f = 0.02 + 0.98 * pow(1.0 - max(dot(v, h), 0.0), 5.0);
        color += min(PI * e * f * facets / (4.0 * pow(h.y, 4.0) * max(facing, sigma * 0.5)), vec3(60.0));
    }
    vec3 lit_foam = 0.62 * (above + sun_light.rgb * sun * max(dot(normalize(n + vec3(0.0, 1.0, 0.0)), sun_direction.xyz), 0.0)
        + moon_light.rgb * max(moon_direction.y, 0.0));
    s.albedo = vec3(0.0);
    s.emission = mix(color, lit_foam, w.foam);
    s.alpha = 1.0;
}
#endif

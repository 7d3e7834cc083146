// Stars, planets and the moon. Stars keep their size on the picture, in the glasses too.
uniform highp sampler2D star_tex;
uniform float star_amount, star_mag_lim, star_filler;
#seldom star_amount star_filler
uniform mat4 to_j2000, planets;  // from the scene's axes; a column each: direction, magnitude

// Where it would stand without air: refraction lifts what is low.
vec3 without_air(vec3 d)
{
    float height = degrees(asin(clamp(d.y, -1.0, 1.0)));
    if (height < -1.0) return d;
    float lift = radians(1.0 / (60.0 * tan(radians(height + 7.31 / (height + 4.4)))));
    vec3 level = normalize(vec3(d.x, 0.0, d.z) + 1e-6);
    return normalize(d * cos(lift) + (level * d.y - vec3(0.0, length(d.xz), 0.0)) * sin(lift));
}

// In a coarse picture a bright one would look like a ship's lamp: there it stays as small as it can be.
float spot(vec3 d, vec3 star, float magnitude, float pixel)
{
    float own = min(pixel, 0.0011) * (0.62 + 0.07 * clamp(2.5 - magnitude, 0.0, 6.0)), wide = max(own, 0.62 * pixel);
    float off = length(d - star) / wide;
    return exp(-off * off) * 1.3 * pow(10.0, -0.3 * max(magnitude, -0.7)) * own / wide;
}

float dice(vec3 p)
{
    p = fract(p * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yxz + 33.33);
    return fract((p.x + p.y) * p.z);
}

// Those too faint for a name, one a cell of the sky at most: the smaller the cell, the more seldom.
float faint(vec3 d, float pixel)
{
    vec3 a = abs(d), face = a.x > a.y && a.x > a.z ? vec3(sign(d.x), 0.0, 0.0) : a.y > a.z ? vec3(0.0, sign(d.y), 0.0) : vec3(0.0, 0.0, sign(d.z));
    vec3 on = d / dot(d, face);
    vec2 at = (face.x != 0.0 ? on.yz : face.y != 0.0 ? on.xz : on.xy) * 40.0, cell = floor(at), middle = (cell + 0.5) / 40.0;
    vec3 seed = vec3(cell + 50.0, 7.0 * dot(face, vec3(1.0, 2.0, 3.0)) + 40.0);
    if (dice(seed) > 0.75 * pow(1.0 + dot(middle, middle), -1.5)) return 0.0;
    vec2 place = (cell + 0.03 + 0.94 * vec2(dice(seed + 11.0), dice(seed + 23.0))) / 40.0;
    vec3 star = normalize(face.x != 0.0 ? vec3(face.x, place) : face.y != 0.0 ? vec3(place.x, face.y, place.y) : vec3(place, face.z));
    return spot(d, star, 3.4 + 2.4 * sqrt(dice(seed + 37.0)), pixel);
}

vec3 stars(vec3 d, float pixel)
{
    if (star_amount <= 0.0 || d.y < -0.02) return vec3(0.0);
    vec3 at = mat3(to_j2000) * without_air(d), sum = vec3(0.0);
    int ra = clamp(int((atan(at.y, at.x) / (2.0 * PI) + 0.5) * 24.0), 0, 23), dec = clamp(int((asin(clamp(at.z, -1.0, 1.0)) / PI + 0.5) * 12.0), 0, 11);
    vec4 cell = texelFetch(star_tex, ivec2(dec * 24 + ra, 0), 0);
    for (int i = 0; i < int(cell.y); ++i) {
        vec4 star = texelFetch(star_tex, ivec2(int(cell.x) + i, 1), 0);
        if (star.w > star_mag_lim) break;
        sum += spot(at, star.xyz, star.w, pixel) * texelFetch(star_tex, ivec2(int(cell.x) + i, 2), 0).rgb;
    }
    for (int i = 0; i < 4; ++i) sum += spot(at, planets[i].xyz, planets[i].w, pixel) * vec3(1.0, 0.95, 0.85);
    if (star_filler > 0.5) sum += faint(at, pixel);
    return sum * star_amount;
}

// The moon's disc, lit from where the sun stands: light, and how much of the pixel it fills
uniform vec3 moon_disc, moon_lit_dir;
uniform float moon_radius;

vec4 moon(vec3 d, float pixel)
{
    vec3 off = (d - moon_dir * dot(d, moon_dir)) / sin(moon_radius);
    float r = length(off);
    if (dot(d, moon_dir) < 0.9 || r > 1.2) return vec4(0.0);
    float edge = clamp(pixel / moon_radius, 0.01, 1.0);
    vec3 n = off - moon_dir * sqrt(max(1.0 - r * r, 0.0));
    float seas = textureLod(noise_tex, off.xy * 0.13 + 0.4, 3.0).r;
    float lit = smoothstep(-0.02, 0.25, dot(n, moon_lit_dir));
    return vec4(moon_disc * (0.015 + lit * mix(0.55, 1.0, smoothstep(0.35, 0.6, seas))), 1.0 - smoothstep(1.0 - edge, 1.0 + edge, r));
}

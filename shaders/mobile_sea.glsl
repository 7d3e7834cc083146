// The sea of phones and light PCs: sixteen waves, ripples from the tile, and the own ship's shadow worked out from
// two boxes, for there are no shadow maps.
#define OWN_LIGHT
#include "sea.glsl"
#include "sea/sixteen.glsl"
uniform sampler2D slopes, patches;
uniform vec4 shade_geometry;  // of the own ship: deck and house top above the water, z of the house's front, half its breadth

VARYING vec2 place;

#ifdef VERTEX
void vertex(inout Vertex v)
{
    place = sea_place(relative(v.position));
    v.position += sixteen(place, v.uv.x);
    if (v.uv.x < 30.0) v.position.y += ship_waves(place);
}
#else
#include "sea/surface.glsl"

// How much of the sun a box leaves: half sizes and middle in the ship's axes, from the water up to `top`.
float past(vec2 from, vec3 sun, vec2 middle, vec2 half_size, float top)
{
    vec2 rate = sun.xz / max(sun.y, 0.02), to = from + rate * top;
    vec2 inv = 1.0 / (rate * top + vec2(1e-4)), a = (middle - half_size - from) * inv, b = (middle + half_size - from) * inv;
    vec2 low = min(a, b), high = max(a, b);
    return smoothstep(0.0, 0.03, max(max(low.x, low.y), 0.0) - min(min(high.x, high.y), 1.0) + 0.015);
}

float own_shadow(vec3 position)
{
    vec4 pose = ship_pose[0];
    vec2 r = sea_place(position) - pose.xy, starboard = vec2(-pose.w, pose.z), half_size = 0.5 * ship_size[0].yx;
    if (ship_count.x < 0.5 || dot(r, r) > 6.0 * half_size.y * half_size.y) return 1.0;
    vec2 from = vec2(dot(r, starboard), -dot(r, pose.zw));
    vec3 sun = vec3(dot(sun_direction.xz, starboard), sun_direction.y, -dot(sun_direction.xz, pose.zw));
    return past(from, sun, vec2(0.0), half_size * vec2(0.95, 0.93), shade_geometry.x)
        * past(from, sun, vec2(0.0, shade_geometry.z + 9.0), vec2(shade_geometry.w, 9.0), shade_geometry.y);
}

void add(inout Water w, vec2 at, vec2 dx, vec2 dy, vec4 kx, vec4 kz, vec4 amp, vec4 om, vec4 ph)
{
    vec4 th = angles(at, kx, kz, om, ph), px = kx * dx.x + kz * dx.y, py = kx * dy.x + kz * dy.y;
    vec4 seen = exp(-0.5 * (px * px + py * py)) * amp, steep = seen * seen * (kx * kx + kz * kz);
    vec4 along = seen * cos(th);
    w.slope += vec2(dot(kx, along), dot(kz, along));
    w.rough -= 0.5 * dot(steep, vec4(1.0));
    w.crest += dot(sqrt(steep), sin(th));
}

Water water(vec2 at, vec2 dx, vec2 dy, float pixel)
{
    Water w = Water(vec2(0.0), wave_b[0].z, 0.0, vec4(-99.0), 0.35);
    vec3 off = 6.0 * sea_wander(patches, at);
    add(w, at, dx, dy, kx0, kz0, amp0, om0, ph0 + off.xyzx);
    add(w, at, dx, dy, kx1, kz1, amp1, om1, ph1 - off.yzxy);
    add(w, at, dx, dy, kx2, kz2, amp2, om2, ph2 + off.zyxz);
    add(w, at, dx, dy, kx3, kz3, amp3, om3, ph3 - off.xzyx);
    float known = max(wave_b[0].z - w.rough, 1e-6);
    w.crest /= sqrt(known) + 0.002;
    w.rough = max(w.rough, 0.0);
    return w;
}
#endif

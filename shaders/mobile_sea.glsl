// The sea of phones and light PCs: sixteen waves, ripples from the tile, and the own ship's shadow worked out from
// two boxes, for there are no shadow maps.
#define OWN_LIGHT
#include "sea.glsl"
#include "sea/sixteen.glsl"
#include "sea/stirred.glsl"
#include "sea/toppled.glsl"
uniform sampler2D slopes, patches;
uniform vec4 shade_geometry;  // of the own ship: deck and house top above the water, z of the house's front, half its breadth
uniform vec4 part0, part1, part2, part3;  // of the sixteen in what makes crests break, in deviations

VARYING vec2 place;  // on the sea
#include "sea/astray.glsl"

#ifdef VERTEX
void vertex(inout Vertex v)
{
    vec2 at = sea_place(relative(v.position)), off = astray(at);
    place = at;
    v.position += sixteen(at, v.uv.x, off);
    vec2 leant = vec2(0.0);
    if (heaped_up() > 0.0) {
        remember(leant, kx0, kz0, now(om0, ph0, off), part0, at);
        remember(leant, kx1, kz1, now(om1, ph1, off.yx), part1, at);
        remember(leant, kx2, kz2, now(om2, ph2, -off), part2, at);
        remember(leant, kx3, kz3, now(om3, ph3, -off.yx), part3, at);
    }
    if (wakes > 0.0 && v.uv.x < 30.0) v.position.y += ship_waves(at, v.uv.x);
    find_wake(at, v.uv.x);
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

Waves waves(Pixel p)
{
    vec2 off = astray(place);
    Waves w = Waves(vec2(0.0), 0.0, 0.0, vec2(0.0), 0.0, 0.0);
    see(w, kx0, kz0, amp0, now(om0, ph0, off), part0, place, p);
    see(w, kx1, kz1, amp1, now(om1, ph1, off.yx), part1, place, p);
    see(w, kx2, kz2, amp2, now(om2, ph2, -off), part2, place, p);
    see(w, kx3, kz3, amp3, now(om3, ph3, -off.yx), part3, place, p);
    return w;
}
#endif

// The sixteen largest waves, four at a time: what phones and light PCs draw of the sea. Places as in sea.glsl.
#include "sea/waves.glsl"
uniform vec4 kx0, kx1, kx2, kx3, kz0, kz1, kz2, kz3;      // wave vectors, rad/m
uniform vec4 amp0, amp1, amp2, amp3, om0, om1, om2, om3;  // m, rad/s
uniform vec4 ph0, ph1, ph2, ph3;                          // at the point of reference when clock_s was 0
uniform float clock_s;

// `astray`: two noises that lead waves off their way far from the eye, so that so few don't make a lattice.
vec4 now(vec4 om, vec4 ph, vec2 astray) { return ph - om * clock_s + 6.0 * vec4(astray, -astray); }

vec3 sixteen(vec2 at, float cell, vec2 astray)
{
    return raise(kx0, kz0, amp0, now(om0, ph0, astray), at, cell) + raise(kx1, kz1, amp1, now(om1, ph1, astray.yx), at, cell)
        + raise(kx2, kz2, amp2, now(om2, ph2, -astray), at, cell) + raise(kx3, kz3, amp3, now(om3, ph3, -astray.yx), at, cell);
}

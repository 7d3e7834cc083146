// The surface of the sea. Three scales make one sum: a vertex carries the waves that the mesh can, a pixel the
// slopes that it can tell apart, and the rest widens what it mirrors.
#define OWN_LIGHT
#include "sea.glsl"
uniform sampler2D slopes;   // ripples: slope x, z; their squares; the net of foam
uniform sampler2D patches;  // soft noise in ranks

VARYING vec2 place;

#ifdef VERTEX
void vertex(inout Vertex v)
{
    place = sea_place(relative(v.position));
    v.position += sea_shift(place, v.uv.x, sea_wander(patches, place));
    if (v.uv.x < 30.0) v.position.y += ship_waves(place);
}
#else
#include "sea/surface.glsl"

float own_shadow(vec3 position) { return 1.0; }

Water water(vec2 at, vec2 dx, vec2 dy, float pixel)
{
    Water w = Water(vec2(0.0), 0.0, 0.0, vec4(0.0), 0.0);
    vec3 wander = sea_wander(patches, at);
    float bundle = 0.01 * max(dot(dx, dx), dot(dy, dy));
    float known = 0.0;
    for (int i = 0; i < WAVES; ++i) {
        vec4 a = wave_a[i], b = wave_b[i];
        if (a.w * pixel > 3.0) {
            w.rough += b.z;
            break;
        }
        vec2 k = a.xy * a.w;
        // Each stands for a bundle of directions: what lies deep behind a pixel blurs even when its crests run along the view.
        vec2 p = vec2(dot(k, dx), dot(k, dy));
        float seen = exp(-0.5 * (dot(p, p) + bundle * a.w * a.w));
        float th = dot(k, at) + b.y + wander[i % 3] * b.x, s = sin(th), c = cos(th);
        w.slope += seen * c * b.w * a.xy;
        w.rough += (1.0 - seen * seen) * b.w * b.w * 0.5;

        vec4 fa = foam_a[i] * seen, fb = foam_b[i] * seen;
        float part2 = dot(fa.xy, fa.xy);
        w.crest += sqrt(part2) * s;
        w.crests += vec4(fa.xz, fb.xz) * s + vec4(fa.yw, fb.yw) * c;
        known += 0.5 * part2;
    }
    w.rest = sqrt(max(1.0 - known, 0.0) + 0.01);
    return w;
}
#endif

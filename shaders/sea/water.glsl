// The surface of the sea. Three scales make one sum: a vertex is raised by the waves that the mesh can show, a
// pixel shades the slopes that it can tell apart, and the rest widens what it mirrors.
#define OWN_LIGHT
#include "sea.glsl"
#include "sea/waves.glsl"
#include "sea/stirred.glsl"
#include "sea/toppled.glsl"
uniform sampler2D slopes;   // ripples: slope x, z; their squares; the net of foam
uniform sampler2D patches;  // soft noise in ranks; alpha: foam in streaks

VARYING vec2 place;  // on the sea
#include "sea/astray.glsl"

#ifdef VERTEX
void vertex(inout Vertex v)
{
    vec2 at = sea_place(relative(v.position)), off = astray(at);
    place = at;
    vec2 leant = vec2(0.0);
    for (int i = 0; i < 8; ++i) {
        vec4 phase = wave_phase[i] + wave_stray[i] * off.x + wave_roam[i] * off.y;
        v.position += raise(wave_x[i], wave_z[i], wave_lift[i], phase, at, v.uv.x);
        if (heaped_up() > 0.0) remember(leant, wave_x[i], wave_z[i], phase, wave_part[i], at);
    }
    if (wakes > 0.0 && v.uv.x < 30.0) v.position.y += ship_waves(at, v.uv.x);
    find_wake(at, v.uv.x);
}
#else
#include "sea/surface.glsl"

float own_shadow(vec3 position) { return 1.0; }

#define FOUR(i) see(w, wave_x[i], wave_z[i], wave_lift[i], wave_phase[i] + wave_stray[i] * off.x + wave_roam[i] * off.y, wave_part[i], place, p)
Waves waves(Pixel p)
{
    vec2 off = astray(place);
    Waves w = Waves(vec2(0.0), 0.0, 0.0, vec2(0.0), 0.0, 0.0);
    FOUR(0), FOUR(1), FOUR(2), FOUR(3), FOUR(4), FOUR(5), FOUR(6), FOUR(7);
    return w;
}
#endif

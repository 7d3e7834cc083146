// The height of the water as colour, for tests: height, and the place from the eye, m.
#define OWN_LIGHT
#include "sea.glsl"

void surface(inout Surface s)
{
    s.albedo = vec3(0.0);
    s.emission = vec3(sea_height(sea_place(s.position)), s.position.xz);
}

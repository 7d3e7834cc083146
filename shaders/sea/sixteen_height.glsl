// As height.glsl, for the sea of phones and light PCs.
#define OWN_LIGHT
#include "sea.glsl"
#include "sea/sixteen.glsl"

void surface(inout Surface s)
{
    s.albedo = vec3(0.0);
    s.emission = vec3(sixteen(sea_place(s.position), 0.0, vec2(0.0)).y, s.position.xz);
}

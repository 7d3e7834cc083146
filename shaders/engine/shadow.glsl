// What a mesh leaves in the shadow atlas: its depth alone.
#ifdef CUT
#include "engine/frame.glsl"
in vec4 v_uv;
in vec4 v_color;
uniform sampler2D albedo_texture;
uniform vec4 albedo;
uniform float threshold;
#endif

void main()
{
#ifdef CUT
    if (albedo.a * v_color.a * texture(albedo_texture, v_uv.xy).a < threshold) discard;
#endif
}

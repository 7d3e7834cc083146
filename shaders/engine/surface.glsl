// The surface half of every program that draws meshes.
#include "engine/frame.glsl"
#include "engine/light.glsl"

in vec3 v_position;
in vec3 v_normal;
in vec4 v_uv;
in vec4 v_color;
in vec3 v_local;
in vec3 v_local_normal;
in float v_role;
flat in vec4 v_data;
flat in vec3 v_size;

uniform sampler2D albedo_texture;
uniform sampler2D emission_texture;
uniform vec4 albedo;
uniform vec3 finish;    // roughness, metallic, specular
uniform vec4 emission;  // linear; w: the factor on colour and texture
uniform float threshold;
#ifndef FITTED
uniform float has_fog;
uniform vec3 textured;  // what has no texture asks for none: each costs as much as a light; z: show back faces
#endif

out vec4 result;

#ifdef HAS_SURFACE
#define VARYING in
#include PROGRAM
#endif

#ifdef FADES
uniform vec2 fade;  // m at which an instance is gone, and over which it dissolves
flat in float v_distance;

// In a fixed pattern of pixels, so that nothing need be blended.
bool dissolved()
{
    float left = (fade.x - v_distance) / fade.y;
    uvec2 p = uvec2(gl_FragCoord.xy);
    uint n = ((p.x ^ p.y) & 1u) << 3u | (p.y & 1u) << 2u | ((p.x ^ p.y) & 2u) | (p.y & 2u) >> 1u;
    return left < (float(n) + 0.5) / 16.0;
}
#endif

void main()
{
#ifdef FADES
    if (dissolved()) discard;
#endif
    vec4 base = albedo * v_color;
    if (textured.x > 0.0) base *= texture(albedo_texture, v_uv.xy);
    Surface s;
    s.albedo = base.rgb;
    s.alpha = base.a;
    s.normal = normalize(v_normal);
#ifdef TWO_SIDED
    if (!gl_FrontFacing) s.normal = -s.normal;
#endif
    s.roughness = finish.x;
    s.metallic = finish.y;
    s.specular = finish.z;
    s.emission = emission.rgb * emission.w;
    if (textured.y > 0.0) s.emission += texture(emission_texture, v_uv.xy).rgb * emission.w;
    s.occlusion = 1.0;
    s.reach = vec3(1.0);
    s.walled = 1e6;
    s.around = s.mirrored = vec3(0.0);
    s.uv = v_uv.xy;
    s.uv2 = v_uv.zw;
    s.position = v_position;
    s.local = v_local;
    s.local_normal = v_local_normal;
    s.size = v_size;
    s.view = normalize(-v_position);
    s.data = v_data;
    s.role = v_role;
#ifdef HAS_SURFACE
    surface(s);
#endif
#ifdef CUT
    if (s.alpha < threshold) discard;
#endif
#if defined(UNLIT) || defined(OWN_LIGHT)
    vec3 color = s.albedo + s.emission;
#else
    vec3 color = lit(s);
#endif
    if (has_fog > 0.0) color = fogged(color, v_position);
    if (textured.z > 0.0 && !gl_FrontFacing) color = vec3(8.0, 0.0, 8.0);
    result = vec4(color, s.alpha);
}

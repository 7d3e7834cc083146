// A disc of constant size on screen, one an instance.
#include "engine/frame.glsl"

layout(location = 0) in vec4 in_place;  // w: size
layout(location = 1) in vec4 in_color;  // w: 1 for a halo

uniform mat4 projection;

out vec2 v_place;
flat out vec4 v_color;

void main()
{
    v_place = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    v_color = in_color;
    vec3 p = in_place.xyz;
    p.y -= earth_drop(p.xz);
    gl_Position = projection * vec4(p, 1.0);
    // the picture is 2 high in clip space, and 2 eye.w high at 1 m
    float half_size = max(in_place.w * 0.5 / eye.w, 1.5 / clock.z);
    gl_Position.xy += v_place * vec2(half_size / forward.w, half_size) * gl_Position.w;
}

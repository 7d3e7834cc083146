// A disc of constant size on screen, one an instance.
#define BANKS
#include "engine/frame.glsl"
#include "engine/horizon.glsl"

layout(location = 0) in vec4 in_place;  // w: size
layout(location = 1) in vec4 in_color;  // w: 1 for a halo

uniform mat4 projection;

out vec2 v_place;
flat out vec4 v_color;
out vec3 v_at;            // on the disc, relative to the eye
flat out vec2 v_depth;    // from clip space to the depth buffer: factor, offset
flat out float v_crest;   // m over the water that may not cut the disc; under the horizon it may

void main()
{
    v_place = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    v_color = in_color;
    vec3 p = in_place.xyz;
    p.y -= earth_drop(p.xz);
    v_color.rgb *= past_banks(p);
    gl_Position = projection * vec4(p, 1.0);
    // the picture is 2 high in clip space, and 2 eye.w high at 1 m
    float half_size = max(in_place.w * 0.5 / eye.w, 1.5 / clock.z);
    vec2 corner = v_place * vec2(half_size / forward.w, half_size) * gl_Position.w;
    gl_Position.xy += corner;


    vec3 right = vec3(projection[0].x, projection[1].x, projection[2].x), up = vec3(projection[0].y, projection[1].y, projection[2].y);
    v_at = p + right * corner.x / dot(right, right) + up * corner.y / dot(up, up);
    vec3 near = vec3(projection[0].z, projection[1].z, projection[2].z);
    v_depth = dot(near, forward.xyz) < 0.0 ? vec2(1.0, 0.0) : vec2(0.5);  // 1 to 0 with distance; else -1 to 1
    v_crest = to_water(p, 0.0) < 1.0 ? -1.0 : 1.5;
}

// A disc of constant size on screen, one an instance.
#include "engine/frame.glsl"

layout(location = 0) in vec4 in_place;  // w: size
layout(location = 1) in vec4 in_color;  // w: 1 for a halo

uniform mat4 projection;

out vec2 v_place;
flat out vec4 v_color;

// The share of the way to a point at which one meets the water; 1 or more: one doesn't.
float to_water(vec3 p, float crest)
{
    float fall = earth_drop(p.xz), high = eye.y - crest, root = p.y * p.y - 4.0 * fall * high;
    return p.y >= 0.0 || high <= 0.0 || root < 0.0 ? 1.0 : 2.0 * high / (sqrt(root) - p.y);
}

void main()
{
    v_place = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    v_color = in_color;
    vec3 p = in_place.xyz;
    p.y -= earth_drop(p.xz);
    gl_Position = projection * vec4(p, 1.0);
    // the picture is 2 high in clip space, and 2 eye.w high at 1 m
    float half_size = max(in_place.w * 0.5 / eye.w, 1.5 / clock.z);
    vec2 corner = v_place * vec2(half_size / forward.w, half_size) * gl_Position.w;
    gl_Position.xy += corner;

    // The glow of a low light reaches down over the nearer water, which would cut it: there it leans toward the eye.
    if (to_water(p, 0.0) < 1.0) return;
    vec3 right = vec3(projection[0].x, projection[1].x, projection[2].x), up = vec3(projection[0].y, projection[1].y, projection[2].y);
    p += right * corner.x / dot(right, right) + up * corner.y / dot(up, up);
    float t = to_water(p, 1.5);
    vec4 nearer = projection * vec4(p * 0.98 * t, 1.0);
    if (t < 1.0) gl_Position.z = nearer.z / nearer.w * gl_Position.w;
}

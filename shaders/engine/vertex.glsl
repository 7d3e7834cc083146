// The vertex half of every program that draws meshes.
#include "engine/frame.glsl"

layout(location = 0) in vec3 in_position;
layout(location = 1) in vec3 in_normal;
layout(location = 2) in vec4 in_uv;
layout(location = 3) in vec4 in_color;
layout(location = 4) in float in_role;
layout(location = 5) in vec3 in_x;
layout(location = 6) in vec3 in_y;
layout(location = 7) in vec3 in_z;
layout(location = 8) in vec3 in_place;
layout(location = 9) in vec4 in_data;
layout(location = 10) in vec4 in_tint;

uniform mat4 node;         // of a list of instances, relative to the eye
uniform mat4 projection;   // of this pass: the eye's or a shadow's
uniform float vertex_color;

out vec3 v_position;
out vec3 v_normal;
out vec4 v_uv;
out vec4 v_color;
out vec3 v_local;
out vec3 v_local_normal;
out float v_role;
flat out vec4 v_data;
flat out vec3 v_size;
#ifdef FADES
flat out float v_distance;
#endif

struct Vertex {
    vec3 position, normal;  // in the mesh
    vec2 uv, uv2;
    vec4 color;             // linear, with the instance's
    float role;
    vec4 data;              // the instance's own four values
};

mat4x3 model;  // from the mesh to positions relative to the eye

vec3 relative(vec3 p) { return model * vec4(p, 1.0); }
vec3 in_world(vec3 p) { return relative(p) + eye.xyz; }

#ifdef HAS_VERTEX
#define VARYING out
#include PROGRAM
#endif

void main()
{
    model = mat4x3(node * mat4(vec4(in_x, 0.0), vec4(in_y, 0.0), vec4(in_z, 0.0), vec4(in_place, 1.0)));
#ifdef FACING
    // Turned toward the eye, as large as the model's axes say.
    vec3 sizes = vec3(length(model[0]), length(model[1]), length(model[2]));
#ifdef CONSTANT_SIZE
    sizes *= max(dot(model[3], forward.xyz), 0.1);
#endif
    vec3 to_eye = FACING == 2 ? vec3(-model[3].x, 0.0, -model[3].z) : -model[3];
    vec3 fz = normalize(to_eye + vec3(0.0, 0.0, 1e-6)), fx = normalize(cross(vec3(0.0, 1.0, 0.0), fz));
    model = mat4x3(fx * sizes.x, cross(fz, fx) * sizes.y, fz * sizes.z, model[3]);
#endif
    Vertex v = Vertex(in_position, in_normal, in_uv.xy, in_uv.zw,
        vec4(mix(vec3(1.0), linear(in_color.rgb), vertex_color) * linear(in_tint.rgb),
            mix(1.0, in_color.a, vertex_color) * in_tint.a),
        in_role, in_data);
#ifdef HAS_VERTEX
    vertex(v);
#endif
    v_position = relative(v.position);
    // Under an uneven scale a normal turns the other way; squared lengths undo the scale twice.
    vec3 scale = vec3(dot(model[0], model[0]), dot(model[1], model[1]), dot(model[2], model[2]));
    v_normal = mat3(model[0], model[1], model[2]) * (v.normal / max(scale, 1e-12));
    v_uv = vec4(v.uv, v.uv2);
    v_color = v.color;
    v_local = v.position;
    v_local_normal = v.normal;
    v_role = v.role;
    v_data = v.data;
    v_size = sqrt(scale);
#ifdef FADES
    v_distance = length(model[3]);
#endif
    vec3 p = v_position;
    p.y -= earth_drop(p.xz);
    gl_Position = projection * vec4(p, 1.0);
}

// Water in the air. Its data: 0 a sheet, 0.5 mist, 1 a drop; a seed; its age from 0 to 1; how dense it is.
#ifdef VERTEX
// Turned about the way it flies until it faces the eye, and never seen quite end on.
void vertex(inout Vertex v)
{
    vec3 to_eye = normalize(-model[3]);
    float width = length(model[0]), size = length(model[1]);
    vec3 up = model[1] - to_eye * dot(model[1], to_eye);
    float seen = length(up);
    up = seen > 0.001 ? up / seen : normalize(cross(to_eye, vec3(0.31, 0.0, 0.95)));
    model = mat4x3(cross(up, to_eye) * width, up * max(seen, min(size, 0.8 * width)), to_eye, model[3]);
}
#else
#include "noise.glsl"

void surface(inout Surface s)
{
    vec2 at = s.uv * 2.0 - 1.0, from = vec2(s.data.y * 91.0, s.data.y * 57.0);
    float age = s.data.z, cover;
    if (s.data.x > 0.75)
        cover = (1.0 - at.x * at.x) * (1.0 - at.y * at.y);
    else {
        float large = cloud(s.uv * vec2(3.0, 2.0) + from), fine = cloud(s.uv * vec2(11.0, 6.0) + from);
        float rim = length(at) + 0.5 * (large - 0.5) + 0.22 * (fine - 0.5);
        cover = 1.0 - smoothstep(0.35, 0.92, rim);
        if (s.data.x > 0.25)
            cover *= 0.14 + 0.3 * large * fine;
        else {
            // threads along its way that part as it ages, until drops are left
            float thread = 0.5 * large + 0.3 * fine + 0.2 * cloud(s.uv * vec2(26.0, 9.0) + from);
            float tear = mix(0.24, 0.56, age);
            float drops = smoothstep(0.66, 0.85, cloud(s.uv * vec2(47.0, 39.0) + from));
            cover *= 0.72 * smoothstep(tear, tear + 0.26, thread) + 0.4 * drops * smoothstep(tear - 0.3, tear, thread);
        }
    }
    s.albedo = vec3(0.80, 0.84, 0.85);
    s.alpha *= cover * s.data.w;
    s.normal = vec3(0.0, 1.0, 0.0);  // it scatters what falls on it to all sides
    s.around = 0.5 * flash_light.rgb;
    s.roughness = 1.0;
    s.specular = 0.0;
}
#endif

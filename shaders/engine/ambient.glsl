// What the whole sky sheds on a wall that looks in one direction.
in vec2 place;
uniform vec3 corner, right, up;
uniform samplerCube sky_map;

out vec4 result;

void main()
{
    vec3 n = normalize(corner + right * place.x + up * place.y), sum = vec3(0.0);
    float weights = 0.0;
    for (int face = 0; face < 6; ++face)
        for (int i = 0; i < 64; ++i) {
            vec2 q = (vec2(float(i & 7), float(i >> 3)) + 0.5) / 4.0 - 1.0;
            vec3 d = face == 0 ? vec3(1.0, q) : face == 1 ? vec3(-1.0, q) : face == 2 ? vec3(q.x, 1.0, q.y)
                : face == 3 ? vec3(q.x, -1.0, q.y) : face == 4 ? vec3(q, 1.0) : vec3(q, -1.0);
            float length2 = dot(d, d), w = max(dot(d, n), 0.0) / (length2 * length2);
            if (w <= 0.0) continue;
            sum += w * textureLod(sky_map, d, log2(float(textureSize(sky_map, 0).x)) - 3.0).rgb;
            weights += w;
        }
    result = vec4(sum / weights, 1.0);
}

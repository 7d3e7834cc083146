// How much of the sky what stands close by hides, from the depth of the picture alone.
in vec2 place;
uniform sampler2D light;    // the depth
uniform vec4 projection;    // slopes of the picture's edges, then what turns depth into metres

out vec4 result;

vec3 seen(vec2 p)
{
    // from the middle of a pixel, or a level floor hides itself
    vec2 size = vec2(textureSize(light, 0));
    p = (floor(p * size) + 0.5) / size;
    float z = projection.w / (textureLod(light, p, 0.0).r + projection.z);
    return vec3((p * 2.0 - 1.0) * projection.xy, -1.0) * z;
}

void main()
{
    vec3 p = seen(place);
    result = vec4(1.0);
    if (-p.z > 400.0) return;
    vec2 px = 1.0 / vec2(textureSize(light, 0));
    vec3 right = seen(place + vec2(px.x, 0.0)) - p, left = p - seen(place - vec2(px.x, 0.0));
    vec3 up = seen(place + vec2(0.0, px.y)) - p, down = p - seen(place - vec2(0.0, px.y));
    vec3 n = normalize(cross(abs(right.z) < abs(left.z) ? right : left, abs(up.z) < abs(down.z) ? up : down));

    float reach = clamp(2.0 / (-p.z * projection.y * 2.0), 0.01, 0.12);  // 2 m, as a share of the picture
    ivec2 cell = ivec2(gl_FragCoord.xy) & 3;  // 16 turns, which the blur brings together again
    float turn = float((cell.x * 4 + cell.y) * 7 & 15) * 0.3926991;
    float hidden = 0.0;
    for (int i = 0; i < 8; ++i) {
        float a = turn + float(i) * 2.3999632;
        vec2 off = vec2(cos(a) * projection.y / projection.x, sin(a)) * reach * sqrt((float(i) + 0.5) / 8.0);
        vec3 to = seen(place + off) - p;
        float d2 = dot(to, to);
        hidden += max(dot(n, to) * inversesqrt(d2 + 1e-4) - 0.15, 0.0) * max(1.0 - d2 / 4.0, 0.0);
    }
    result = vec4(vec3(mix(clamp(1.0 - hidden * 0.35, 0.0, 1.0), 1.0, smoothstep(150.0, 400.0, -p.z))), 1.0);
}

// Lays the blurred occlusion over the picture, which is multiplied by it.
in vec2 place;
uniform sampler2D light;

out vec4 result;

void main()
{
    vec2 px = 1.0 / vec2(textureSize(light, 0));
    float sum = 0.0;
    for (int y = 0; y < 2; ++y)
        for (int x = 0; x < 2; ++x) sum += texture(light, place + px * (vec2(x, y) * 2.0 - 1.0)).r;
    result = vec4(vec3(sum * 0.25), 1.0);
}

// Lays the blurred occlusion over the picture, which is multiplied by it.
in vec2 place;
uniform sampler2D light;

out vec4 result;

void main()
{
    // The 4 x 4 around a corner between texels: all 16 turns, once each.
    vec2 size = vec2(textureSize(light, 0)), px = 1.0 / size, corner = floor(place * size + 0.5) * px;
    float sum = 0.0;
    for (int y = 0; y < 2; ++y)
        for (int x = 0; x < 2; ++x) sum += texture(light, corner + px * (vec2(x, y) * 2.0 - 1.0)).r;
    result = vec4(vec3(sum * 0.25), 1.0);
}

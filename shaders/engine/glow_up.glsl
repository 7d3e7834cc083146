// Doubles a blurred picture and lays it over the next finer one.
in vec2 place;
uniform sampler2D light;

out vec4 result;

void main()
{
    vec2 px = 0.5 / vec2(textureSize(light, 0));
    result = vec4(0.25
            * (texture(light, place + px).rgb + texture(light, place - px).rgb
                + texture(light, place + vec2(px.x, -px.y)).rgb + texture(light, place + vec2(-px.x, px.y)).rgb),
        1.0);
}

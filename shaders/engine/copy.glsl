in vec2 place;
uniform sampler2D light;

out vec4 result;

void main() { result = vec4(texture(light, place).rgb, 1.0); }

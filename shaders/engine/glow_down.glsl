// Halves a picture of light; the first time only what is brighter than the threshold remains.
in vec2 place;
uniform sampler2D light;
uniform float threshold;  // 0 after the first time

out vec4 result;

void main()
{
    vec2 px = 1.0 / vec2(textureSize(light, 0));
    vec3 c = 0.25
        * (texture(light, place + px * vec2(-0.9, -0.9)).rgb + texture(light, place + px * vec2(0.9, -0.9)).rgb
            + texture(light, place + px * vec2(-0.9, 0.9)).rgb + texture(light, place + px * vec2(0.9, 0.9)).rgb);
    if (threshold > 0.0) {
        float bright = max(c.r, max(c.g, c.b));
        c *= max(bright - threshold, 0.0) / max(bright, 1e-4) + 0.04;
        c = min(c, vec3(24.0));  // the sun's disc alone must not fill the picture
    }
    result = vec4(c, 1.0);
}

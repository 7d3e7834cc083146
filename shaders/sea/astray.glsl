// Over miles a few waves make a lattice. Far from the eye each strays by itself, led by two noises.
vec2 wander(vec2 at) { return textureLod(patches, at / 1024.0, 5.0).rg - 0.5; }

vec2 astray(vec2 at)
{
    float far = smoothstep(250.0, 2500.0, length(vec3(at - eye.xz + sea_now.xy, eye.y)));
    return wander(at) * far;
}

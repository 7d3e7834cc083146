// What is made of steel in a harbour, one material for all of it: paint that weather has dulled and that runs with
// rust, bare metal, the rubber of fenders, and the glass of floodlights, which glows in its own colour by night.
uniform sampler2D grain;
uniform float night;

const float METAL = 0.5, LENS = 4.5, RUBBER = 5.5;  // roles from there on

void surface(inout Surface s)
{
    vec3 p = s.local * s.size;
    bool lies = abs(s.local_normal.y) > 0.7;
    vec2 at = lies ? p.xz : vec2(p.x + p.z, p.y);
    float patches = texture(grain, at / 7.3).r, fine = texture(grain, at * 0.8).r;
    if (s.role > RUBBER) {
        s.albedo *= 0.8 + 0.5 * patches;
        s.roughness = 0.95, s.specular = 0.3;
    } else if (s.role > LENS) {
        s.emission = s.albedo * 6.0 * night;
        s.roughness = 0.25;
    } else {
        float runs = lies ? 0.0 : texture(grain, vec2(at.x * 0.45, at.y * 0.018)).r;
        float rust = smoothstep(0.66, 0.86, 0.6 * runs + 0.4 * patches);
        s.albedo *= 0.9 + 0.16 * patches + 0.06 * (fine - 0.5);
        s.albedo = mix(s.albedo, vec3(0.13, 0.055, 0.025), 0.45 * rust);
        bool bare = s.role > METAL;
        s.roughness = (bare ? 0.4 : 0.52) + 0.2 * rust;
        s.metallic = bare ? 0.5 : 0.0;
    }
}

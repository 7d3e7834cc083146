// Exhaust over a funnel: puffs that rise, bend to leeward, widen and are gone. Each square of the mesh is one; its z
// says which, 0 to 1. Drawn in the world's axes from the pipe's mouth.
#define OWN_LIGHT
uniform sampler2D noise_map;
uniform vec4 motion;  // m/s of the air past the ship, east and south; s; load 0 to 1

VARYING vec3 puff;    // age 0 to 1, which one, distance in its own sizes

#ifdef VERTEX
void vertex(inout Vertex v)
{
    const float LIFE = 7.0;  // s
    float turn = motion.z / LIFE + v.position.z, age = fract(turn), seconds = LIFE * age * sqrt(age);  // close together at the mouth
    float wind = length(motion.xy);
    // It leaves the pipe at 15 m/s and takes up the wind's speed within a second or two.
    float up = (5.0 + 9.0 * motion.w) * (1.0 - exp(-seconds * (0.35 + 0.06 * wind))) / (0.35 + 0.06 * wind) + 0.5 * seconds;
    vec2 along = motion.xy * (seconds - 0.9 * (1.0 - exp(-seconds / 0.9)));
    float id = floor(turn) + 24.0 * v.position.z, size = 1.1 + 1.1 * seconds + 0.10 * wind * seconds;
    vec3 middle = vec3(along.x, up, along.y) + 0.25 * size * vec3(sin(id * 2.4), 0.6 * sin(id * 4.1), cos(id * 3.3));
    vec3 to_eye = normalize(-relative(middle)), right = normalize(cross(vec3(0.0, 1.0, 0.0), to_eye));
    v.uv = v.position.xy;
    v.position = middle + (right * v.position.x + cross(to_eye, right) * v.position.y) * size;
    puff = vec3(age, id, size);
}
#else
void surface(inout Surface s)
{
    float r = length(s.uv), turn = puff.y * 1.7;
    vec2 q = mat2(cos(turn), sin(turn), -sin(turn), cos(turn)) * s.uv * 0.17 + puff.y * 0.37;
    float torn = texture(noise_map, q).r * 0.7 + texture(noise_map, q * 2.9).r * 0.3;
    float age = puff.x, thin = smoothstep(0.0, 0.04, age) * (1.0 - age) * (1.0 - age);
    s.alpha = 0.32 * motion.w * thin * smoothstep(1.0, 0.25, r + 0.55 * (0.5 - torn)) * (0.45 + 0.9 * torn);
    vec3 air = textureLod(sky_ambient, vec3(0.0, 1.0, 0.0), 0.0).rgb * ambient.w + ambient.rgb;
    vec3 light = air + 0.3 * sun_light.rgb * max(sun_direction.y + 0.1, 0.0) + flash_light.rgb * 0.3;
    s.albedo = light * mix(vec3(0.10, 0.095, 0.09), vec3(0.3, 0.29, 0.28), smoothstep(0.0, 0.6, age));
}
#endif

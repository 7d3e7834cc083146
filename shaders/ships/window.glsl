// Windows that one can look through, from both sides. From afar, where no room is drawn behind them, they are dark
// like any pane.
#define OWN_LIGHT

// Dried spray on the glass, in smears: one sees it when the sun stands behind.
vec3 salt(Surface s)
{
    float toward = max(dot(-s.view, sun_direction.xyz), 0.0);
    vec2 p = vec2(s.local.x + s.local.z, s.local.y);
    float smears = 0.6 + 0.25 * sin(3.1 * p.x + 1.7 * sin(2.3 * p.y)) + 0.15 * sin(11.0 * p.x - 7.0 * p.y + 2.0 * sin(5.0 * p.y));
    return sun_light.rgb * (smears * (0.035 * pow(toward, 10.0) + 0.12 * pow(toward, 70.0)));
}

void surface(inout Surface s)
{
    float nv = min(abs(dot(s.normal, s.view)), 1.0), mirror = 0.04 + 0.96 * pow(1.0 - nv, 5.0);
    float far = smoothstep(150.0, 330.0, length(s.position));
    // Their faces look into the room, and from there they mirror the room: clouds in them would hang over the sea ahead.
    vec3 sky = gl_FrontFacing ? 0.2 * sky_light(vec3(0.0, 1.0, 0.0), 1.0) : sky_light(reflect(-s.view, s.normal), 0.05);
    s.alpha = mix(mirror + 0.05, 1.0, far);
    s.albedo = mix((sky * mirror + salt(s)) / s.alpha, sky * 0.3 + vec3(0.002, 0.003, 0.004), far);
}

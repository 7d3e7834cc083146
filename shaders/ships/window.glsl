// Windows that one can look through, from both sides. From afar, where no room is drawn behind them, they are dark
// like any pane.
#define OWN_LIGHT
void surface(inout Surface s)
{
    float nv = min(abs(dot(s.normal, s.view)), 1.0), mirror = 0.04 + 0.96 * pow(1.0 - nv, 5.0);
    float far = smoothstep(150.0, 330.0, length(s.position));
    vec3 sky = sky_light(reflect(-s.view, s.normal), 0.05);
    s.alpha = mix(mirror + 0.05, 1.0, far);
    s.albedo = mix(sky * mirror / s.alpha, sky * 0.3 + vec3(0.002, 0.003, 0.004), far);
}

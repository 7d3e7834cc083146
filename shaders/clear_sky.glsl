// A plain sky for scenes without weather: `zenith`, `horizon` and `ground` are its colours.
uniform vec3 zenith, horizon, ground;

vec3 sky(vec3 d)
{
    vec3 c = mix(horizon, zenith, pow(clamp(d.y, 0.0, 1.0), 0.45));
    c = mix(c, ground, smoothstep(0.0, -0.02, d.y));
    float s = max(dot(d, sun_direction.xyz), 0.0);
    return c + sun_light.rgb * (0.12 * pow(s, 12.0) + 30.0 * smoothstep(0.99998, 0.99999, s)) * step(0.0, d.y);
}

// The guide's plan on the sea: soft bands, dashed or pulsing. They lie on the crests, so that no wave cuts them.
uniform float night;
uniform float drawn;      // 0 to 1
uniform float crest;      // m
uniform float bright;     // as bright as the sea about them
uniform vec4 observer;    // the own ship's place, x and z, and where her bow points

VARYING vec2 across;      // metres along the band; 0 to 1 from edge to edge
VARYING vec2 pattern;     // the period of its dashes in metres, 0: none; whether it pulses
VARYING vec2 place;

#ifdef VERTEX
void vertex(inout Vertex v)
{
    across = v.uv;
    pattern = v.uv2;
    place = in_world(v.position).xz;
    // Nearer to the eye along its line of sight: the picture stays the same.
    float high = max(eye.y - v.position.y, 0.1);
    v.position -= relative(v.position) * clamp((crest - v.position.y) / high, 0.0, 0.7);
}
#else
void surface(inout Surface s)
{
    float inward = 1.0 - abs(2.0 * across.y - 1.0);
    s.alpha *= pow(smoothstep(0.0, 0.8, inward), mix(0.8, 2.2, night));
    if (pattern.x > 0.0 && fract(across.x / pattern.x) > 0.55) s.alpha = 0.0;

    // The route begins ahead of her; what lies off to the side stays.
    if (abs(pattern.x - 46.0) < 1.0) {
        vec2 off = place - observer.xy;
        float ahead = dot(off, observer.zw), beside = abs(dot(off, vec2(-observer.w, observer.z)));
        s.alpha *= 1.0 + (smoothstep(-38.0, 95.0, ahead) - 1.0) * (1.0 - smoothstep(80.0, 155.0, beside));
    }
    if (pattern.y > 0.5) s.alpha *= 0.6 + 0.4 * sin(2.6 * clock.x);
    s.albedo *= bright;
    s.alpha = clamp(s.alpha * drawn * mix(1.0, 1.25, night), 0.0, 1.0);
}
#endif

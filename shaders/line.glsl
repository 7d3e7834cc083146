// Rails and wires: Batch::line(). A flat band that turns toward the eye and is lit as if it were round. Where
// it would be thinner than a pixel it stays a pixel wide and fades. One with a uv2.x, m, fades as if it were so wide, and
// grows upward, for the sea hides what lies below its foot: the hull of a small craft. An instance's data.x is the
// share by which it is thinner at its far end.
VARYING float place;  // across, in pixels from its middle
VARYING float reach;  // half its true width in pixels
VARYING vec3 aside;
VARYING vec3 outward;

#ifdef VERTEX
void vertex(inout Vertex v)
{
    vec3 at = relative(v.position), axis = normalize(mat3(model[0], model[1], model[2]) * v.normal);
    float scale = length(model[0]), pixel = max(length(at), 0.1) * 2.0 * eye.w / clock.z;
    aside = normalize(cross(axis, -at) + vec3(1e-7));
    outward = cross(aside, axis);
    reach = v.uv.y * (1.0 + v.data.x * v.position.z) * scale / pixel;
    float grown = clamp(v.uv2.x * scale / pixel, reach, max(reach, 0.6)) - reach;
    reach += grown;
    float drawn = max(reach, 0.5) + 0.5;
    place = v.uv.x * drawn;
    v.position += transpose(mat3(model[0], model[1], model[2])) * aside * ((v.uv.x * drawn + sign(aside.y) * grown) * pixel / (scale * scale));
}
#else
void surface(inout Surface s)
{
    float width = max(reach, 0.5), u = clamp(place / width, -1.0, 1.0);
    s.normal = normalize(aside * u + outward * sqrt(1.0 - u * u * 0.98));
    s.alpha = clamp(width - abs(place) + 0.5, 0.0, 1.0) * min(reach / 0.5, 1.0);
}
#endif

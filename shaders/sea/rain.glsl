// Rain round the eye, falling through the world: a box of drops that repeats itself, so that it goes on wherever the
// eye goes. Each is drawn as long as its way within a moment. In the mesh it has a place of 0 to 1, the corner of its
// streak as uv, and in uv2.x how hard it must rain for it to fall.
#define OWN_LIGHT
uniform vec3 fallen;     // how far the box has come against the eye, in boxes
uniform vec4 fall;       // m/s, of a drop as the ship sees it; w: how hard it rains, 0 to 1
uniform mat4 house;      // from the eye into the wheelhouse, where its roof and walls keep the rain off
uniform vec3 house_low, house_high;

#ifdef VERTEX
const vec3 BOX = vec3(52.0, 30.0, 52.0);  // m

// Whether walls or roof stand in a drop's way to p.
bool sheltered(vec3 p)
{
    vec3 at = (house * vec4(p, 1.0)).xyz, way = -mat3(house) * fall.xyz + vec3(1e-5);
    vec3 a = (house_low - at) / way, b = (house_high - at) / way, from = min(a, b), to = max(a, b);
    return min(min(to.x, to.y), to.z) > max(max(max(from.x, from.y), from.z), 0.0);
}

void vertex(inout Vertex v)
{
    vec3 p = (fract(v.position + fallen) - 0.5) * BOX;
    vec3 edge = 1.0 - smoothstep(0.4, 0.5, abs(p) / BOX);
    float d = length(p), pixel = 2.0 * eye.w / clock.z * d, wide = 0.006 + 0.0016 * d;
    float falls = step(v.uv2.x, fall.w) * edge.x * edge.y * edge.z * smoothstep(0.6, 2.5, d);
    if (falls <= 0.0 || sheltered(p)) {
        v.position = vec3(0.0, 1e4, 0.0);
        v.color.a = 0.0;
        return;
    }
    vec3 across = normalize(cross(fall.xyz, p) + vec3(1e-5));
    float drawn = max(wide, 1.3 * pixel);
    v.position = p + fall.xyz * (0.055 * (v.uv.y - 0.5)) + across * (drawn * (v.uv.x - 0.5));
    v.color.a *= falls * min(wide / drawn, 1.0);
}
#else
void surface(inout Surface s)
{
    vec2 soft = 1.0 - abs(s.uv * 2.0 - 1.0);
    s.alpha *= min(soft.x * 2.0, 1.0) * smoothstep(0.0, 0.6, soft.y);
    // A drop holds a small picture of all the sky, turned over.
    vec3 air = textureLod(sky_ambient, vec3(0.0, 1.0, 0.0), 0.0).rgb * ambient.w + ambient.rgb;
    s.albedo = air * 1.4 + flash_light.rgb * 0.35;
}
#endif

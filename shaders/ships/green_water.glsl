// A green sea on a forecastle. The sheet's uv: m to starboard and aft of the stem. Where uv2.x is 1 water falls from an
// edge: m along it and down, and how far aft it is.
#include "noise.glsl"
uniform sampler2D relief;  // the deck from above: what stands in the way; where that parts the water
uniform vec3 deck;         // m: her beam, the forecastle's length, the bulwark
uniform vec4 sea;          // s since it came; m deep at the stem now; her roll and pitch, -1 to 1
uniform float gone;        // m that its front has gone aft

// m that the water's front still has to go to a place, below 0 where it has come. It comes over the bulwark on both bows.
float ahead(vec2 at)
{
    float bows = 0.45 * deck.y * min(4.0 * at.x * at.x / (deck.x * deck.x), 1.0);
    return at.y - bows - 0.6 - gone + 2.4 * (cloud(vec2(0.5 * at.x + 3.0, 0.35 * at.y + 1.7 * sea.x)) - 0.5);
}
float run() { return 16.0 * (1.0 - exp(-sea.x / 2.0)); }          // m that the water has gone aft
float rest() { return min(sea.y / deck.z, 1.0); }                 // of what fills her bulwark

// m over the deck. It heaps up against what stands in its way and is low behind it.
float depth(vec2 at)
{
    vec2 gear = textureLod(relief, vec2(at.x / deck.x + 0.5, at.y / deck.y), 0.0).rg;
    float here = 1.0 - smoothstep(-2.6, 0.0, ahead(at)), aft = clamp(at.y / deck.y, 0.0, 1.0);
    float body = sea.y * mix(1.0, 0.42, aft), film = 0.10 * (1.0 - smoothstep(1.5, 9.0, sea.x));
    float deep = body * (1.0 - 0.6 * gear.g + 0.75 * gear.r) + film;
    deep *= 1.0 + 0.9 * sea.z * at.x / deck.x + 0.5 * sea.w * (aft - 0.5);
    deep += 0.22 * body * (cloud(vec2(0.45 * at.x, 0.6 * (at.y - run()))) - 0.5);
    return max(deep * here, 0.0);
}

#ifdef VERTEX
void vertex(inout Vertex v)
{
    if (v.uv2.x > 0.5) return;
    float deep = depth(v.uv);
    vec2 slope = vec2(depth(v.uv + vec2(0.5, 0.0)), depth(v.uv + vec2(0.0, 0.5))) - deep;
    v.normal = normalize(vec3(-2.0 * slope.x, 1.0, -2.0 * slope.y));
    v.position += vec3(v.uv2.y * deep, deep + 0.02, 0.0);
}
#else
void surface(inout Surface s)
{
    float white, thick;
    if (s.uv2.x > 0.5) {
        float come = smoothstep(0.0, 4.0, gone - s.uv2.y), left = 0.25 * (1.0 - smoothstep(3.0, 8.5, sea.x)) + 0.75 * rest();
        vec2 at = vec2(3.1 * s.uv.x, 2.0 * sqrt(s.uv.y + 0.1) - 3.2 * sea.x);
        float thread = 0.55 * cloud(at) + 0.45 * cloud(at * vec2(3.7, 2.3));
        thick = 0.85 * come * smoothstep(0.72 - 0.5 * left, 1.0 - 0.5 * left, thread - 0.02 * s.uv.y);
        white = 0.7 + 0.3 * thread;
        s.normal = vec3(0.0, 1.0, 0.0);
    } else {
        float deep = depth(s.uv), body = rest(), to_front = ahead(s.uv);
        vec2 at = vec2(s.uv.x, s.uv.y - run()), gear = textureLod(relief, vec2(s.uv.x / deck.x + 0.5, s.uv.y / deck.y), 0.0).rg;
        float net = 0.45 * cloud(at * vec2(1.3, 0.7)) + 0.33 * cloud(at * vec2(3.9, 2.1) + 5.0) + 0.22 * cloud(at * vec2(9.0, 5.3) + 11.0);
        float first = smoothstep(-7.0, -1.0, to_front) * (1.0 - smoothstep(2.0, 3.5, sea.x));
        float share = 0.22 + 0.6 * first + (0.9 * gear.r + 0.55 * gear.g) * sqrt(body) + 0.1 * body - 0.12 * smoothstep(3.0, 8.0, sea.x);
        white = smoothstep(0.80 - share, 1.08 - share, net);
        thick = max(1.0 - exp(-4.5 * deep), 0.9 * white * smoothstep(0.0, 0.06, deep));
        vec2 bend = vec2(cloud(at * 2.3 + 7.0), cloud(at * 2.3 + 31.0)) - 0.5;
        s.normal = normalize(s.normal + vec3(0.35 * bend.x, 0.0, 0.35 * bend.y));
    }
    s.albedo = mix(vec3(0.020, 0.062, 0.060), vec3(0.74, 0.79, 0.79), white);
    s.roughness = mix(0.12, 0.9, white);
    s.specular = mix(0.5, 0.1, white);
    s.alpha = thick;
}
#endif

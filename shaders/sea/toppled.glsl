// How far crests leant over when the last but one passed: what it left lies there still. That changes slowly from
// place to place, so vertices work it out from the waves as they were.
VARYING float toppled;
uniform float heavy;  // 1 where the wind heaps the sea up or draws foam into streaks
#seldom heavy
float heaped_up() { return heavy > 0.0 ? sea_white.w : 0.0; }
float streaky() { return heavy > 0.0 ? sea_now.z : 0.0; }

#ifdef VERTEX
void remember(inout vec2 leant, vec4 x, vec4 z, vec4 phase, vec4 part, vec2 at)
{
    vec4 since = (0.49849 * sea_left.x) * sqrt(sqrt(x * x + z * z));  // turns: deep water's waves
    vec4 turns = 0.15915494 * (x * at.x + z * at.y + phase) + since;
    leant += vec2(dot(part, swing(turns)), dot(part, swing(turns + 0.25)));
    toppled = length(leant);
}
#endif

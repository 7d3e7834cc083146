// Which ship stirs the water at a place. Vertices find her; pixels work out one wake, not six.
uniform float wakes;           // 1 where ships' may reach
#seldom wakes
flat VARYING vec4 wake_pose;   // her middle, unit vector ahead
flat VARYING vec4 wake_ship;   // her length, beam, speed, strength of the wake; 0: none
flat VARYING float wake_own;   // 1: the own ship

#ifdef VERTEX
void find_wake(vec2 at, float cell)
{
    wake_pose = wake_ship = vec4(0.0), wake_own = 0.0;
    if (wakes == 0.0) return;
    float most = 0.0, margin = 1.5 * cell + 5.0;
    for (int i = 0; i < int(ship_count.x); ++i) {
        vec4 size = ship_size[i];
        Behind b = behind(i, at);
        float x = size.z < 0.0 ? max(b.at.x, size.x - b.at.x) : b.at.x;
        if (x < -2.0 * size.y - margin || x > 40.0 * size.x || abs(b.at.y) > 0.4 * max(x, 0.0) + 1.6 * size.y + margin) continue;
        float off = length(vec2(max(max(-b.at.x, b.at.x - size.x), 0.0), max(abs(b.at.y) - 0.5 * size.y, 0.0)));
        float near = size.y / (size.y + off);
        if (near > most) most = near, wake_pose = ship_pose[i], wake_ship = size, wake_own = i == 0 ? 1.0 : 0.0;
    }
}
#endif

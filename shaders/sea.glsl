// The sea, for every program that touches water: SeaScene fills these rows each frame. Places on it are metres
// east and south of `sea_now.xy`, a point near the eye at which all phases are counted, so that floats suffice
// anywhere and at any time.
const int WAVES = 32;

layout(std140) uniform Rows
{
    vec4 wave_a[47];      // of a wave: direction, amplitude, wave number; the last: breaking limit, whitecap share, chop, slopes too fine to tell
    vec4 wave_b[47];      // how far it wanders off, phase now, slope variance from here on, steepness; the last: breaking deviation, height, downwind
    vec4 wave_f[32];      // the breaking index 1.2 s and 3.2 s ago
    vec4 gust[3];         // wave vector, -, phase now
    vec4 breaking;        // between which wave numbers long crests end
    vec4 sea_now;         // the point of reference; foam streaks 0..1; wind, kn
    vec4 foam_a[32];      // what a wave adds to the breaking index 0.4 s and 0.9 s ago, in deviations: cosine, sine each
    vec4 foam_b[32];      // and 1.6 s and 2.6 s ago
    vec4 ruffled;         // m that gusts have travelled; rank above which the wind lies on the water; ripples between
    vec4 ripple[3];       // three sizes of the slope tile: its place at the point of reference; turn and scale
    vec4 streak[3];       // tiles that lie along the wind: place at the point of reference, scale
    vec4 ship_pose[6];    // middle, unit vector ahead; own ship first
    vec4 ship_size[6];    // length, beam, speed in kn, strength of the wake
    vec4 ship_count;      // how many; points of the own ship's track
    vec4 track_a[20];     // from her stem aft: place, unit vector to the next
    vec4 track_b[20];     // m from the stem, m to the next
    vec4 track_box;       // where to look for her wake: least x, z, most x, z
    vec4 race;            // of her screw: ahead, astern, 0..1; sine of the rudder; m that the water has run aft
    vec4 quay_box[6];     // middle, half width, half length
    vec4 quay_axis[6];    // unit vector across
    vec4 harbour;         // quays; how murky the water is, 0..1
};

float square(float x) { return x * x; }
vec2 sea_place(vec3 position) { return position.xz + (eye.xz - sea_now.xy); }

// Where a quay stands there is no water.
bool in_quay(vec2 at)
{
    for (int i = 0; i < int(harbour.x); ++i) {
        vec2 r = at - quay_box[i].xy, across = quay_axis[i].xy;
        if (abs(dot(r, across)) < quay_box[i].z && abs(dot(r, vec2(-across.y, across.x))) < quay_box[i].w) return true;
    }
    return false;
}
vec2 downwind() { return wave_b[46].zw; }

// m above still water. As WaveField::height.
float sea_height(vec2 at)
{
    float h = 0.0;
    for (int i = 0; i < WAVES; ++i) h += wave_a[i].z * sin(wave_a[i].w * dot(wave_a[i].xy, at) + wave_b[i].y);
    return h;
}

// Over miles 32 waves make a lattice. Far from the eye each wanders off by itself; `patches` is soft noise.
vec3 sea_wander(sampler2D patches, vec2 at)
{
    float far = smoothstep(250.0, 2500.0, length(at - eye.xz + sea_now.xy));
    return (textureLod(patches, at / 1024.0, 2.0).rgb - 0.5) * far;
}

// How the drawn water stands there: crests lean together, so it is moved sideways too. Waves shorter than 2.5
// cells of the mesh are left to the shading.
vec3 sea_shift(vec2 at, float cell, vec3 wander)
{
    vec3 d = vec3(0.0);
    float shortest = 6.2832 / (cell * 2.5);
    for (int i = 0; i < WAVES; ++i) {
        vec4 a = wave_a[i];
        float w = 1.0 - smoothstep(shortest * 0.6, shortest, a.w);
        if (w <= 0.0) break;
        float th = a.w * dot(a.xy, at) + wave_b[i].y + wander[i % 3] * wave_b[i].x;
        vec2 lean = a.xy * (cos(th) * wave_a[46].z);
        d += w * a.z * vec3(lean.x, sin(th), lean.y);
    }
    return d;
}

// Where a point lies behind a ship's stem: m aft of it along her way, m to starboard, m of her length.
vec2 behind(int ship, vec2 at)
{
    vec4 p = ship_pose[ship];
    vec2 rel = at - p.xy, starboard = vec2(-p.w, p.z);
    vec2 straight = vec2(0.5 * ship_size[ship].x - dot(rel, p.zw), dot(rel, starboard));
    int points = int(ship_count.y);
    if (ship > 0 || straight.x < ship_size[0].x || points < 3 || ship_size[0].z < 0.0) return straight;
    if (any(lessThan(at, track_box.xy)) || any(greaterThan(at, track_box.zw))) return vec2(-1e5, 0.0);
    float nearest = 1e9;
    vec2 found = straight;
    for (int i = 1; i < points - 1; ++i) {
        vec4 a = track_a[i], b = track_b[i];
        vec2 r = at - a.xy;
        float along = clamp(dot(r, a.zw), 0.0, b.y);
        vec2 off = r - a.zw * along;
        float d = dot(off, off);
        if (d < nearest) nearest = d, found = vec2(b.x + along, sign(a.z * r.y - a.w * r.x) * -sqrt(d));
    }
    return found;
}

// The waves that a point in the water drags along, x m behind it, y beside: two trains that cross on the arms.
// Their length follows from her speed, the arms' angle doesn't.
float dragged(float x, float y, float k0)
{
    y = max(abs(y), 0.02);
    float spread = x * x - 8.0 * y * y;
    if (x < 1.0 || spread < -0.3 * x * x) return 0.0;
    float root = sqrt(max(spread, 0.0)), inside = smoothstep(-0.3, 0.02, spread / (x * x));
    float t1 = (root - x) / (4.0 * y), t2 = (-root - x) / (4.0 * y);
    float across = 0.3 * sin(k0 * (x + y * t1) * sqrt(1.0 + t1 * t1));
    float along = sin(k0 * (x + y * t2) * sqrt(1.0 + t2 * t2)) * (1.0 - smoothstep(1.2, 2.6, -t2));
    return inside * (across + along) / sqrt(1.0 + 0.25 * k0 * x);
}

// m by which ships raise the water there.
float ship_waves(vec2 at)
{
    float h = 0.0;
    for (int i = 0; i < int(ship_count.x); ++i) {
        vec4 size = ship_size[i];
        float v = abs(size.z) * 0.5144, head = v * v / 19.62;
        if (head < 0.02) continue;
        vec2 q = behind(i, at);
        if (size.z < 0.0) q.x = size.x - q.x;
        float side = abs(q.y) - 0.5 * size.y;
        if (q.x < -2.0 * size.y || side > 0.4 * max(q.x, 0.0) + size.y || q.x > 40.0 * size.x) continue;
        float k0 = 9.81 / (v * v), half_beam = 0.5 * size.y;
        // she parts the water at the stem, and lets it close behind her shoulders
        float bow = length(vec2(q.x - 0.3 * half_beam, max(abs(q.y) - 0.6 * half_beam, 0.0) * 1.2)) / half_beam;
        h += head * (0.42 * exp(-1.6 * bow * bow) - 0.10 * exp(-square(2.0 * q.x / size.x - 1.0) * 3.0) * exp(-max(side, 0.0) / size.y));
        h += 0.4 * head * size.w * (dragged(q.x, q.y, k0) + 0.6 * dragged(q.x - 0.94 * size.x, q.y, k0));
    }
    return h;
}

// m above still water of the surface as it is drawn: crests have come from the side.
float sea_level(vec2 at)
{
    vec2 from = at;
    for (int i = 0; i < 2; ++i) {
        vec3 d = sea_shift(from, 4.0, vec3(0.0));
        from = at - d.xz;
    }
    return sea_shift(from, 4.0, vec3(0.0)).y + ship_waves(from);
}

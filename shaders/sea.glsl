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
    vec4 ship_count;      // how many
};

vec2 sea_place(vec3 position) { return position.xz + (eye.xz - sea_now.xy); }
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

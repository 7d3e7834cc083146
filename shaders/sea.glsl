// The sea, for every program that touches water: SeaScene fills these rows each frame. Places on it are metres
// east and south of `sea_now.xy`, a point near the eye at which all phases are counted, so that floats suffice
// anywhere and at any time.

const int WAVES = 32;

layout(std140) uniform Rows
{
    vec4 wave_a[47];      // of a wave: direction, amplitude, wave number; the last: breaking limit, whitecap share, chop, slopes too fine to tell
    vec4 wave_b[47];      // -, phase now, slope variance from here on, steepness; the last: breaking deviation, height, downwind
    vec4 wave_f[32];      // the breaking index 1.2 s and 3.2 s ago
    vec4 gust[3];         // wave vector, -, phase now
    vec4 breaking;        // between which wave numbers long crests end
    vec4 sea_now;         // the point of reference; foam streaks 0..1; wind, kn
    vec4 horses;          // where a crest breaks: deviations of each index; deviation of that of the short waves
    vec4 ripple[3];       // three sizes of the slope tile: its place at the point of reference; turn and scale
    vec4 ship_pose[6];    // middle, unit vector ahead; own ship first
    vec4 ship_size[6];    // length, beam, speed in kn, strength of the wake
    vec4 ship_count;      // how many
};

vec2 sea_place(vec3 position) { return position.xz + (eye.xz - sea_now.xy); }

// m above still water. As WaveField::height.
float sea_height(vec2 at)
{
    float h = 0.0;
    for (int i = 0; i < WAVES; ++i) h += wave_a[i].z * sin(wave_a[i].w * dot(wave_a[i].xy, at) + wave_b[i].y);
    return h;
}

// How the drawn water stands there: crests lean together, so it is moved sideways too. Waves shorter than 2.5
// cells of the mesh are left to the shading.
vec3 sea_shift(vec2 at, float cell)
{
    vec3 d = vec3(0.0);
    float shortest = 6.2832 / (cell * 2.5);
    for (int i = 0; i < WAVES; ++i) {
        vec4 a = wave_a[i];
        float w = 1.0 - smoothstep(shortest * 0.6, shortest, a.w);
        if (w <= 0.0) break;
        float th = a.w * dot(a.xy, at) + wave_b[i].y;
        vec2 lean = a.xy * (cos(th) * wave_a[46].z);
        d += w * a.z * vec3(lean.x, sin(th), lean.y);
    }
    return d;
}

// Four waves at a time: how they raise the mesh, and how a pixel sees them.

// m of the water that a pixel covers: along the view and across it
struct Pixel {
    vec2 away, across;
    float deep, wide;
    float edge_on;  // times as deep as on level water: so one sees the back of a wave
    vec3 blur;  // what it can't tell of a wave grows with these times x², xz and z² of the wave vector
};

struct Waves {
    vec2 slope;
    float fold;    // how far the water is pushed together: that makes crests sharp
    float clear;   // variance of the slopes that the pixel tells apart
    vec2 lean;     // how far crests lean over, in deviations, and that a quarter of a wave on
    float known;   // variance of it that the pixel tells
    float high;    // m above still water
};

void see(inout Waves w, vec4 x, vec4 z, vec4 lift, vec4 phase, vec4 part, vec2 at, Pixel p)
{
    vec4 k2 = x * x + z * z, left = max(1.0 - x * (p.blur.x * x + p.blur.y * z) - p.blur.z * z * z, vec4(0.0));
    left *= left, left *= left;
    vec4 turns = (x * at.x + z * at.y + phase) * 0.15915494, s = swing(turns) * left, c = swing(turns + 0.25) * left;
    vec4 up = lift * c, steep = lift * sqrt(k2);
    w.slope += vec2(dot(x, up), dot(z, up));
    w.fold += dot(steep, s);
    w.high += dot(lift, s);
    left *= left;
    w.clear += 0.5 * dot(steep * steep, left);
    w.lean += vec2(dot(part, s), dot(part, c));
    w.known += 0.5 * dot(part * part, left);
}

// Crests lean together, so the water is moved sideways too. Waves shorter than 2.5 cells are left to the shading.
vec3 raise(vec4 x, vec4 z, vec4 lift, vec4 phase, vec2 at, float cell)
{
    vec4 th = x * at.x + z * at.y + phase, k = sqrt(x * x + z * z) + 1e-6;
    lift *= 1.0 - smoothstep(1.5, 2.5, k * cell);
    vec4 lean = sea_form.x * lift * cos(th) / k;
    return vec3(dot(x, lean), dot(lift, sin(th)), dot(z, lean));
}

// The sixteen largest waves, four at a time: what phones and light PCs draw of the sea. Places as in sea.glsl.
uniform vec4 kx0, kx1, kx2, kx3, kz0, kz1, kz2, kz3;      // wave vectors, rad/m
uniform vec4 amp0, amp1, amp2, amp3, om0, om1, om2, om3;  // m, rad/s
uniform vec4 ph0, ph1, ph2, ph3;                          // at the point of reference when clock_s was 0
uniform float clock_s;

vec4 angles(vec2 at, vec4 kx, vec4 kz, vec4 om, vec4 ph) { return kx * at.x + kz * at.y - om * clock_s + ph; }

// How the water stands there; `fade` takes the waves out where the mesh is too coarse.
vec3 four(vec2 at, float cell, vec4 kx, vec4 kz, vec4 amp, vec4 om, vec4 ph)
{
    vec4 th = angles(at, kx, kz, om, ph), k = sqrt(kx * kx + kz * kz) + 1e-6;
    vec4 a = amp * (1.0 - smoothstep(1.5, 2.5, k * cell)), lean = 0.8 * a * cos(th) / k;
    return vec3(dot(kx, lean), dot(a, sin(th)), dot(kz, lean));
}

vec3 sixteen(vec2 at, float cell)
{
    return four(at, cell, kx0, kz0, amp0, om0, ph0) + four(at, cell, kx1, kz1, amp1, om1, ph1)
        + four(at, cell, kx2, kz2, amp2, om2, ph2) + four(at, cell, kx3, kz3, amp3, om3, ph3);
}

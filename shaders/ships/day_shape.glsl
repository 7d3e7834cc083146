// Balls, cones and diamonds of 1 m, scaled to their true size. Out to 2 nm they are drawn at least two pixels
// large, and larger in binoculars: an eye finds them, a picture would lose them. A hoist then hangs down
// farther, or two balls would look like a cylinder. data: what hangs above the shape's middle, in its
// diameters, and how many times larger there is room for.
void vertex(inout Vertex v)
{
    float size = length(model[0]), away = length(model[3]);
    float pixel = away * 2.0 * eye.w / clock.z;
    float zoom = clamp(0.57735 / eye.w, 1.0, 2.5);
    float wanted = 2.0 * zoom * pixel * (1.0 - smoothstep(3704.0, 5104.0, away));
    float larger = clamp(wanted / size, 1.0, v.data.y);
    v.position *= larger;
    v.position.y -= v.data.x * (larger - 1.0);
}

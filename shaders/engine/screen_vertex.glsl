// One triangle over the whole picture. `place` is 0 to 1 from its lower left corner.
out vec2 place;
uniform float at_depth;  // of the sky, behind everything

void main()
{
    place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(place * 2.0 - 1.0, at_depth, 1.0);
}

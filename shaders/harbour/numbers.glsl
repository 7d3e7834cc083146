// A painted number: digits of 3 x 5 cells on a board of 7 cells' height. The instance says which number and in
// what style: 0 a crane's, 1 a berth's, 2 a bollard's.
const int DIGITS[10] = int[10](31599, 11415, 29671, 29647, 23497, 31183, 31215, 29257, 31727, 31695);

void surface(inout Surface s)
{
    int number = int(s.data.x + 0.5), style = int(s.data.y + 0.5), count = number < 10 ? 1 : number < 100 ? 2 : 3;
    vec2 cell = vec2(s.uv.x * float(4 * count + 1), s.uv.y * 7.0) - 1.0;
    int place = int(floor(cell.x / 4.0));
    ivec2 c = ivec2(floor(vec2(cell.x - 4.0 * float(place), cell.y)));
    bool ink = false;
    if (place >= 0 && place < count && c.x >= 0 && c.x < 3 && c.y >= 0 && c.y < 5) {
        for (int i = place + 1; i < count; ++i) number /= 10;
        ink = (DIGITS[number % 10] >> (14 - 3 * c.y - c.x) & 1) == 1;
    }
    vec3 ground = style == 1 ? vec3(0.85, 0.6, 0.05) : style == 0 ? vec3(0.02, 0.04, 0.06) : vec3(0.3, 0.3, 0.28);
    s.albedo = ink ? (style == 1 ? vec3(0.02) : vec3(0.85)) : ground;
    s.roughness = 0.7;
}

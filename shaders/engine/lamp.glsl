in vec2 v_place;
flat in vec4 v_color;

out vec4 result;

void main()
{
    float r2 = dot(v_place, v_place);
    if (r2 >= 1.0) discard;
    float core = (exp(-9.0 * r2) + 0.25 * exp(-2.0 * r2) - 0.033957) / 1.216043;
    float halo = (exp(-5.0 * r2) - 0.006738) / 0.993262;
    result = vec4(v_color.rgb * (v_color.w > 0.5 ? halo : core), 0.0);
}

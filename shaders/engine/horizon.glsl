// The share of the way to a point at which one meets the water; 1 or more: one doesn't.
float to_water(vec3 p, float crest)
{
    float fall = earth_drop(p.xz), high = eye.y - crest, root = p.y * p.y - 4.0 * fall * high;
    return p.y >= 0.0 || high <= 0.0 || root < 0.0 ? 1.0 : 2.0 * high / (sqrt(root) - p.y);
}

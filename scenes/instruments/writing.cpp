#include "scenes/instruments/writing.h"
#include "base/text.h"

namespace Writing {

std::string sided(double v)
{
    const double whole = std::floor(std::abs(v) + 0.5);
    return whole == 0 ? "0°" : (v > 0 ? "S " : "P ") + fixed(whole) + "°";
}

std::string helm(double v)
{
    return (v > 0.5 ? "S" : v < -0.5 ? "P" : "") + fixed(std::abs(v)) + "°";
}

std::string turning(double v)
{
    return std::abs(v) < 0.5 ? "0" : (v > 0 ? "S " : "P ") + fixed(std::floor(std::abs(v) + 0.5));
}

std::string with_sign(double v)
{
    const std::string text = fixed(std::round(v));
    return v > 0 && text != "0" ? "+" + text : text;
}

std::string rate(double v)
{
    const std::string text = fixed(std::round(v));
    return text[0] == '-' ? text : "+" + text;
}

double least(const Dial& d)
{
    return 8 * std::max(d.canvas.pixel(), d.unit);
}

void fitted(const Dial& d, dvec2 at, std::string_view s, double size, double width, Color c, Align align)
{
    const double low = least(d), z = shrunk(d.font, s, std::max(std::round(size), low), width, low);
    d.canvas.text({at.x, at.y + 0.36 * z}, s, d.font, z, d.K(c), align);
}

}

#include "engine/ui/widgets.h"
#include "base/text.h"
#include "engine/render/gpu.h"
#include "engine/scene/material.h"
#include <cmath>

// ---- Label

// Lines for a width, kept until the text or the width changes.
const std::vector<std::string>& Label::broken(double width) const
{
    Mark m;
    m.add(text, font, text_size, wraps, most_lines, shortened, wraps || shortened ? width : 0.);
    if (m.sum == held_for) return held;
    held_for = m.sum;
    held.clear();
    if (!wraps && text.find('\n') == text.npos) {
        held.push_back(shortened ? cut(font, text, text_size, width) : text);
        return held;
    }
    const auto parts = wrap(font, text, text_size, wraps ? width : 1e9);
    const size_t n = most_lines > 0 ? std::min(parts.size(), size_t(most_lines)) : parts.size();
    held.assign(parts.begin(), parts.begin() + ptrdiff_t(n));
    if (n < parts.size()) {
        // All that is left, cut to one line.
        const std::string_view rest(
            parts[n - 1].data(), size_t(text.data() + text.size() - parts[n - 1].data()));
        held.back() = cut(font, rest, text_size, width);
    }
    return held;
}

void Label::mark(Mark& m) const
{
    m.add(text, font, text_size, color, align, upright, wraps, most_lines, shortened);
}

double Label::content_width() const
{
    if (wraps || shortened) return 0;
    double w = 0;
    for (auto& line : broken(1e9)) w = std::max(w, font.width(line, text_size));
    return std::ceil(w);
}

double Label::content_height(double width) const
{
    return std::ceil(double(broken(width).size()) * font.line_height(text_size));
}

void Label::draw(Canvas& c)
{
    const auto& all = broken(c.size().x);
    const double line = font.line_height(text_size), free = c.size().y - line * double(all.size());
    double y = upright == Fill::middle ? free / 2 : upright == Fill::end ? free : 0;
    const double x = align == Align::left ? 0 : align == Align::centre ? c.size().x / 2 : c.size().x;
    for (auto& text_line : all) {
        c.text({x, y + font.ascent(text_size)}, text_line, font, text_size, color, align);
        y += line;
    }
}

// ---- ImageBox

void ImageBox::draw(Canvas& c)
{
    if (!image) return;
    Rect r{0, 0, c.size().x, c.size().y};
    const double w = image->gpu ? image->gpu->size.x : image->image.width,
                 h = image->gpu ? image->gpu->size.y : image->image.height;
    if (whole && w > 0 && h > 0) {
        const double k = std::min(r.w / w, r.h / h);
        r = around(r.centre(), w * k, h * k);
    }
    c.image(image, r, {}, color);
}

// ---- Press and Button

bool Press::event(const Event& e)
{
    switch (e.kind) {
    case Event::Kind::press:
        pressing = over = !disabled;
        return true;
    case Event::Kind::drag:
        over = hit(e.at);
        return true;
    case Event::Kind::cancel:
        pressing = over = false;
        return true;
    case Event::Kind::release: {
        const bool acts = pressing && hit(e.at) && !disabled;
        pressing = over = false;
        if (acts) act();  // last: it may close the screen that this is on
        return true;
    }
    default:
        return false;
    }
}

void Press::act()
{
    const auto call = pressed;  // lives on if this doesn't
    if (call) call();
}

void Button::act()
{
    if (toggles) selected = !selected;
    Press::act();
}

void Button::mark(Mark& m) const
{
    Press::mark(m);
    m.add(text, font, text_size, style, selected, align);
}

double Button::content_width() const
{
    double w = 0;
    for (auto line : split(text, '\n')) w = std::max(w, font.width(line, text_size));
    return std::ceil(w) + 2 * style->padding;
}

double Button::content_height(double) const
{
    const auto lines = 1 + std::ranges::count(text, '\n');
    return std::ceil(double(lines) * font.line_height(text_size)) + 2 * style->padding;
}

void Button::draw(Canvas& c)
{
    const ButtonStyle::State& s = disabled ? style->disabled
        : down()                           ? style->pressed
        : selected                         ? style->selected
        : hovered()                        ? style->hovered
                                           : style->normal;
    const Rect r{0, 0, c.size().x, c.size().y};
    c.box(r, s.box);
    const double x = align == Align::left ? style->padding
        : align == Align::centre          ? r.w / 2
                                          : r.w - style->padding;
    const double line = font.line_height(text_size);
    double y = r.h / 2 + font.capital(text_size) / 2 - double(std::ranges::count(text, '\n')) * line / 2;
    for (auto part : split(text, '\n')) {
        c.text({x, y}, part, font, text_size, s.text, align);
        y += line;
    }
}

// ---- Slider

double Slider::snapped(double v) const
{
    if (step > 0) v = low + std::round((v - low) / step) * step;
    return std::clamp(v, low, high);
}

void Slider::set(double v)
{
    v = snapped(v);
    if (v == value) return;
    value = v;
    if (changed) changed(v);
}

// A finger that goes up or down from it scrolls the list that it is in.
bool Slider::keeps(const Event& drag) const
{
    const dvec2 way = glm::abs(drag.at - pressed);
    return moves || way.y <= SLACK || way.y <= 2 * way.x;
}

bool Slider::event(const Event& e)
{
    if (e.kind == Event::Kind::cancel && !moves) set(before);
    if (e.kind != Event::Kind::press && e.kind != Event::Kind::drag)
        return e.kind == Event::Kind::release || e.kind == Event::Kind::cancel;
    if (e.kind == Event::Kind::press) pressed = e.at, before = value, moves = false;
    if (disabled) return true;
    const dvec2 gone = glm::abs(e.at - pressed);
    moves |= gone.x > SLACK && gone.x >= gone.y;
    const double way = size().x - knob;
    if (way > 0) set(low + std::clamp((e.at.x - knob / 2) / way, 0., 1.) * (high - low));
    return true;
}

void Slider::draw(Canvas& c)
{
    if (face) face(c, high > low ? (value - low) / (high - low) : 0);
}

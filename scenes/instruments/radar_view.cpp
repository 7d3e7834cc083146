#include "scenes/instruments/radar_view.h"

static const dvec2 PAGE = instrument_page(Console::radar).size;

Affine RadarView::on_view() const
{
    const double f = std::min(size().x / PAGE.x, size().y / PAGE.y);
    return {{f, 0}, {0, f}, (size() - PAGE * f) / 2.};
}

bool RadarView::event(const Event& e)
{
    if (tap.completed(e, size(), tap_mode)) {
        const Affine a = on_view();
        tapped((e.at - a.at) / a.x.x);
    }
    return e.kind == Event::Kind::press || e.kind == Event::Kind::drag || e.kind == Event::Kind::release;
}

void RadarView::draw(Canvas& c)
{
    if (size().x <= 0 || size().y <= 0) return;  // not laid out yet
    const auto fitted = c.place(on_view());
    if (page) page(c);
}

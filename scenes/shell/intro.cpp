#include "scenes/shell/intro.h"
#include "base/names.h"
#include "scenes/kit/icons.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/brand.h"
#include "scenes/shell/shell_data.h"
#include <cmath>
#include <glm/common.hpp>

using namespace ShellUI;
using glm::mix;

static double smooth(double from, double to, double x)
{
    const double u = std::clamp((x - from) / (to - from), 0., 1.);
    return u * u * (3 - 2 * u);
}

Intro::Intro()
{
    name = "intro";
    cover();
}

void Intro::play()
{
    phase = Phase::playing, t = 0;
}

void Intro::skip()
{
    if (!std::exchange(done, true)) finished();
}

void Intro::show_at(double seconds)
{
    phase = Phase::playing, t = seconds, still = true, risen = 1, elapsed = 4;
    redraw();
}

void Intro::tick(double dt)
{
    if (still) return;
    elapsed += dt;
    if (phase != Phase::launching) risen += dt;
    const double most = 1.5 * dt;  // the bar never jumps
    drawn_progress += std::clamp(progress - drawn_progress, 0., most);
    if (phase == Phase::playing && (t += dt) >= LENGTH) skip();
    redraw();
}

Rect Intro::mute_key() const
{
    return {size().x - px(10) - px(40), px(8), px(40), px(40)};
}

bool Intro::event(const Event& e)
{
    if (e.kind != Event::Kind::press || phase != Phase::playing) return true;
    if (!mute_key().contains(e.at)) return skip(), true;
    muted = !muted;
    mute_toggled();
    redraw();
    return true;
}

void Intro::writing(Canvas& c, double y, std::string_view text, const Font& f, double points, Color ink) const
{
    c.text({size().x / 2, std::round(y)}, text, f, pxi(points), ink, Align::centre);
}

void Intro::draw(Canvas& c)
{
    const double w = size().x, h = size().y, mid = w / 2;
    const double entry = smooth(0, 0.46, elapsed), rise = smooth(0, 0.5, risen);
    const double out = 1 - smooth(LENGTH - 0.35, LENGTH, t), fade = (0.72 + 0.28 * entry) * out;
    c.rect({0, 0, w, h}, Brand::SEA);

    // First it stands a little lower and larger: it glides to its place when the words come.
    const double low = mix(std::min(0.431 * h, px(187)), std::min(0.445 * h, px(192)), entry),
                 high = mix(std::min(0.396 * h, px(187)), std::min(0.41 * h, px(192)), entry);
    const dvec2 centre{mid, mix(0.294, 0.245, rise) * h};
    const double side = mix(low, high, rise);
    const Rect halo{mid - 0.875 * h, centre.y - 0.625 * h, 1.75 * h, 1.25 * h};
    c.glow(halo, centre, 0, hex(0x114055).at(float(0.78 * entry * out)), 0.62 * h, Brand::SEA.at(0));
    if (Brand::dial())
        c.image(Brand::dial(), Rect{centre.x - side / 2, centre.y - side / 2, side, side}, {},
            WHITE.at(float(out)));
    Brand::sweep(c, centre, side, elapsed, fade);

    if (!note.empty()) writing(c, 0.65 * h, note, font(), 14, DIM);
    if (rise == 0) return;

    auto words = c.fade(out * rise);
    const double y = 0.525 * h;
    writing(c, y, "TARNE", display(700, 6, Typeface::cinzel), 43, GOLD_LIGHT);
    const Font second = display(600, 6.5);
    writing(c, y + px(23), "VARIVAZOD", second, 12, INK);
    for (int side_ : {-1, 1}) {
        const double from = mid + side_ * (second.width("VARIVAZOD", pxi(12)) / 2 + px(11)),
                     line = y + px(18.5);
        c.line({from, line}, {from + side_ * px(30), line}, GOLD.at(0.62f), std::max(1., 0.7 * ShellUI::s));
    }
    if (phase == Phase::loading) {
        const double top = 0.77 * h, thick = std::max(2., px(2));
        const Rect bar{std::round(mid - px(119)), top, px(238), thick};
        c.rect(bar, DIM.at(0.19f));
        c.rect({bar.x, bar.y, bar.w * std::min(drawn_progress, 1.), bar.h}, GOLD);
        writing(c, top + px(23),
            progress < 0.4        ? "PREPARING BRIDGE"
                : progress < 0.85 ? "LOADING VESSEL"
                                  : "SETTING THE WATCH",
            display(550, 2), 10, DIM);
    } else if (phase == Phase::playing) {
        credits(c, y, smooth(0.05, 0.52, t));
    }
}

void Intro::credits(Canvas& c, double y, double share) const
{
    namespace D = ShellData;
    auto faded = c.fade(share);
    const double h = size().y, line = 0.768 * h;
    writing(c, y + px(44), D::TAGLINE, display(550, 1.7), 10, DIM);

    // Maker and founder stand side by side about a rule; one alone stands in the middle.
    struct Credit {
        std::string_view label, name;
        double width = 0;
    };
    const Font names = display(600, 0.3), labels = display(650, 2.1);
    std::vector<Credit> all{{D::CREDIT_LABEL, D::DEVELOPER}, {D::FOUNDER_LABEL, D::FOUNDER}};
    std::erase_if(all, [](auto& credit) { return credit.name.empty(); });
    double whole = px(50) * double(all.size() - 1);
    for (Credit& credit : all) whole += credit.width = names.width(credit.name, pxi(15));
    double x = std::round(size().x / 2 - whole / 2);
    for (size_t i = 0; i < all.size(); ++i) {
        if (i)
            c.line({x - px(25), line - px(21)}, {x - px(25), line + px(11)}, GOLD.at(0.58f),
                std::max(1., 0.8 * ShellUI::s));
        const double middle = x + all[i].width / 2;
        c.text({middle, line - px(12)}, all[i].label, labels, pxi(9), GOLD, Align::centre);
        c.text({middle, line + px(9)}, all[i].name, names, pxi(15), INK, Align::centre);
        x += all[i].width + px(50);
    }
    writing(c, line - px(36), D::GLORY, display(550, 2.4), 9, GOLD_LIGHT);
    writing(c, h - px(12), Names::NOTICE, font(0.3), 8.5, FAINT);

    const Rect key = mute_key();
    draw_icon(c, muted ? "sound_off" : "sound_on", key.centre(), 0.26 * key.w, DIM);
    c.text({px(26), px(29)}, "TAP TO SKIP", font(1.2), pxi(9), DIM);
}

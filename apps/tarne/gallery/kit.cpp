#include "engine/render/gl.h"
#include "engine/ui/ui.h"
#include "gallery.h"
#include "scenes/kit/icons.h"
#include "scenes/kit/shell_ui.h"
#include <deque>
#include <fmt/format.h>

using namespace ShellUI;

namespace {

// The looks that only a hand would bring about.
void look(Button& b, ButtonStyle::State ButtonStyle::*state)
{
    static std::deque<ButtonStyle> kept;
    kept.push_back(*b.style);
    kept.back().normal = (*b.style).*state;
    b.style = &kept.back();
}

void states(Control& row, std::string text, Kind kind)
{
    row.add(button(text, {}, kind, 84, 32, 11));
    look(row.add(button("Hover", {}, kind, 60, 32, 11)), &ButtonStyle::hovered);
    look(row.add(button("Pressed", {}, kind, 60, 32, 11)), &ButtonStyle::pressed);
    row.add(button("Off", {}, kind, 50, 32, 11)).disabled = true;
}

void left(Control& column)
{
    for (auto [text, kind] : {std::pair{"PRIMARY", Kind::primary}, {"SECONDARY", Kind::secondary},
             {"GHOST", Kind::ghost}, {"DANGER", Kind::danger}})
        states(column.add(hbox(6)), text, kind);
    column.add(rule());
    column.add(segmented<int>({{0, "DAY"}, {1, "DUSK"}, {2, "NIGHT"}}, 1, {}));
    auto& off = column.add(segmented<int>({{0, "OFF"}, {1, "HOVER"}}, 5, {}));
    off.buttons[0].second->disabled = true;
    look(*off.buttons[1].second, &ButtonStyle::hovered);
    auto& sliders = column.add(hbox(12));
    sliders.add(slider(0.35, {}, 120));
    sliders.add(slider(1, {}, 120));
    auto& texts = column.add(vbox(2));
    texts.add(dlabel("Display face, 16 px", 16, GOLD_LIGHT, 680));
    texts.add(label("SECTION TITLE", 11, GOLD, 2, 0.6));
    auto& grades = texts.add(hbox(10));
    for (auto [text, color] :
        {std::pair{"good", GOOD}, {"warn", WARN}, {"bad", BAD}, {"dim", DIM}, {"faint", FAINT}})
        grades.add(label(text, 11, color, 0, 0.3));
}

void middle(Control& column, Scroll*& list)
{
    auto& card = column.add(panel());
    auto& in = card.add(vbox(6));
    in.add(label("Panel", 13, GOLD_LIGHT, 1, 0.5));
    in.add(wrap_label(
        "Wrapped text takes as many lines as its width asks for, and the panel grows with it.", 11, DIM));
    auto& cut = in.add(wrap_label("Two lines at the most, whatever stands in the exercise's brief, and the "
                                  "rest of it ends in dots where it no longer fits.",
        11));
    cut.most_lines = 2;
    list = &column.add(scroll());
    auto& rows = list->add(vbox(5));
    for (int i = 1; i <= 14; ++i) {
        auto& row = rows.add(hbox(8));
        auto& text = row.add(label(fmt::format("Exercise {}", i), 11));
        text.share_x = 1;
        row.add(button("START", {}, Kind::secondary, 64, 28, 10));
    }
}

void right(Control& column)
{
    constexpr const char* ids[] = {"scenario", "sail", "trials", "mission", "radar", "settings", "about",
        "wheel", "sound_on", "sound_off"};
    auto& icons = column.make<Grid>(5, dvec2(px(8), px(8)));
    for (const char* id : ids)
        icons.make<Drawing>(
            [id](Canvas& c) { draw_icon(c, id, c.size() / 2., c.size().x / 2 - 1, GOLD_LIGHT); },
            dvec2(px(34), px(34)));
    auto& small = column.add(hbox(8));
    for (const char* id : ids)
        small.make<Drawing>([id](Canvas& c) { draw_icon(c, id, c.size() / 2., c.size().x / 2, TEAL); },
            dvec2(px(14), px(14)));
    column.make<Drawing>(
        [](Canvas& c) {
            double x = px(22);
            for (double heading : {0., 45., 90.}) {
                c.polygon(ship_shape({x, px(24)}, heading, px(18)), TEAL);
                c.text({x, px(56)}, fmt::format("{:03.0f}", heading), font(), px(10), DIM, Align::centre);
                x += px(56);
            }
        },
        dvec2(px(170), px(62)));
}

void draw(Gallery& gallery, const char* name, glm::ivec2 pixels, double unit)
{
    Ui ui;
    ui.resize(pixels, unit);
    fit(ui.size());
    auto& screen = ui.layer(0);
    screen
        .make<Drawing>([](Canvas& c) {
            c.rect({0, 0, c.size().x, c.size().y}, {0.12 * c.size().x, 0}, hex(0x18415A),
                {0.72 * c.size().x, c.size().y}, hex(0x061321));
        })
        .cover();
    auto& frame = screen.add(margin(16, 12, 16, 12));
    frame.cover();
    auto& page = frame.add(vbox(10));
    page.add(header(
        "UI KIT", [] {}, label(fmt::format("scale {:.2f}", s), 11, DIM)));
    auto& columns = page.add(hbox(18));
    columns.share_y = 1;
    left(columns.add(vbox(8)));
    Scroll* list = nullptr;
    auto& centre = columns.add(vbox(8));
    centre.share_x = 1;
    middle(centre, list);
    right(columns.add(vbox(10)));
    ui.layout();
    list->offset = list->most() / 2;

    // In a window it answers the hand.
    const bool live = !gallery.engine.window->headless;
    Connection hand
        = gallery.engine.input.listen(Stage::controls, [&](const Event& e) { return ui.event(e); });
    auto over = [&](View& v) {
        ui.resize(v.size, live ? gallery.engine.unit(v.size) : unit);
        ui.tick(gallery.engine.frame.dt);
        ui.layout();
        ui.compose();
        gl::BindFramebuffer(GL_FRAMEBUFFER, v.picture);
        ui.draw();
    };
    gallery.show({.name = name, .size = pixels, .over = over});
}

}

void page_kit(Gallery& gallery)
{
    draw(gallery, "kit-phone", {1800, 840}, 2);
    draw(gallery, "kit-720", {1280, 720}, 1);
    draw(gallery, "kit-1080", {1920, 1080}, 1);
}

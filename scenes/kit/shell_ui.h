#pragma once
#include "engine/ui/scroll.h"
#include "engine/ui/widgets.h"
#include "scenes/kit/palette.h"

// What a press is answered with, besides its action. Does nothing by itself.
struct Feedback {
    virtual ~Feedback() = default;
    virtual void haptic(int /*ms*/) { }                                   // phones vibrate
    virtual void play(std::string_view /*sound*/) { }                     // "tap", "confirm"
    virtual void dialogue(bool /*spoken*/) { }                            // ship and sea give way to words
    virtual void listening(bool /*on*/, bool /*hands_free*/ = false) { }  // and more so to the trainee's own
    virtual void speech_heard(bool /*words*/) { }                         // hands-free: only while he speaks
};

// The parts of which every screen, panel and dialog of the shell is put together, a line each:
//
//     auto& column = screen.add(vbox(6));
//     column.add(label("SOUND", 11, GOLD, 2));
//     column.add(slider(s.master_vol, [&](double v) { s.master_vol = v; }));
//
// All sizes are in design pixels: a screen of 880 x 420 is drawn at scale 1.
namespace ShellUI {

inline double s = 1;          // the one scale factor
inline bool instant = false;  // whatever moves is there at once
inline Feedback silent;
inline Feedback* feedback = &silent;

// Once the window's size is known, and again when it changes. Screens built afterwards have the new scale.
void fit(dvec2 view);
double px(double v);
int pxi(double v);

// How far the notches and round corners of a display reach into the view, in its units. `safe` is the free
// part of a window, both in real pixels. Phones always keep a little room for the thumbs.
Sides safe_insets(dvec2 view, dvec2 window, const Rect& safe, bool phone);

Font font(double tracking = 0, double bold = 0);  // bold: 0 to 1
Font display(double weight = 600, double tracking = 0, Typeface = Typeface::montserrat);

std::unique_ptr<Label> dlabel(
    std::string text, double size, Color = INK, double weight = 600, double tracking = 0);
std::unique_ptr<Label> label(
    std::string text, double size, Color = INK, double tracking = 0, double bold = 0);
std::unique_ptr<Label> wrap_label(std::string text, double size, Color = INK, double min_width = 0);

BoxStyle box(Color face, Color border, double radius = 10, double border_width = 1);
std::unique_ptr<Panel> panel(double opacity = 0.9, double padding = 14);

enum class Kind { primary, secondary, ghost, danger };
using Action = std::function<void()>;
std::unique_ptr<Button> button(std::string text, Action, Kind = Kind::secondary, double min_width = 120,
    double height = 40, double font_size = 13);

// A row of buttons of which one is always on.
template <class T> struct Segmented : Row {
    using Row::Row;
    std::vector<std::pair<T, Button*>> buttons;

    // Without any call
    void select(const T& value)
    {
        for (auto& [v, b] : buttons) b->selected = v == value;
    }
};
std::unique_ptr<Button> segment(std::string text, double width, double height);
void tapped();  // the feedback of a switch

template <class T>
std::unique_ptr<Segmented<T>> segmented(const std::vector<std::pair<T, std::string>>& options,
    const T& current, std::function<void(const T&)> action, double width = 70, double height = 34)
{
    auto row = std::make_unique<Segmented<T>>(pxi(4));
    for (auto& [value, text] : options) {
        Button& b = row->add(segment(text, width, height));
        row->buttons.emplace_back(value, &b);
        b.pressed = [r = row.get(), v = value, action] {
            r->select(v);
            tapped();
            if (const auto call = action) call(T(v));
        };
    }
    row->select(current);
    return row;
}

// Something of several parts that is one key.
std::unique_ptr<Margin> key_over(std::unique_ptr<Control> face, Action);

std::unique_ptr<Slider> slider(double value, std::function<void(double)> action, double width = 170);
void knob(Canvas&, dvec2 centre, double diameter);

std::unique_ptr<Control> spacer(double width = 0, double height = 0, bool expand = false);
std::unique_ptr<Row> hbox(double gap = 8);
std::unique_ptr<Column> vbox(double gap = 8);
std::unique_ptr<Margin> margin(double left, double top, double right, double bottom);
std::unique_ptr<Control> rule(double opacity = 0.35);
std::unique_ptr<Row> header(std::string title, Action back, std::unique_ptr<Control> right = nullptr);
std::unique_ptr<Scroll> scroll();  // dragged with a finger from anywhere, also from its buttons

void fade_in(Control&, double duration = 0.28, double slide = 14);
void fade_out_free(Handle<Control>, double duration = 0.18);

void haptic(int ms = 12);

}

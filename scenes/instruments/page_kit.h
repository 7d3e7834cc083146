#pragma once
#include "scenes/instruments/page.h"
#include <optional>

// What the wheelhouse's pages are drawn with. Every colour has one for the day and one for the night. Angles
// are clock angles in degrees.
struct PageKit {
    struct Ink {
        Color day, night;
    };
    // clang-format off
    static constexpr Ink GROUND = {hex(0x16222B), hex(0x050607)};
    static constexpr Ink CELL   = {hex(0x0B141B), hex(0x030404)};
    static constexpr Ink FRAME  = {hex(0x3D5363), hex(0x2A2420)};
    static constexpr Ink LABEL  = {hex(0x9FB6C4), hex(0x94785A)};
    static constexpr Ink VALUE  = {hex(0xF1F5F7), hex(0xB98A4E)};
    static constexpr Ink AMBER  = {hex(0xFFB03A), hex(0xB0701E)};
    static constexpr Ink GOLD   = {hex(0xF0C878), hex(0xA07838)};
    static constexpr Ink GREEN  = {hex(0x35C86C), hex(0x1F7A42)};
    static constexpr Ink RED    = {hex(0xF0503C), hex(0xA83020)};
    static constexpr Ink SKY    = {hex(0x7CC4F4), hex(0x3F6478)};  // the true wind
    static constexpr Ink FACE   = {hex(0x131C22), hex(0x070808)};
    static constexpr Ink INNER  = {hex(0x0A1116), hex(0x030404)};
    static constexpr Ink BEZEL  = {hex(0x59666E), hex(0x1A1C1D)};
    // clang-format on

    Canvas& canvas;
    DisplayMode mode;
    dvec2 size;  // of the page
    Font font;

    PageKit(Canvas&, const Picture&, Console);
    Color K(Ink i) const { return mode.night() ? i.night : i.day; }

    void ground(Ink = GROUND) const;
    void frame() const;  // just inside the page's edge
    void txt(dvec2 baseline, std::string_view, double size, Ink, Align = Align::left) const;
    // The same, shrunk into a width.
    void txt(dvec2 baseline, std::string_view, double size, double width, Ink, Align = Align::left) const;

    void box(const Rect&, std::string_view title, std::string_view value, std::string_view unit = "") const;

    // A value to both sides of the middle over a scale, with what is ordered as a mark above it.
    void bar(const Rect&, double value, double most, std::string_view title, std::string_view text,
        std::optional<double> ordered = {}) const;

    // A round gauge; port half red and starboard half green, if it has such.
    struct Scale {
        double least, most;
        bool sides = true;
    };
    void dial(dvec2 c, double r, std::optional<double> value, const Scale&, std::string_view title,
        std::string_view text) const;
    void face(dvec2 c, double r) const;  // the empty instrument
    void tick(dvec2 c, double angle, double r0, double r1, Ink, double width) const;
    void needle(dvec2 c, double angle, double r, Ink) const;
    // A figure that covers whatever lies under it
    void plate(dvec2 baseline, std::string_view, double size, double width, Ink) const;

    // A compass card, turned so that the heading is at the top.
    void card(dvec2 c, double r, double heading, bool outer_ring = true) const;
};

std::string display_bearing(double degrees);  // "047.3°"

// Where a scale has its figures, and into how many parts the way between two is cut.
struct ScaleSteps {
    double figures;
    int parts;

    ScaleSteps(double range, double most);  // at most so many figures
    double tick() const { return figures / parts; }
};

void draw_rudder_page(Canvas&, const Picture&);
void draw_conning_page(Canvas&, const Picture&);
void draw_overhead_page(Canvas&, const Picture&);
void draw_autopilot_page(Canvas&, const Picture&);
void draw_gmdss_page(Canvas&, const Picture&);
void draw_chart_page(Canvas&, const Picture&);
void draw_wing_page(Canvas&, const Picture&);
void draw_pelorus_page(Canvas&, const Picture&);

// Ends of the scales of speed log and shaft: round figures above what she can do.
double log_scale(const Readings&);
double shaft_scale(const Readings&);

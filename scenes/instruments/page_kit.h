#pragma once
#include "scenes/instruments/page.h"
#include <optional>

// What the wheelhouse's pages are drawn with. Every colour has one for the day and one for the night.
struct PageKit {
    struct Ink {
        Color day, night;
    };
    // clang-format off
    static constexpr Ink GROUND = {hex(0x16222B), hex(0x050607)};
    static constexpr Ink CELL   = {hex(0x0B141B), hex(0x030404)};
    static constexpr Ink FRAME  = {hex(0x3D5363), hex(0x2A2420)};
    static constexpr Ink LABEL  = {hex(0x9FB6C4), hex(0x6E5A44)};
    static constexpr Ink VALUE  = {hex(0xF1F5F7), hex(0xB98A4E)};
    static constexpr Ink AMBER  = {hex(0xFFB03A), hex(0xB0701E)};
    static constexpr Ink GREEN  = {hex(0x35C86C), hex(0x1F7A42)};
    static constexpr Ink RED    = {hex(0xF0503C), hex(0xA83020)};
    // clang-format on

    Canvas& canvas;
    DisplayMode mode;
    Font font;

    PageKit(Canvas&, DisplayMode);
    Color K(Ink i) const { return mode.night() ? i.night : i.day; }

    void ground() const;
    void txt(dvec2 baseline, std::string_view, double size, Ink, Align = Align::left) const;

    // A value to both sides of the middle, with what is ordered as a mark above it.
    void bar(const Rect&, double value, double most, std::string_view title, std::string_view text,
        std::optional<double> ordered = {}) const;
};

void draw_rudder_page(Canvas&, const Picture&);

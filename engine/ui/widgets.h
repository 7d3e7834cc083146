#pragma once
#include "engine/ui/containers.h"
#include <functional>

// Text. The hand goes through it.
struct Label : Control {
    std::string text;
    Font font;
    double text_size = 12;
    Color color = WHITE;
    Align align = Align::left;
    Fill upright = Fill::middle;  // where the lines stand when there is more room: begin, middle or end
    bool wraps = false;
    int most_lines = 0;      // 0: all; what doesn't fit ends in "…"
    bool shortened = false;  // a single line may be narrower than its text, and then ends in "…"

    explicit Label(std::string t = {}, const Font& f = {}, double s = 12, Color c = WHITE)
        : text(std::move(t))
        , font(f)
        , text_size(s)
        , color(c)
    {
        hand = Hand::ignore;
    }

    int lines() const { return int(broken(size().x).size()); }  // as it stands
    void draw(Canvas&) override;

protected:
    void mark(Mark&) const override;
    double content_width() const override;
    double content_height(double width) const override;

private:
    const std::vector<std::string>& broken(double width) const;
    mutable std::vector<std::string> held;  // the lines last asked for, and for what
    mutable uint64_t held_for = 0;
};

// An image, stretched, or as large as fits.
struct ImageBox : Control {
    TexturePtr image;
    bool whole = false;  // keeps its proportions
    Color color = WHITE;

    explicit ImageBox(TexturePtr i = nullptr)
        : image(std::move(i))
    {
        hand = Hand::ignore;
    }
    void draw(Canvas&) override;

protected:
    void mark(Mark& m) const override { m.add(image.get(), whole, color); }
};

// Drawn by whoever made it.
struct Drawing : Control {
    std::function<void(Canvas&)> drawing;

    explicit Drawing(std::function<void(Canvas&)> d, dvec2 least_ = {0, 0})
        : drawing(std::move(d))
    {
        least = least_;
        hand = Hand::ignore;
    }
    void draw(Canvas& c) override { drawing(c); }
};

// Something to press. Acts on release, if the hand is still on it and no list has scrolled away with it.
struct Press : Control {
    std::function<void()> pressed;
    bool disabled = false;

    bool down() const { return pressing && over; }  // under the finger
    bool event(const Event&) override;
    void hover(bool) override { redraw(); }

protected:
    void mark(Mark& m) const override { m.add(disabled, pressing, over); }
    virtual void act();

private:
    bool pressing = false, over = false;
};

// The looks of a button in each state.
struct ButtonStyle {
    struct State {
        BoxStyle box;
        Color text = WHITE;
    };
    State normal, hovered, pressed, disabled, selected;
    double padding = 8;
};

struct Button : Press {
    std::string text;
    Font font;
    double text_size = 13;
    const ButtonStyle* style;  // shared; outlives the button
    bool toggles = false;      // a press turns it on or off
    bool selected = false;     // written by others without any call
    Align align = Align::centre;

    Button(std::string t, const Font& f, double s, const ButtonStyle& look)
        : text(std::move(t))
        , font(f)
        , text_size(s)
        , style(&look)
    {
    }
    void draw(Canvas&) override;

protected:
    void mark(Mark&) const override;
    double content_width() const override;
    double content_height(double) const override;
    void act() override;
};

// A value in steps along a bar. Follows the finger at once.
struct Slider : Control {
    double value = 0, low = 0, high = 1, step = 0;  // written by others without any call
    std::function<void(double)> changed;
    bool disabled = false;
    // How it looks: drawn with the share of the way, 0..1.
    std::function<void(Canvas&, double)> face;
    double knob = 22;  // units across

    bool event(const Event&) override;
    bool keeps(const Event& drag) const override;
    void draw(Canvas&) override;
    double snapped(double v) const;
    void set(double v);  // as if moved by hand

protected:
    void mark(Mark& m) const override { m.add(value, low, high, disabled); }

private:
    static constexpr double SLACK = 14;  // units; a finger that has moved less may yet mean the list
    dvec2 pressed{0, 0};
    double before = 0;   // the press
    bool moves = false;  // plainly sideways: it is the slider that is meant
};

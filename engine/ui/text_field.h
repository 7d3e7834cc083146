#pragma once
#include "engine/ui/control.h"
#include <functional>

// As it would have been typed: each letter one character with its accent
std::string composed(std::string_view);

// One line to write in. Has the keys while it is Ui::focus: a press gives them, Enter, Escape and a press
// elsewhere take them away. That press selects all: the next one to write replaces what the last one wrote.
struct TextField : Control {
    std::string text;
    std::string hint;  // shown while there is no text
    size_t most = 40;  // characters
    std::function<void()> changed, entered;

    Font font;
    double text_size = 12, padding = 8;
    BoxStyle idle, focused;
    Color color = WHITE, hint_color = WHITE.at(0.5), selection = WHITE.at(0.25);

    TextField() { keeps_drags = true; }
    bool event(const Event&) override;
    void draw(Canvas&) override;
    void tick(double dt) override;

protected:
    void mark(Mark&) const override;
    double content_height(double) const override;

private:
    bool key(const Event&);
    void put(std::string_view);         // in place of what is selected
    void move(size_t to, bool extend);  // what is selected
    size_t step(size_t from, bool back) const;
    size_t nearest(double x) const;
    bool has_focus() const;

    size_t caret = 0, anchor = 0;  // bytes; what lies between them is selected
    double start = 0;              // units of the text that have moved out on the left
    double blink = 0;
    bool entering = false;  // the press that has given it the keys
};

/*
 * Edits one line of UTF-8 text. event() gets presses, letters and keys, key() turns the latter
 * into moves and commands, and put() is where the field itself changes its text, be it for typing,
 * pasting, cutting or deleting. caret and anchor are byte positions that step() and nearest() keep
 * at the beginnings of characters. draw() sets how far the text has moved out on the left, and
 * nearest() needs that to find the character under a pointer.
 */
#include "engine/ui/text_field.h"
#include "base/text.h"
#include "engine/ui/ui.h"
#include <SDL2/SDL_clipboard.h>
#include <SDL2/SDL_keyboard.h>
#include <cmath>
#include <hb.h>

// The one that is on a keyboard
static char32_t usual(char32_t c)
{
    if (c == 0x2bb || c == 0x2bc) return c == 0x2bb ? U'‘' : U'’';  // letters in Oʻtkir and Marʼyana
    if (c == 0x2010 || c == 0x2011) return '-';
    if (c == 0x3000) return ' ';
    // 0xff21, the wide A, becomes 0x41.
    return c > 0xff00 && c < 0xff5f ? c - 0xfee0 : c;  // as wide as Chinese ones
}

// Two or three letters in one, as lists in PDF files have them, from U+FB00
constexpr std::string_view LIGATURES[] = {"ff", "fi", "fl", "ffi", "ffl", "st", "st"};

// Copied text may have an accent behind its letter, and characters that nobody sees.
std::string composed(std::string_view text)
{
    hb_unicode_funcs_t* unicode = hb_unicode_funcs_get_default();
    std::string whole;
    // last is the character that an accent may still join, and start is where it begins in whole,
    // so that the joined one can replace it.
    hb_codepoint_t last = 0, both = 0;
    for (size_t start = 0; !text.empty();) {
        const char32_t c = usual(next_char(text));
        // last stays as it is, so an accent still finds its letter across an unseen character.
        if (hb_unicode_general_category(unicode, c) == HB_UNICODE_GENERAL_CATEGORY_FORMAT) continue;
        if (c >= 0xfb00 && c < 0xfb00 + std::size(LIGATURES)) {
            whole += LIGATURES[c - 0xfb00], last = 0;
            continue;
        }
        // An e followed by U+0301 becomes U+00E9 in the same place. start doesn't move, so a
        // second accent can join as well.
        if (last && hb_unicode_compose(unicode, last, c, &both))
            whole.resize(start), last = both;
        else
            start = whole.size(), last = c;
        append_char(whole, last);
    }
    return whole;
}

bool TextField::has_focus() const
{
    const Ui* u = ui();
    return u && u->focus == this;
}

void TextField::mark(Mark& m) const
{
    // Of blink only the half counts, so a resting field with the focus is drawn anew twice a
    // second and not in each frame.
    m.add(text, hint, font, text_size, padding, caret, anchor, has_focus(), blink < 0.5);
}

double TextField::content_height(double) const
{
    return std::ceil(font.line_height(text_size)) + 2 * padding;
}

void TextField::tick(double dt)
{
    blink = has_focus() ? std::fmod(blink + dt, 1.) : 0;
}

size_t TextField::step(size_t from, bool back) const
{
    // Behind a letter of two bytes, a step back from 2 passes 1, which is a later byte, and ends
    // at 0. The end of the text counts as a beginning, so both ways stop there.
    auto inside
        = [&](size_t i) { return i < text.size() && (text[i] & 0xc0) == 0x80; };  // a character's later bytes
    if (back && from > 0)
        while (inside(--from)) { }
    if (!back && from < text.size())
        while (inside(++from)) { }
    return from;
}

size_t TextField::nearest(double x) const
{
    // From the control's units to the text's: with a padding of 8 and 30 units moved out, a press
    // at 20 means 42.
    x += start - padding;
    size_t best = 0;
    double distance = 1e9;
    for (size_t i = 0;; i = step(i, false)) {
        const double d = std::abs(font.width(std::string_view(text).substr(0, i), text_size) - x);
        if (d < distance) distance = d, best = i;
        if (i >= text.size()) return best;
    }
}

void TextField::move(size_t to, bool extend)
{
    // Starts the blinking over, so that the caret can be seen right after each move.
    caret = to, blink = 0;
    if (!extend) anchor = to;
}

void TextField::put(std::string_view more)
{
    // Copied before the text is cut, as it goes back on behind what is written.
    const std::string after = text.substr(std::max(caret, anchor));
    text.resize(std::min(caret, anchor));
    while (!more.empty()) {
        const char32_t c = next_char(more);
        // Line breaks and tabs are dropped here, so what is pasted stays one line.
        if (c >= ' ' && c != 0x7f && c != 0xfffd) append_char(text, c);
    }
    // The text before the caret goes through composed() together with the new one, so that an
    // accent typed alone joins the letter in front of it. Of 40 characters, 10 behind the caret
    // leave 30; what is beyond that is cut off the end of the new text. The inner min keeps the
    // difference from going below 0.
    text = first_chars(composed(text), most - std::min(most, char_count(after)));
    caret = anchor = text.size();
    text += after;
    blink = 0;
    // Last, when text, caret and anchor agree again, since the listener may read or write them.
    if (changed) changed();
}

bool TextField::key(const Event& e)
{
    const bool alt = e.with & KMOD_ALT;  // with Ctrl it is Windows' AltGr: a letter
    const bool control = e.with & (KMOD_CTRL | KMOD_GUI) && !alt;
    const bool some = caret != anchor, extend = e.with & KMOD_SHIFT;
    auto copy = [&] {
        SDL_SetClipboardText(
            text.substr(std::min(caret, anchor), caret > anchor ? caret - anchor : anchor - caret).c_str());
    };
    if (control) {
        switch (e.key) {
        case SDLK_a:
            anchor = 0, caret = text.size();
            return true;
        case SDLK_c:
            return some ? copy() : void(), true;
        case SDLK_x:
            return some ? copy(), put("") : void(), true;
        case SDLK_v:
            if (char* pasted = SDL_GetClipboardText()) put(pasted), SDL_free(pasted);
            return true;
        default:
            break;
        }
    }
    switch (e.key) {
    case SDLK_LEFT:
        return move(step(caret, true), extend), true;
    case SDLK_RIGHT:
        return move(step(caret, false), extend), true;
    case SDLK_HOME:
        return move(0, extend), true;
    case SDLK_END:
        return move(text.size(), extend), true;
    case SDLK_BACKSPACE:
    case SDLK_DELETE:
        // Without a selection the caret steps away from the anchor, which selects one character
        // for put() to remove.
        if (!some) caret = step(caret, e.key == SDLK_BACKSPACE);
        return put(""), true;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
    case SDLK_ESCAPE:
        // The focus goes first, so that entered may give it to another field. The call goes
        // through a copy, which lives on even if the listener removes this field.
        ui()->focus = {};
        if (const auto call = entered; call && e.key != SDLK_ESCAPE) call();
        return true;
    default:
        return true;  // letters come as text; no key of the world's while someone writes
    }
}

bool TextField::event(const Event& e)
{
    caret = std::min(caret, text.size()), anchor = std::min(anchor, text.size());  // others may have written
    switch (e.kind) {
    case Event::Kind::press:
        // Asked before the focus is taken, or it would be false for each press.
        entering = !has_focus();
        if (Ui* u = ui()) u->focus = this;
        move(e.twice ? text.size() : nearest(e.at.x), SDL_GetModState() & KMOD_SHIFT);
        if (e.twice) anchor = 0;
        return true;
    case Event::Kind::drag:
        // The anchor stays where the press has put it, so a drag selects.
        caret = nearest(e.at.x);
        return true;
    case Event::Kind::release:
        // Only a tap that has brought the focus selects all; a drag that has already selected
        // something keeps its selection.
        if (entering && caret == anchor) caret = text.size(), anchor = 0;
        return true;
    case Event::Kind::cancel:
        return true;
    case Event::Kind::text:
        return put(e.text), true;
    case Event::Kind::key:
        return key(e);
    case Event::Kind::key_up:
        return true;
    default:
        return false;
    }
}

void TextField::draw(Canvas& c)
{
    const Rect r{0, 0, c.size().x, c.size().y};
    c.box(r, has_focus() ? focused : idle);
    const double room = r.w - 2 * padding, high = font.line_height(text_size), top = (r.h - high) / 2;
    auto x = [&](size_t byte) {
        return font.width(std::string_view(text).substr(0, std::min(byte, text.size())), text_size);
    };
    // Moves no more than it must to keep the caret in view: with a room of 100 and the caret at
    // 130, start is at least 30.
    start = std::clamp(start, std::max(0., x(caret) - room), x(caret));
    // Set before the move, so it stays with the field and not with the text. The spare unit on
    // each side leaves room for the caret's line at the edges.
    auto inside = c.clip({padding - 1, 0, room + 2, r.h});
    auto moved = c.move({padding - start, 0});
    const double base = top + font.ascent(text_size);
    if (has_focus() && caret != anchor) {
        const double a = x(std::min(caret, anchor)), b = x(std::max(caret, anchor));
        c.rect({a, top, b - a, high}, selection);
    }
    c.text({0, base}, text.empty() ? hint : text, font, text_size, text.empty() ? hint_color : color);
    if (has_focus() && blink < 0.5) c.line({x(caret), top}, {x(caret), top + high}, color, 1);
}

#pragma once
#include "sim/speech/reading.h"
#include <glm/vec2.hpp>

// What stands above the helm after a spoken order: a way to take it back, to check it first, or to put it
// right by hand. Plain data; the keys follow from it.
struct OrderRow {
    enum class Kind { undo, review, course, wheel };  // the last two: the editor

    Kind kind = Kind::review;
    std::optional<HelmOrder> order;   // heard
    std::optional<HelmOrder> before;  // undo: what gives back the state before it
    std::optional<HelmOrder> manual;  // stood on the display: to be chosen by hand
    bool tentative = false;           // CHECK first, then APPLY
    bool checked = false;             // APPLY after CHECK: its key has moved, so that a double tap misses it
    bool edited = false;
    bool embedded = true;     // heard by our own recogniser, which mixes up some numbers
    std::string extra_digit;  // the four digits heard

    std::optional<Kind> meant;  // nothing was understood, but this is what he began to say
    std::string digits;         // typed so far
    bool invalid = false;       // the last three were no course

    std::optional<Kind> editor() const;  // that can put it right
    bool edits() const { return kind == Kind::course || kind == Kind::wheel; }
};

// A key of the row, and what it does.
struct RowKey {
    enum class Act { none, undo, select, confirm, orders, retry, cancel, type, erase, correct };

    Act act = Act::none;
    std::string text;
    glm::dvec2 size{61, 34};
    int digit = 0;     // to type
    double angle = 0;  // to correct the wheel to

    bool operator==(const RowKey&) const = default;
};
std::vector<std::vector<RowKey>> row_keys(const OrderRow&);  // line by line

// What to do about it, read where the crew's words stand.
std::string row_advice(const OrderRow&, const SpeechReading&);

#include "scenes/crew/order_row.h"
#include "base/text.h"
#include <cmath>
#include <fmt/format.h>

using fmt::format;
using Act = RowKey::Act;
using Kind = HelmOrder::Kind;

namespace {

const char* side(double angle)
{
    return angle < 0 ? "PORT" : "STARBOARD";
}

// As said, in capitals
std::string words(const HelmOrder& o)
{
    std::string text = upper(order_text(o));
    if (text.ends_with('.')) text.pop_back();
    return text;
}

// With figures, where those are what must be checked
std::string label(const HelmOrder& o)
{
    if (o.kind == Kind::midships) return "MIDSHIPS 0°";
    if (o.kind == Kind::steer) return format("STEER {:03}°", o.course);
    if (o.kind == Kind::ease) return format("EASE TO {:.0f}°", o.degrees);
    if (o.kind == Kind::wheel && std::abs(o.degrees) != 25)
        return format("{} {:.0f}°", side(o.degrees), std::abs(o.degrees));
    return words(o);
}

// Angles that sound like others
std::string wheel_hint(const OrderRow& r)
{
    if (!r.order || !r.tentative) return "";
    const HelmOrder& o = *r.order;
    if (o.kind == Kind::ease && o.degrees == 15) return "15° only. EASE reduces the existing helm.";
    if (o.kind != Kind::wheel || !r.embedded) return "";
    switch (int(std::abs(o.degrees))) {
    case 35:
        return "Verify the side for hard over (35°).";
    case 15:
        return "15° only. For fifteen, say ONE FIVE.";
    case 20:
        return "Twenty (20°) or twenty-five (25°)?";
    case 30:
        return "Thirty (30°) or thirty-five (35°)?";
    default:
        return "";
    }
}

std::string course_digits(const OrderRow& r)
{
    if (!r.order || r.order->kind != Kind::steer) return "";
    const std::string three = format("{:03}", r.order->course);
    return format("{}   {}   {}", three[0], three[1], three[2]);
}

std::string advice_on_offer(const OrderRow& r, const SpeechReading& last)
{
    if (!r.extra_digit.empty())
        return format("Heard {}  •  Extra digit. Check the proposed course or RETRY.", r.extra_digit);
    if (r.edited) return "Edited by hand   •   Verify the new order before CHECK.";
    if (const std::string d = course_digits(r); !d.empty())
        return format("Verify   {}   •   CHECK or EDIT", d);
    if (const std::string hint = wheel_hint(r); !hint.empty()) return hint + "  CHECK or RETRY.";
    if (last.profile_match) return "Similar to your practice. Verify the order or tap RETRY.";
    if (last.from_display) return "Reading held. Check the side and angle before APPLY.";
    if (last.why == SpeechReading::Why::low) return "Uncertain reading. Check every word or tap RETRY.";
    return "Tap CHECK to review. Use RETRY for a mismatch.";
}

}

std::optional<OrderRow::Kind> OrderRow::editor() const
{
    const auto& o = order ? order : manual;
    if (kind != Kind::review || !o) return meant;
    if (o->kind == HelmOrder::Kind::steer) return Kind::course;
    if (o->kind == HelmOrder::Kind::wheel) return Kind::wheel;
    return {};
}

// With an order on it
static RowKey wide(Act act, const std::string& text)
{
    return {act, text, {std::max(126., 14 + 6.4 * double(char_count(text))), 34}};
}

std::vector<std::vector<RowKey>> row_keys(const OrderRow& r)
{
    std::vector<std::vector<RowKey>> lines(1);
    auto& row = lines[0];
    switch (r.kind) {
    case OrderRow::Kind::undo:
        row.push_back(wide(Act::none, "HEARD  ·  " + words(*r.order)));
        if (r.before && *r.before != *r.order) row.push_back({Act::undo, "UNDO", {70, 34}});
        break;
    case OrderRow::Kind::review: {
        if (r.manual)
            row.push_back(wide(Act::select,
                format("SELECT  {} {:.0f}°", side(r.manual->degrees), std::abs(r.manual->degrees))));
        RowKey main;
        if (r.order) main = wide(Act::confirm, (r.tentative ? "CHECK  ·  " : "APPLY  ·  ") + label(*r.order));
        if (r.order && !r.checked) row.push_back(main);
        row.push_back({Act::orders, "ORDERS", {61, 34}});
        row.push_back({Act::retry, "RETRY", {56, 34}});
        row.push_back({Act::cancel, "CANCEL", {62, 34}});
        if (r.order && r.checked) row.push_back(main);
        break;
    }
    case OrderRow::Kind::course:
        lines.resize(2);
        for (int i = 1; i <= 10; ++i)
            lines[i > 5].push_back({Act::type, format("{}", i % 10), {40, 34}, i % 10});
        lines[0].push_back({Act::erase, "DEL", {64, 34}});
        lines[1].push_back({Act::cancel, "CANCEL", {64, 34}});
        break;
    case OrderRow::Kind::wheel:
        lines.resize(2);
        for (int sign : {-1, 1})
            for (int a : {5, 10, 15, 20, 25, 30, 35})
                lines[sign > 0].push_back({Act::correct,
                    format("{}\n{}", sign < 0 ? "PORT" : "STBD", a == 35 ? "HARD" : format("{}°", a)),
                    {45, 38}, 0, double(sign * a)});
        lines[1].push_back({Act::cancel, "CANCEL", {64, 38}});
        break;
    }
    return lines;
}

std::string row_advice(const OrderRow& r, const SpeechReading& last)
{
    switch (r.kind) {
    case OrderRow::Kind::undo:
        return "";
    case OrderRow::Kind::course: {
        if (r.invalid) return "Use 000–360. Try again.";
        std::string shown = r.digits;
        for (size_t i = r.digits.size(); i < 3; ++i) shown += "–";
        return "STEER   •   " + shown + "   •   Enter three digits";
    }
    case OrderRow::Kind::wheel:
        return "Choose the side and rudder angle. HARD = 35°.";
    case OrderRow::Kind::review:
        break;
    }
    if (r.manual) return "No final result. Select by hand or tap RETRY.";
    if (!r.order) return "";
    const bool midships = r.order->kind == Kind::midships;
    if (r.tentative) return midships ? "MIDSHIPS  •  Tap CHECK to review 0°." : advice_on_offer(r, last);
    if (midships) return "Tap APPLY to centre the rudder at 0°.";
    if (r.order->kind == Kind::wheel && std::abs(r.order->degrees) == 35)
        return format("HARD TO {}  •  35°  •  Verify side before APPLY", side(r.order->degrees));
    if (const std::string d = course_digits(r); !d.empty())
        return format("Verify each digit   •   {}   •   APPLY or RETRY", d);
    if (r.checked) return format("CHECK ORDER   •   {}   •   Tap APPLY only if correct.", label(*r.order));
    return format("{}   ·   Heard “{}”   ·   Apply or retry",
        last.why == SpeechReading::Why::low ? "UNCERTAIN" : "CHECK ORDER", first_chars(last.text, 32));
}

#include "scenes/instruments/whistle_keys.h"
#include "scenes/instruments/writing.h"
#include "sim/signals/sound_signals.h"
#include <fmt/format.h>

namespace {

constexpr double GAP = 4, PAD = 6, HEADING = 14, KEY_W = 166, KEY_H = 32;  // units

struct Row {
    std::string_view key, label, tip;
};
constexpr Row ROWS[] = {
    {"s", "·  SHORT 1 s", "One short blast (about 1 s)"},
    {"p", "—  PROLONGED", "One prolonged blast (4–6 s)"},
    {"stbd", "·  ALTER STBD", ""},
    {"port", "· ·  ALTER PORT", ""},
    {"astern", "· · ·  ASTERN", ""},
    {"doubt", "· · · · ·  DOUBT", ""},
    {"ovt_stbd", "— — ·  OVERTAKE STBD", ""},
    {"ovt_port", "— — · ·  OVERTAKE PORT", ""},
    {"agree", "— · — ·  AGREE", ""},
    {"bend", "—  BEND", ""},
};

}

WhistleKeys::WhistleKeys()
{
    name = "SignalKeys", visible = false;
    for (size_t i = 0; i < keys.size(); ++i) {
        const Row& row = ROWS[i];
        HudKey& key = *(keys[i] = &make<HudKey>(std::string(row.label), dvec2(KEY_W, KEY_H), 11));
        key.name = "Sig_" + std::string(row.key), key.from_left = true;
        key.tip = row.tip;
        for (const SignalMacro& m : SoundSignals::MACROS)
            if (m.key == row.key) key.tip = fmt::format("{} (Rule {})", m.meaning, m.rule);
        taps[i] = key.tapped.connect([this, sound = row.key] { picked(sound); });
        key.place({PAD + double(i % 2) * (KEY_W + GAP), PAD + HEADING + double(i / 2) * (KEY_H + GAP), KEY_W,
            KEY_H});
    }
}

const dvec2 WhistleKeys::SIZE{2 * PAD + 2 * KEY_W + GAP, 2 * PAD + HEADING + 5 * (KEY_H + GAP) - GAP};

void WhistleKeys::set_day_night(TimeOfDay m)
{
    UIWidgets::set_day_night(m);
    for (HudKey* k : keys) k->set_day_night(m);
}

void WhistleKeys::paint(const Dial& d)
{
    d.rrect({0, 0, size().x, size().y}, 7, hex(0x09151F, 0.92), hex(0x73838E, 0.8), 1);
    Writing::fitted(d, {size().x / 2, PAD + HEADING / 2 - 2}, "SOUND SIGNALS · RULE 34", 10,
        size().x - 2 * PAD, Color{0.85f, 0.75f, 0.45f});
}

#include "scenes/shell/shell_data.h"

// clang-format off
static constexpr std::string_view LINES[] = {
    "Rule 5 — Keep a proper look-out at all times by sight, by hearing and by all other means at hand.",
    "Rule 6 — A safe speed leaves you time to act and room to stop: visibility, traffic, depth and wind decide.",
    "Rule 7(c) — Assume nothing on scanty information, least of all on scanty radar information.",
    "Rule 7(d)(i) — If the compass bearing of an approaching vessel does not appreciably change, there is risk of collision.",
    "Rule 8(a) — Act positively, in ample time and with good seamanship.",
    "Rule 8(b) — Alter so much that the other ship sees it at once, by eye or radar; avoid a row of small alterations.",
    "Rule 8(e) — If you need more time to judge the situation, slow down, stop or go astern.",
    "Rule 13 — Overtaking any vessel, keep out of her way until you are finally past and clear.",
    "Rule 14 — Power-driven vessels meeting head-on each alter to starboard and pass port to port.",
    "Rule 15 — With a crossing vessel on your starboard side, keep out of her way and avoid crossing ahead of her.",
    "Rule 16 — As the give-way vessel take early and substantial action, and keep well clear.",
    "Rule 17(a)(ii) — As the stand-on vessel you may act alone once the other is clearly not taking appropriate action.",
    "Rule 17(c) — If you must act as stand-on vessel in a crossing, do not alter to port for a vessel on your own port side.",
    "Rule 19(d)(i) — In restricted visibility avoid altering to port for a vessel forward of the beam, other than one you overtake.",
    "Rule 19(e) — Hearing a fog signal forward of the beam, slow to bare steerage way unless there is no risk of collision.",
    "Rule 34(a) — With vessels in sight, sound what you do: one short blast to starboard, two to port, three going astern.",
    "Rule 34(d) — If you doubt that the other ship does enough to avoid collision, sound at least five short and rapid blasts.",
    "Rule 35(a) — Making way in restricted visibility, sound one prolonged blast at least every 2 minutes.",
    "Ship handling — Going astern, a right-handed propeller walks the stern to port and the bow to starboard.",
    "Ship handling — Her turning circle is about as wide at half speed as at full speed; it only takes longer.",
    "Ship handling — A full turn with the rudder hard over costs her more than half of her speed.",
    "Ship handling — At low speed a short kick ahead with the rudder hard over turns her before she gathers way.",
    "Ship handling — A slow-speed diesel has to stop before it starts astern, so give the order minutes before you need it.",
    "Ship handling — Going ahead she pivots about a point well forward, so watch the stern: it swings the widest.",
};
// clang-format on
static_assert(std::size(LINES) == ShellData::TIPS);

std::string_view ShellData::tip(int i)
{
    return LINES[(i % TIPS + TIPS) % TIPS];
}

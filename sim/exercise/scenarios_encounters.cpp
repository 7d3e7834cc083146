#include "sim/exercise/scenarios_parts.h"

using enum ShipType;
using enum Duty;

std::vector<ScenarioRecord> Scenarios::encounters()
{
    return {
        {
            .id = "crossing_giveway",
            .title = "Crossing — you give way",
            .rules = "Rules 7, 8, 15, 16",
            .brief = "A container ship is crossing from your starboard side. Her compass bearing hardly "
                     "changes, so risk of collision exists (Rule 7). You are the give-way vessel: keep out "
                     "of her way and avoid crossing ahead of her (Rule 15). Take early and substantial "
                     "action (Rule 16): one bold alteration to starboard that takes you round her stern.",
            .encounter = Encounter::crossing_giveway,
            .diff = 1,
            .cpa = 1,
            .aim = "Act before vessel A is within 3 nm, alter 30° or more, and pass her at 1 nm or more "
                   "without crossing ahead of her.",
            .targets
            = {{.id = "A", .type = container, .L = 260, .kn = 18, .hdg = 315, .cpa = 0.4, .tcpa = 15}},
        },
        {
            .id = "headon",
            .title = "Head-on",
            .rules = "Rules 7, 8, 14",
            .brief = "A power-driven vessel is meeting you on a nearly reciprocal course, fine on the bow. "
                     "Each of you shall alter course to starboard and pass on the port side of the other "
                     "(Rule 14); make your alteration early and large enough to be seen at once (Rule 8). A "
                     "rain squall is about: watch it on the radar, set the rain clutter control so that it "
                     "doesn't hide her, and start the wipers.",
            .encounter = Encounter::headon,
            .diff = 1,
            .cpa = 1,
            .aim = "Alter to starboard, 30° or more, before vessel B is within 3 nm, and pass port to port "
                   "at 1 nm or more.",
            .targets = {{.id = "B", .L = 230, .kn = 16, .hdg = 227, .cpa = 0.15, .tcpa = 16, .duty = meet}},
            .weather = WeatherKind::squall,
        },
        {
            .id = "crossing_standon",
            .title = "Crossing — you stand on",
            .rules = "Rules 7, 15, 17",
            .brief
            = "A ship is crossing from your port side and must keep out of your way. You are the stand-on "
              "vessel: keep your course and speed (Rule 17) and watch her bearing closely. If it becomes "
              "apparent that she is not taking appropriate action, you may act yourself (Rule 17(a)(ii)); do "
              "not then alter course to port for a vessel on your own port side (Rule 17(c)).",
            .encounter = Encounter::crossing_standon,
            .diff = 2,
            .cpa = 1,
            .aim = "Keep course and speed until vessel C has acted, and pass her at 1 nm or more. If you "
                   "must act, don't alter to port.",
            .targets
            = {{.id = "C", .L = 200, .kn = 15, .hdg = 115, .cpa = 0.3, .tcpa = 17, .duty = stand_on}},
        },
        {
            .id = "overtaking",
            .title = "Overtaking",
            .rules = "Rules 13, 8",
            .brief = "You are coming up on a slower ship from more than 22.5° abaft her beam. You are the "
                     "overtaking vessel and keep out of her way until you are finally past and clear (Rule "
                     "13), whatever her bearing does later. Choose your side early, give her a wide berth "
                     "and don't cut across her bow.",
            .encounter = Encounter::overtaking,
            .diff = 1,
            .cpa = 0.5,
            .aim = "Alter before vessel D is within 1 nm and pass her at 0.5 nm or more. Don't cross her bow "
                   "within 1 nm of it.",
            .targets = {{.id = "D",
                .type = general,
                .condition = Condition::loaded,
                .L = 190,
                .kn = 9,
                .hdg = 47,
                .cpa = 0.12,
                .tcpa = 20,
                .duty = overtake}},
        },
        {
            .id = "fog",
            .title = "Restricted visibility (fog)",
            .rules = "Rules 6, 19, 35",
            .brief = "Fog lies over the sea in drifting banks. The radar alone shows a vessel forward of "
                     "your starboard beam, and a close-quarters situation is developing. Nobody stands on in "
                     "fog: proceed at a safe speed with the engines ready (Rules 6 and 19(b)), act in ample "
                     "time, and avoid an alteration to port for a vessel forward of the beam, other than for "
                     "a vessel being overtaken (Rule 19(d)). Sound your fog signal (Rule 35).",
            .encounter = Encounter::fog,
            .diff = 3,
            .cpa = 1,
            .aim = "Come off sea speed, sound the fog signal, and act before vessel E is within 3 nm without "
                   "altering to port. Pass her at 1 nm or more.",
            .vis_nm = 0.8,
            .targets = {{.id = "E", .type = pctc, .L = 240, .kn = 15, .hdg = 300, .cpa = 0.3, .tcpa = 17}},
            .weather = WeatherKind::fog,
        },
        {
            .id = "traffic",
            .title = "Traffic — three ships",
            .rules = "Rules 7, 8, 13, 14, 15",
            .brief = "Three ships at once: one crossing from your starboard side, one meeting you fine on "
                     "the port bow, and a faster one coming up from astern, who overtakes and keeps out of "
                     "your way (Rule 13). Assess each of them for risk of collision (Rule 7), then plan one "
                     "early and substantial action that solves all three (Rule 8).",
            .encounter = Encounter::traffic,
            .diff = 3,
            .cpa = 0.8,
            .aim = "Alter to starboard, 30° or more, before vessel A is within 3 nm, and pass each ship at "
                   "0.8 nm or more.",
            .targets = {{.id = "A", .L = 260, .kn = 17, .hdg = 320, .cpa = 0.5, .tcpa = 18},
                {.id = "B",
                    .L = 210,
                    .kn = 14,
                    .hdg = 222,
                    .cpa = 0.6,
                    .tcpa = 22,
                    .ahead = false,
                    .duty = meet},
                {.id = "F",
                    .type = container,
                    .L = 300,
                    .kn = 21,
                    .hdg = 40,
                    .cpa = 0.45,
                    .tcpa = 25,
                    .ahead = false,
                    .duty = overtaken}},
        },
    };
}

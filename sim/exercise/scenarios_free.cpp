#include "sim/exercise/scenarios_parts.h"

static constexpr auto PORT = ScenarioKind::port;

std::vector<ScenarioRecord> Scenarios::free_sailing()
{
    return {
        {
            .id = "free",
            .title = "Open sea — free sailing",
            .brief
            = "Open sea and no other ships. Get the feel of her: how long she takes to answer the wheel, how "
              "much speed a hard turn costs, how far she runs on after the engine has stopped.",
            .diff = 0,
            .aim = "Not marked. Try the wheel, the engine and the autopilot.",
        },
        {
            .id = "port_manila",
            .title = "Manila Bay Approach — free sailing",
            .brief = "A training area inspired by Manila Bay. Buoyage is IALA Region B: red marks to "
                     "starboard when entering. Find the pilot boarding ground, the positions of Anchorage A "
                     "with ships at anchor, and the breakwater with the terminal behind it.",
            .diff = 0,
            .aim = "Not marked. Learn the area: boarding ground, anchorage, breakwater, terminal.",
            .kind = PORT,
            .port = "manila",
            .bf = 4,
        },
        {
            .id = "port_singapore",
            .title = "Singapore Strait TSS — free sailing",
            .rules = "Rule 10",
            .brief
            = "A training area inspired by the Singapore Strait. Buoyage is IALA Region A: red marks to port "
              "when entering. A traffic separation scheme runs through the strait with through traffic in "
              "both lanes: proceed with the flow in your lane, or cross on a heading as nearly as "
              "practicable at right angles to it (Rule 10). The container terminal lies to the north.",
            .diff = 0,
            .aim = "Not marked. Learn the traffic separation scheme and the way to the terminal.",
            .kind = PORT,
            .port = "singapore",
            .bf = 3,
        },
        {
            .id = "port_cape",
            .title = "Cape Channel Approach — free sailing",
            .rules = "Rule 9",
            .brief = "A training area inspired by the entrance of Chesapeake Bay. Buoyage is IALA Region B: "
                     "red marks to starboard when entering. A long dredged channel leads from sea buoy CA to "
                     "the terminal, and an outbound ship uses it too: keep to the outer limit on your "
                     "starboard side (Rule 9).",
            .diff = 0,
            .aim = "Not marked. Learn the channel from sea buoy CA to the terminal.",
            .kind = PORT,
            .port = "cape",
            .bf = 4,
        },
        {
            .id = "port_batangas",
            .title = "Batangas Bay — free sailing",
            .brief = "A training area inspired by Batangas Bay, deep and ringed by hills. Buoyage is IALA "
                     "Region B: red marks to starboard when entering. Anchorage B lies in the bay, the port "
                     "on its eastern side; ferries and small craft come and go.",
            .diff = 0,
            .aim = "Not marked. Learn the bay, its anchorage and the routes of the ferries.",
            .kind = PORT,
            .port = "batangas",
            .bf = 3,
        },
        {
            .id = "port_subic",
            .title = "Subic Bay — free sailing",
            .rules = "Rule 9",
            .brief = "A training area inspired by Subic Bay. Buoyage is IALA Region B: red marks to "
                     "starboard when entering. From the pilot boarding ground a buoyed channel leads past "
                     "the islands in the entrance to the inner harbour: keep to its starboard side (Rule 9).",
            .diff = 0,
            .aim = "Not marked. Learn the entrance and the channel to the inner harbour.",
            .kind = PORT,
            .port = "subic",
            .bf = 3,
        },
        {
            .id = "port_cebu",
            .title = "Cebu–Mactan Channel — free sailing",
            .rules = "Rule 9",
            .brief = "A training area inspired by the channel between Cebu and Mactan. Buoyage is IALA "
                     "Region B: red marks to starboard when entering. Two bridges span the channel, 45 m and "
                     "52 m high: compare them with your air draught before you go on. Expect ferries, and "
                     "small craft without AIS.",
            .diff = 0,
            .aim = "Not marked. Learn the channel and the clearances of its two bridges, 45 m and 52 m.",
            .kind = PORT,
            .port = "cebu",
            .bf = 3,
        },
    };
}

#include "sim/crew/smcp.h"
#include "base/text.h"
#include <algorithm>
#include <fmt/format.h>

using fmt::format;

namespace Smcp {

namespace {

    constexpr const char* MARKERS[]
        = {"INSTRUCTION", "ADVICE", "WARNING", "INFORMATION", "QUESTION", "ANSWER", "REQUEST", "INTENTION"};
    constexpr int PTS[STEPS] = {15, 15, 30, 30, 10};

    Option wrong(std::string text, std::string why, std::string marker = "")
    {
        return {std::move(text), false, std::move(why), std::move(marker)};
    }

    Option right(std::string text, std::string marker = "")
    {
        return {std::move(text), true, "", std::move(marker)};
    }

    // Of a ship that can't alter her course; empty when she can
    std::string held_text(const Context& c)
    {
        switch (c.status) {
        case NavStatus::anchored:
            return "I am at anchor.";
        case NavStatus::moored:
            return "I am alongside.";
        case NavStatus::aground:
            return "I am aground.";
        case NavStatus::nuc:
            return "I am not under command.";
        default:
            return "";
        }
    }

    // What she is, is information; that others must keep clear of her for it is a warning.
    Option state_report(const Context& c, std::string text)
    {
        Option report = right(std::move(text), "INFORMATION");
        if (c.status == NavStatus::nuc || c.status == NavStatus::aground) report.also = {"WARNING"};
        return report;
    }

    std::string course_text(const Context& c)
    {
        constexpr double STOPPED = 0.5;  // kn: rounded, she makes none
        if (const std::string held = held_text(c); !held.empty()) return held;
        if (c.speed < STOPPED) return "I am stopped.";
        const std::string kn = fixed(c.speed, 0);
        return format("Course {}, speed {} {}.", three_figures(c.course), kn, kn == "1" ? "knot" : "knots");
    }

    // What a station has asked for answers it, too.
    Option answering(Option o, const Context& c, const char* station)
    {
        if (c.asked.contains(station)) o.also.push_back("ANSWER");
        return o;
    }

    std::string or_dash(const std::string& text)
    {
        return text.empty() ? "—" : text;
    }

    std::string ref_or(const Context& c, const char* other)
    {
        return c.ref.empty() ? other : c.ref;
    }

    // Nobody is at "0.0 miles" from anything.
    bool is_there(const Context& c)
    {
        return c.ref_nm >= 0 && c.ref_nm < 0.05;
    }

    // Else she has no time of arrival there to tell.
    bool comes(const Context& c)
    {
        return c.nears && !is_there(c) && held_text(c).empty();
    }

    std::string position_report(const Context& c)
    {
        const std::string ref = ref_or(c, "the reporting point"), news = c.news.empty() ? "" : c.news + " ";
        if (c.ref_nm < 0) return format("{}My position {}. {}", news, or_dash(c.pos_text), course_text(c));
        if (is_there(c)) return format("{}I am at {}. {}", news, ref, course_text(c));
        return format("{}My position bearing {} degrees, distance {:.1f} miles from {}. {}{}", news,
            three_figures(c.ref_brg), c.ref_nm, ref, course_text(c),
            comes(c) ? format(" ETA at {} {}.", ref, or_dash(c.eta)) : "");
    }

    std::vector<Options> call_vessel(const Context::Target& t, const Context& c)
    {
        std::string rng = fixed(t.rng, 1);
        Option agree = wrong("Please alter your course to port, we pass starboard to starboard.",
            "Do not agree a passing on VHF: collision avoidance must not rest on a VHF agreement. Act under "
            "the Rules.",
            "REQUEST");
        agree.rely = true;
        Option tells = right(TO_STARBOARD, "INTENTION");
        if (const std::string held = held_text(c); !held.empty()) tells = state_report(c, held);
        return {
            {right(format("Vessel in position bearing {} degrees, distance {} miles from me",
                 three_figures(t.brg), rng)),
                wrong("Hello, ship on my right side",
                    "Ambiguous call: no position, and right is not starboard. Call a vessel without a name "
                    "by her position."),
                wrong("All ships, all ships",
                    "\"All ships\" is for a broadcast. To call one vessel give her position.")},
            {right(format("this is {}, {}, bearing {} degrees, distance {} miles from you", c.own_name,
                 c.own_type_text, three_figures(t.brg + 180), rng)),
                wrong("this is the ship near you", "Not identified: give your ship's name and position."),
                wrong("this is the bridge", "Which bridge? Give your ship's name and position.")},
            {},
            {right("What are your intentions?", "QUESTION"), tells, agree,
                wrong("Maybe I go a little bit to the right, OK?",
                    format("Ambiguous words. Say exactly what you are doing: \"{}\"", tells.text),
                    "INTENTION")},
            {},
        };
    }

    std::vector<Options> call_vts(const Context& c)
    {
        return {
            {right(format("{}, {}", c.vts, c.vts)), wrong("VTS, hello?", "Name the station you are calling."),
                wrong("Any station, any station", "This does not call the VTS. Call it by its name.")},
            {right(format("this is {}", c.own_name)),
                wrong("this is inbound ship", "Not identified: give your ship's name."),
                wrong("this is me again", "Not identified: give your ship's name.")},
            {},
            {answering(state_report(c, position_report(c)), c, "vts"),
                right(format("I intend to {}.", c.intent), "INTENTION"),
                wrong("I am coming in now, OK?",
                    "Ambiguous: no position, no ETA, and not a standard question.", "INFORMATION")},
            {},
        };
    }

    std::vector<Options> call_pilots(const Context& c)
    {
        const std::string ref = ref_or(c, "the pilot boarding ground"),
                          when = comes(c) ? format("ETA at {} {}.", ref, or_dash(c.eta)) : position_report(c);
        return {
            {right(format("{}, {}", c.pilots, c.pilots)),
                wrong("Pilot, pilot, come in", "Name the pilot station you are calling."),
                wrong("All ships, all ships",
                    "\"All ships\" is for a broadcast. Call the pilot station by its name.")},
            {right(format("this is {}", c.own_name)),
                wrong("this is the ship for the pilot", "Not identified: give your ship's name."),
                wrong("this is captain speaking", "Not identified: give your ship's name.")},
            {},
            {answering(right("I require a pilot. " + when, "REQUEST"), c, "pilot"),
                right("What is the boarding position of the pilot?", "QUESTION"),
                wrong("Send pilot quick please, we are coming.",
                    format("Ambiguous: no ETA and no position. Say \"I require a pilot\" and your {}.",
                        comes(c) ? "ETA" : "position"),
                    "REQUEST")},
            {},
        };
    }

    bool chosen_right(const std::optional<Option>& o)
    {
        return o && o->ok;
    }

    Reply vessel_reply(const Context::Target& t, const Pick& pick, bool called)
    {
        std::string from = format("Vessel {}", t.words);
        if (!called)
            return {from, "Station calling, who is calling? Say again your name and position. Over."};
        std::string text
            = format("Vessel bearing {} degrees from me, this is the vessel bearing {} degrees from you.",
                three_figures(t.brg + 180), three_figures(t.brg));
        const std::optional<Option>& m = pick[content];
        if (m && m->rely)
            text += " Negative. I will act in accordance with the Collision Regulations. Out.";
        else if (!chosen_right(m))
            text += " Say again, your message is not clear. Over.";
        else if (m->marker != "QUESTION")
            text += " Received. Out.";
        else if (t.status == NavStatus::nuc)
            text += " Answer: I am not under command. Out.";
        else if (t.status == NavStatus::ram)
            text += " Answer: I am restricted in my ability to manoeuvre. Out.";
        else if (t.standon)
            text += " Answer: my intention is to keep my course and speed. Out.";
        else
            text += " Answer: I am keeping a proper lookout and will act in accordance with the Collision "
                    "Regulations. Out.";
        return {from, text};
    }

}

std::vector<Situation> situations(const Context& c)
{
    using enum Situation::Kind;
    std::vector<Situation> all;
    for (const Context::Target& t : c.targets)
        all.push_back(
            {target, t.id, format("Vessel {} · {}° {:.1f} nm", t.words, three_figures(t.brg), t.rng), t});
    if (!c.vts.empty()) all.push_back({vts, "vts", format("{} · report", c.vts)});
    if (!c.pilots.empty()) all.push_back({pilot, "pilot", format("{} · book the pilot", c.pilots)});
    return all;
}

std::vector<Options> options(const Situation& sit, const Context& c)
{
    std::vector<Options> all = sit.kind == Situation::Kind::target ? call_vessel(sit.target, c)
        : sit.kind == Situation::Kind::vts                         ? call_vts(c)
                                                                   : call_pilots(c);
    for (const char* m : MARKERS) all[marker].push_back(right(m, m));
    all[end] = {right("Over."),
        wrong("Over and out.",
            "One or the other: \"over\" asks for an answer, \"out\" ends the call. You expect an answer."),
        wrong("Out.", "\"Out\" ends the exchange, but you expect an answer: say \"over\"."),
        wrong("Roger, thank you, bye bye.", "Not a standard phrase. End with \"over\".")};
    return all;
}

std::string text_of(const Pick& pick)
{
    constexpr const char* signs[STEPS] = {",", ".", ":", "", ""};
    std::string text;
    for (int step = 0; step < STEPS; step++)
        if (pick[step]) text += (text.empty() ? "" : " ") + pick[step]->text + signs[step];
    return upper(text.substr(0, 1)) + (text.empty() ? "" : text.substr(1));
}

Score score(const Pick& pick)
{
    Score s;
    auto note = [&](const std::optional<Option>& o) {
        if (o && !o->ok) s.notes.push_back(o->why);
    };
    for (Step step : {call, ident, end}) {
        if (chosen_right(pick[step]))
            s.pts += PTS[step];
        else
            s.structure_ok = false;
        note(pick[step]);
    }
    const std::optional<Option>& message = pick[content];
    if (message && pick[marker]) {
        const std::string& chosen = pick[marker]->text;
        s.marker_ok = chosen == message->marker || std::ranges::count(message->also, chosen);
        if (s.marker_ok)
            s.pts += PTS[marker];
        else
            s.notes.push_back(format("Marker: this message is {}, not {}.", message->marker, chosen));
    }
    s.clear_ok = chosen_right(message);
    if (s.clear_ok) s.pts += PTS[content];
    note(message);
    s.rely = message && message->rely;
    return s;
}

bool understood(const Pick& pick)
{
    return chosen_right(pick[call]) && chosen_right(pick[ident]) && chosen_right(pick[content]);
}

Reply reply(const Situation& sit, const Pick& pick, const Context& c)
{
    bool called = chosen_right(pick[call]) && chosen_right(pick[ident]), clear = chosen_right(pick[content]);
    if (sit.kind == Situation::Kind::target) return vessel_reply(sit.target, pick, called);

    bool vts = sit.kind == Situation::Kind::vts;
    const std::string& station = vts ? c.vts : c.pilots;
    if (!called) return {station, format("Station calling {}, say again your name. Over.", station)};
    std::string text = format("{}, this is {}.", c.own_name, station);
    std::string ref = ref_or(c, "the pilot boarding ground");
    if (vts && !clear)
        text += " Say again your position and ETA. Over.";
    else if (vts)
        text += " Received. Keep a listening watch on this channel. Out.";
    else if (!clear)
        text += " Say again your ETA at the pilot boarding ground. Over.";
    else if (pick[content]->marker == "QUESTION")
        text += format(
            " Answer: the pilot boards at {}. Pilot ladder on your port side, 1 metre above the water. Out.",
            ref);
    else
        text += format(" Received: pilot at {}{}. Make a lee on your port side, speed 6 to 8 knots. Out.",
            ref, comes(c) ? ", ETA " + or_dash(c.eta) : "");
    return {station, text, !clear};
}

}

#include "scenes/crew/spoken.h"
#include "scenes/speaker/speaker.h"
#include <regex>
#include <utility>

std::string say_as(std::string text)
{
    static const std::pair<std::regex, const char*> RULES[] = {
        {std::regex(R"(\bOOW\b)"), "O O W"},
        {std::regex(R"(\bTCPA\b)"), "T C P A"},
        {std::regex(R"(\bCPA\b)"), "C P A"},
        {std::regex(R"(\bVHF\b)"), "V H F"},
        {std::regex(R"(\bETA\b)"), "E T A"},
        {std::regex(R"(\bVTS\b)"), "V T S"},
        {std::regex(R"(\bM([VT])\b)"), "M $1"},
        {std::regex(R"((\d) ?nm\b)"), "$1 miles"},
        {std::regex(R"((\d) ?kn\b)"), "$1 knots"},
        {std::regex(R"(\b(\d)(\d)(\d)(?= degrees))"), "$1 $2 $3"},  // a bearing, figure by figure
        {std::regex(R"(\bastern\b)"), "a stern"},
        {std::regex(" ?— ?"), ", "},
        {std::regex(" · "), ", "},
        {std::regex(R"(\b(zero|one|two|three|four|five|six|seven|eight|nine)-)"), "$1 "},
        {std::regex("UKC"), "U K C"},
        {std::regex("AIS"), "A I S"},
        {std::regex("RPM"), "R P M"},
        {std::regex("MOB"), "man overboard"},
        {std::regex("TSS"), "T S S"},
    };
    for (const auto& [what, as] : RULES) text = std::regex_replace(text, what, as);
    return text;
}

SpokenAloud::SpokenAloud(Mixer& mixer)
    : player(mixer.voice(Bus::master))
{
}

void SpokenAloud::set(const ShellSettings& s)
{
    on = s.voice, volume = s.mute ? 0 : s.voice_vol, pace = s.voice_pace;
    master = s.voice_master, crew = s.voice_crew;
}

bool SpokenAloud::say(const SpokenLine& l)
{
    if (!on || volume <= 0 || !Speech::able()) return false;
    player->stop();
    if (making)
        next = l, wanted = false;
    else
        make(l);
    return true;
}

void SpokenAloud::make(const SpokenLine& l)
{
    wanted = true;
    const bool officer = l.who == Speaker::oow || l.who == Speaker::vhf;
    const std::string voice = l.who == Speaker::master ? master : officer ? "" : crew;
    making.emplace(job([text = l.english, who = l.who, urgent = l.urgent, p = pace, voice] {
        using enum Speech::Person;
        constexpr Speech::Person BY_SPEAKER[] = {master, officer, helmsman, engine_room, radio, lookout};
        Speech::Sound s = Speech::say(say_as(text), BY_SPEAKER[size_t(who)], p * (urgent ? 1.05 : 1), voice);
        return StreamPtr(std::make_shared<Stream>(Stream{.samples = std::move(s.samples), .rate = s.rate}));
    }));
}

bool SpokenAloud::speaks()
{
    if (making && !making->alive()) {
        const StreamPtr sound = making->take();
        making.reset();
        if (next)
            make(*std::exchange(next, std::nullopt));
        else if (wanted && sound->frames() > 0) {
            player->gain_db = to_db(volume);
            player->play(sound);
        }
        wanted = wanted && making;
    }
    return making || next || player->playing();
}

void SpokenAloud::hush()
{
    player->stop();
    next.reset();
    wanted = false;
}

#include "scenes/kit/daily_scores.h"
#include "base/key_file.h"
#include "sim/sky/calendar.h"
#include <algorithm>
#include <set>

static std::optional<int> score_in(const KeyFile& file, std::string_view date)
{
    const auto score = file.get<int64_t>("daily", date);
    return score ? std::optional(int(std::clamp<int64_t>(*score, 0, 100))) : std::nullopt;
}

std::optional<int> DailyScores::best(std::string_view date) const
{
    KeyFile file;
    file.load(path);
    return score_in(file, date);
}

int DailyScores::streak(std::string_view today) const
{
    KeyFile file;
    file.load(path);
    std::set<int> passed;
    for (auto& section : file.sections) {
        if (section.name != "daily") continue;
        for (auto& [date, value] : section.keys)
            if (const auto day = Calendar::read(date); day && score_in(file, date).value_or(0) >= PASS)
                passed.insert(Calendar::day_number(*day));
    }
    int day = Calendar::day_number(Calendar::parse(today)), days = 0;
    if (!passed.contains(day)) --day;
    while (passed.contains(day)) --day, ++days;
    return days;
}

Scores::Recorded DailyScores::record(const std::string& date, int score) const
{
    score = std::clamp(score, 0, 100);
    bool better = false;
    const bool written = edit_local(path, [&](KeyFile& file) {
        const auto before = score_in(file, date);
        better = !before || score > *before;
        if (better) file.set("daily", date, score);
        return better;
    });
    return !written ? Scores::Recorded::not_written
        : better    ? Scores::Recorded::new_best
                    : Scores::Recorded::counted;
}

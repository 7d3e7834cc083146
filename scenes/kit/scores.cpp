#include "scenes/kit/scores.h"
#include "base/key_file.h"
#include "sim/sky/calendar.h"
#include <algorithm>

static ScoreEntry entry(const KeyFile& file, const std::string& id)
{
    ScoreEntry e;
    e.score = int(std::clamp<int64_t>(file.whole(id, "score").value_or(0), 0, 100));
    e.runs = int(std::clamp<int64_t>(file.whole(id, "runs").value_or(0), 0, 1000000000));
    e.date = file.get<std::string>(id, "date").value_or("");
    return e;
}

Scores::All Scores::all() const
{
    KeyFile file;
    All all;
    file.load(path);
    for (auto& section : file.sections)
        if (file.find(section.name, "score")) all[section.name] = entry(file, section.name);
    return all;
}

std::optional<ScoreEntry> Scores::best(std::string_view id) const
{
    auto scores = all();
    auto found = scores.find(id);
    return found == scores.end() ? std::nullopt : std::optional(found->second);
}

Scores::Recorded Scores::record(const std::string& id, int score) const
{
    score = std::clamp(score, 0, 100);
    bool better = false;
    const bool written = edit_local(path, [&](KeyFile& file) {
        const int64_t before = file.whole(id, "score").value_or(-1);
        better = before < 0 || before > 100 || score > before;
        file.set(id, "runs", entry(file, id).runs + 1);
        if (better) {
            file.set(id, "score", score);
            file.set(id, "date", Calendar::key_of(Calendar::today()));
        }
        return true;
    });
    return !written ? Recorded::not_written : better ? Recorded::new_best : Recorded::counted;
}

int stars(int score)
{
    return (score >= 60) + (score >= 75) + (score >= 90);
}

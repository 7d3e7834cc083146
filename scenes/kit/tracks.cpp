#include "scenes/kit/tracks.h"
#include "base/key_file.h"
#include "sim/debrief/track_recorder.h"
#include <algorithm>
#include <cmath>

using Value = KeyFile::Value;

constexpr int STEPS = 400;
constexpr size_t MOST = STEPS + 2;  // points that a track may have

std::vector<dvec2> sailed(const TrackRecorder& track)
{
    std::vector<dvec2> points;
    const int n = track.count(), step = std::max(1, (n + STEPS - 1) / STEPS);
    for (int row = 0; row < n; row += step) points.push_back(track.at(row, 0).pos);
    if (n) points.push_back(track.at(n - 1, 0).pos);
    return points;
}

// x and y in turn, to 20 cm
static Value list(const std::vector<dvec2>& points)
{
    Value values = Value::array();
    for (dvec2 p : points)
        for (double v : {p.x, p.y}) values.push_back(SimMath::rounded(v, 4));
    return values;
}

static std::vector<dvec2> points_in(const Value* values)
{
    constexpr double FARTHEST = 10000;  // nm
    auto fits = [](const Value& v) { return v.is_number() && std::abs(v.get<double>()) < FARTHEST; };
    if (!values || !values->is_array() || values->size() % 2 || values->size() > 2 * MOST
        || !std::ranges::all_of(*values, fits))
        return {};
    std::vector<dvec2> points;
    for (size_t i = 0; i < values->size(); i += 2)
        points.emplace_back((*values)[i].get<double>(), (*values)[i + 1].get<double>());
    return points;
}

Tracks::Kept Tracks::keep(const std::string& run, const SailedTrack& now) const
{
    Kept kept;
    kept.written = edit_local(path, [&](KeyFile& file) {
        SailedTrack last{file.get<std::string>(run, "conditions").value_or(""),
            points_in(file.find(run, "track")), file.get<std::string>(run, "summary").value_or("")};
        if (last.conditions == now.conditions && last.points.size() > 1) kept.before = std::move(last);
        file.set(run, "conditions", now.conditions);
        file.set(run, "track", list(now.points));
        file.set(run, "summary", now.summary);
        return true;
    });
    return kept;
}

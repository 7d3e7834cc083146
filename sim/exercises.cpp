#include "sim/exercises.h"

const ScenarioRecord& Exercises::at(int index)
{
    if (index != DAILY_IDX) return Scenarios::at(index);
    const std::string key = Calendar::key_of(date);
    if (!day.daily || day.daily->date != key) day = DailyChallenge::for_date(key, grids);
    return day;
}

#include "scenes/shell/assessment.h"
#include "base/random.h"
#include "base/text.h"
#include "scenes/shell/shell_data.h"
#include <algorithm>
#include <ctime>
#include <fmt/format.h>
#include <numeric>

// Seconds after the last ship's closest approach: who overtakes is long abreast of her, and then has to draw
// ahead; the longer, the wider the berth he gives her.
static double spare(Encounter e)
{
    return e == Encounter::overtaking ? 1800 : 600;
}

std::string AssessmentLeg::conditions() const
{
    const char* light = tod == TimeOfDay::night ? "Night" : tod == TimeOfDay::dusk ? "Dusk" : "Day";
    return light + std::string(scenario().encounter == Encounter::fog ? ", fog" : "");
}

// Fog is always among them, and the others aren't all sailed in the same light.
std::vector<AssessmentLeg> Assessment::build_chain(int seed, int n)
{
    n = std::clamp(n, FEWEST, MOST);
    Random random{uint64_t(seed)};
    Encounter pool[] = {Encounter::crossing_giveway, Encounter::headon, Encounter::crossing_standon,
        Encounter::overtaking, Encounter::fog, Encounter::traffic};
    for (int i = int(std::size(pool)) - 1; i > 0; --i) std::swap(pool[i], pool[random.range(0, i)]);
    if (std::find(pool, pool + n, Encounter::fog) == pool + n) pool[random.range(0, n - 1)] = Encounter::fog;

    std::vector<AssessmentLeg> chain;
    std::vector<AssessmentLeg*> clear;
    chain.reserve(size_t(n));
    for (const Encounter e : std::span(pool, size_t(n))) {
        constexpr TimeOfDay LIGHTS[] = {TimeOfDay::day, TimeOfDay::dusk, TimeOfDay::night};
        const bool fog = e == Encounter::fog;
        AssessmentLeg leg{.exercise = ShellData::index_of(Scenarios::of(e).id)};
        leg.tod = LIGHTS[random.range(0, fog ? 1 : 2)];
        for (auto& ship : leg.scenario().targets) leg.limit = std::max(leg.limit, ship.tcpa * 60 + spare(e));
        chain.push_back(leg);
        if (!fog) clear.push_back(&chain.back());
    }
    const auto in = [](TimeOfDay tod) { return [tod](const AssessmentLeg* leg) { return leg->tod == tod; }; };
    if (std::ranges::none_of(clear, in(TimeOfDay::night))) clear.front()->tod = TimeOfDay::night;
    if (std::ranges::none_of(clear, in(TimeOfDay::day))) {
        const auto other = std::ranges::find_if_not(clear, in(TimeOfDay::night));
        (other == clear.end() ? clear.back() : *other)->tod = TimeOfDay::day;
    }
    return chain;
}

int Assessment::new_seed()
{
    return int(std::time(nullptr) % 900000 + 100000);
}

// A leg not sailed counts nothing.
int Assessment::overall() const
{
    if (results.empty()) return 0;
    const int sum = std::accumulate(
        results.begin(), results.end(), 0, [](int s, const auto& leg) { return s + leg.score; });
    return int(std::lround(double(sum) / double(chain.size())));
}

bool Assessment::passed() const
{
    return done() && std::ranges::all_of(results, [](auto& leg) { return leg.score >= Career::PASS; });
}

CertificateData Assessment::certificate() const
{
    return {.name = name,
        .date = started,
        .seed = seed,
        .legs = results,
        .overall = overall(),
        .grade = std::string(GRADE(grade_of(overall()))),
        .result = passed()
            ? fmt::format("Passed: {} or more in every scenario.", Career::PASS)
            : fmt::format("Not yet passed: {} or more is needed in every scenario.", Career::PASS)};
}

// ---- its way through the program

void begin_assessment(Desk& desk, std::string_view name, int legs, int seed)
{
    auto a = std::make_shared<Assessment>();
    a->name = first_chars(trim(name), 40);
    a->started = Calendar::key_of(Calendar::today());
    a->seed = seed;
    a->chain = Assessment::build_chain(seed, legs);
    desk.settings.trainee_name = a->name;
    desk.assessment = std::move(a);
    desk.navigator.apply();
    start_leg(desk);
}

void start_leg(Desk& desk)
{
    const Assessment& a = *desk.assessment;
    if (a.done()) return;
    const AssessmentLeg& leg = a.chain[a.results.size()];
    ExerciseStart start{.exercise = leg.exercise, .mode = Mode::assessment, .ship = desk.ship()};
    start.conditions.tod = leg.tod;
    desk.navigator.start(start);
}

std::optional<int> end_leg(Desk& desk, const DebriefRecord& r)
{
    if (!desk.assessment || desk.run.mode != Mode::assessment || desk.assessment->done()) return {};
    Assessment& a = *desk.assessment;
    const int leg = int(a.results.size());
    const AssessmentLeg& sailed = a.chain[size_t(leg)];
    a.results.push_back({sailed.scenario().title, sailed.conditions(), clock(r.time), r.scored ? r.score : 0,
        r.scored ? std::string(GRADE(r.grade)) : "INCOMPLETE"});
    return leg;
}

static void save_certificate(Desk& desk)
{
    desk.unwritten.write([&desk, a = desk.assessment] {
        const bool refused = a->saved.has_value();
        const std::string file = fmt::format("TARNE_SIMULATOR_certificate_{}.pdf", DeviceSave::stamp());
        a->saved = DeviceSave::save_bytes(desk.engine.folders, file, certificate_pdf(a->certificate()),
            DeviceSave::Kind::documents, {.fallback = "certificates"});
        if (refused && a->saved->ok) desk.navigator.toast("Certificate saved: " + a->saved->where, 6);
        return a->saved->ok;
    });
}

static void record_pass(Desk& desk)
{
    if (desk.career.read().has("assessor")) return;
    const bool written = desk.unwritten.write([&career = desk.career, day = desk.assessment->started] {
        return career.edit([&](Career& c) { c.unlock("assessor", day); });
    });
    desk.navigator.toast(written ? "Achievement: Assessor" : fmt::format("Your career {}", UNWRITTEN), 4);
}

void keep_result(Desk& desk)
{
    if (desk.assessment->saved) return;
    save_certificate(desk);
    if (desk.assessment->passed()) record_pass(desk);
}

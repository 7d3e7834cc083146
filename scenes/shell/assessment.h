#pragma once
#include "scenes/kit/desk.h"
#include "scenes/kit/device_save.h"
#include "scenes/shell/certificate.h"

struct AssessmentLeg {
    int exercise = 0;
    TimeOfDay tod{};
    double limit = 0;  // s

    const ScenarioRecord& scenario() const { return Scenarios::at(exercise); }
    std::string conditions() const;  // "Day, fog"
};

// A few encounters one after another against the clock, without any help. It lives as long as the trainee
// goes from one to the next.
struct Assessment {
    static constexpr int FEWEST = 3, MOST = 5;

    std::string name, started;  // the trainee's; the date
    int seed = 0;
    std::vector<AssessmentLeg> chain;
    std::vector<CertificateData::Leg> results;  // of the legs sailed: the next one follows them
    std::optional<DeviceSave::SaveResult> saved;

    static std::vector<AssessmentLeg> build_chain(int seed, int legs);  // the same for the same seed
    static int new_seed();

    bool done() const { return results.size() == chain.size(); }
    int overall() const;
    bool passed() const;
    CertificateData certificate() const;
};

void begin_assessment(Desk&, std::string_view name, int legs, int seed);
void start_leg(Desk&);                                    // the next
std::optional<int> end_leg(Desk&, const DebriefRecord&);  // notes its result: of which; none: it wasn't one
void keep_result(Desk&);                                  // its certificate, once, and a pass in the career

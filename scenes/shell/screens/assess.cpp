#include "base/names.h"
#include "base/pdf.h"
#include "engine/ui/text_field.h"
#include "scenes/shell/assessment.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include <algorithm>
#include <fmt/format.h>

using namespace ShellUI;

namespace {

struct Choice {
    std::shared_ptr<Chosen> now;
    Label* seed_label = nullptr;
    Column* chain = nullptr;

    void preview() const
    {
        seed_label->text = std::to_string(now->seed);
        chain->clear();
        chain->add(label("THE CHAIN FOR THIS SEED", 9, GOLD, 1.2, 0.4));
        int n = 0;
        for (const AssessmentLeg& leg : Assessment::build_chain(now->seed, now->legs))
            chain->add(wrap_label(fmt::format("{}.  {}  ·  {}  ·  {} min", ++n, leg.scenario().title,
                                      leg.conditions(), int(leg.limit / 60)),
                10.5, INK));
    }
};

std::unique_ptr<TextField> name_field(const std::string& name)
{
    auto field = std::make_unique<TextField>();
    field->name = "trainee";
    field->text = composed(name), field->most = 40;
    field->hint = "Trainee name (kept on this device only)";
    field->font = font(), field->text_size = px(12), field->padding = px(6);
    field->idle = box(NAVY_SCOPE, DIM.at(0.4), 7), field->focused = box(NAVY_SCOPE, TEAL, 7);
    field->color = INK, field->hint_color = FAINT, field->selection = TEAL.at(0.3);
    return field;
}

Row& row(Column& to, const char* title)
{
    auto& r = to.add(hbox(8));
    r.add(label(title, 9.5, GOLD, 1.2, 0.4)).least.x = px(110);
    return r;
}

}

// Else question marks would stand on the certificate, and nothing in the field.
static bool accept_name(Desk& desk, std::string_view name)
{
    if (std::ranges::count(PdfWriter::printed(name), '?') == std::ranges::count(name, '?')) return true;
    desk.navigator.toast(
        "The certificate has Latin letters only. Please write your name in them, as in your passport.", 6);
    return false;
}

std::unique_ptr<Control> assess(Desk& desk, const Where& where)
{
    const auto choice = std::make_shared<Choice>(where.chosen);
    Chosen& now = *where.chosen;
    if (!now.seed) now.seed = Assessment::new_seed(), now.trainee = desk.settings.trainee_name;
    auto screen = root();
    auto& frame = fill(*screen, 8);
    frame.add(header("ASSESSMENT", [&desk] { desk.navigator.back(); }));
    auto& card = frame.add(panel());
    card.share_y = 1;
    auto& column = card.add(scroll()).add(margin(0, 0, 12, 0)).add(vbox(6));
    column.add(wrap_label("A random chain of COLREG scenarios in day, dusk, night and fog, sailed one after "
                          "another without mission guide, hints or track-and-turn predictor. Each scenario "
                          "has a time limit and is marked and debriefed as usual; one that you end before "
                          "every ship is past and clear counts 0. At the end you get the overall result and "
                          "a certificate of completion, saved on this device as a PDF.",
        9.5, DIM));

    auto& trainee = row(column, "TRAINEE").add(name_field(now.trainee));
    trainee.share_x = 1;
    trainee.changed = [&desk, &trainee, choice] {
        choice->now->trainee = trainee.text;
        accept_name(desk, trainee.text);
    };
    row(column, "SCENARIOS")
        .add(segmented<int>(
            {{3, "3"}, {4, "4"}, {5, "5"}}, now.legs,
            [choice](int n) { choice->now->legs = n, choice->preview(); }, 60, 30))
        .name
        = "legs";
    auto& seed = row(column, "CHAIN SEED");
    choice->seed_label = &seed.add(label("", 13, INK, 0.6, 0.4));
    choice->seed_label->name = "seed", choice->seed_label->least.x = px(80);
    seed.add(button(
                 "NEW",
                 [choice] {
                     int& now_seed = choice->now->seed;
                     const int before = std::exchange(now_seed, Assessment::new_seed());
                     if (now_seed == before) now_seed = before % 900000 + 100000;  // within a second
                     choice->preview();
                 },
                 Kind::secondary, 70, 30, 11))
        .name
        = "new_seed";
    choice->chain = &column.add(vbox(4));
    choice->chain->name = "preview";
    choice->preview();
    column.add(wrap_label(Names::NOTICE, 9, FAINT));

    auto& foot = frame.add(hbox(0));
    foot.add(spacer(0, 0, true));
    foot.add(button(
                 "START ASSESSMENT",
                 [&desk, &trainee, choice] {
                     const std::string name = trainee.text;
                     const auto begin = [&desk, name, now = choice->now] {
                         begin_assessment(desk, name, now->legs, now->seed);
                     };
                     if (accept_name(desk, name))
                         instead_of_run(desk, "Start the assessment?", "START", begin);
                 },
                 Kind::primary, 190, 36, 12.5))
        .name
        = "start";
    return screen;
}

std::unique_ptr<Control> assess_result(Desk& desk, const Where&)
{
    const auto leave = [&desk] { desk.navigator.show({.screen = Screen::menu}); };
    auto screen = root();
    auto& frame = fill(*screen);
    if (!desk.assessment || !desk.assessment->saved) {
        frame.add(header("ASSESSMENT", leave));
        return screen;
    }
    const Assessment& a = *desk.assessment;
    const CertificateData data = a.certificate();
    frame.add(header("ASSESSMENT RESULT", nullptr, button("MAIN MENU", leave, Kind::primary, 110, 36, 12)))
        .children()
        .back()
        ->name
        = "menu";
    auto& sides = frame.add(hbox(12));
    sides.share_y = 1;
    auto& page = sides.make<CertificateView>(data);
    page.name = "certificate", page.least = {px(260), px(180)}, page.share_x = 1.5;

    auto& card = sides.add(panel());
    card.share_x = 1;
    auto& column = card.add(scroll()).add(margin(0, 0, 12, 0)).add(vbox(6));
    column.add(dlabel(std::to_string(data.overall), 38, GOLD_LIGHT)).name = "overall";
    column.add(label(data.grade, 14, INK, 1, 0.6));
    column.add(wrap_label(data.result, 11, a.passed() ? GOOD : WARN));
    int n = 0;
    for (auto& leg : data.legs)
        column.add(wrap_label(
            fmt::format("{}. {} ({}) — {} · {}", ++n, leg.title, leg.conditions, leg.score, leg.grade), 10.5,
            INK));
    column.add(rule());
    const DeviceSave::SaveResult& saved = *a.saved;
    column
        .add(wrap_label(saved.ok ? "Certificate saved: " + saved.where
                                 : "The certificate could not be saved on this device.",
            10, saved.ok && saved.shared ? GOOD : WARN))
        .name
        = "saved";
    if (!saved.ok)
        column.add(
            wrap_label("Check free space: it is tried again when you leave for the main menu.", 10, DIM));
    if (saved.ok && !saved.shared)
        column.add(wrap_label(
            "This device did not allow the shared Documents folder, so the PDF is in the app's own storage.",
            10, DIM));
    column.add(wrap_label(Names::NOTICE, 9, FAINT));
    return screen;
}

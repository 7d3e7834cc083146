/*
 * Plays prepared phrases to the speech recogniser and photographs how the bridge and the settings
 * respond. Each phrase is queued in ears.says before the key is pressed, then frames pass until
 * the wanted state shows. stop_mic goes through the ways of giving spoken orders, and
 * stop_mic_setup through the first use and the settings. Both change the app's shared settings, so
 * later steps depend on what earlier ones left.
 */
#include "scenes/crew/mic_key.h"
#include "scenes/instruments/hud_key.h"
#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"
#include "sim/speech/scripted_recogniser.h"

// Orders spoken into the microphone. A script speaks them, also where there is no microphone.

namespace {

ScriptedRecogniser ears;  // outlives the program's own pointers to it

// The recogniser and the microphone settings are put in place before the exercise starts. With
// practised false the check counts as not done and the reference is 0, which is what
// stop_mic_setup needs.
Task begin(Tour& t, std::string_view exercise, bool practised = true)
{
    t.app.desk.ears = &ears;
    t.app.settings.mic_checked = practised, t.app.settings.mic_reference = practised ? 0.5 : 0;
    co_await t.start({.exercise = ShellData::index_of(exercise)});
    t.sail(10);
    co_await frames(20);
}

// Queues the phrase first, then taps the key. The 130 frames, about 4.3 seconds at the tour's
// fixed 1/30, leave time for listening and the answer.
Task say(Tour& t, std::string words, double conf = 0.96)
{
    ears.says.push_back({.words = std::move(words), .conf = conf});
    MicKey& key = t.part<MicKey>("mic_key");
    key.pressed(), key.released();
    co_await frames(130);
}

// The cast is unchecked and the search result is used directly, so a key of this name must be on
// the bridge at that moment.
void press(Tour& t, std::string_view key)
{
    t.part<HudKey>(key).tapped();
}

}

Task stop_mic(Tour& t)
{
    co_await begin(t, "crossing_giveway");
    co_await t.snap("50_mic_idle", 6);
    // Done by hand instead of through say, which would wait 130 frames: the first picture is due
    // after 24, while listening is still on.
    ears.says.push_back({.words = "starboard ten"});
    MicKey& key = t.part<MicKey>("mic_key");
    key.pressed(), key.released();
    co_await t.snap("51_mic_listening", 24);
    co_await frames(60);
    co_await t.snap("52_mic_taken", 3);
    co_await say(t, "port");
    co_await t.snap("53_mic_half_heard", 3);

    t.app.settings.voice_direct = false, t.app.apply(false);
    co_await say(t, "starboard twenty");
    co_await t.snap("54_mic_check", 3);
    press(t, "orders");
    co_await t.snap("54_mic_edit_wheel", 6);
    co_await say(t, "steer zero four eight");
    co_await t.snap("54_mic_check_course", 3);
    press(t, "orders");
    co_await frames(12);
    press(t, "0"), co_await frames(3), press(t, "5");
    co_await t.snap("54_mic_edit_course", 6);
    // Takes effect together with hands_free, through the apply that follows.
    t.app.settings.voice_direct = true;

    t.app.settings.hands_free = true, t.app.apply(false);
    key.pressed(), key.released();
    co_await t.snap("55_mic_hands_free", 30);
    t.app.hud->open(Hud::View::radar);
    co_await t.snap("55_mic_radar", 30);
    t.app.hud->open(Hud::View::none);
    // The settings belong to the app, so hands_free would otherwise carry over into the berthing
    // exercise below.
    t.app.settings.hands_free = false, t.app.apply(false);

    // With everything else that may stand on the bridge
    co_await begin(t, "m_berth");
    t.sim().order(TugsOrder{1});
    t.app.settings.voice_direct = false, t.app.apply(false);
    co_await say(t, "dead slow ahead");
    co_await t.snap("56_mic_tugs", 3);
    t.app.settings.voice_direct = true;
    t.sim().order(HourOrder{TimeOfDay::night});
    // The order sets the simulation's hour; the world's light and the red panels are switched here
    // as well, before the picture.
    t.app.world->relight(), t.app.hud->set_red(true);
    co_await say(t, "half astern");
    co_await t.snap("56_mic_night", 3);
}

Task stop_mic_setup(Tour& t)
{
    co_await begin(t, "crossing_giveway", false);
    t.part<MicKey>("mic_key").pressed();
    co_await t.snap("57_setup", 12);
    Control& card = t.app.sheet(Sheet::dialog);
    // Queues the words with a pattern of 192 equal characters, then presses the card's key. Each
    // phrase gets a different digit, so no two patterns are alike.
    const auto read = [&](const char* words, char sounds) {
        ears.says.push_back({.words = words, .pattern = std::string(192, sounds)});
        static_cast<Press*>(card.find("speak"))->pressed();
    };
    read("port five", '3');
    co_await t.snap("57_setup_listen", 20);
    co_await frames(130);
    co_await t.snap("57_setup_next", 3);
    read("starboard ten", '9');
    co_await frames(100);
    read("full ahead", '6');
    co_await frames(100);
    co_await t.snap("57_setup_done", 3);
    static_cast<Press*>(card.find("speak"))->pressed();

    co_await t.show(Screen::settings);
    co_await frames(4);
    // Finds a section by the exact text on its button and passes over children that aren't
    // buttons. If no text matches, nothing is pressed and the next picture shows the section
    // already open.
    const auto route = [&](const char* title) {
        for (auto& key : t.app.sheet(Sheet::screen).find("quick_routes")->children())
            if (auto* b = dynamic_cast<Button*>(key.get()); b && b->text == title) b->pressed();
    };
    route("CREW");
    co_await t.snap("58_settings_crew", 6);
    route("MIC PRACTICE");
    co_await t.snap("58_settings_voice", 6);
    auto* area = static_cast<Scroll*>(t.app.sheet(Sheet::screen).find("settings_scroll"));
    // Scrolls to the very end, so that the last rows are in the picture.
    area->offset = area->most();
    co_await t.snap("58_settings_end", 6);
}

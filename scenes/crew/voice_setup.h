#pragma once
#include "scenes/kit/desk.h"
#include "scenes/kit/shell_ui.h"
#include "sim/speech/speech_input.h"

// Before the first spoken order the officer reads three aloud: how loud he is at this microphone, and how two
// of them sound, is kept in the settings. She waits meanwhile. A dialog; it goes when it is closed.
class VoiceSetup : public Control, SpeechInput::Listener {
public:
    explicit VoiceSetup(Desk&);
    ~VoiceSetup() override;

    void press();  // the main key
    void tick(double dt) override;

    const std::string& prompt() const { return words; }
    size_t step() const { return samples.size(); }  // 3: done

private:
    Desk& desk;
    SpeechInput input;

    std::string words = "Port five";  // to be read
    std::string feedback;
    std::string port, starboard;  // how "Port five" and "Starboard ten" sounded
    std::vector<double> samples;  // 0..1, the loudest of each reading
    int misses = 0;               // since the last good one
    bool taking = false, tried = false;

    Label *step_label, *title, *hint;
    std::array<Control*, 3> bars{};
    Control* meter;
    Button *later, *main;

    void build();
    void show();
    std::string advice() const;
    bool ready() const;  // the words so far are those to be read
    bool is_prompt(std::string text) const;
    void take(const std::string& text, bool accepted, const std::string& reason = "");
    void keep();
    void finish();

    void order(const HelmOrder&, const std::string& text) override { take(text, true); }
    void not_understood(SpeechReading::Why, const std::string&) override;
    void offline_missing() override;
    void denied() override;
    void failed(int, const std::string&) override;
    void state_changed(SpeechInput::State) override;
};

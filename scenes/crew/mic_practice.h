#pragma once
#include "base/random.h"
#include "scenes/crew/spoken.h"
#include "scenes/kit/desk.h"
#include "scenes/kit/shell_ui.h"
#include "sim/speech/speech_input.h"
#include <set>

// Spoken orders without a ship: a phrase at a time, heard from the Master, read aloud, compared.
class MicPractice : public Column, SpeechInput::Listener {
public:
    enum class Lesson { course, helm, engine };

    explicit MicPractice(Desk&);
    ~MicPractice() override;

    void choose(Lesson);
    void hear(), practise(), next(), mix(), review();
    void tick(double dt) override;

    const std::string& phrase() const { return items[index]; }
    const std::string& answer() const { return told->text; }

private:
    Desk& desk;
    SpeechInput input;
    SpokenAloud mouth;
    Random random{uint64_t(desk.session.tip) + 1};

    Lesson lesson = Lesson::course;
    std::vector<std::string> items;
    size_t index = 0;
    int tries = 0, hits = 0;        // since the lesson was chosen
    double waited = 0;              // s since he began
    std::set<std::string> trouble;  // phrases that missed

    Label *help, *prompt, *told;
    Button *hear_key, *main, *mix_key, *review_key;

    void build();
    void show();
    void begin(std::vector<std::string>, std::string_view feedback);
    void stop();

    void order(const HelmOrder&, const std::string&) override;
    void not_understood(SpeechReading::Why, const std::string&) override;
    void offline_missing() override;
    void denied() override;
    void failed(int, const std::string& why) override { told->text = why; }
    void state_changed(SpeechInput::State) override;
    void pack(Recogniser::Pack) override;
};

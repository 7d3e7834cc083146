#pragma once
#include "sim/speech/recogniser.h"
#include <deque>

// Hears what a script has the officer say: for tests, and where the program shows itself. With nothing more
// to say it listens, ready and silent.
struct ScriptedRecogniser : Recogniser {
    struct Says {
        std::string words;
        double conf = 0.96;
        double loud = 6;  // dB, see Events
        std::string pattern;
        int error = NO_ERROR;  // ends with it in place of a result
        std::string recheck;   // what a second decoding made of it
    };

    std::deque<Says> says;  // an utterance a listening
    Mode kind = Mode::bridge_offline;
    bool present = true, allowed = true;
    double pace = 0.3;  // s a word

    Events* listener = nullptr;  // while an utterance runs; tests may tell it things themselves

    Mode mode() const override { return kind; }
    bool available() const override { return present; }
    bool granted() const override { return allowed; }
    void start(Events&, std::string_view language) override;
    void stop() override;
    void cancel() override { listener = nullptr; }
    void tick(double dt) override;

private:
    double t = 0, stopped = -1;  // s since the start; when he was told to stop
    size_t told = 0;             // words

    void finish();
};

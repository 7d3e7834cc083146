#pragma once
#include "sim/speech/recogniser.h"
#include "sim/speech/utterance.h"

// Turns presses of the MIC key into listenings, each with one outcome. Runs on frame time, also while she is
// paused: the owner calls tick() every frame and sets what stands first below before he presses.
class SpeechInput : Recogniser::Events {
public:
    enum class State { idle, asking, listening, thinking };  // asking: for the microphone

    // Every listening that isn't cancelled ends in one of the first five; `last` tells more.
    struct Listener {
        virtual void order(const HelmOrder&, const std::string& /*text*/) { }
        virtual void not_understood(SpeechReading::Why, const std::string& /*text*/) { }
        virtual void offline_missing() { }  // no offline English on this phone
        virtual void denied() { }           // no permission
        virtual void failed(int /*code*/, const std::string& /*why*/) { }
        virtual void state_changed(State) { }
        virtual void pack(Recogniser::Pack) { }

    protected:
        ~Listener() = default;
    };

    // Without a recogniser nothing is ever heard.
    SpeechInput(Recogniser* engine, Listener& owner);
    ~SpeechInput();
    SpeechInput(const SpeechInput&) = delete;

    bool direct = true;    // clear orders are carried out at once
    bool careful = false;  // the others need an APPLY, however likely they are
    std::string language = "en-US";
    double user_level = 0;                        // 0..1 from the voice set-up; 0: none
    std::string trained_port, trained_starboard;  // his "Port five" and "Starboard ten"

    bool available() const { return engine && engine->available(); }
    bool embedded() const { return engine && engine->mode() == Recogniser::Mode::bridge_offline; }
    bool granted() const { return engine && engine->granted(); }

    void press(double t);  // s on the owner's clock; soon released it was a tap, and he may take his time
    void release(double t, bool force = false);
    void cancel();
    void tick(double dt);
    void permission_answer(bool granted);

    State state() const { return is; }
    double state_time() const { return state_t; }  // s; anew when he may begin to speak
    bool ready_to_speak() const { return is_ready; }
    double level() const { return loudness; }        // 0..1
    const Utterance& heard() const { return said; }  // so far, and after the outcome
    std::string listen_hint() const;

    SpeechReading last;

private:
    Recogniser* engine;
    Listener& owner;

    State is = State::idle;
    Utterance said;
    double clock = 0, state_t = 0, pressed_at = 0;
    double word_t = 0, sound_t = 0;  // state_t of the last new word and the last loud sound
    double loudness = 0;
    bool is_ready = false;
    bool tapped = false;  // listening ends by itself
    bool stop_pending = false, missing_told = false, downloading = false;

    void turn(State);
    void begin(double t);
    void finish(SpeechReading);  // tells the owner
    void fail(int code, const std::string& why);
    bool hears() const;
    bool has_finished() const;
    struct JudgeOptions options() const;

    void ready() override;
    void sound(double dB) override;
    void partial(std::string_view) override;
    void ended() override;
    void lead_sound() override;
    void pattern(const std::string&) override;
    void alternatives(std::span<const Heard>) override;
    void result(const Heard&) override;
    void recheck(const std::string& first, const Heard& second) override;
    void error(int) override;
    void pack(Recogniser::Pack) override;
};

std::string speech_error(int code);  // what the officer can do about it

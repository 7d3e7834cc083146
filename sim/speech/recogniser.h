#pragma once
#include "sim/speech/reading.h"
#include <span>

// What hears the officer: our own offline decoder, a phone's speech service, or a script. Without one there
// are no spoken orders and no MIC key.
//
// One utterance: start; ready; level and partial while he speaks, perhaps ended; after stop, or by itself,
// exactly one of result, recheck and error. All events come out of tick(), so on the frame's thread.
struct Recogniser {
    enum class Mode { bridge_offline, on_device };  // our own model · the phone's service
    enum class Pack { downloading, download_scheduled, download_failed, downloaded };  // offline English

    // Those up to 13 are the numbers of Android's recogniser.
    enum Error : int {
        NOT_LOADED = -4,
        NOT_READY = -3,
        NO_ANSWER = -2,
        NO_ERROR = 0,
        NETWORK_TIMEOUT,
        NETWORK,
        AUDIO,
        SERVER,
        CLIENT,
        NO_SPEECH,
        NO_MATCH,
        BUSY,
        NO_PERMISSION,
        TOO_MANY,
        DISCONNECTED,
        NO_LANGUAGE,
        NO_PACK,
        SOUND_BEFORE = 16,
        READINGS_DIFFER,
        END_UNCLEAR,
    };

    struct Events {
        virtual void ready() { }                               // speech may begin
        virtual void sound(double /*dB*/) { }                  // -2 is silence, 10 as loud as it gets
        virtual void partial(std::string_view) { }             // all words so far
        virtual void ended() { }                               // he has stopped speaking
        virtual void lead_sound() { }                          // something sounded just before the order
        virtual void pattern(const std::string&) { }           // the utterance's SoundPattern
        virtual void alternatives(std::span<const Heard>) { }  // before a result, which is the first of them
        virtual void result(const Heard&) { }
        virtual void recheck(const std::string& /*first*/, const Heard& /*second*/) { }  // decoded twice
        virtual void error(int) { }
        virtual void pack(Pack) { }

    protected:
        ~Events() = default;
    };

    // What TEST MIC shows
    struct Diagnosis {
        std::string maker = "?", sdk = "?";
        bool recogniser = false, on_device = false;
        std::string embedded;  // our own model's name; empty: the phone's service
        bool permission = false;
        std::string engine;
        int error = NO_ERROR;            // the last one
        std::string installed, pending;  // language packs
    };

    virtual ~Recogniser() = default;
    virtual Mode mode() const { return Mode::bridge_offline; }
    virtual bool available() const { return true; }
    virtual bool granted() const { return true; }  // he may use the microphone
    virtual void ask_permission() { }
    virtual Diagnosis diagnose() const { return {}; }

    virtual void prepare() { }                                   // an exercise begins: load what takes time
    virtual void start(Events&, std::string_view language) = 0;  // "en-US", "en-GB"
    virtual void stop() = 0;                                     // the last words follow
    virtual void cancel() = 0;                                   // nothing more comes of this utterance
    virtual void tick(double /*dt*/) { }
};

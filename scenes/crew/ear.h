#pragma once
#include "scenes/crew/order_net.h"
#include "sim/speech/recogniser.h"
#include <deque>
#include <filesystem>
#include <memory>

// Understands orders, one utterance at a time, from 16-bit sound at 16 kHz. It hears them word by word while
// he speaks, in a model that knows common talk too. Then a net that has learnt orders from many voices hears
// the whole and tells how likely each is: that decides, and what the words say only helps. An order that
// isn't likely enough is asked, or refused. Slow: for a thread of its own.
class Ear {
public:
    static constexpr int RATE = 16000;  // Hz

    explicit Ear(const std::filesystem::path& model);  // see apps/datamake/speech_model.cpp
    ~Ear();

    static bool able();  // is built with the library that it needs
    bool ready() const { return decoder != nullptr; }

    void begin();
    void hear(std::span<const int16_t>, Recogniser::Events&);  // as it comes from the microphone
    bool finished() const;                                     // he has spoken, and is silent
    void end(Recogniser::Events&);                             // tells what it was

private:
    std::unique_ptr<struct Decoder> decoder;
    OrderNet net;
    std::vector<int16_t> sound;    // of the whole utterance
    size_t heard = 0;              // samples of it that have been decoded
    std::deque<std::string> last;  // what it took the words for, every 0.1 s
    std::string shown;             // the words that were passed on
    bool grew = true;              // they only ever grew
    double quiet = 0;              // s since he last spoke
    double room = 0, voice = 0;    // dB: as quiet as it gets, and as loud as he was
    bool spoke = false;

    void show(Recogniser::Events&);
};

// The SoundPattern of an utterance, and nothing when nobody speaks in it
std::string sound_pattern(std::span<const int16_t>, int rate);

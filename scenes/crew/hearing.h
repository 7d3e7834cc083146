#pragma once
#include "sim/speech/recogniser.h"
#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <mutex>
#include <thread>

// Our own recogniser: an Ear at the microphone, on a thread of its own. The microphone is open only while it
// listens, and nothing that it hears is kept.
class Hearing : public Recogniser {
public:
    explicit Hearing(std::filesystem::path model);  // data/speech
    ~Hearing() override;

    bool available() const override;
    Diagnosis diagnose() const override;
    void prepare() override;
    void start(Events&, std::string_view language) override;
    void stop() override;
    void cancel() override;
    void tick(double dt) override;

private:
    using Told = std::vector<std::function<void(Events&)>>;
    struct Relay;

    std::filesystem::path model;
    bool there;  // asked for every frame
    Events* listener = nullptr;
    std::atomic<int> last_error = NO_ERROR;

    // Between the two threads
    std::mutex lock;
    std::condition_variable_any changed;
    std::atomic<int> wanted = 0;        // the utterance to hear, counted; 0: none
    std::atomic<bool> stopped = false;  // he has let go of the key
    int utterances = 0;
    Told told;            // of the wanted utterance, not yet passed on
    std::jthread thread;  // last: it uses the rest

    void work(std::stop_token);
    void listen(class Ear&, int utterance);
};

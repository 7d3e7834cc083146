/*
 * Listens on a thread of its own and brings what it hears back to the frame's thread. start() puts
 * a new number in wanted and wakes work(), which has listen() feed the microphone's sound to the
 * Ear. The Relay queues each event as a function in told, and tick() calls them on the listener.
 * That number holds it together: when wanted changes, what belongs to the old utterance is
 * dropped.
 */
#include "scenes/crew/hearing.h"
#include "engine/sound/microphone.h"
#include "scenes/crew/ear.h"
#include <chrono>
#include <utility>

// Keeps what an utterance tells until the frame's thread asks for it.
struct Hearing::Relay : Recogniser::Events {
    Hearing& to;
    int utterance;
    bool over = false;

    Relay(Hearing& h, int n)
        : to(h)
        , utterance(n)
    {
    }
    void keep(std::function<void(Events&)> call)
    {
        // start() and cancel() change wanted and clear told under this same lock, so a late event
        // of an old utterance can't slip in after the clearing.
        const std::lock_guard hold(to.lock);
        if (to.wanted == utterance) to.told.push_back(std::move(call));
    }

    void ready() override
    {
        keep([](Events& e) { e.ready(); });
    }
    void ended() override
    {
        keep([](Events& e) { e.ended(); });
    }
    void sound(double dB) override
    {
        keep([=](Events& e) { e.sound(dB); });
    }
    void partial(std::string_view words) override
    {
        // The view may be gone by the time tick() makes the call, so the words are copied.
        keep([w = std::string(words)](Events& e) { e.partial(w); });
    }
    void pattern(const std::string& p) override
    {
        keep([=](Events& e) { e.pattern(p); });
    }
    void result(const Heard& h) override
    {
        keep([=](Events& e) { e.result(h); });
    }
    void recheck(const std::string& first, const Heard& second) override
    {
        keep([=](Events& e) { e.recheck(first, second); });
    }
    void error(int code) override
    {
        to.last_error = code;
        keep([=](Events& e) { e.error(code); });
    }
};

Hearing::Hearing(std::filesystem::path folder)
    : model(std::move(folder))
    , there(Ear::able() && exists(model / "orders.lm"))
{
}

Hearing::~Hearing()
{
    // This ends a running listen() at its next round; the thread's destructor then asks work() to
    // stop and waits for it.
    wanted = 0;  // and the thread ends with this
}

bool Hearing::available() const
{
    return there;
}

Recogniser::Diagnosis Hearing::diagnose() const
{
    return {.recogniser = available(),
        .on_device = available(),
        .embedded = available() ? "ready" : "missing",
        .permission = granted(),
        .engine = "PocketSphinx",
        .error = last_error};
}

void Hearing::prepare()
{
    if (!available() || thread.joinable()) return;
    try {
        thread = std::jthread([this](std::stop_token end) { work(end); });
    } catch (const std::system_error&) {
        last_error = NOT_LOADED;
    }
}

void Hearing::start(Events& events, std::string_view)
{
    prepare();
    const std::lock_guard hold(lock);
    listener = &events;
    told.clear();
    stopped = false;
    // Without a thread nobody would answer, so the error is queued here and reaches the listener
    // at the next tick(), not within start().
    if (!thread.joinable()) told.push_back([](Events& e) { e.error(NOT_LOADED); });
    wanted = ++utterances;
    changed.notify_all();
}

void Hearing::stop()
{
    // Unlike cancel(), this keeps the utterance wanted: the worker still hears the tail and tells
    // the result.
    stopped = true;
}

void Hearing::cancel()
{
    const std::lock_guard hold(lock);
    wanted = 0;
    listener = nullptr;
    told.clear();
}

void Hearing::tick(double)
{
    Told now;
    {
        const std::lock_guard hold(lock);
        // The calls are made after the lock is let go, since a listener may call start() or
        // cancel(), which take it again.
        now.swap(told);
    }
    // One of them may have the listener give up this utterance, or begin another one.
    const int utterance = wanted;
    for (auto& tell : now)
        if (listener && wanted == utterance) tell(*listener);
}

void Hearing::work(std::stop_token end)
{
    // Built here, so that loading the model doesn't hold up the frames.
    Ear ear(model);
    while (!end.stop_requested()) {
        int utterance;
        {
            std::unique_lock hold(lock);
            changed.wait(hold, end, [&] { return wanted != 0; });
            utterance = wanted;
        }
        // A stop request also ends the wait, and then there may be no utterance.
        if (utterance) listen(ear, utterance);
        std::unique_lock hold(lock);
        // Waits for another number, or the same utterance would be heard again.
        changed.wait(hold, end, [&] { return wanted != utterance; });
    }
}

void Hearing::listen(Ear& ear, int utterance)
{
    Relay tell(*this, utterance);
    if (!ear.ready()) return tell.error(NOT_LOADED);
    Microphone microphone(Ear::RATE);
    if (!microphone.works()) return tell.error(AUDIO);
    ear.begin();
    tell.ready();
    while (wanted == utterance && !stopped && !ear.finished()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        if (!microphone.works()) return tell.error(AUDIO);
        ear.hear(microphone.take(), tell);
    }
    if (wanted != utterance) return;
    if (stopped) {  // he lets go with the last word still in his mouth
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        ear.hear(microphone.take(), tell);
    } else {
        tell.ended();
    }
    ear.end(tell);
}

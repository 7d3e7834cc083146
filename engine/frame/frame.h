#pragma once
#include "base/job.h"
#include "base/signal.h"
#include "engine/frame/task.h"
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

// How long a frame took, in ms. The engine fills it; nobody else reads a clock.
struct FrameTimes {
    double whole = 0;           // until the next one began, uncut
    double update = 0;          // up to the layout of the controls
    double drawing = 0;         // the processor's part of it
    std::optional<double> gpu;  // the graphics processor's part, where its driver tells
};

// Time, and what waits for it. There is one, on the thread that draws.
class Frame {
public:
    Frame();
    ~Frame();

    uint64_t number = 0;  // frames begun
    double dt = 0;        // s since the last one, at most 0.25
    FrameTimes took;      // the frame before this one
    double seconds = 0;   // of the program, also while the simulation is paused
    double fixed_dt = 0;  // each frame takes so long, whatever the clock says: for pictures and tests

    // The last two draw only what has changed, and ask for input 60 or 5 times a second.
    enum class Cap { none, fps30 = 30, fps45 = 45, fps60 = 60, on_change, background };
    Cap cap = Cap::none;
    bool changed = true;
    bool draws() const { return changed || (cap != Cap::on_change && cap != Cap::background); }

    void begin();  // the clock, then all whose wait is over
    void drawn();  // the picture is on the screen
    void end();    // the end-of-frame list, then sleeps as `cap` says

    // At the end of this frame, when nobody is in the midst of a loop over what the call changes.
    void later(std::function<void()> call) { calls.push_back(std::move(call)); }
    template <class T> void free_later(std::unique_ptr<T> object)
    {
        later([held = std::shared_ptr<T>(std::move(object))] {});
    }

    double spent() const { return double(microseconds() - last) / 1e6; }  // s since this frame began

    // Microseconds on a clock that never jumps.
    static int64_t microseconds();

private:
    friend struct Wait;
    struct Waiter {
        std::coroutine_handle<> handle;
        uint64_t frame;  // resumes when `number` reaches this
        double at;       // and `seconds` this
        bool drawn;      // and, if set, after a picture
        struct Wait* wait;
    };
    void resume(bool after_drawing);
    std::vector<Waiter> waiters, due;
    std::vector<std::function<void()>> calls, running;
    int64_t last = 0, next = 0;  // when a frame began, and when another is due
};

// For co_await. Ends with its task.
struct Wait {
    const uint64_t frames;
    const double seconds;
    const bool drawn;

    explicit Wait(uint64_t f, double s = 0, bool d = false)
        : frames(f)
        , seconds(s)
        , drawn(d)
    {
    }
    Wait(const Wait&) = delete;
    virtual bool over() { return true; }  // asked once its time has come, then every frame

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>);
    void await_resume() { }
    virtual ~Wait();

private:
    bool listed = false;
    friend class Frame;
};

inline Wait next_frame()
{
    return Wait(1);
}
inline Wait frames(int n)
{
    return Wait(uint64_t(n));
}
inline Wait seconds(double s)
{
    return Wait(0, s);
}  // they run on while the simulation is paused
inline Wait drawn_frame()
{
    return Wait(0, 0, true);
}  // the next picture is on the screen

// auto build = job([id] { return build_port(id); });
// auto port = co_await build;
template <class T> struct Finished : Wait {
    Job<T>& work;

    explicit Finished(Job<T>& j)
        : Wait(0)
        , work(j)
    {
    }
    bool over() override { return !work.alive(); }
    T await_resume() { return work.take(); }
};
template <class T> Finished<T> operator co_await(Job<T>& j)
{
    return Finished<T>(j);
}

// Keeps start-up smooth: waits for the next frame once this one has taken 9.8 ms.
Task breathe();

// co_await heard(signal);
template <class... Args> struct NextSignal {
    Signal<Args...>& signal;
    Connection connection{};

    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<> h)
    {
        connection = signal.connect([this, h](Args...) {
            Connection held = std::move(connection);  // once
            h.resume();
        });
    }
    void await_resume() { }
};
template <class... Args> NextSignal<Args...> heard(Signal<Args...>& s)
{
    return {s};
}

// The sequences of one owner. Ended ones are forgotten by the next run().
class Tasks {
public:
    void run(Task);
    void end_all();

private:
    std::vector<Task> list;
};

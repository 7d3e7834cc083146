#include "engine/frame/frame.h"
#include <algorithm>
#include <cassert>
#include <chrono>
#include <thread>

namespace {

Frame* current = nullptr;

}

Frame::Frame()
{
    assert(!current);
    current = this;
}

Frame::~Frame()
{
    current = nullptr;
}

int64_t Frame::microseconds()
{
    using namespace std::chrono;
    return duration_cast<std::chrono::microseconds>(steady_clock::now().time_since_epoch()).count();
}

void Frame::begin()
{
    int64_t now = microseconds();
    const double whole = fixed_dt > 0 ? fixed_dt : last ? double(now - last) / 1e6 : 0;
    took.whole = 1000 * whole;
    dt = fixed_dt > 0 ? fixed_dt : std::min(whole, 0.25);
    last = now;
    seconds += dt;
    ++number;
    resume(false);
}

void Frame::drawn()
{
    resume(true);
}

// Those who begin to wait meanwhile wait for the next time; a task that ends may end others that are due.
void Frame::resume(bool after_drawing)
{
    auto ready = [&](const Waiter& w) {
        return w.drawn == after_drawing && number >= w.frame && seconds >= w.at && w.wait->over();
    };
    size_t kept = 0;
    for (const Waiter& w : waiters) {
        if (ready(w))
            due.push_back(w);
        else
            waiters[kept++] = w;
    }
    waiters.resize(kept);
    while (!due.empty()) {
        Waiter w = due.front();
        due.erase(due.begin());
        w.wait->listed = false;
        w.handle.resume();
    }
}

void Frame::end()
{
    std::swap(calls, running);
    for (auto& call : running) call();
    running.clear();
    if (fixed_dt > 0 || cap == Cap::none) return;
    const int rate = cap == Cap::on_change ? 60 : cap == Cap::background ? 5 : int(cap);
    // From one due time to the next: what a sleep takes too long, the next one makes up for.
    const int64_t now = microseconds();
    next = std::max(next + 1000000 / rate, now);
    if (next > now) std::this_thread::sleep_for(std::chrono::microseconds(next - now));
}

void Wait::await_suspend(std::coroutine_handle<> h)
{
    assert(current);
    listed = true;
    current->waiters.push_back({h, current->number + frames, current->seconds + seconds, drawn, this});
}

Wait::~Wait()
{
    if (!listed || !current) return;
    auto own = [this](auto& w) { return w.wait == this; };
    std::erase_if(current->waiters, own);
    std::erase_if(current->due, own);
}

void Tasks::run(Task t)
{
    std::erase_if(list, [](auto& x) { return x.done(); });
    if (!t.done()) list.push_back(std::move(t));
}

void Tasks::end_all()
{
    list.clear();
}

Task breathe()
{
    if (current->spent() > 0.0098) co_await next_frame();
}

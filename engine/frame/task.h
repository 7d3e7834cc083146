#pragma once
#include <coroutine>
#include <exception>
#include <utility>

// A sequence that waits for frames, seconds, signals or jobs. It runs at once up to its first wait, and ends
// with whoever holds it: a screen that is closed takes its sequences along, and what they had set up is
// undone by their locals' destructors.
//
//     Task App::start() { co_await drawn_frame(); … }
//     tasks.run(start());
//
// g++ 12 copies a lambda with captures wrongly when it is a temporary inside a co_await: name it first.
class [[nodiscard]] Task {
public:
    struct promise_type {
        std::coroutine_handle<> waiting;  // another task that awaits this one
        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_never initial_suspend() noexcept { return {}; }
        struct Last {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> h) noexcept
            {
                return h.promise().waiting ? h.promise().waiting : std::noop_coroutine();
            }
            void await_resume() noexcept { }
        };
        Last final_suspend() noexcept { return {}; }
        void return_void() { }
        void unhandled_exception() { std::terminate(); }
    };

    Task() = default;
    Task(Task&& o) noexcept
        : handle(std::exchange(o.handle, nullptr))
    {
    }
    Task& operator=(Task&& o) noexcept
    {
        Task old(std::move(*this));
        handle = std::exchange(o.handle, nullptr);
        return *this;
    }
    ~Task()
    {
        if (handle) handle.destroy();
    }
    bool done() const { return !handle || handle.done(); }

    // A task may wait for another: co_await fade_out();
    bool await_ready() const { return done(); }
    void await_suspend(std::coroutine_handle<> h) { handle.promise().waiting = h; }
    void await_resume() { }

private:
    explicit Task(std::coroutine_handle<promise_type> h)
        : handle(h)
    {
    }
    std::coroutine_handle<promise_type> handle;
};

#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>

// The thread of a job. Apart from it, since the standard library's threads take long to compile.
class Worker {
public:
    explicit Worker(std::function<void()> work);
    Worker(Worker&&) noexcept;
    Worker& operator=(Worker&&) noexcept;
    ~Worker();  // waits for it

    bool started() const;  // else no thread could be had, and the work waits for finish()
    bool alive() const;
    void finish();  // once

private:
    struct Thread;
    std::unique_ptr<Thread> thread;
};

// A piece of work on a thread of its own, with a result: auto port = job([id] { return build_port(id); });
// Ask alive() each frame, then take(). A job that goes out of scope is waited for.
template <class T> class Job {
public:
    template <class Work>
    explicit Job(Work work)
        : worker([work = std::move(work), result = result]() mutable {
            if constexpr (std::is_void_v<T>)
                work();
            else
                result->emplace(work());
        })
    {
    }

    bool started() const { return worker.started(); }
    bool alive() const { return worker.alive(); }

    // Once; waits while the job is alive.
    T take()
    {
        worker.finish();
        if constexpr (!std::is_void_v<T>) return std::move(**result);
    }

private:
    using Result = std::optional<std::conditional_t<std::is_void_v<T>, bool, T>>;  // void: stays empty
    std::shared_ptr<Result> result = std::make_shared<Result>();
    Worker worker;
};

template <class Work> auto job(Work work)
{
    return Job<decltype(work())>(std::move(work));
}

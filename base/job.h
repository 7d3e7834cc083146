#pragma once
#include <chrono>
#include <future>
#include <memory>
#include <system_error>
#include <thread>

// A piece of work on a thread of its own, with a result: auto port = job([id] { return build_port(id); });
// Ask alive() each frame, then take(). A job that goes out of scope is waited for.
template <class T> class Job {
public:
    explicit Job(std::packaged_task<T()> work)
        : result(work.get_future())
    {
        // Where no thread can be had the work waits for take().
        auto shared = std::make_shared<std::packaged_task<T()>>(std::move(work));
        try {
            thread = std::jthread([shared] { (*shared)(); });
        } catch (const std::system_error&) {
            later = std::move(shared);
        }
    }

    bool started() const { return !later; }
    bool alive() const
    {
        return started() && result.valid()
            && result.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
    }

    // Once; waits while the job is alive.
    T take()
    {
        if (later) (*later)();
        return result.get();
    }

private:
    std::future<T> result;
    std::shared_ptr<std::packaged_task<T()>> later;
    std::jthread thread;
};

template <class Work> auto job(Work work)
{
    using T = decltype(work());
    return Job<T>(std::packaged_task<T()>(std::move(work)));
}

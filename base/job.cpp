#include "base/job.h"
#include <chrono>
#include <future>
#include <system_error>
#include <thread>

struct Worker::Thread {
    std::packaged_task<void()> work;
    std::future<void> result = work.get_future();
    std::jthread runs;
};

Worker::Worker(std::function<void()> work)
    : thread(new Thread{std::packaged_task<void()>(std::move(work))})
{
    try {
        thread->runs = std::jthread([t = thread.get()] { t->work(); });
    } catch (const std::system_error&) {
    }
}

Worker::Worker(Worker&&) noexcept = default;
Worker& Worker::operator=(Worker&&) noexcept = default;
Worker::~Worker() = default;

bool Worker::started() const
{
    return thread->runs.joinable();
}

bool Worker::alive() const
{
    return started() && thread->result.valid()
        && thread->result.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

void Worker::finish()
{
    if (!started()) thread->work();
    thread->result.get();
}

#pragma once
#include <functional>
#include <memory>
#include <utility>
#include <vector>

// Keeps a listener connected for as long as it lives: make it a member of the listener, after what its call
// uses.
class Connection {
public:
    Connection() = default;
    explicit Connection(std::shared_ptr<void> held)
        : slot(std::move(held))
    {
    }
    void end() { slot.reset(); }

private:
    std::shared_ptr<void> slot;
};

// Tells whoever listens. During a call, listeners may connect, disconnect or destroy the signal itself.
template <class... Args> class Signal {
public:
    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    Signal(Signal&&) = default;
    Signal& operator=(Signal&&) = default;

    [[nodiscard]] Connection connect(std::function<void(Args...)> call)
    {
        auto slot = std::make_shared<std::function<void(Args...)>>(std::move(call));
        std::erase_if(waiting(), [](auto& s) { return s.expired(); });
        waiting().push_back(slot);
        return Connection(std::move(slot));
    }

    // Those who connect during the call hear only the next one.
    void operator()(Args... args)
    {
        auto list = slots;
        if (!list) return;
        list->join();
        ++list->calling;
        for (size_t i = 0; i < list->heard.size(); ++i)
            if (auto call = list->heard[i].lock()) (*call)(args...);
        --list->calling;
    }

private:
    using Slots = std::vector<std::weak_ptr<std::function<void(Args...)>>>;
    struct List {
        Slots heard, added;
        int calling = 0;

        void join()
        {
            if (calling || added.empty()) return;
            std::erase_if(heard, [](auto& s) { return s.expired(); });
            heard.insert(heard.end(), added.begin(), added.end());
            added.clear();
        }
    };

    Slots& waiting()
    {
        if (!slots) slots = std::make_shared<List>();
        return slots->added;
    }

    std::shared_ptr<List> slots;
};

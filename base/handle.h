#pragma once
#include <memory>

// What others may hold on to. Its owner destroys it whenever it likes: handles then turn null.
class Watched {
public:
    Watched() = default;
    Watched(const Watched&) { }
    Watched& operator=(const Watched&) { return *this; }

private:
    template <class> friend class Handle;
    std::shared_ptr<char> life;
};

//     Handle<Control> card = &column.add(…);
//     if (card) card->redraw();
template <class T> class Handle {
public:
    Handle() = default;
    Handle(T* object)
        : to(object)
    {
        if (!object) return;
        Watched& w = *object;
        if (!w.life) w.life = std::make_shared<char>();
        life = w.life;
    }

    T* get() const { return life.expired() ? nullptr : to; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get(); }
    bool operator==(const T* o) const { return get() == o; }

private:
    T* to = nullptr;
    std::weak_ptr<char> life;
};

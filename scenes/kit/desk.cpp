#include "scenes/kit/desk.h"

bool Unwritten::write(Write w)
{
    const bool written = w();
    if (!written) refused.push_back(std::move(w));
    return written;
}

void Unwritten::again()
{
    std::erase_if(refused, [](const Write& w) { return w(); });
}

std::string Desk::run_title() const
{
    switch (run.mode) {
    case Mode::trials:
        return "Manoeuvring trials";
    case Mode::radar:
        return "Radar trainer";
    case Mode::free:
        return "Free sail";
    default:
        return record.title;
    }
}

#include "scenes/kit/desk.h"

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

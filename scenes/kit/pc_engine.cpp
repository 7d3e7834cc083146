#include "scenes/kit/pc_engine.h"
#include "base/file.h"
#include "base/key_file.h"
#include "base/log.h"
#include "scenes/kit/device_save.h"
#include <algorithm>
#include <fmt/format.h>
#include <utility>

constexpr PcEngine::Api DEFAULT = PcEngine::Api::gl;
constexpr int GOOD_STARTS = 5;  // with the other one, after which the default is tried again

PcEngine::PcEngine(const std::filesystem::path& user_folder)
    : file(user_folder / "engine.cfg")
    , flag(user_folder / "boot.flag")
{
    KeyFile f;
    f.load(file);
    auto count = [&](std::string_view key, int most) {
        return int(std::clamp<int64_t>(f.get<int64_t>("engine", key).value_or(0), 0, most));
    };
    choice.api = ID.find(f.get<std::string>("engine", "id").value_or(""));
    choice.automatic = choice.api && f.get<bool>("engine", "auto").value_or(false);
    choice.fails = count("fails", 1), choice.good = count("good", GOOD_STARTS);
    choice.retried = f.get<bool>("engine", "retried").value_or(false);
}

bool PcEngine::write(const Choice& c)
{
    KeyFile f;
    if (c.api) f.set("engine", "id", ID(*c.api));
    if (c.automatic) f.set("engine", "auto", true);
    if (c.fails) f.set("engine", "fails", c.fails);
    if (c.good) f.set("engine", "good", c.good);
    if (c.retried) f.set("engine", "retried", true);
    if (c != choice && !commit_local(f, file)) return false;
    choice = c;
    return true;
}

PcEngine::Api PcEngine::boot()
{
    marked = std::make_unique<FileLock>(flag);
    if (marked->elsewhere()) {  // he has double-clicked again, for nothing shows yet
        marked.reset();
    } else {
        if (std::error_code none; std::filesystem::exists(flag, none))
            if (!read_file(flag, 100).value_or("").starts_with("closed")) unfinished();
        if (!commit(flag, DeviceSave::stamp())) log_warning("This start could not be marked");
    }
    return now = asked = choice.api.value_or(DEFAULT);
}

void PcEngine::unfinished()
{
    Choice next = choice;
    if (++next.fails >= 2) {
        reset = choice.api.value_or(DEFAULT) != DEFAULT;
        next = reset ? Choice{} : Choice{.api = Api::es, .automatic = true, .retried = choice.retried};
    }
    if (!write(next)) log_warning("An unfinished start could not be counted");
}

void PcEngine::started_ok()
{
    if (std::exchange(started, true)) return;
    std::error_code none;
    if (marked) std::filesystem::remove(flag, none);
    marked.reset();
    Choice next = choice;
    next.fails = 0;
    if (next.automatic) next.good = std::min(next.good + 1, GOOD_STARTS);
    if (next.good == GOOD_STARTS && !next.retried) next = {.retried = true};
    if (!write(next)) log_warning("A good start could not be counted");
}

void PcEngine::closed_by_user()
{
    std::error_code none;
    if (marked && !write_file(flag, "closed")) std::filesystem::remove(flag, none);
    marked.reset();
}

bool PcEngine::choose(Api api)
{
    reset = false, asked = now;
    return write({.api = api});
}

std::string PcEngine::hint() const
{
    if (choice.automatic && choice.api == now)
        return fmt::format(
            "A start did not finish, so the engine was changed to {}. Choose {} to try the default again.",
            LABEL(now), LABEL(DEFAULT));
    if (asked != now)
        return fmt::format("{} is not available on this PC. Running {}.", LABEL(asked), LABEL(now));
    if (reset) return "The last starts did not finish. The graphics engine is back to automatic.";
    if (choice.api && choice.api != now)
        return fmt::format("Restart the simulator to use {}.", LABEL(*choice.api));
    return "";
}

std::string PcEngine::info(const SystemFacts& f, glm::ivec2 window) const
{
    return fmt::format("{} ({}) · {} · {}×{} window{}", LABEL(now), f.driver, f.adapter, window.x, window.y,
        f.emulated ? " · SOFTWARE DRAWING: install or update the graphics driver" : "");
}

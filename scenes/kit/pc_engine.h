#pragma once
#include "base/file_lock.h"
#include "base/words.h"
#include "engine/platform/facts.h"
#include <filesystem>
#include <glm/vec2.hpp>
#include <memory>

// With which OpenGL a PC draws. Some drivers fail with the one and not with the other: after two starts in a
// row that ended before the menu the next one takes the other. A start is marked in boot.flag, and holds its
// lock, until it has reached the menu or the trainee has closed it; of several at once, the first does. What
// was chosen, and by whom, stands in engine.cfg.
class PcEngine {
public:
    enum class Api { gl, es };
    static constexpr Words<Api> ID{{"gl", "es"}}, LABEL{{"OPENGL", "OPENGL ES"}};

    static bool available() { return light_pc(); }

    explicit PcEngine(const std::filesystem::path& user_folder);

    Api boot();                           // before the window opens: what it is to ask for
    void running(Api api) { now = api; }  // what it has got
    void started_ok();                    // the menu shows
    void closed_by_user();

    bool choose(Api);  // from the next start on. False: it couldn't be written
    Api selected() const { return choice.api.value_or(now); }
    std::string hint() const;  // what there is to tell about it, or nothing
    std::string info(const SystemFacts&, glm::ivec2 window) const;

private:
    struct Choice {
        std::optional<Api> api;  // none: the default
        bool automatic = false;  // not the trainee's
        int fails = 0;           // 0 or 1 unfinished starts since the last that reached the menu
        int good = 0;            // finished ones with an automatic choice
        bool retried = false;    // the default has had its second chance
        bool operator==(const Choice&) const = default;
    };
    void unfinished();
    bool write(const Choice&);

    std::filesystem::path file, flag;
    std::unique_ptr<FileLock> marked;  // this start, in the flag
    Choice choice;
    Api now = Api::gl, asked = Api::gl;
    bool reset = false;    // this start went back to the default
    bool started = false;  // it has reached the menu
};

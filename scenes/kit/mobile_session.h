#pragma once
#include "engine/platform/facts.h"
#include "scenes/kit/shell_settings.h"
#include <glm/vec2.hpp>

// What a report says beside the session itself.
struct SupportFacts {
    std::string_view version;
    SystemFacts system;
    bool es = false;       // drawn with OpenGL ES
    glm::ivec2 window{0};  // pixels
    std::string graphics;  // what the settings come to on the bridge
    std::string_view screen;
    double scale = 1;  // of the 3D picture there
    bool battery_saver = false, adaptive = false;
    std::string bridge_frames, menu_frames;
};

// A session that ends while the program is looked at was interrupted. After two in a row a phone gets
// graphics that it can bear, until the trainee restores his own; so do weak phones, and those short of
// memory. What he has set is never changed by that.
class MobileSession {
public:
    std::filesystem::path path;

    bool enabled = false;   // on phones, until the program closes
    bool weak = false;      // a slow graphics processor, or little memory
    bool low_free = false;  // little of it free at the start
    bool safe = false;      // after two interrupted sessions in a row
    bool pressure = false;  // the system is short of memory, in this run
    int warnings = 0;       // how often it has said so
    bool manual = false;    // the trainee's own graphics stand, even on a weak device
    bool told = false;      // this device has been looked at once
    bool writable = true;   // the last write succeeded

    explicit MobileSession(std::filesystem::path = {});

    void start(bool weak_gpu, const SystemFacts&, glm::ivec2 window);
    // Once a device: at a weak one the next menu tells the trainee. True: the settings have changed.
    bool first_look(ShellSettings& saved);
    void track(std::string_view exercise);
    void background(bool on);
    void low_memory();
    void restore();
    void closed();

    bool overriding() const { return enabled && (pressure || safe || (weak && !manual)); }
    bool lean() const { return enabled && (pressure || safe || weak); }
    // Only the fields of the graphics are meant. Valid until the next call.
    const ShellSettings& effective(const ShellSettings& saved) const;
    std::string_view reason() const;                // empty while the saved ones are in force
    std::string report(const SupportFacts&) const;  // for whoever helps: no name, nothing heard

private:
    struct Previous {
        bool interrupted = false;
        std::string exercise;
    };

    void read();
    void write();

    std::optional<Previous> previous;
    int streak = 0;  // 0 to 2 interrupted sessions in a row
    bool suspended = false;
    std::string exercise;
    glm::ivec2 start_size{0};
    mutable ShellSettings light{true};  // what effective() has handed out
};

#pragma once
#include <cstdint>
#include <optional>
#include <string>

// What runs here. Nothing where the system doesn't say.
struct SystemFacts {
    std::optional<double> memory, memory_free;  // MB, of the machine
    std::optional<double> memory_used;          // MB, of this program
    std::optional<double> memory_peak;          // MB, the most it has used
    std::optional<double> video_memory;         // MB, of the graphics adapter
    std::string adapter;                        // its name
    bool emulated = false;                      // the processor draws instead of an adapter
    std::string driver;                         // "4.5 (Core Profile) Mesa …"
    std::string system;                         // "Debian GNU/Linux 12 (bookworm)"
    std::string model;                          // of the machine; empty if unknown
};

// With a window open, else without what OpenGL knows.
SystemFacts system_facts();

// Whether this PC gets what weak ones bear. Every Windows PC does; TN_LITEPC=1 makes another one do so.
bool light_pc();

std::optional<std::string> environment(const char* name);

std::string clipboard();
bool set_clipboard(const std::string&);  // false where there is none

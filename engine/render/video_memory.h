#pragma once
#include <optional>

// MB in use on the graphics card, by all programs. Nothing where the driver can't say.
std::optional<double> video_memory();

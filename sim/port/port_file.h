#pragma once
#include "sim/port/port_data.h"
#include <string_view>

struct ParsedPort {
    std::optional<PortData> data;
    std::string why;  // without data: the key that is wrong, and how
};

// Port files count as foreign: what comes back is complete, finite and within bounds.
ParsedPort parse_port(std::string_view json);

// A line for each entry, so that a changed port shows in a comparison.
std::string write_port(const PortData&);

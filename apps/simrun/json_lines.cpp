#include "apps/simrun/json_lines.h"
#include <cstdio>

void print(const Line& line)
{
    const std::string text = line.dump(-1, ' ', false, Line::error_handler_t::replace) + "\n";
    std::fwrite(text.data(), 1, text.size(), stdout);
}

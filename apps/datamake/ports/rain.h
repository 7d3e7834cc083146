#pragma once
#include "apps/datamake/ports/field.h"
#include <functional>

// Hills as streams leave them: ground rises, `rise` m a step at most 1, while streams cut into it the faster
// the more land drains through them (the stream-power law, solved the way of Braun and Willett 2013). Large
// valleys come first, on a wide grid; gullies on ever finer ones, down to that of `coast`. The scale is
// arbitrary.
Grid rained(const Field& coast, const std::function<double(dvec2)>& rise, uint32_t seed);

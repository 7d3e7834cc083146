#pragma once
#include "engine/mesh/batch.h"

// A man of 1.85 m in orange coveralls, who stands at the origin and looks toward -z. One with a radio speaks
// into it and wears a white helmet.
void rating(Batch&, bool radio);

#pragma once
#include "scenes/kit/desk.h"

// The first-run tutorial. It is an exercise like any other, with a card of its own in place of the guide's.
void begin_tutorial(Desk&);
void offer_tutorial(Desk&);  // once, on the menu

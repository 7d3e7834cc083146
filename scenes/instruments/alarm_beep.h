#pragma once
#include "engine/sound/stream.h"

StreamPtr alarm_beep();  // the radar's: a short high tone, made once

#pragma once
#include "scenes/kit/draw_plan.h"
#include "scenes/kit/shell_settings.h"

// What the settings mean for the picture. Behind the menu less is drawn: nobody looks there for long.
Quality quality_of(const ShellSettings&, const RenderCaps&, bool menu);

// What they come to, with all that limits them: "HIGH  ·  3D 100 %  ·  60 FPS"
std::string graphics_text(const ShellSettings&, const RenderCaps&);

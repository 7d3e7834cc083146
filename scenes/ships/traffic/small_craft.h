#pragma once
#include "scenes/ships/traffic/frame.h"

// Craft that carry a single masthead light.

// A pole with its light at height `top`; returns the light's place.
glm::dvec3 light_pole(Slipway&, glm::dvec3 foot, double top, double radius, Color = Palette::ENAMEL);

// Small lanterns on posts; returns the place of the starboard light.
glm::dvec3 small_sidelights(Slipway&, glm::dvec3 starboard, double deck);

LightRef one_mast(const Trader&, glm::dvec3 masthead, glm::dvec3 side, glm::dvec3 stern);

// High enough for the lights of fishing vessels, which hang under the masthead light and above the
// sidelights.
double fishing_mast(const Trader&, double sidelight_y);

// A lifebuoy on a wall that looks to the side.
void side_lifebuoy(Batch&, glm::dvec3 middle);

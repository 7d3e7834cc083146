#pragma once
#include "engine/mesh/batch.h"

// Lines to loft or to extrude.

// Points on a circle about an axis, an edge square to each of its own two axes.
Ring circ(glm::dvec3 c, glm::dvec3 axis, double r, int seg);

// A rounded rectangle in the horizontal plane, 4 (n + 1) points; it rises by `slope` toward +z.
Ring rrect(double cx, double y, double cz, double hw, double hl, double r, double slope = 0, int n = 4);

// An ellipse across a ship; flat_bottom 0 leaves its upper half on a straight line.
Ring ellipse_xy(double z, double rx, double ry, int n, double y_off = 0, double flat_bottom = 1);

// Turns about +y: with a positive angle the bow goes to port.
glm::dmat3 yaw(double degrees);

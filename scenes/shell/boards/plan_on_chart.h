#pragma once
#include "scenes/instruments/ecdis_pen.h"
#include "sim/exercise/guide_plan.h"

// The guide's plan over the chart's route: gates, and where it leads.
void draw_plan(ChartPen&, const GuidePlan&);

#pragma once
#include "base/units.h"
#include "sim/debrief/rule34.h"
#include "sim/debrief/run_recorder.h"

// Marks an encounter under the collision regulations: 50 points for the closest approach, 50 for the rules.
// `emergency`: s, when one began on board. What it asked her to do isn't held against her.
Marks encounter_marks(const ShellRecorder&, const Conduct&, const SoundSignals&, const Rule34Watch&,
    Units = Units::nautical, std::optional<double> emergency = {});

// Whether what was done for a ship has told on the pass (Rule 8(d)): not a turn that is soon undone, nor an
// engine order that takes no speed off. `passed` and `asked` in nm.
std::optional<Shortfall> done_in_vain(
    const Dealing&, const std::string& id, bool left_to_her, double passed, double asked);

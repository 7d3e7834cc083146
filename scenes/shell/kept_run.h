#pragma once
#include "scenes/kit/desk.h"

// Files a run that has had its debrief: the track that the next one is compared with, the leg of an
// assessment, the best score, the career.
KeptRun keep_run(Desk&, const DebriefRecord&);

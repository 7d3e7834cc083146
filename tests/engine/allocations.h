#pragma once

// How often this thread has taken memory with `new` since the program began.
long allocations();

#pragma once
#include "gallery.h"

void page_ships(Gallery&);
void page_solids(Gallery&);
void page_stage(Gallery&);

// In the order in which the window shows them.
constexpr GalleryPage pages[] = {
    {"stage", page_stage},
    {"solids", page_solids},
    {"ships", page_ships},
};

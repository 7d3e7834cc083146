#pragma once
#include "gallery.h"

void page_canvas(Gallery&);
void page_hud(Gallery&);
void page_instruments(Gallery&);
void page_radar(Gallery&);
void page_kit(Gallery&);
void page_ships(Gallery&);
void page_page(Gallery&);
void page_chart(Gallery&);
void page_far(Gallery&);
void page_solids(Gallery&);
void page_sky(Gallery&);
void page_sounds(Gallery&);
void page_stage(Gallery&);
void page_port(Gallery&, std::string_view id);

// In the order in which the window shows them; after them each port has a page of its own name.
constexpr GalleryPage pages[] = {
    {"canvas", page_canvas},
    {"kit", page_kit},
    {"hud", page_hud},
    {"instruments", page_instruments},
    {"radar", page_radar},
    {"page", page_page},
    {"chart", page_chart},
    {"stage", page_stage},
    {"far", page_far},
    {"solids", page_solids},
    {"sky", page_sky},
    {"sounds", page_sounds},
    {"ships", page_ships},
};

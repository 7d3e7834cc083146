#pragma once

// What a ship shows beside the lights of her status.
struct LightOptions {
    bool making_way = true;
    double tow_len = 0;   // m
    double gear_m = 0;    // fishing gear lying out
    double gear_dir = 1;  // on which side, + = starboard
    bool at_anchor = false;
    bool rg_mast = false;  // a sailing vessel's red over green
    bool flag_h = true;    // a pilot vessel's flag by day
    bool ram = false;      // a towing vessel that can't deviate from her course
};

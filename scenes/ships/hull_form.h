#pragma once
#include <glm/vec3.hpp>

// The shell of a ship as a formula: how broad she is at any station and height.
// A station xl counts from midships, + forward; a height y from the keel. Points come out in the ship's
// model: metres, x to starboard, y up from the design waterline, bow toward -z.
struct HullForm {
    double L = 225, B = 40.8, D = 20, d = 14.6;  // length, beam, depth to the deck's edge, design draught

    double bilge = 2.6;                      // radius
    double xs_lo = 0, xs_wl = 0, xs_dk = 0;  // where the bow begins to narrow: keel, waterline, deck
    double p_wl = 1.8, q_wl = 0.62;          // how it narrows there
    double p_dk = 2.3, q_dk = 0.5;
    double rake = 0.3;      // of the stem above the waterline, m a metre
    double forefoot = 5;    // how far the stem steps back at the keel
    double bulb_len = 6.5;  // ahead of L / 2 - 1; 0: no bulb
    double bulb_w = 3.4;    // half its width
    double bulb_top = 0.5;  // above the waterline

    double xa_lo = 0, xa_dk = 0;        // where the stern begins to narrow: keel, deck
    double x_tr = 0, y_tr = 0;          // the transom's lower edge
    double y_k = 0, x_sp = 0;           // the stern post: upright up to y_k
    double tr_lo = 0.55, tr_dk = 0.86;  // the transom's width as a share of the beam: below, at the deck

    double x_a = 0, x_b = 0;  // ends of the parallel body; the forecastle begins at x_b
    double fc_h = 2.6;        // the forecastle's deck above the main deck
    double bw_h = 1.2;        // the bulwark above the forecastle's deck

    static HullForm bulker(double L, double B, double D, double d);     // full: bulk carriers, tankers
    static HullForm container(double L, double B, double D, double d);  // fine: container ships, most others

    double fb() const { return D - d; }  // the main deck above the waterline
    double wy(double y) const;           // 0 at the waterline, 1 at the deck, 1.5 at most
    double boot_top() const;             // the paint line above the keel

    double stem_main(double y) const;  // station of the stem without its bulb
    double stem(double y) const;
    double stern(double y) const;
    double end_w(double y) const;  // share of the half-beam there

    double half(double xl, double y) const;                         // half-breadth
    glm::dvec3 pt(double xl, double y, double side = 1) const;      // on the shell; side -1: port
    glm::dvec3 nrm(double xl, double y, double side = 1) const;     // outward
    glm::dvec3 outside(glm::dvec3, double side, double gap) const;  // m off her shell, if within
    double bulb_yc() const { return (1.2 + d + bulb_top) / 2; }
    double bulb_ay() const { return (d + bulb_top - 1.2) / 2; }
};

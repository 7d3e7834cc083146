// What is known of other ships, over their echoes: symbols, vectors, names and what AIS says.
#include "scenes/instruments/radar_picture.h"
#include <glm/geometric.hpp>

using namespace SimMath;

// What ships say of themselves: where they are now, not where the sweep left them.
void RadarPicture::ais()
{
    for (const Contact& ship : p.ships) {
        const dvec2 q = at.s(ship.pos);
        if (ship.barge() || !Arpa::carries_ais(ship.type, ship.length_m) || !at.inside(q, 2)) continue;
        const dvec2 ahead = at.towards(ship.hdg), side = right_of(ahead) * 5.;
        outline(std::array{q + ahead * 9., q - ahead * 5. + side, q - ahead * 5. - side}, K(AIS), 1.3);
        if (length(ship.vel) > 0.5)
            dashed(q, at.to_rim(q, q + at.sv(ship.vel * (arpa.vect_min / 60.))), K(AIS), 1.1, 4, 3);
    }
}

void RadarPicture::tracks()
{
    std::vector<Rect> taken;
    for (const ArpaTrack& t : arpa.tracks)
        if (const dvec2 q = at.s(t.pos); at.inside(q)) taken.push_back(Rect{q.x, q.y, 0, 0}.grown(8));
    for (const ArpaTrack& t : arpa.tracks)
        if (at.inside(at.s(t.pos))) track(t), name(t, taken);
}

void RadarPicture::track(const ArpaTrack& t)
{
    const dvec2 q = at.s(t.pos);
    const Color ink = ink_of(t);
    if (arpa.past_on)
        for (int i = 0; i < t.past_n; ++i) {
            const dvec2 then
                = t.past[size_t(i)] + (arpa.true_motion ? dvec2(0) : p.own.pos - t.past_own[size_t(i)]);
            if (const dvec2 o = at.s(then); at.inside(o)) c.speck(o, 1.8, ink.faded(0.8 - 0.07 * i));
        }
    symbol(t, q, ink);
    if (arpa.has_vector(t) && !t.lost)
        vector(q, arpa.true_vectors ? t.vel : t.vel - (arpa.trial_on ? arpa.trial_vel() : p.own.vel),
            arpa.vect_min, ink, 1.5);
    if (t.id == arpa.selected)
        for (dvec2 corner : {dvec2(-1, -1), dvec2(1, -1), dvec2(1, 1), dvec2(-1, 1)}) {
            const dvec2 tip = q + corner * 12.;
            c.hair(tip - dvec2(corner.x * 5, 0), tip, K(VALUE), 1.3);
            c.hair(tip, tip - dvec2(0, corner.y * 5), K(VALUE), 1.3);
        }
}

Color RadarPicture::ink_of(const ArpaTrack& t) const
{
    return K(t.danger || t.lost ? DANGER : ARPA, t.unacked() && !blink ? 0.3 : 1);
}

// Beside her symbol, on the side where no other symbol or name stands: a tug and her tow lie close together.
void RadarPicture::name(const ArpaTrack& t, std::vector<Rect>& taken)
{
    const std::string id = cut(font, t.id, at.sfs, 8 * at.sfs);
    const dvec2 q = at.s(t.pos), all{font.width(id, at.sfs), 0.8 * at.sfs};
    const double left = -12 - all.x, low = 9 + all.y;
    const dvec2 above{12, -9};
    const dvec2 places[] = {above, {12, low}, {left, -9}, {left, low}, {14, all.y / 2}, {left - 2, all.y / 2},
        {-all.x / 2, -14}, {-all.x / 2, 14 + all.y}, {12, -21}, {12, low + 12}, {left, -21},
        {left, low + 12}};
    auto room = [&](dvec2 by) { return Rect{q.x + by.x, q.y + by.y - all.y, all.x, all.y}; };
    dvec2 best = above;
    double covers = INFINITY;
    for (dvec2 by : places) {
        double area = 0;
        for (const Rect& r : taken)
            if (const Rect both = room(by).grown(2).within(r); both.w > 0 && both.h > 0)
                area += both.w * both.h;
        if (area < covers) covers = area, best = by;
    }
    taken.push_back(room(best));
    txt(q + best, id, at.sfs, ink_of(t));
}

void RadarPicture::symbol(const ArpaTrack& t, dvec2 q, Color ink)
{
    if (t.lost) {
        c.hair(q + dvec2(-7, -7), q + dvec2(7, 7), ink, 1.5);
        c.hair(q + dvec2(-7, 7), q + dvec2(7, -7), ink, 1.5);
        hoop(q, 8, ink, 1.4);
    } else if (t.danger)
        outline(std::array{q + dvec2(0, -11), q + dvec2(10, 7), q + dvec2(-10, 7)}, ink, 1.6);
    else if (arpa.state(t) == TrackState::acq)
        dashed_circle(q, 8, 4, ink, 1.4);
    else
        hoop(q, 8, ink, 1.4);
}

void RadarPicture::own_vectors()
{
    if (arpa.true_vectors) vector(own, p.own.vel, arpa.vect_min, K(VALUE), 1.5);
    if (arpa.trial_on)
        dashed(own, at.to_rim(own, own + at.sv(arpa.trial_vel() * (arpa.vect_min / 60.))),
            K(DANGER, blink ? 0.9 : 0.5), 2, 5, 3);
}

#include "sim/traffic/tow.h"
#include "base/hash.h"
#include <algorithm>
#include <glm/geometric.hpp>

using namespace SimMath;

dvec2 Tow::towing_point(const Vessel& tug)
{
    return tug.pos() * NM - vec_from_course(tug.hdg, tug.length_m / 2 - 2);
}

Tow::Tow(const Vessel& tug)
    : L(std::clamp(0.3 * tug.tow_len, 40.0, 90.0))
    , B(0.3 * L)
    , length(tug.tow_len)
    , vel(tug.vel() * KN)
    , hdg(tug.hdg)
    , span(length)
    , phase(std::fmod(fnv1a(tug.id) % 1000 * 0.0071, 2 * PI))
{
    c = towing_point(tug) - vec_from_course(hdg, length + L / 2);
}

Contact Tow::barge(const Vessel& tug) const
{
    Contact b;
    b.id = tug.id + "-TOW", b.type = ShipType::barge, b.status = NavStatus::towed;
    b.pos = c / NM, b.vel = vel / KN, b.hdg = hdg, b.stw = glm::length(b.vel);
    b.length_m = L, b.beam_m = B;
    return b;
}

void Tow::step(const Vessel& tug, double dt)
{
    double drag_area = 2.5 * B;  // m², what the water sees of her
    double u = tug.stw * KN;
    double pull = 0.5 * 1025 * drag_area * u * u + 1500;
    H = H > 0 ? H + (pull - H) * std::min(1.0, dt / 20) : pull;
    double reach = 2 * H / WIRE_W * std::asinh(WIRE_W * length / (2 * H));  // of the hanging wire

    dvec2 from = towing_point(tug), old = c;
    dvec2 line = c + vec_from_course(hdg, bridle()) - from;
    double d = glm::length(line);
    taut = d >= reach - 0.05;
    if (taut) {
        dvec2 end = from + line / d * reach;
        hdg = course_of(end - c);
        c = end - vec_from_course(hdg, bridle());
    } else {
        dvec2 stream = tug.cur * KN, w = vel - stream;
        double mass = L * B * 2.5 * 0.9;  // in m³ of water
        w /= 1 + 0.5 * drag_area / mass * glm::length(w) * dt;
        c += (stream + w) * dt;
        dvec2 end = c + vec_from_course(hdg, bridle()) - from;
        double near = glm::length(end), least = 0.3 * length;
        if (near < least && near > 0) c += end / near * (least - near);
    }
    vel = (c - old) / dt;
    span = std::min(d, reach);
    double hang = std::min(d, length);
    sag = std::clamp(WIRE_W * hang * hang / (8 * H) + (length - hang) * 0.35, 0.3, 40.0);
}

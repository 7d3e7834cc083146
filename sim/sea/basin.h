#pragma once
#include "sim/sea/banks.h"
#include <limits>
#include <optional>

// Water with a bottom that changes from west to east, perhaps with a quay and a stream: to try ships in.
struct Basin : Waters {
    struct Sounding {
        double x, depth;  // m east of the origin, m
    };

    std::vector<Sounding> profile;  // from west to east; level beyond its ends. Empty: open sea
    double quay = std::numeric_limits<double>::infinity();  // its face, m east; land behind it
    BerthFace berth;                                        // along the quay
    dvec2 current{};                                        // kn
    std::optional<ChannelBanks> channel;

    void build_quay(double x);  // from south to north, land behind it
    void dredge();              // a channel from south to north along x = 0, with the profile's banks

    double depth(dvec2 nm) const override;
    bool pier_near(dvec2 nm, double reach) const override { return nm.x * SimMath::NM + reach >= quay; }
    bool pier_at(dvec2 nm) const override { return nm.x * SimMath::NM >= quay; }
    std::optional<dvec2> pier_face(dvec2 nm) const override
    {
        return pier_at(nm) ? std::optional(dvec2{-1, 0}) : std::nullopt;
    }
    dvec2 stream(dvec2, double) const override { return current; }
    std::span<const BerthFace> faces() const override { return {&berth, size_t(std::isfinite(quay))}; }
    BankPull banks(dvec2 nm, double hdg, double beam, double depth) const override;
};

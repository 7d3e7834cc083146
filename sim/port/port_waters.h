#pragma once
#include "sim/port/port.h"
#include "sim/port/tide.h"
#include "sim/sea/banks.h"

// A port's water during one exercise: the port, the tide that runs through it, and its channel's banks.
struct PortWaters : Waters {
    std::shared_ptr<const PortWorld> port;
    std::optional<TidalStream> tide;
    std::optional<ChannelBanks> channel;

    PortWaters(std::shared_ptr<const PortWorld>, TidePhase);

    double depth(dvec2 nm) const override { return port->depth(nm); }
    bool pier_near(dvec2 nm, double reach) const override { return port->pier_near(nm, reach); }
    bool pier_at(dvec2 nm) const override { return port->pier_at(nm); }
    std::span<const dvec2> pier_corners() const override { return port->pier_corners(); }
    std::optional<dvec2> pier_face(dvec2 nm) const override { return port->pier_face(nm); }
    std::span<const BerthFace> faces() const override { return port->faces(); }
    dvec2 stream(dvec2 nm, double time) const override;
    BankPull banks(dvec2 nm, double hdg, double beam, double depth) const override;
};

#include "sim/ship/vessels.h"
#include <fmt/format.h>

namespace Vessels {

const Entry& info(ShipType type)
{
    for (const Entry& e : LIST)
        if (e.type == type) return e;
    return LIST[0];
}

const Entry& info(std::string_view id)
{
    return info(SHIP_TYPE.find(id).value_or(ShipType::bulk));
}

Condition condition_id(std::string_view id)
{
    return CONDITION.find(id).value_or(Condition::loaded);
}

HullRecord hull(ShipType type, Condition condition)
{
    const Entry& e = info(type);
    const bool tanker = e.type == ShipType::tanker, container = e.type == ShipType::container;
    HullRecord h = Hulls::loaded(tanker ? Hulls::tanker_vlcc()
            : container                 ? Hulls::container_kcs()
                                        : Hulls::bulk_kamsarmax());
    h.kn = e.kn;
    if (condition == Condition::loaded) return h;
    return Hulls::ballast(h, MMGModel(h, e.kn).n_full, e.kn,
        tanker          ? Hulls::TANKER_BALLAST
            : container ? Hulls::CONTAINER_BALLAST
                        : Hulls::BULK_BALLAST);
}

Vessel own_ship(ShipType type, Condition condition)
{
    const HullRecord h = hull(type, condition);
    Vessel own("OWN", std::make_shared<MMGModel>(h, h.kn), 45, h.kn);
    own.name = info(type).name;
    return own;
}

std::string sub_text(ShipType type, Condition condition)
{
    const Entry& e = info(type);
    if (condition == Condition::loaded) return std::string(e.sub);
    return fmt::format("{} · ballast · {:g} kn", e.base, std::round(hull(type, condition).kn * 10) / 10);
}

std::string condition_text(ShipType type, Condition condition)
{
    const HullRecord h = hull(type, condition);
    if (condition == Condition::ballast)
        return fmt::format("Ballast · T {:.1f} m F / {:.1f} m A", h.dF, h.dA);
    return fmt::format(
        "{} · T {:.1f} m even keel", h.type == ShipType::container ? "Design draught" : "Loaded", h.d);
}

double air_draught(const HullRecord& hull)
{
    return info(hull.type).keel_top - hull.dA;
}

ApproachSpeed approach_order(const HullRecord& hull, double own_kn, double wanted_kn)
{
    const MMGModel model(hull, own_kn);
    ApproachSpeed best = {Telegraph::NAV, model.speed(Telegraph::NAV)};
    for (Telegraph order : {Telegraph::FULL, Telegraph::HALF, Telegraph::SLOW, Telegraph::DSLOW}) {
        const double kn = model.speed(order);
        if (kn >= wanted_kn - 0.6 && kn < best.kn) best = {order, kn};
    }
    return best;
}

}

#pragma once
#include "sim/crew/helm_order.h"

// Orders as tables of cases write them.
inline HelmOrder wheel(double degrees)
{
    return {HelmOrder::Kind::wheel, degrees};
}
inline HelmOrder ease(double degrees)
{
    return {HelmOrder::Kind::ease, degrees};
}
inline HelmOrder steer(int course)
{
    return {.kind = HelmOrder::Kind::steer, .course = course};
}
inline HelmOrder engine(Telegraph to)
{
    return {.kind = HelmOrder::Kind::engine, .engine = to};
}

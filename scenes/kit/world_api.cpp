#include "scenes/kit/world_api.h"

const PortChart& WorldApi::chart() const
{
    static const PortChart none;
    return none;
}

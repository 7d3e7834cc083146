#include "sim/ship/placing.h"

void stop_at_once(Vessel& v)
{
    v.telegraph = Telegraph::STOP;
    v.engine.run(Telegraph::STOP);
    v.stw = v.sway = v.rot = 0;
    v.update_velocity({});
}

void lay_alongside(Vessel& v, const BerthFace& face)
{
    stop_at_once(v);
    v.place((face.centre + face.normal * (v.beam_m / 2 + 1)) / SimMath::NM, face.hdg_in);
}

#include "scenes/kit/outlook.h"
#include "base/sim_math.h"

constexpr double HORIZON = -0.4;  // through the glasses

void Outlook::go(From f)
{
    lens = 1;
    from = f;
    if (f == From::wing && !by_hand) face(18 * wing, -14);
    if (f == From::bridge && (!by_hand || std::abs(yaw) > 60)) by_hand = false, face(0, usual);
}

// The glasses show a few degrees: turned down to the sea beside her, they would show nothing else.
void Outlook::face(double off, double up)
{
    yaw = off, pitch = glasses ? HORIZON : up;
}

void Outlook::to_wing(int side)
{
    side = side < 0 ? -1 : 1;
    if (side != wing) wing = side, yaw = -yaw;
    if (from != From::wing) go(From::wing);
}

void Outlook::look_aft()
{
    if (std::abs(yaw) > 90)
        face(18 * wing, -14);
    else
        face(160 * wing, -8);
    by_hand = true;
}

void Outlook::raise_glasses(bool up)
{
    constexpr double SKY = 3;  // degrees up: there he looks at the sun, or a star
    glasses = up;
    if (up)
        pitch = pitch > SKY ? pitch : HORIZON;
    else
        by_hand = false, settle();
}

void Outlook::turn(double yaw_by, double pitch_by)
{
    yaw = SimMath::ang_diff(0, yaw + yaw_by);
    pitch = std::clamp(pitch + pitch_by, LOWEST, highest());
    by_hand = true;
}

void Outlook::settle()
{
    if (!by_hand && !glasses) pitch = usual;
}

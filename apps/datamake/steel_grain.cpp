#include "apps/datamake/makers.h"
#include "base/noise.h"

// The unevenness of painted steel: every worn or weathered surface of a ship reads it.
void make_steel_grain(Making& making)
{
    making.write("ships/steel.png", png(noise_image(Noise::perlin, 512, 512, 31, 0.012, 4)));
}

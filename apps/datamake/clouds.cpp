#include "apps/datamake/makers.h"
#include "base/noise.h"

// What clouds are cut from: soft hills, puffs, fine wisps, and other hills at the same scale.
void make_clouds(Making& making)
{
    const Image kinds[] = {
        noise_image(Noise::perlin, 512, 512, 1907, 3 / 512.0, 3),
        noise_image(Noise::cellular, 512, 512, 1938, 7 / 512.0, 3),
        noise_image(Noise::simplex, 512, 512, 1969, 10 / 512.0, 4),
        noise_image(Noise::perlin, 512, 512, 2000, 3 / 512.0, 3),
    };
    Image all(512, 512, 4);
    for (size_t i = 0; i < kinds[0].bytes.size(); ++i) {
        for (size_t c = 0; c < 4; ++c) all.bytes[4 * i + c] = kinds[c].bytes[i];
        all.bytes[4 * i + 1] ^= 255;  // bright inside a cell
    }
    making.write("sky/clouds.png", png(all));
}

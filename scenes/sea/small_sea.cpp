#include "scenes/sea/small_sea.h"
#include "scenes/sea/sea_scene.h"
#include <algorithm>

using namespace SimMath;

namespace SmallSea {

double station(int ring)
{
    constexpr int OUTER[] = {68, 72, 77, 82, 88};  // the last rings stand wider apart
    double s = ring <= 65 ? ring : OUTER[ring - 66], u = std::max(s - 48, 0.0) / 40;
    return STEP * s + (REACH - STEP * 88) * u * u * u * u * u;
}

MeshData grid(int every)
{
    std::vector<double> rings;
    for (int i = 0; i <= N / 2; i += every) rings.push_back(station(i));
    return sea_grid(rings, false);
}

double configure(Material& m, const WaveField& field, dvec2 here, double time)
{
    auto waves = field.waves;
    std::ranges::stable_sort(waves, std::greater{}, &WaveField::Wave::a);
    double slopes = 1e-9;
    for (size_t i = 0; i < SIXTEEN; ++i) {
        auto& w = waves[i];
        w.a *= 1 - smoothstep(0.18, 0.33, w.k);
        slopes += square(w.k * w.a) / 2;
    }
    for (int j = 0; j < 4; ++j) {
        glm::vec4 kx, kz, amp, om, ph, part;
        for (int i = 0; i < 4; ++i) {
            auto& w = waves[size_t(4 * j + i)];
            kx[i] = float(w.k * w.dx), kz[i] = float(w.k * w.dz);
            amp[i] = float(w.a), om[i] = float(w.w), part[i] = float(w.k * w.a / std::sqrt(slopes));
            ph[i]
                = float(std::remainder(w.k * (w.dx * here.x + w.dz * here.y) - w.w * time + w.phase, 2 * PI));
        }
        auto set = [&](const char* name, glm::vec4 v) { m.parameters[name + std::to_string(j)] = v; };
        set("kx", kx), set("kz", kz), set("amp", amp), set("om", om), set("ph", ph), set("part", part);
    }
    return slopes;
}

}

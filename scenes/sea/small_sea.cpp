#include "scenes/sea/small_sea.h"
#include <algorithm>

using namespace SimMath;

namespace SmallSea {

double station(int ring)
{
    constexpr int OUTER[] = {68, 72, 77, 82, 88};  // the last rings stand wider apart
    double s = ring <= 65 ? ring : OUTER[ring - 66], u = std::max(s - 48, 0.0) / 40;
    return STEP * s + (REACH - STEP * 88) * u * u * u * u * u;
}

MeshData grid()
{
    constexpr int HALF = N / 2, SIDE = N + 1;
    auto place = [](int i) { return i < HALF ? -station(HALF - i) : station(i - HALF); };
    auto cell = [&](int i) {
        int ring = std::abs(i - HALF);
        return station(std::min(ring + 1, HALF)) - station(std::min(ring, HALF - 1));
    };
    MeshData d;
    d.margin = 30;
    Surface& s = d.surface();
    for (int j = 0; j < SIDE; ++j)
        for (int i = 0; i < SIDE; ++i)
            s.vertices.push_back(
                {.position = {place(i), 0, place(j)}, .uv = {std::max(cell(i), cell(j)), 0}});
    for (int j = 0; j < N; ++j)
        for (int i = 0; i < N; ++i) {
            auto a = uint32_t(j * SIDE + i), b = a + 1, c = a + SIDE, e = c + 1;
            s.indices.insert(s.indices.end(), {a, b, c, b, e, c});
        }
    return d;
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

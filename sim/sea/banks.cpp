#include "sim/sea/banks.h"

using glm::dot;
using glm::length;
using namespace SimMath;

constexpr double STATION_M = 50;  // between cross-sections
constexpr double DN = 10;         // between the samples of one
constexpr double REACH = 450;     // m beyond the channel's half width

ChannelBanks::ChannelBanks(
    std::vector<dvec2> points, double half_width, const std::function<double(dvec2)>& depth)
    : line(std::move(points))
    , half_w(half_width)
    , reach(std::ceil((half_width + REACH) / DN) * DN)
    , samples(int(2 * reach / DN) + 1)
{
    reached.push_back(0);
    for (size_t i = 1; i < line.size(); ++i)
        reached.push_back(reached.back() + length(line[i] - line[i - 1]));

    const int stations = int(reached.back() / STATION_M) + 2;  // the last one lies at the end
    sections.reserve(size_t(stations) * size_t(samples));
    size_t leg = 1;
    for (int k = 0; k < stations; ++k) {
        const double s = std::min(k * STATION_M, reached.back());
        while (leg + 1 < line.size() && reached[leg] < s) ++leg;
        const dvec2 way = (line[leg] - line[leg - 1]) / std::max(reached[leg] - reached[leg - 1], 1e-6);
        const dvec2 centre = line[leg - 1] + way * (s - reached[leg - 1]), right = right_of(way);
        for (int j = 0; j < samples; ++j)
            sections.push_back(float(std::max(0.0, depth((centre + right * (j * DN - reach)) / NM))));
    }
}

std::optional<ChannelBanks::Nearest> ChannelBanks::nearest(dvec2 p) const
{
    std::optional<Nearest> best;
    double least = 1e300;
    for (size_t i = 1; i < line.size(); ++i) {
        const double leg = reached[i] - reached[i - 1];
        if (leg <= 1e-6) continue;
        const dvec2 way = (line[i] - line[i - 1]) / leg, to = p - line[i - 1];
        const double free = dot(to, way), on = std::clamp(free, 0.0, leg);
        const double distance = length(to - way * on);
        if (!(distance < least)) continue;
        least = distance;
        const bool beyond = (i == 1 && free < 0) || (i + 1 == line.size() && free > leg);
        best = {reached[i - 1] + (beyond ? free : on), dot(to, right_of(way)), way};
    }
    return best;
}

// How much a wall draws a ship from y metres off her centre line outwards.
static double kernel(double y, double beam)
{
    return square(beam / std::max(y - beam / 2, 0.15 * beam));
}

double ChannelBanks::side_sum(int station, double off, int side, double beam, double depth) const
{
    const float* water = &sections[size_t(station) * size_t(samples)];
    double sum = 0, blocked = 0, edge = 0;
    for (int j = int(std::floor((off + reach) / DN)) + (side < 0); j >= 0 && j < samples; j += side) {
        const double out = (j * DN - reach - off) * side;
        if (out + DN / 2 <= 0) continue;
        const double near = std::max(0.0, out - DN / 2);
        edge = out + DN / 2;
        blocked = std::clamp((depth - water[j]) / depth, 0.0, 1.0);
        if (blocked > 0) sum += blocked * (kernel(near, beam) - kernel(edge, beam));
    }
    return sum + blocked * kernel(edge, beam);  // the bank goes on beyond what was measured
}

BankPull ChannelBanks::bank_f(dvec2 nm, double hdg, double beam, double depth) const
{
    const auto at = nearest(nm * NM);
    if (!at || at->along < 0 || at->along > reached.back()) return {};
    const double aligned = dot(vec_from_course(hdg, 1), at->way);
    const double proximity = std::clamp((half_w + 300 - std::abs(at->off)) / 200, 0.0, 1.0);
    const double weight = proximity * aligned * aligned;
    if (weight < 0.001) return {};

    const double station = at->along / STATION_M;
    const int k = int(station);
    const double part = station - k, h = std::max(depth, 0.5);
    const auto pull = [&](int side) {
        double sum = 0;
        if (part < 1) sum += (1 - part) * side_sum(k, at->off, side, beam, h);
        if (part > 0) sum += part * side_sum(k + 1, at->off, side, beam, h);
        return sum;
    };
    const double right = pull(1), left = pull(-1);
    return aligned >= 0 ? BankPull{right, left, weight} : BankPull{left, right, weight};
}

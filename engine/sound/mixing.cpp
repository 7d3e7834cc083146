#include "engine/sound/mixing.h"
#include "base/sim_math.h"
#include <algorithm>
#include <cmath>

// The share of its way that a value makes in a block: there in about 30 ms.
static float nearer(float from, float to)
{
    constexpr float SHARE = 0.36f;
    float next = from + (to - from) * SHARE;
    return std::abs(next - to) < 1e-5f ? to : next;
}

void Mixing::mix(float* stereo, int frames)
{
    while (frames > 0) {
        if (!left_over) block(), left_over = BLOCK;
        int n = std::min(frames, left_over), from = BLOCK - left_over;
        for (int i = from; i < from + n; ++i) *stereo++ = out.left[i], *stereo++ = out.right[i];
        frames -= n, left_over -= n;
    }
}

void Mixing::block()
{
    const Orders& o = orders.read();
    for (BusState& b : buses) b.wave.left.fill(0), b.wave.right.fill(0);
    for (int i = 0; i < o.players; ++i) play(i, o.player[i]);

    constexpr Bus::Name INTO[]
        = {Bus::master, Bus::master, Bus::master, Bus::master, Bus::sim, Bus::sim, Bus::outside};
    for (int i = Bus::COUNT - 1; i >= 0; --i) {
        BusState& b = buses[i];
        const BusOrder& order = o.bus[i];
        float *left = b.wave.left.data(), *right = b.wave.right.data();
        b.low_pass.glide(order.low_pass ? order.low_pass->hz : LowPassFilter::OPEN,
            order.low_pass ? order.low_pass->resonance : 0.7, left[0], right[0]);
        b.low_pass.run(left, right, BLOCK);
        if (order.equaliser) {
            b.equaliser.tune(*order.equaliser);
            b.equaliser.run(left, right, BLOCK);
        }
        float to_left = nearer(b.left, order.left), to_right = nearer(b.right, order.right);
        float *into_left = out.left.data(), *into_right = out.right.data();
        if (i == Bus::master)
            out.left.fill(0), out.right.fill(0);
        else
            into_left = buses[INTO[i]].wave.left.data(), into_right = buses[INTO[i]].wave.right.data();
        for (int k = 0; k < BLOCK; ++k) {
            float share = float(k) / BLOCK;
            into_left[k] += left[k] * (b.left + share * (to_left - b.left));
            into_right[k] += right[k] * (b.right + share * (to_right - b.right));
        }
        b.left = to_left, b.right = to_right;
    }
    limiter.run(out.left.data(), out.right.data(), BLOCK);
    heard.store(o.serial, std::memory_order_release);
}

void Mixing::play(int i, const PlayerOrder& o)
{
    Sounding& s = players[i];
    double step = o.stream ? std::clamp(o.pitch * o.stream->rate / Mixer::RATE, 1e-3, Resampler::MOST) : 1;
    if (o.started != s.started || !o.playing) {
        if (s.stream) render(s, buses[o.bus], s.step, 0, 0);  // what sounded fades out within this block
        s = {};
        s.started = o.started;
        if (o.playing && o.stream) {
            s.stream = o.stream, s.at = o.from * o.stream->rate, s.step = step;
            if (s.at <= 0 && !o.paused) s.left = o.left, s.right = o.right;  // a bell keeps its stroke
        }
    }
    if (!s.stream) return;
    if (o.paused) {
        if (s.left != 0 || s.right != 0) render(s, buses[o.bus], step, 0, 0);
        return;
    }
    render(s, buses[o.bus], step, nearer(s.left, o.left), nearer(s.right, o.right));

    const Stream& stream = *s.stream;
    int end = stream.looped && stream.loop_to ? stream.loop_to : stream.frames();
    if (s.at < end) return;
    if (stream.looped && end > stream.loop_from) {
        s.at = stream.loop_from + std::fmod(s.at - stream.loop_from, end - stream.loop_from);
        s.turned = true;
    } else {
        ended[i].store(s.started, std::memory_order_release);
        s.stream = nullptr;
    }
}

void Mixing::render(Sounding& s, BusState& bus, double step, float left, float right)
{
    if (s.left == 0 && s.right == 0 && left == 0 && right == 0)
        s.at += (s.step + step) / 2 * BLOCK;
    else if (s.stream->wanders)
        wander(s, bus, step, left, right);
    else
        s.at = resampler.add(*s.stream, s.at, s.turned, s.step, step, BLOCK, bus.wave.left.data(),
            bus.wave.right.data(), {s.left, left}, {s.right, right});
    s.step = step, s.left = left, s.right = right;
}

// One place of the loop fades into another, equal in power. It never stays long enough to come round.
void Mixing::wander(Sounding& s, BusState& bus, double step, float left, float right)
{
    const Stream& stream = *s.stream;
    const double length = stream.frames(), round = length / step / BLOCK;  // blocks
    if (s.since >= s.stay) {
        s.before = s.at, s.at = length * random.real();
        s.since = 0, s.stay = int(round * random.real(0.3, 0.7));
    }
    const auto share = [&](int since) { return std::min(since / std::max(0.1 * round, 1.), 1.); };
    const double from = share(s.since) * SimMath::PI / 2, to = share(++s.since) * SimMath::PI / 2;
    const auto add = [&](double at, double gain, double next) {
        return resampler.add(stream, at, true, s.step, step, BLOCK, bus.wave.left.data(),
            bus.wave.right.data(), {s.left * float(gain), left * float(next)},
            {s.right * float(gain), right * float(next)});
    };
    if (from < SimMath::PI / 2) s.before = std::fmod(add(s.before, std::cos(from), std::cos(to)), length);
    s.at = add(s.at, std::sin(from), std::sin(to));
}

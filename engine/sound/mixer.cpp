#include "engine/sound/mixer.h"
#include "base/log.h"
#include "base/sim_math.h"
#include "engine/sound/mixing.h"
#include <glm/geometric.hpp>

double from_db(double db)
{
    return db <= -80 ? 0 : std::pow(10, db / 20);
}

double to_db(double gain)
{
    return 20 * std::log10(std::max(gain, 1e-4));
}

void Player::play(StreamPtr s, double from)
{
    stream = std::move(s), start_at = std::max(from, 0.0), wanted = stream != nullptr;
    ++started;
}

void Player::stop()
{
    wanted = false;
}

bool Player::playing() const
{
    return wanted && !(ended && ended->load(std::memory_order_acquire) == started);
}

Mixer::Mixer()
    : mixing(std::make_unique<Mixing>())
{
}
Mixer::~Mixer() = default;

Voice Mixer::voice(Bus::Name bus)
{
    size_t i = 0;
    while (i < players.size() && players[i].taken) ++i;
    if (i == players.size()) players.emplace_back();
    if (i >= VOICES) log_warning("more than {} sounds at a time", VOICES);
    Player& p = players[i];
    uint32_t started = p.started;
    p = {};
    p.started = started, p.bus = bus, p.taken = true;
    if (i < VOICES) p.ended = &mixing->ended[i];
    return {&p, [](Player* player) { player->stop(), player->stream = nullptr, player->taken = false; }};
}

namespace {

struct Sides {
    double left = 1, right = 1;
};

}

// Equal power on both sides together; in the middle each gets all of it.
static Sides pan(double side)
{
    double angle = (std::clamp(side, -1.0, 1.0) + 1) * SimMath::PI / 4;
    return {std::cos(angle) * std::sqrt(2), std::sin(angle) * std::sqrt(2)};
}

static Sides heard_at(const Player& p, const Pose& listener)
{
    if (!p.at) return {};
    glm::dvec3 way = *p.at - listener.position;
    double distance = glm::length(way), gain = 1;
    if (distance < 0.01) return {};
    if (p.full_within > 0) gain = std::min(p.full_within / distance, 1.0);
    if (p.silent_from > 0)
        gain *= std::clamp(1 - distance / p.silent_from, 0.0, 0.1) * 10;  // over the last tenth
    Sides s = pan(glm::dot(way, glm::normalize(listener.basis[0])) / distance);
    return {s.left * gain, s.right * gain};
}

void Mixer::frame()
{
    Orders& o = mixing->orders.next();
    o.serial = ++serial;
    o.players = int(std::min<size_t>(players.size(), VOICES));
    for (int i = 0; i < o.players; ++i) {
        Player& p = players[i];
        if (p.stream != published[i]) {
            if (published[i]) old.push_back({serial, std::move(published[i])});
            published[i] = p.stream;
        }
        Sides side = heard_at(p, listener);
        double gain = from_db(p.gain_db);
        o.player[i] = {p.stream.get(), p.started, p.wanted, p.paused, p.bus, float(side.left * gain),
            float(side.right * gain), p.pitch, p.start_at};
    }
    for (int i = 0; i < Bus::COUNT; ++i) {
        const Bus& b = buses[i];
        Sides side = pan(b.pan);
        double gain = b.mute ? 0 : from_db(b.gain_db);
        o.bus[i] = {float(side.left * gain), float(side.right * gain), b.low_pass, b.equaliser};
    }
    mixing->orders.publish();

    uint32_t heard = mixing->heard.load(std::memory_order_acquire);
    std::erase_if(old, [&](auto& s) { return int32_t(heard - s.first) >= 0; });
}

void Mixer::mix(float* stereo, int frames)
{
    mixing->mix(stereo, frames);
}

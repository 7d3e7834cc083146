#include "scenes/crew/ship_sound.h"
#include <algorithm>
#include <cmath>

using namespace SimMath;

namespace {

constexpr int RATE = 22050;  // Hz, of the clips
constexpr double SILENT = 0.001;
constexpr int FOG_VOICES = 8;

using enum ShipClips::Clip::Kind;

// clang-format off
constexpr ShipClips::Clip CLIPS[] = {
    {"waterline", 2, noise}, {"prop_race", 2, noise}, {"spindrift", 2, noise},
    {"wind", 1, noise}, {"wash", 1, noise}, {"crosswash", 1, noise},
    {"shaft"}, {"tug_diesel"}, {"bridge_amb"}, {"hull"}, {"cavitation_80"}, {"steering"}, {"genset"},
    {"engine_36"},  {"exhaust_36"},  {"prop_36"},
    {"engine_50"},  {"exhaust_50"},  {"prop_50"},
    {"engine_67"},  {"exhaust_67"},  {"prop_67"},
    {"engine_86"},  {"exhaust_86"},  {"prop_86"},
    {"engine_105"}, {"exhaust_105"}, {"prop_105"},
    {"whistle"}, {"fog_bell", 1, once}, {"gong", 1, once}, {"bell_stroke", 1, once},
    {"bell", 1, once}, {"air_start", 1, once}, {"impact", 1, once}, {"slam", 1, once},
    {"frame0", 1, once}, {"frame1", 1, once}, {"frame2", 1, once},
};

struct LayerRow {
    std::string_view clip;
    Bus::Name bus;
};
constexpr Table<SoundLayer, LayerRow> ROWS{{
    {"spindrift", Bus::outside},       {"shaft", Bus::structure},       {"steering", Bus::structure},
    {"crosswash", Bus::outside},       {"cavitation_80", Bus::structure}, {"hull", Bus::structure},
    {"genset", Bus::structure},        {"bridge_amb", Bus::sim},        {"wash", Bus::outside},
    {"wind", Bus::wing_wind},          {"waterline", Bus::outside},     {"prop_race", Bus::outside},
    {"tug_diesel", Bus::outside},
    {"engine_36", Bus::structure},     {"exhaust_36", Bus::outside},    {"prop_36", Bus::structure},
    {"engine_50", Bus::structure},     {"exhaust_50", Bus::outside},    {"prop_50", Bus::structure},
    {"engine_67", Bus::structure},     {"exhaust_67", Bus::outside},    {"prop_67", Bus::structure},
    {"engine_86", Bus::structure},     {"exhaust_86", Bus::outside},    {"prop_86", Bus::structure},
    {"engine_105", Bus::structure},    {"exhaust_105", Bus::outside},   {"prop_105", Bus::structure},
}};
// clang-format on

std::string_view clip_of(SoundKind kind)
{
    constexpr Table<SoundKind, std::string_view> NAMES{
        {"whistle", "whistle", "fog_bell", "gong", "bell_stroke"}};
    return NAMES[kind];
}

}

// ---- the clips

std::span<const ShipClips::Clip> ShipClips::list()
{
    return CLIPS;
}

ShipClips::ShipClips(const std::filesystem::path& data)
{
    for (const Clip& c : CLIPS)
        streams[c.name]
            = pcm_stream(read_clip(data, c.name), RATE, c.channels, c.kind != once, c.kind == noise);
}

StreamPtr ShipClips::operator[](std::string_view name) const
{
    const auto found = streams.find(name);
    return found == streams.end() ? nullptr : found->second;
}

// ---- voices

void ShipSound::Loop::fade(double to, double seconds, double dt)
{
    gain += (to - gain) * (1 - std::exp(-dt / seconds));
    if (gain < SILENT && to < SILENT) gain = 0;
    voice->gain_db = to_db(gain), voice->paused = gain == 0;
}

ShipSound::ShipSound(Mixer& m, std::shared_ptr<const ShipClips> c)
    : mixer(m)
    , clips(std::move(c))
    , whistle{m.voice(Bus::outside)}
    , bell(m.voice(Bus::sim))
    , own_bell(m.voice(Bus::outside))
    , air(m.voice(Bus::structure))
    , creak(m.voice(Bus::structure))
    , wreck(m.voice(Bus::sim))
    , blow(m.voice(Bus::sim))
{
    air->gain_db = to_db(0.8);
    mixer[Bus::structure].gain_db = -7;
    mixer[Bus::structure].low_pass = {1100, 0.55};
    mixer[Bus::structure].equaliser = {-6, 1.5, 2, 0, 0, 0};
    for (const LayerRow& row : ROWS) {
        loops.push_back({m.voice(row.bus)});
        loops.back().voice->paused = true;
        loops.back().voice->play((*clips)[row.clip], std::fmod(1.37 * double(loops.size() - 1), 3));
    }
    whistle.voice->paused = true;
    whistle.voice->play((*clips)["whistle"]);
    for (int i = 0; i < FOG_VOICES; ++i) others.push_back({{m.voice(Bus::sim)}});
}

void ShipSound::follow(Simulation& s, const WorldApi& w)
{
    leave();
    sim = &s, world = &w;
    connections.push_back(s.loaded.connect([this] { begin(); }));
    connections.push_back(s.landed.connect([this](const ContactReport& r) {
        if (r.kind != ContactReport::Kind::alongside) crash(std::clamp(0.2 + r.kn / 5, 0.2, 1.), 0.8);
    }));
    connections.push_back(s.collided.connect([this](const Contact&) { crash(1, 1); }));
    begin();
}

void ShipSound::leave()
{
    connections.clear();
    sim = nullptr, world = nullptr, loud = false;
    for (Loop& l : loops) l.fade(0, 1e-6, 1);
    whistle.fade(0, 1e-6, 1);
    for (FogVoice& v : others) v.loop.voice->stop(), v.end = -1;
    for (Voice* v : {&bell, &own_bell, &air, &creak, &wreck, &blow}) (*v)->stop();
}

// Another exercise: what has been is not heard.
void ShipSound::begin()
{
    ship.begin(*sim);
    turned = std::abs(sim->own().rpm) > 0.5, order = sim->own().telegraph;
    slams = sim->bow.slams, greens = sim->bow.greens;
    signals = sim->watch.heard.size(), bells_to = sim->time();
    rolled = 0, creak_rest = 0, stunned = 0;
    for (FogVoice& v : others) v.loop.voice->stop(), v.end = -1;
    for (Voice* v : {&own_bell, &wreck, &blow}) (*v)->stop();
}

void ShipSound::crash(double gain, double pitch)
{
    if (!loud) return;
    wreck->gain_db = to_db(gain), wreck->pitch = pitch;
    wreck->play((*clips)["impact"]);
    stunned = 7 * gain;
}

void ShipSound::slam(double gain, double pitch)
{
    if (!loud) return;
    blow->gain_db = to_db(gain), blow->pitch = pitch;
    blow->play((*clips)["slam"]);
}

void ShipSound::ring()
{
    if (loud) bell->play((*clips)["bell"]);
}

// ---- a frame

void ShipSound::update(double dt, bool heard)
{
    if (!sim || dt <= 0) return;
    loud = heard && !sim->paused;
    const Outlook view = world->outlook();
    const EarPlace ear = EarPlace::of(view, sim->own().length_m);
    inside = view.from == Outlook::From::bridge;
    const Sight eye = world->sight();
    mixer.listener.position = {eye.eye.x * NM, 0, -eye.eye.y * NM};
    mixer.listener.basis = glm::dmat3(1);
    mixer.listener.basis[0] = {std::cos(eye.bearing * DEG), 0, std::sin(eye.bearing * DEG)};

    ship.follow(*sim, dt);
    set_levels(levels, ship.now, ear);
    const WindAtEar wind = wind_at(ship.now, ear);
    mixer[Bus::wing_wind].pan = wind.side;
    levels[SoundLayer::wind].gain *= wind.heard;
    stunned = std::max(0., stunned - dt);
    // One's own whistle drowns the gale, and a crash all the rest.
    const double left = loud ? (1 - 0.95 * smoothstep(0, 3, stunned)) * (1 - 0.6 * whistle.gain) : 0;
    for (size_t i = 0; i < loops.size(); ++i) {
        const LayerLevel& l = levels[SoundLayer(i)];
        const double to = left * l.gain;
        loops[i].fade(to, to > loops[i].gain ? l.rise : l.fall, dt);
        loops[i].voice->pitch = l.pitch;
    }
    // Steel lets through the more, the harder she works.
    mixer[Bus::structure].low_pass->hz = inside ? 700 + 500 * std::clamp(ship.now.fuel, 0., 1.) : 2400;

    engine_room();
    sea(dt);
    own_signals(dt);
    fog_signals(dt);
}

void ShipSound::engine_room()
{
    const bool turns = ship.now.rpm >= 0.5;
    if (turns && !turned && loud) air->play((*clips)["air_start"]);
    turned = turns;
    if (sim->own().telegraph != order && !bell->playing()) ring();
    order = sim->own().telegraph;
}

// What heavy weather does to her: the bow falls in, and her frames give when she has rolled over.
void ShipSound::sea(double dt)
{
    const BowSea& bow = sim->bow;
    if (bow.slams > slams)
        slam(0.35 + 0.65 * bow.strength, (0.92 + 0.035 * (bow.slams % 5)) * (1 - 0.08 * bow.strength));
    else if (bow.greens > greens)
        slam(0.74, 0.95);
    slams = bow.slams, greens = bow.greens;

    creak_rest = std::max(0., creak_rest - dt);
    const MotionState& m = sim->own().motion;
    if (!loud || std::abs(m.roll_v) <= 0.0015) return;
    const int side = m.roll_v > 0 ? 1 : -1;
    const double angle = std::abs(m.roll) / DEG;
    if (rolled && side != rolled && angle > 2.5 && creak_rest <= 0) {
        creak->gain_db = to_db((0.15 + 0.34 * smoothstep(2.5, 10, angle)) * (inside ? 1 : 0.32));
        creak->pitch = std::clamp(1.06 - 0.015 * angle, 0.8, 1.05);
        creak->play((*clips)["frame" + std::to_string(frame)]);
        frame = (frame + 1) % 3, creak_rest = 5;
    }
    rolled = side;
}

void ShipSound::own_signals(double dt)
{
    const BridgeWatch& watch = sim->watch;
    const bool sounds = loud && watch.whistle.sounding(sim->time(), watch.whistle_held());
    whistle.fade(sounds ? 0.9 : 0, sounds ? 0.06 : 0.25, dt);
    for (const auto& b : watch.whistle.bell_starts(bells_to, sim->time())) {
        if (!loud) continue;
        own_bell->gain_db = to_db(inside ? 0.42 : 0.7);
        own_bell->play((*clips)[clip_of(b.kind)]);
    }
    bells_to = sim->time();
}

// Outside the faint ones carry farther; who is near can't get any louder.
double ShipSound::at_ear(const FogVoice& v) const
{
    return inside ? 0.48 * v.blast.gain : std::min(1.6 * v.blast.gain, 0.8);
}

// Whoever is nearest to his end gives way to a new one.
void ShipSound::hear(const FogSoundEvent& e)
{
    constexpr double FRAME = 2;  // s of her clock, the longest
    if (!loud || sim->time() > e.t + e.dur + FRAME) return;
    double from = listened;
    for (const FogVoice& v : others)
        if (v.end >= 0 && v.blast.id == e.id)
            from = std::max(from, v.end + std::clamp(e.t - v.blast.t - v.blast.dur, 0., 2.));
    if (from > listened + 20) return;  // she sounds faster than one can hear
    FogVoice& v = *std::ranges::min_element(others, {}, &FogVoice::end);
    v.loop.voice->stop();
    v.blast = e, v.from = from, v.end = from + e.dur, v.waits = true;
}

void ShipSound::begin(FogVoice& v)
{
    const FogSoundEvent& e = v.blast;
    v.waits = false;
    v.loop.gain = v.whistle() ? SILENT : at_ear(v);
    Player& p = *v.loop.voice;
    p.at = {e.pos.x * NM, 0, -e.pos.y * NM};
    p.pitch = e.pitch, p.gain_db = to_db(v.loop.gain), p.paused = false;
    p.play((*clips)[clip_of(e.kind)]);
}

void ShipSound::fog_signals(double dt)
{
    const auto& heard = sim->watch.heard;
    if (loud) listened += dt;
    for (signals = std::min(signals, heard.size()); signals < heard.size(); ++signals) hear(heard[signals]);
    for (FogVoice& v : others) {
        if (v.end < 0 || listened < v.from) continue;
        if (v.waits) begin(v);
        // A whistle is silent 0.2 s after its end, a bell rings out.
        const bool over = listened >= v.end, sounds = loud && !(over && v.whistle());
        v.loop.fade(sounds ? at_ear(v) : 0, 0.04, dt);
        if (over && (v.loop.gain == 0 || !v.loop.voice->playing())) v.loop.voice->stop(), v.end = -1;
    }
}

#include "scenes/crew/spoken_orders.h"
#include "scenes/kit/shell_ui.h"
#include "sim/speech/voice_grammar.h"
#include <fmt/format.h>

using fmt::format;
using State = SpeechInput::State;
using Why = SpeechReading::Why;
using Family = SpokenLine::Family;
using Kind = HelmOrder::Kind;

constexpr double ROW = 10, EDITOR = 15, UNDO = 6;  // s that they stand
constexpr double DOUBLE_TAP = 0.35;                // s in which a second tap means nothing
constexpr double PAUSE = 0.35;                     // s, hands-free: between two listenings

SpokenOrders::SpokenOrders(Desk& d, Bridge& b, CrewVoice& v, MicKey& m)
    : desk(d)
    , bridge(b)
    , voice(v)
    , mic(m)
{
    keys.push_back(mic.pressed.connect([this] { mic_down(); }));
    keys.push_back(mic.released.connect([this] {
        if (input && !mic.hands_free) input->release(now);
    }));
    keys.push_back(mic.interrupted.connect([this] { end(); }));
}

void SpokenOrders::start()
{
    end();
    if (engine != desk.ears) {
        engine = desk.ears;
        input = engine ? std::make_unique<SpeechInput>(desk.ears, *this) : nullptr;
    }
    told_offline = false;
    settings();
    if (!on()) return;
    desk.ears->prepare();
    if (!input->direct || desk.settings.direct_told || desk.unattended) return;
    desk.settings.direct_told = true;
    desk.navigator.apply();
    desk.navigator.toast(
        "Voice orders now act at once: the helmsman repeats each order back, and UNDO shows for "
        "6 s. Settings → Voice orders.",
        7);
}

void SpokenOrders::settings()
{
    if (!input) return;
    const ShellSettings& s = desk.settings;
    const std::string_view language = ACCENT(s.voice_cmd_lang);
    const bool other = !s.voice_cmd || language != input->language || s.hands_free != mic.hands_free;
    if (other) end();
    input->language = language;
    input->direct = s.voice_direct && (input->embedded() || !s.hands_free || !s.hf_check);
    input->careful = s.voice_careful || s.hands_free;
    input->user_level = s.mic_checked ? s.mic_reference : 0;
    input->trained_port = s.mic_checked ? s.mic_port_pattern : "";
    input->trained_starboard = s.mic_checked ? s.mic_starboard_pattern : "";
    mic.hands_free = s.hands_free;
}

bool SpokenOrders::on() const
{
    return input && input->available() && desk.settings.voice_cmd;
}

bool SpokenOrders::may(bool review) const
{
    return on() && input->granted() && (review ? bridge.can_review() : bridge.can_listen());
}

SpokenOrders::Basis SpokenOrders::basis() const
{
    const Vessel& own = desk.sim->own();
    const HelmOrders& man = desk.sim->watch.helmsman;
    Basis b{own.telegraph, own.helm_mode, own.ordered_course};
    if (own.helm_mode != HelmMode::hand) return b;
    if (man.wheel && man.set && std::abs(own.ordered_rudder - *man.set) < 0.01)
        b.given = man.given.size();
    else
        b.rudder = own.ordered_rudder;
    return b;
}

SpokenOrders::Basis SpokenOrders::ordered() const
{
    const HelmOrders& man = desk.sim->watch.helmsman;
    Basis b = basis();
    if (man.engine && !man.engine->moved) b.lever = man.engine->order.engine;
    if (man.wheel && man.wheel->change_t) b.mode = HelmMode::hand, b.given = man.given.size();
    return b;
}

// What restores the state before this order.
HelmOrder SpokenOrders::before(const HelmOrder& o) const
{
    const Vessel& own = desk.sim->own();
    if (o.kind == Kind::engine) return HelmOrder{.kind = Kind::engine, .engine = own.telegraph};
    if (own.helm_mode != HelmMode::hand)
        return HelmOrder{
            .kind = Kind::steer, .course = int(std::lround(SimMath::norm360(own.ordered_course))) % 360};
    if (const auto& wheel = desk.sim->watch.helmsman.wheel) {
        // "Steady" again would be another course by now.
        if (wheel->course) return HelmOrder{.kind = Kind::steer, .course = int(*wheel->course)};
        HelmOrder was = wheel->order;
        if (was.kind == Kind::ease) was.kind = Kind::wheel;  // he has given it the side
        return was;
    }
    const double angle = std::round(own.ordered_rudder);
    return angle == 0 ? HelmOrder{} : HelmOrder{Kind::wheel, angle};
}

// ---- listening

void SpokenOrders::mic_down()
{
    if (!on() || !bridge.can_listen()) return;
    voice.drop(Family::retry);
    if (input->embedded() && !desk.settings.mic_checked) return end(), bridge.practise();
    if (mic.hands_free) return arm();
    clear();
    voice.hold(true);
    input->press(now);
    if (input->state() == State::idle) voice.hold(false);
}

// As after a tap: it ends by itself.
void SpokenOrders::listen()
{
    input->press(now);
    input->release(now);
}

void SpokenOrders::arm()
{
    if (armed) return end();
    input->cancel();
    clear();
    armed = mic.armed = true;
    mic.set(MicKey::State::idle);
    restart_at = now;
    if (!voice.busy() || !input->granted()) listen();
}

void SpokenOrders::end()
{
    clear();
    armed = mic.armed = false;
    if (!input) return;
    if (input->state() != State::idle) input->cancel();
    mic.set(MicKey::State::idle);
    voice.hold(false);
}

void SpokenOrders::tick(double dt)
{
    now += dt;
    if (!input) return;
    input->tick(dt);
    mic.ready = input->ready_to_speak();
    const ShellSettings& s = desk.settings;
    const double gain
        = s.mic_checked && s.mic_reference > 0.05 ? std::clamp(0.75 / s.mic_reference, 0.8, 1.8) : 1;
    mic.level = std::clamp(input->level() * gain, 0., 1.);
    if (armed) ShellUI::feedback->speech_heard(!input->heard().partial.empty());

    if (standing) {
        const bool undo = standing->kind == OrderRow::Kind::undo;
        if (now >= until || !may(!undo) || (!undo && basis() != row_at)) clear();
    }
    if (armed) watch();
}

// Hands-free: one listening after the other, but never while a row waits for an answer or the crew speaks.
void SpokenOrders::watch()
{
    const State is = input->state();
    if (!bridge.can_listen() || (is != State::asking && !input->granted())) return end();
    if (standing) {
        if (basis() != row_at) clear();
        restart_at = now + PAUSE;
    } else if ((is == State::listening || is == State::thinking) && ordered() != heard_at) {
        input->cancel();
        restart_at = now + PAUSE;
    } else if (voice.busy()) {
        restart_at = now + PAUSE;
        const bool silent
            = is == State::listening && input->ready_to_speak() && input->heard().partial.empty();
        if (silent && (input->level() < 0.08 || input->state_time() > 1.2)) input->cancel();
    } else if (is == State::idle && now >= restart_at) {
        if (on())
            listen();
        else
            end();
    }
}

// ---- what was heard

void SpokenOrders::state_changed(State s)
{
    const bool open = s == State::listening || s == State::thinking;
    ShellUI::feedback->listening(open, armed && s == State::listening);
    using enum MicKey::State;
    if (s == State::idle) {
        const bool shows = mic.state() == listening || mic.state() == thinking || mic.state() == asking;
        if (shows) mic.set(idle);
    } else
        mic.set(s == State::listening ? listening : s == State::thinking ? thinking : asking);
    if (s == State::listening && desk.sim) heard_at = ordered();
    if (s == State::listening) voice.hold(true);
    if (s == State::idle) voice.hold(false);
}

void SpokenOrders::order(const HelmOrder& o, const std::string& text)
{
    if (!may(false)) {
        if (armed) return end();
        return tip("Order not given  •  Use MIC on the bridge view");
    }
    if (ordered() != heard_at) {
        restart_at = now + PAUSE;
        return tip("Controls changed  •  Repeat order");
    }
    const bool named = VoiceGrammar::clean(text).starts_with("steer ");
    if (armed && o.kind == Kind::steer && !named) {
        restart_at = now + 0.4;
        return tip("Course cancelled  •  Say STEER followed by three digits");
    }
    if (input->direct && input->last.direct) return give_at_once(o);
    offer(o, true);
    if (armed && !standing) end();
}

void SpokenOrders::give_at_once(const HelmOrder& o)
{
    const auto was = before(o);
    if (!bridge.give(o)) {
        mic.set(MicKey::State::again);
        return tip("Order unchanged  •  " + order_text(o));
    }
    mic.set(MicKey::State::ok);
    stand({.kind = OrderRow::Kind::undo, .order = o, .before = was});
}

void SpokenOrders::tip(std::string_view words)
{
    desk.navigator.toast(words, 2.6);
}

// Not of the run's record: nobody else has heard it.
void SpokenOrders::say(Speaker who, Phrasebook::Phrase text, Family family)
{
    const SpokenLine line{.who = who,
        .english = std::move(text.english),
        .taglish = std::move(text.taglish),
        .family = family,
        .urgent = true};
    voice.hear({&line, 1});
}

// ---- the row

void SpokenOrders::stand(OrderRow r, double wait)
{
    clear();
    const bool undo = r.kind == OrderRow::Kind::undo;
    if (!may(!undo)) return;
    until = now + (undo ? UNDO : r.edits() ? EDITOR : ROW);
    not_before = now + wait;
    r.embedded = input->embedded();
    row_at = basis();
    standing = std::move(r);
}

void SpokenOrders::offer(const HelmOrder& o, bool tentative, double wait)
{
    OrderRow r{.order = o, .tentative = tentative};
    if (tentative && o.kind == Kind::steer) r.extra_digit = input->last.extra_digit;
    stand(std::move(r), wait);
    if (!input->embedded() && !tentative && standing && o.kind != Kind::midships) {
        const std::string text = order_text(o);
        say(Speaker::master, {text, text}, Family::preview);
    }
}

void SpokenOrders::clear()
{
    if (!standing) return;
    voice.drop(Family::preview);
    standing.reset();
}

void SpokenOrders::press(const RowKey& key)
{
    using Act = RowKey::Act;
    if (!standing) return;
    if (now >= until) return clear();
    const bool idle = input->state() == State::idle && !bridge.orders_open();
    switch (key.act) {
    case Act::none:
        return;
    case Act::cancel:
        return clear();
    case Act::undo: {
        const HelmOrder was = *standing->before;
        clear();
        return tip(
            bridge.give(was) ? "Undone  •  " + order_text(was) : "Not undone  •  give the order again");
    }
    case Act::orders: {
        const auto& o = standing->order;
        const bool to_engine = o && o->kind == Kind::engine;
        end();
        return bridge.open_orders(to_engine);
    }
    case Act::select:
        if (idle && may(true)) offer(HelmOrder(*standing->manual), true, DOUBLE_TAP);
        return;
    case Act::confirm:
        if (now >= not_before) confirm();
        return;
    case Act::retry:
        if (idle) retry();
        return;
    case Act::type:
        return type(key.digit);
    case Act::erase:
        return type(-1);
    case Act::correct:
        return correct({Kind::wheel, key.angle});
    }
}

void SpokenOrders::confirm()
{
    const OrderRow was = *standing;
    const bool same = may(true) && basis() == row_at;
    clear();
    if (!same) return tip("Controls or MIC changed  •  Repeat order");
    if (bridge.orders_open() || input->state() != State::idle) return;
    if (was.tentative) {
        offer(*was.order, false, DOUBLE_TAP);
        if (standing) standing->checked = true;
    } else if (bridge.give(*was.order))
        mic.set(MicKey::State::ok);
    else {
        mic.set(MicKey::State::again);
        tip("Order unchanged. EASE only reduces the existing helm.");
    }
}

void SpokenOrders::retry()
{
    clear();
    if (armed)
        restart_at = now + PAUSE;
    else if (may(false)) {
        voice.hold(true);
        listen();
    }
}

void SpokenOrders::edit()
{
    const auto kind = standing ? standing->editor() : std::nullopt;
    if (kind && now >= not_before && input->state() == State::idle) stand({.kind = *kind});
}

void SpokenOrders::type(int digit)
{
    std::string& typed = standing->digits;
    standing->invalid = false;
    if (digit >= 0)
        typed += char('0' + digit);
    else if (!typed.empty())
        typed.pop_back();
    if (typed.size() < 3) return;
    const int course = std::stoi(typed);
    typed.clear();
    standing->invalid = course > 360;
    if (course <= 360) correct({.kind = Kind::steer, .course = course % 360});
}

void SpokenOrders::correct(const HelmOrder& o)
{
    stand({.order = o, .tentative = true, .edited = true}, DOUBLE_TAP);
}

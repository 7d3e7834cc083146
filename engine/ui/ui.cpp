/*
 * Runs the sheets of controls, which are ordered by number: the highest is asked first for a
 * pointer and drawn last. event() finds the control for an input and notes in holding who has
 * which pointer, and tick() ends gestures on hidden controls and moves tweens and controls on.
 * layout() places what has changed and then finds what the mouse is over. compose() draws stale
 * canvases and lists them per sheet, and draw() shows the lists of the last compose().
 */
#include "engine/ui/ui.h"
#include "engine/canvas/glyph_atlas.h"
#include "engine/render/gl.h"
#include <cmath>
#include <glm/common.hpp>
#include <utility>

Ui::Ui() = default;
Ui::~Ui() = default;

Control& Ui::layer(int number)
{
    Sheet& s = sheets[number];
    if (!s.root) {
        s.root = std::make_unique<Control>();
        s.root->ui_ = this;
        // The root fills the whole screen, so if it stopped the pointer, offer() would let nothing
        // through to the world.
        s.root->hand = Control::Hand::pass;
        resized = true;
    }
    return *s.root;
}

void Ui::resize(glm::ivec2 p, double u)
{
    if (p == pixels && u == unit) return;
    pixels = p, unit = u, resized = true;
}

int Ui::draws() const
{
    int n = 0;
    for (auto& [number, s] : sheets) n += s.layer.draws();
    return n;
}

int Ui::triangles() const
{
    int n = 0;
    for (auto& [number, s] : sheets) n += s.layer.triangles();
    return n;
}

// ---- the hand

Control* Ui::hit(Control& c, dvec2 parent)
{
    if (!c.visible || c.input_off) return nullptr;
    // Undoes the place and the scale about the pivot, the reverse of what collect() does: with a
    // place of 100, a pivot of 10 and a scale of 2, 140 in the parent is 25 here.
    const dvec2 p = (parent - c.place_drawn() - c.pivot) / c.scale + c.pivot;
    if (c.clips && !Rect{0, 0, c.rect_.w, c.rect_.h}.contains(p)) return nullptr;
    // From the last child back, as the last one lies on top. Children are asked before the control
    // itself, also outside of its bounds unless it clips.
    for (auto i = c.children_.rbegin(); i != c.children_.rend(); ++i)
        if (Control* found = hit(**i, p)) return found;
    return c.hand != Control::Hand::ignore && c.hit(p) ? &c : nullptr;
}

Control* Ui::at(dvec2 view) const
{
    for (auto s = sheets.rbegin(); s != sheets.rend(); ++s)
        if (Control* found = hit(*s->second.root, view); found && found->parent_) return found;
    return nullptr;
}

static Event as_seen_by(const Control& c, const Event& e)
{
    Event local = e;
    local.at = c.to_local(e.at);
    // The difference of two converted points, so that only the scales count and not the place:
    // under a scale of 2 the way is halved.
    local.moved = c.to_local(e.at) - c.to_local(e.at - e.moved);
    return local;
}

// To a control and its parents until one takes it, or stops it. That one may have closed itself by then. A
// wheel goes on through buttons to the list that they are in.
bool Ui::offer(Handle<Control> c, const Event& e, Handle<Control>* taker)
{
    const bool turns = e.kind == Event::Kind::wheel || e.kind == Event::Kind::pinch;
    bool stopped = false;
    while (c) {
        // Noted before event(), after which the control may be gone.
        stopped |= c->hand == Control::Hand::stop;
        const bool taken = c->hand != Control::Hand::ignore && c->event(as_seen_by(*c, e));
        // One that only stops the pointer becomes the taker too, and so gets the drags and the
        // release. If the control is gone after its event, that counts as taken, with an empty
        // handle.
        if (taken || !c || (stopped && !turns)) {
            if (taker) *taker = c;
            return true;
        }
        c = c->parent();
    }
    return stopped;
}

// Drags and what ends them, for a pointer that a control holds.
bool Ui::held(const Event& e)
{
    auto i = std::find_if(holding.begin(), holding.end(), [&](auto& h) { return h.pointer == e.pointer; });
    if (i == holding.end()) return false;
    Handle<Control> by = i->by;
    if (e.kind == Event::Kind::drag && by) {
        bool kept = by->keeps(as_seen_by(*by, e));
        // From the inside out, until one takes over or keeps its drags; those further out aren't
        // asked then.
        for (Handle<Control> above = by->parent(); above && !kept; above = above->parent()) {
            if (above->takes_over(as_seen_by(*above, e))) {
                Event cancel = e;
                cancel.kind = Event::Kind::cancel;
                // The counts and the entry are changed before the cancel goes out, so that
                // whatever runs in it finds the new holder. That one gets its first drag with the
                // next event.
                --by->holding;
                ++above->holding;
                i->by = above;
                by->event(as_seen_by(*by, cancel));
                return true;
            }
            kept = above->keeps_drags;
        }
    }
    if (e.kind != Event::Kind::drag) {
        // The hold ends before the event is passed on, so held() is already false for a control
        // that asks during its release, unless another pointer has it.
        holding.erase(i);
        if (by) --by->holding;
    }
    if (by) by->event(as_seen_by(*by, e));
    return true;
}

// The second tap of a hasty hand isn't for what the first one has brought up in its place.
bool Ui::meant_for_another(const Event& press, const Control* target) const
{
    // Only the second press of a pair can be meant for another, and only if the first control no
    // longer lies where it was pressed. If it does, the hand has simply gone on to a neighbour.
    if (!press.twice || !target || target == first.on.get() || at(first.at) == first.on.get()) return false;
    return target->on_screen() != first.place;  // else it's the same key, made anew
}

bool Ui::event(const Event& e)
{
    using Kind = Event::Kind;
    if (e.pointer == 0 && (e.kind == Kind::press || e.kind == Kind::drag || e.kind == Kind::hover)) {
        if (e.at != mouse) rested = 0;
        mouse = e.at;
    }
    switch (e.kind) {
    case Kind::press: {
        rested = -1e9;  // no tips until the mouse moves again
        Control* target = at(e.at);
        // Held by nobody, so that held() also swallows the drags and the release of this press.
        if (meant_for_another(e, target)) return holding.push_back({e.pointer, {}}), true;
        if (!e.twice) first = {target, e.at, target ? target->on_screen() : Rect{}};
        // Before the press is offered: the control that gets it may then take the focus itself.
        if (focus && target != focus.get()) focus = {};
        // All parents are asked, and the outermost one that says yes gets the press.
        for (Handle<Control> c = target ? target->parent() : nullptr; c; c = c->parent())
            if (c->takes_over(as_seen_by(*c, e))) target = c.get();
        if (writes && focus && typing) typing(true);  // a phone's own BACK may have put its keyboard away
        Handle<Control> taker;
        const bool taken = offer(target, e, &taker);
        if (taker) ++taker->holding, holding.push_back({e.pointer, taker});
        return taken;
    }
    case Kind::drag:
    case Kind::release:
    case Kind::cancel:
        return held(e);
    case Kind::hover:
        return at(e.at);
    case Kind::wheel:
    case Kind::pinch:
        return offer(at(e.at), e, nullptr);
    case Kind::key:
    case Kind::key_up:
    case Kind::text:
        return focus && focus->event(e);
    }
    return false;
}

void Ui::tick(double dt)
{
    // A gesture on what has been hidden is over.
    for (size_t i = 0; i < holding.size(); ++i) {
        // A copy, since held() erases the entry. The next one then has the same index, hence the
        // --i; at 0 it wraps around and the ++i brings it back.
        const Held h = holding[i];
        auto off = [](const Control* c) {
            for (; c; c = c->parent())
                if (c->input_off) return true;
            return false;
        };
        if (h.by && (!h.by->shown() || off(h.by.get())))
            held({.kind = Event::Kind::cancel, .pointer = h.pointer}), --i;
    }
    if (focus && !focus->shown()) focus = {};
    if (writes != bool(focus)) {
        writes = !writes;
        if (typing) typing(writes);
    }
    run_tweens(dt);
    for (auto& [number, s] : sheets) tick(*s.root, dt);
    // After all controls have ticked, so that one that has left through free_later() lives until
    // its own tick is over.
    leaving.clear();
    show_tip(dt);
}

void Ui::run_tweens(double dt)
{
    // A step may start others.
    for (size_t i = 0; i < tweens.size(); ++i) {
        // Taken out of the list while it runs, because a step that calls start() may move the list
        // in memory.
        Tween t = std::move(tweens[i]);
        t.at += dt;
        const double x = t.seconds > 0 ? std::clamp(t.at / t.seconds, 0., 1.) : 1;
        // Below 0 the tween still waits: one with seconds above 0 that starts at -0.5 takes its
        // first step after half a second.
        if (t.target && t.at >= 0) {
            // Halfway, sine is at 0.5 and cubic_out already at 0.875.
            t.step(t.ease == Ease::sine         ? (1 - std::cos(x * std::acos(-1.))) / 2
                    : t.ease == Ease::cubic_out ? 1 - (1 - x) * (1 - x) * (1 - x)
                                                : x);
            // The target is asked for again, as the step may have removed it.
            if (x >= 1 && t.target && t.done) t.done();
        }
        if (x >= 1) t.target = {};
        if (i < tweens.size()) tweens[i] = std::move(t);
    }
    std::erase_if(tweens, [](const Tween& t) { return !t.target; });
}

void Ui::free_later(std::unique_ptr<Control> c)
{
    leaving.push_back(std::move(c));
}

void Ui::start(Tween t)
{
    tweens.push_back(std::move(t));
}

void Ui::stop(const Control& c)
{
    // Only marked here, since a step may call this while run_tweens() goes through the list; that
    // erases them afterwards. done isn't called.
    for (Tween& t : tweens)
        if (t.target == &c) t.target = {};
}

void Ui::tick(Control& c, double dt)
{
    if (!c.visible) return;
    c.tick(dt);
    // A control may add others, or remove itself through free_later(), while it ticks.
    for (size_t i = 0; i < c.children_.size(); ++i) tick(*c.children_[i], dt);
}

// ---- layout

// Compares with the last frame; whether anything must be laid out.
bool Ui::look(Control& c)
{
    Mark place;
    // shift, scale, opacity and tint aren't in it: collect() reads them in each frame, and nothing
    // is laid out for them.
    place.add(c.anchor, c.offset, c.least, c.grow_x, c.grow_y, c.fill_x, c.fill_y, c.share_x, c.share_y,
        c.visible, c.children_.size());
    bool moved = std::exchange(c.placed, place.sum) != place.sum;
    // What lies below a hidden control isn't compared. When it is shown again, visible itself
    // changes the sum and brings a layout.
    if (!c.visible) return moved;
    Mark looks;
    c.mark(looks);
    if (std::exchange(c.looked, looks.sum) != looks.sum) {
        c.stale = true;
        // Other looks alone need no layout, only a need that differs from the one settle() has
        // noted.
        moved |= dvec2(c.needs_width(), c.needs_height(c.rect_.w)) != c.needed;
    }
    // Each child is looked at even when moved is already true, or its sums would be out of date in
    // the next frame.
    for (auto& below : c.children_) moved |= look(*below);
    return moved;
}

// After the layout: tells those who listen that a control needs other room than before.
void Ui::settle(Control& c, bool& told)
{
    if (!c.visible) return;
    const dvec2 need{c.needs_width(), c.needs_height(c.rect_.w)};
    // The new need is stored before the listeners hear of it, so the next pass tells them only if
    // it has changed once more.
    if (std::exchange(c.needed, need) != need) c.need_changed(), told = true;
    for (size_t i = 0; i < c.children_.size(); ++i) settle(*c.children_[i], told);
}

void Ui::layout()
{
    for (int pass = 0; pass < 3; ++pass) {  // again only if a listener to need_changed has moved something
        bool moved = std::exchange(resized, false);
        for (auto& [number, s] : sheets) moved |= look(*s.root);
        if (!moved) break;
        ++layouts;
        bool told = false;
        for (auto& [number, s] : sheets) {
            s.root->rect_ = {0, 0, size().x, size().y};
            s.root->arrange();
            settle(*s.root, told);
        }
        if (!told) break;
    }
    // After the layout, as the control under a resting mouse may be another one now.
    Handle<Control> now = at(mouse);
    if (!(now == hovered.get())) {
        if (hovered) hovered->hover(false);
        hovered = now;
        rested = std::min(rested, 0.);  // its tip goes, also when a list has moved and not the mouse
        if (now) now->hover(true);
    }
}

// ---- drawing

void Ui::collect(Sheet& s, Control& c, dvec2 origin, double scale, Rect clip, Color tint)
{
    if (!c.visible || tint.a <= 0) return;
    tint = tint * c.tint;
    // Keeps the pivot in place: with a pivot of 50 and a scale of 0.8 the corner moves by 10, and
    // 10 + 50 * 0.8 is 50 again.
    origin += (c.place_drawn() + c.pivot * (1 - c.scale)) * scale;
    scale *= c.scale;
    // Only the canvas is set on whole pixels. The children go on from the exact origin, so
    // roundings don't add up with the depth.
    const glm::ivec2 at(glm::floor(origin + 0.5));
    const Rect here{double(at.x), double(at.y), c.rect_.w * scale, c.rect_.h * scale};
    if (c.clips) clip = clip.within({here.x, here.y, std::ceil(here.w), std::ceil(here.h)});
    if (clip.empty()) return;

    if (c.opacity > 0 && (!c.clips || !c.rect_.empty())) {
        if (c.canvas_.scale() != scale || c.canvas_.atlas != atlas) c.stale = true;
        // What lies outside of its list waits until it is scrolled into view.
        if (c.stale && here.grown(200).meets(clip)) {
            // Before draw(), so that a redraw() called within it still counts for the next frame.
            c.stale = false;
            // Entries are compared by this number as well, so a new drawing in the same place
            // still shows as a change.
            c.drawing = ++drawings;
            c.canvas_.begin(c.size(), scale);
            c.draw(c.canvas_);
        }
        if (!c.canvas_.indices.empty()) s.entries.push_back({&c, c.drawing, at, clip, tint.faded(c.opacity)});
    }
    for (auto& below : c.children_) collect(s, *below, origin, scale, clip, tint);
}

bool Ui::compose()
{
    bool other = false;
    // Before the edition is read: collect() holds it against each canvas and draws those anew that
    // were made with another one.
    glyph_atlas().tidy();
    atlas = glyph_atlas().edition;
    for (auto& [number, s] : sheets) {
        s.entries.clear();
        collect(s, *s.root, {0, 0}, unit, {0, 0, double(pixels.x), double(pixels.y)}, WHITE);
        // The sheet's layer still holds just this, so it isn't built again.
        if (s.entries == s.before) continue;
        s.layer.clear();
        for (const Entry& e : s.entries) s.layer.add(e.control->canvas_, e.at, e.clip, e.tint);
        // before now has what the layer was built from, for the next comparison and for draw().
        std::swap(s.entries, s.before);
        other = true;
    }
    return other;
}

void Ui::draw()
{
    if (!gl::emulated()) {
        for (auto& [number, s] : sheets) s.layer.draw(pixels);
        return;
    }
    // All sheets go into one picture here, in their order. The pieces point to the canvases within
    // the controls, so the controls of the last compose() must still be there.
    pieces.clear();
    for (auto& [number, s] : sheets)
        for (const Entry& e : s.before)
            pieces.push_back({&e.control->canvas_, e.drawing, e.at, e.clip, e.tint});
    picture.draw(pieces, pixels);
}

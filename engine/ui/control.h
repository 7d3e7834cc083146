#pragma once
#include "base/handle.h"
#include "base/signal.h"
#include "engine/canvas/canvas.h"
#include "engine/platform/input.h"
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

class Ui;

// Where a side of a control stands: at a share of its parent's size, and so many units further.
struct Sides {
    double left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const Sides&) const = default;
};
constexpr Sides WHOLE{0, 0, 1, 1};

enum class Fill { all, begin, middle, end };  // of the room a container gives
enum class Grow { onward, both, back };       // where to, when it needs more than its sides leave

// A sum over values, to see whether any has changed.
struct Mark {
    uint64_t sum = 14695981039346656037u;

    void bytes(const void* p, size_t n)
    {
        for (size_t i = 0; i < n; ++i) sum = (sum ^ static_cast<const uint8_t*>(p)[i]) * 1099511628211u;
    }
    void one(std::string_view text) { bytes(text.data(), text.size()), one(text.size()); }
    void one(const std::string& text) { one(std::string_view(text)); }
    void one(const Font& f) { add(f.face, f.weight, f.tracking, f.equal_figures); }
    template <class T>
    requires std::is_trivially_copyable_v<T>
    void one(const T& value) { bytes(&value, sizeof value); }
    template <class... T> void add(const T&... values) { (one(values), ...); }
};

// A part of the screen that draws itself, and owns those on top of it. All members may be written at any
// time: the next frame compares, and lays out and draws only what differs. What a control draws from other
// data is drawn anew when someone asks: redraw().
//
//     struct Gauge : Control {
//         void draw(Canvas& c) override { c.disc(size() / 2., size().x / 2, FACE); }
//     };
class Control : public Watched {
public:
    Control();
    Control(const Control&) = delete;
    virtual ~Control();

    // The last one added lies on top.
    template <class T> T& add(std::unique_ptr<T> child)
    {
        T& c = *child;
        adopt(std::move(child));
        return c;
    }
    template <class T, class... Args> T& make(Args&&... args)
    {
        return add(std::make_unique<T>(std::forward<Args>(args)...));
    }
    std::unique_ptr<Control> take(Control& child);  // out of the tree; null when it isn't a child of this
    void clear();
    void to_front();
    Control* parent() const { return parent_; }
    Ui* ui() const;  // null while not on the screen
    const std::vector<std::unique_ptr<Control>>& children() const { return children_; }
    Control* find(std::string_view name);  // among all below

    std::string name;  // for the tour and for tests
    std::string tip;   // shown when the mouse rests on it

    // Place. Outside of containers `anchor` and `offset` say where; within, the container does.
    Sides anchor, offset;
    dvec2 least{0, 0};  // never smaller, in units
    Grow grow_x = Grow::onward, grow_y = Grow::onward;
    Fill fill_x = Fill::all, fill_y = Fill::all;
    double share_x = 0, share_y = 0;  // of the free room in a row, column or grid; 0: only what it needs
    double scale = 1;                 // of it and all below
    dvec2 pivot{0, 0};                // stays where it is under the scale
    dvec2 shift{0, 0};                // drawn so far from its place, for slides; nothing is laid out for it

    void place(const Rect& r) { anchor = {}, offset = {r.x, r.y, r.right(), r.bottom()}; }
    void cover(double inset = 0) { anchor = WHOLE, offset = {inset, inset, -inset, -inset}; }

    // Look
    bool visible = true;  // with all below; a hidden one takes no room in a container
    bool clips = false;   // cuts off what reaches beyond it
    double opacity = 1;   // of itself
    Color tint = WHITE;   // of it and all below

    // Hand
    enum class Hand {
        stop,    // the pointer ends here
        pass,    // its parents get it too, and if nobody takes it the world does
        ignore,  // goes through to what lies below
    };
    Hand hand = Hand::stop;
    bool input_off = false;    // for it and all below
    bool keeps_drags = false;  // a list around it doesn't scroll when dragged from here

    // As laid out in this frame.
    const Rect& rect() const { return rect_; }  // within the parent, before its own scale
    dvec2 place_drawn() const;                  // with its shift, and what a list around it has scrolled
    dvec2 size() const { return {rect_.w, rect_.h}; }
    Rect on_screen() const;  // view units
    dvec2 to_local(dvec2 view) const;
    bool shown() const;  // visible, and so is everything above it
    bool hovered() const;
    bool held() const { return holding > 0; }  // by a pointer

    // What it needs, right now, at least so wide. Also answers before it has ever been on the screen.
    dvec2 natural(double width = 0) const;
    double needs_width() const { return std::max(least.x, content_width()); }
    double needs_height(double width) const { return std::max(least.y, content_height(width)); }
    Signal<> need_changed;  // what it needs differs from the last frame

    void redraw() { stale = true; }
    const Canvas& canvas() const { return canvas_; }  // for tests

    // Draws in units from its own upper left corner.
    virtual void draw(Canvas&) { }
    virtual void tick(double) { }  // each frame while shown; s
    virtual bool hit(dvec2 local) const { return Rect{0, 0, rect_.w, rect_.h}.contains(local); }
    // Event::at is local. Whoever takes a press also gets the drags and the release, wherever they are, or a
    // cancel.
    virtual bool event(const Event&) { return false; }
    // Every parent of a held control is asked first, from the press on. One that says yes has the gesture
    // from then on, and the other gets a cancel. Not asked to when something below keeps its drags.
    virtual bool takes_over(const Event&) { return false; }
    virtual bool keeps(const Event& /*drag*/) const { return keeps_drags; }
    virtual void hover(bool) { }
    virtual void resized() { }

protected:
    // All that its looks depend on: when the sum changes, it is drawn anew, and laid out if it needs other
    // room.
    virtual void mark(Mark&) const { }
    // Containers and whatever has contents answer these.
    virtual double content_width() const { return 0; }
    virtual double content_height(double /*width*/) const { return 0; }
    virtual void arrange();  // the children, within size()
    dvec2 scrolled{0, 0};    // its children are drawn so far from their places
    void set_rect(Control& child, const Rect&);
    static void fit(Control& child, Rect room);  // by its Fill

private:
    friend Ui;
    void adopt(std::unique_ptr<Control>);

    Control* parent_ = nullptr;
    Ui* ui_ = nullptr;  // of a root
    std::vector<std::unique_ptr<Control>> children_;
    Rect rect_;
    Canvas canvas_;
    bool stale = true;
    int drawing = 0;
    int holding = 0;
    dvec2 needed{-1, -1};
    uint64_t placed = 0, looked = 0;  // marks of the last frame
};

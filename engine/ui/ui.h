#pragma once
#include "engine/canvas/layer.h"
#include "engine/ui/control.h"
#include "engine/ui/kept.h"
#include <map>

enum class Ease { linear, sine, cubic_out };  // sine: slow at both ends

// Something that changes with time: called with 0..1, eased, each frame until `seconds` have passed. Ends
// with its control.
struct Tween {
    Handle<Control> target;
    double seconds;
    std::function<void(double)> step;
    Ease ease = Ease::linear;
    double at = 0;  // s; below 0 it still waits
    std::function<void()> done = nullptr;
};

// All controls of the window: brings them the hand, lays them out and draws them.
//
//     Connection hand = engine.input.listen(Stage::controls, [&](const Event& e) { return ui.event(e); });
//     each frame, in Application::layout():  ui.resize(view.size, engine.unit());
//                                            ui.tick(dt), ui.layout(), ui.compose();
//     and in draw_over(), with view.picture bound:  ui.draw();
class Ui {
public:
    Ui();
    ~Ui();

    // Whole-window parents; those with a higher number lie on top.
    Control& layer(int number);

    void resize(glm::ivec2 pixels, double unit);  // real pixels in a view unit
    dvec2 size() const { return dvec2(pixels) / unit; }

    bool event(const Event&);  // whether a control took it
    void tick(double dt);      // every control that is shown
    void layout();
    bool compose();  // the canvases that asked; needs no window. Whether anything looks different now
    void draw();     // into the bound framebuffer

    Control* under_mouse() const { return hovered.get(); }
    Control* at(dvec2 view) const;  // the one that a press there would meet
    Handle<Control> focus;          // gets keys and letters
    std::function<void(bool)>
        typing;  // told when someone begins and stops to write: a phone shows its keyboard

    // For a control that closes itself: dies when the events and ticks of this frame are over.
    void free_later(std::unique_ptr<Control>);

    // The looks of what a resting mouse is told.
    struct {
        BoxStyle box{hex(0x091D2B, 0.96), hex(0xB7CCD7, 0.4), 1, 5};
        Font font;
        double size = 11, padding = 6, widest = 260;
        Color color = WHITE;
    } tips;

    void start(Tween);
    void stop(const Control&);  // its tweens, where they are

    int draws() const, triangles() const;  // of the last frame
    int layouts = 0, drawings = 0;         // counted, for budgets

private:
    struct Held {
        int pointer;
        Handle<Control> by;
    };
    struct Entry {
        const Control* control;
        int drawing;  // its number: a new control may stand where an old one did
        glm::ivec2 at;
        Rect clip;
        Color tint;
        bool operator==(const Entry&) const = default;
    };
    struct Sheet {
        std::unique_ptr<Control> root;
        Layer layer;
        std::vector<Entry> entries, before;
    };

    static Control* hit(Control&, dvec2 local);
    static bool offer(Handle<Control> from, const Event&, Handle<Control>* taker);
    bool held(const Event&);
    bool meant_for_another(const Event& press, const Control* target) const;
    static void tick(Control&, double dt);
    void run_tweens(double dt);
    void show_tip(double dt);
    static bool look(Control&);
    static void settle(Control&, bool& told);
    void collect(Sheet&, Control&, dvec2 origin, double scale, Rect clip, Color tint);

    std::map<int, Sheet> sheets;
    KeptPicture picture;  // of them all, where a processor draws
    std::vector<KeptPicture::Piece> pieces;
    glm::ivec2 pixels{0, 0};
    double unit = 1;
    bool resized = true;
    std::vector<Held> holding;
    struct {
        Handle<Control> on;
        dvec2 at{0};
        Rect place{};
    } first;  // the last press that began a tap
    std::vector<std::unique_ptr<Control>> leaving;
    std::vector<Tween> tweens;
    Handle<Control> hovered;
    dvec2 mouse{-1e9, -1e9};
    bool writes = false;
    double rested = 0;  // s that the mouse lies still
    unsigned atlas = 0;
};

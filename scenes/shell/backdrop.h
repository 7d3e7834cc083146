#pragma once
#include "engine/render/view.h"
#include "engine/ui/control.h"

// What stands behind the screens while the world is held: a blurred still of it, or a plain gradient.
struct Backdrop : Control {
    static constexpr double DIM = 0.62, ASLEEP = 0.25;

    double dim = DIM;     // how much of the still is covered
    bool wanted = false;  // the next picture of the world is to be taken

    Backdrop();
    void take(const View&);  // the 3D picture, before anything is drawn over it
    void forget();
    void draw(Canvas&) override;

protected:
    void mark(Mark& m) const override { m.add(dim, still.get()); }

private:
    TexturePtr still;
};

/*
 * Drives a whole Ui without a window: the tests build controls, send the events of a finger, mouse
 * or keyboard, and look at rectangles, counters and returned values. Screen holds the Ui; its
 * frame() lets a thirtieth of a second pass, lays out and composes, and its hand() sends pointer
 * events. Controls get their places in the layout, so a frame comes between building them and
 * touching them. Callbacks write to locals of the test, which is how actions are counted.
 */
#include "engine/ui/scroll.h"
#include "engine/ui/text_field.h"
#include "engine/ui/ui.h"
#include "engine/ui/widgets.h"
#include "tests/engine/allocations.h"
#include <gtest/gtest.h>

namespace {

using Kind = Event::Kind;

// Has nothing but a least size, so that its rectangle comes from the layout alone.
struct Block : Control {
    explicit Block(double w = 0, double h = 0) { least = {w, h}; }
};

const ButtonStyle PLAIN{};

// Made anew for each test, so no control, focus or pointer is left over from another. The controls
// hang under root, and root.clear() destroys them.
struct Screen : testing::Test {
    Ui ui;
    Control& root = ui.layer(0);
    dvec2 last{0, 0};

    Screen() { ui.resize({400, 300}, 1); }
    void frame()
    {
        ui.tick(1 / 30.);
        ui.layout();
        ui.compose();
    }
    bool hand(Kind kind, dvec2 at, int pointer = 1)
    {
        // moved is worked out from the last point handed in here, whichever pointer it was. Events
        // sent straight to ui.event() leave last as it is.
        Event e{.kind = kind, .pointer = pointer, .at = at, .moved = at - last};
        last = at;
        return ui.event(e);
    }
    Button& button(Control& in, int& count)
    {
        auto& b = in.make<Button>("GO", Font(), 12, PLAIN);
        // count is kept by reference, so it must outlive the last press of the button.
        b.pressed = [&count] { ++count; };
        return b;
    }
};

}

TEST_F(Screen, RowsShareWhatIsFree)
{
    auto& row = root.make<Row>(10);
    row.cover();
    auto &a = row.make<Block>(50, 20), &b = row.make<Block>(20, 20), &c = row.make<Block>(20, 20),
         &hidden = row.make<Block>(99, 20);
    b.share_x = 1.1, c.share_x = 1;
    hidden.visible = false;
    frame();
    EXPECT_EQ(a.rect(), (Rect{0, 0, 50, 300}));
    // 400 less the 50 of a and two gaps of 10 leaves 330 for b and c, about 172.9 and 157.1. The
    // hidden block takes neither width nor a gap.
    EXPECT_NEAR(b.rect().w / c.rect().w, 1.1, 1e-9);
    EXPECT_NEAR(c.rect().right(), 400, 1e-9);
    c.least.x = 300;  // more than its share: the other has what is left
    frame();
    EXPECT_NEAR(c.rect().w, 300, 1e-9);
    // 400 - 50 - 20 - 300 = 30, still more than the 20 that b needs at least.
    EXPECT_NEAR(b.rect().w, 30, 1e-9);
}

// A caller places a panel by its size before it has ever been drawn.
TEST_F(Screen, APanelKnowsItsHeightAtOnce)
{
    Panel panel({}, 10);
    auto& column = panel.make<Column>(5);
    column.make<Block>(50, 30);
    auto& text
        = column.make<Label>("One two three four five six seven eight nine ten eleven twelve", Font(), 12);
    text.wraps = true;
    const double wide = panel.natural(400).y, narrow = panel.natural(100).y;
    EXPECT_GT(narrow, wide + 30);
    text.text += " and much more than that on another line or two or three";
    // No frame comes between the change and the question, so a height remembered from the call
    // before would be wrong here.
    EXPECT_GT(panel.natural(100).y, narrow);
    column.visible = false;
    // With its column hidden the panel is down to its own margin of 10 above and below.
    EXPECT_EQ(panel.natural(100).y, 20);
}

TEST_F(Screen, SidesFollowTheParentAndNeedsGrow)
{
    auto& c = root.make<Block>(100, 20);
    c.anchor = {1, 1, 1, 1}, c.offset = {-50, -40, -10, -10};
    c.grow_x = Grow::back;
    // Each side is its anchor times the parent's size plus its offset: 350 to 390 across and 260
    // to 290 down. That is 40 wide where 100 are needed, and Grow::back moves the left side out to
    // 290. The height of 30 is enough for the 20 needed.
    frame();
    EXPECT_EQ(c.rect(), (Rect{290, 260, 100, 30}));
    ui.resize({800, 600}, 2);  // the same view in finer pixels
    frame();
    EXPECT_EQ(c.rect(), (Rect{290, 260, 100, 30}));
    c.scale = 0.5, c.pivot = {100, 30};
    // It shrinks towards the pivot, here its lower right corner at 390, 290. That point stays
    // where it is, so to_local() gives the pivot back for it.
    EXPECT_EQ(c.on_screen(), (Rect{340, 275, 50, 15}));
    EXPECT_EQ(c.to_local({390, 290}), dvec2(100, 30));
}

TEST_F(Screen, WhatItNeedsIsASignal)
{
    auto& label = root.make<Label>("Short", Font(), 12);
    int told = 0;
    Connection c = label.need_changed.connect([&] { ++told; });
    frame();
    EXPECT_EQ(told, 1);
    // A colour changes the look but not the room needed, so it must not set off the signal.
    label.color = BLACK;
    frame();
    EXPECT_EQ(told, 1);
    label.text = "A good deal longer";
    frame();
    EXPECT_EQ(told, 2);
}

TEST_F(Screen, AButtonActsWhenReleasedOnIt)
{
    int count = 0;
    auto& b = button(root, count);
    b.place({100, 100, 80, 30});
    frame();
    struct Case {
        dvec2 down, up;
        bool disabled;
        int acts;
    };
    // In turn: pressed and released on it, released beside it, pressed beside it, and disabled.
    for (auto [down, up, disabled, acts] :
        {Case{{110, 110}, {150, 120}, false, 1}, {{110, 110}, {300, 120}, false, 0},
            {{10, 110}, {110, 110}, false, 0}, {{110, 110}, {110, 110}, true, 0}}) {
        count = 0;
        b.disabled = disabled;
        hand(Kind::press, down), hand(Kind::drag, up), hand(Kind::release, up);
        EXPECT_EQ(count, acts);
    }
    b.disabled = false;
    hand(Kind::press, {110, 110});
    EXPECT_TRUE(b.held());
    b.visible = false;  // hidden under the finger
    // The frame lets the Ui notice that the button is gone and drop the press. Though it is back
    // under the finger at the release, it must not act.
    frame();
    b.visible = true;
    hand(Kind::release, {110, 110});
    EXPECT_EQ(count, 0);
    EXPECT_FALSE(b.held());
}

TEST_F(Screen, ADoubleTapIsForWhatItBeganOn)
{
    int unfolded = 0, order = 0, count = 0;
    auto& unfold = button(root, unfolded);
    auto& beside = button(root, count);
    unfold.place({0, 0, 60, 30}), beside.place({60, 0, 60, 30});
    // Only the second press is marked twice, as the system marks the second of two quick taps
    // wherever it lands.
    const auto tap_twice = [&](dvec2 a, dvec2 b) {
        for (bool twice : {false, true}) {
            ui.event({.kind = Kind::press, .pointer = 1, .at = twice ? b : a, .twice = twice});
            ui.event({.kind = Kind::release, .pointer = 1, .at = twice ? b : a});
            frame();
        }
    };
    frame();
    // 50 lies on the first button and 65 on its neighbour, so the mark must not cost the neighbour
    // its press.
    tap_twice({50, 10}, {65, 10});
    EXPECT_EQ(unfolded + count, 2) << "two keys, one after the other";
    // The first tap hides the button and puts another in its place. If that one has another shape,
    // the second tap was not meant for it and is dropped. If it has the same rectangle, it counts
    // as the same button rebuilt, and the tap acts.
    for (auto [appears, orders] : {std::pair(Rect{0, 0, 90, 60}, 0), {Rect{0, 0, 60, 30}, 1}}) {
        unfold.visible = true, order = 0;
        // The rectangle is copied into the function, which stays in the button after this round's
        // variables are gone.
        unfold.pressed = [&, where = appears] {
            unfold.visible = false;
            button(root, order).place(where);
        };
        frame();
        tap_twice({50, 10}, {52, 10});
        EXPECT_EQ(order, orders) << "another key, then the same made anew";
        // Takes the new button away again, or it would lie over the first one in the next round.
        root.take(*root.children().back());
    }
}

TEST_F(Screen, AButtonMayCloseItsScreen)
{
    auto& panel = root.make<Panel>();
    panel.cover();
    auto& b = panel.make<Button>("CLOSE", Font(), 12, PLAIN);
    // This destroys the button, and with it this very function, while the release is still being
    // handled. The event must still report that it was taken, and the next frame must find nothing
    // left of the panel.
    b.pressed = [&] { root.clear(); };
    frame();
    hand(Kind::press, {10, 10});
    EXPECT_TRUE(hand(Kind::release, {10, 10}));
    EXPECT_TRUE(root.children().empty());
    frame();
}

TEST_F(Screen, ThePointerStopsPassesOrGoesThrough)
{
    struct Ear : Block {
        int heard = 0;
        using Block::Block;
        // Returns false, so whether the event counts as taken depends on the hand setting alone.
        bool event(const Event&) override { return ++heard, false; }
    };
    auto& below = root.make<Ear>();
    below.cover();
    auto& above = root.make<Ear>();
    above.cover();
    auto& child = above.make<Ear>();
    child.cover();
    frame();
    struct Case {
        Control::Hand child, above;
        int in_child, in_above, in_below;
        bool taken;
    };
    using H = Control::Hand;
    // stop keeps the event. pass lets it go on to the parent, but not to what lies behind: with
    // two passes nobody takes it, and the control below still hears nothing. ignore makes a
    // control as if absent for the pointer, so the one below gets it.
    for (auto k : {Case{H::stop, H::stop, 1, 0, 0, true}, {H::pass, H::stop, 1, 1, 0, true},
             {H::pass, H::pass, 1, 1, 0, false}, {H::ignore, H::ignore, 0, 0, 1, true}}) {
        child.hand = k.child, above.hand = k.above;
        child.heard = above.heard = below.heard = 0;
        EXPECT_EQ(hand(Kind::press, {50, 50}), k.taken);
        EXPECT_EQ(child.heard, k.in_child);
        EXPECT_EQ(above.heard, k.in_above);
        EXPECT_EQ(below.heard, k.in_below);
        // Ends the press, so that the next case doesn't start with the pointer still held. The
        // counters are set back before each press, since a release may be heard too.
        hand(Kind::release, {50, 50});
    }
    above.input_off = true;
    EXPECT_EQ(ui.at({50, 50}), &below);
}

TEST_F(Screen, AListScrollsFromItsButtonsButNotFromSliders)
{
    int count = 0;
    auto& list = root.make<Scroll>();
    list.place({0, 0, 200, 100});
    auto& rows = list.make<Column>(0);
    auto& slider = rows.make<Slider>();
    slider.least = {100, 40};
    frame();
    // The list has been laid out once with the slider alone and must take in rows that come later.
    // The slider fills 0 to 40, the first button 40 to 80.
    for (int i = 0; i < 20; ++i) button(rows, count).least = {100, 40};  // after it was first shown
    frame();

    hand(Kind::press, {50, 60}), hand(Kind::drag, {50, 50}), hand(Kind::release, {50, 50});
    EXPECT_EQ(count, 1) << "a tap within the slack presses";
    // Goes up by 50 in two steps, as a finger does. The list takes the pointer over from the
    // button, whose press is then void.
    hand(Kind::press, {50, 90}), hand(Kind::drag, {50, 70}), hand(Kind::drag, {50, 40}),
        hand(Kind::release, {50, 40});
    EXPECT_EQ(count, 1) << "a drag does not";
    EXPECT_GT(list.offset, 20);

    // The frame between drag and release gives the movement a duration, so the list is let go with
    // some speed and runs on.
    hand(Kind::press, {50, 90}), hand(Kind::drag, {50, 50}), frame();
    hand(Kind::release, {50, 50}), frame();
    // The count is still 1 after the first tap and 2 only after the second.
    for (int pressed : {1, 2}) {
        hand(Kind::press, {50, 60}), hand(Kind::release, {50, 60});
        EXPECT_EQ(count, pressed) << "the first tap stops the list, which still ran";
    }

    list.offset = 0;
    frame();
    // Begins on the slider and goes sideways as well as down, so the slider keeps it and the list
    // stays at 0.
    hand(Kind::press, {50, 20}), hand(Kind::drag, {90, 90}), hand(Kind::release, {90, 90});
    EXPECT_EQ(list.offset, 0);
    const double set = slider.value;
    EXPECT_GT(set, 0);
    // The press is at 20, far from where the slider was set, so its value must be untouched or put
    // back once the list takes over.
    hand(Kind::press, {20, 30}), hand(Kind::drag, {22, 5}), hand(Kind::drag, {22, -40}),
        hand(Kind::release, {22, -40});
    EXPECT_GT(list.offset, 20) << "a thumb that goes up from it scrolls";
    EXPECT_EQ(slider.value, set);
    list.offset = 0;
    frame();
    // The same with a sideways start: 8 across and 13 up, then ever steeper.
    hand(Kind::press, {20, 36}), hand(Kind::drag, {28, 23}), hand(Kind::drag, {34, 2}),
        hand(Kind::drag, {38, -30}), hand(Kind::release, {38, -30});
    EXPECT_GT(list.offset, 20) << "in an arc, too";
    EXPECT_EQ(slider.value, set);

    hand(Kind::wheel, {50, 50});
    const double before = list.offset;
    ui.event({.kind = Kind::wheel, .at = {50, 50}, .factor = -1});
    EXPECT_GT(list.offset, before);
}

TEST_F(Screen, ATipGoesWithWhatItIsAbout)
{
    int count = 0;
    auto& list = root.make<Scroll>();
    list.place({0, 0, 200, 100});
    auto& rows = list.make<Column>(0);
    for (int i = 0; i < 9; ++i) button(rows, count).least = {100, 40};
    rows.children()[0]->tip = "The first";
    const auto tips = [&] { return ui.layer(1000).children().size(); };
    frame();
    hand(Kind::hover, {50, 20}, 0);
    // Thirty frames are one second with the pointer at rest, enough for the tip to appear in its
    // layer.
    for (int i = 0; i < 30; ++i) frame();
    EXPECT_EQ(tips(), 1);
    // The pointer stays where it is while the row moves away under it, so no hover event tells the
    // tip to go.
    ui.event({.kind = Kind::wheel, .at = {50, 20}, .factor = -1});
    frame(), frame();
    EXPECT_EQ(tips(), 0);
}

TEST_F(Screen, AnOffsetHoldsFromTheFirstLayout)
{
    auto& list = root.make<Scroll>();
    list.place({0, 0, 200, 100});
    list.make<Block>(50, 500);
    // Set before any layout, when the height of the content isn't known yet. It must not be cut to
    // 0 for that.
    list.offset = 230;
    frame();
    EXPECT_EQ(list.offset, 230);
    list.offset = 9999;
    frame();
    // The furthest offset is the content's 500 less the 100 that the list shows.
    EXPECT_EQ(list.offset, 400);
}

TEST_F(Screen, NothingChangedCostsNothing)
{
    auto& column = root.make<Column>(4);
    column.cover();
    for (int i = 0; i < 30; ++i) column.make<Label>("Speed " + std::to_string(i), Font(), 12);
    // Lets the first layouts and drawings, and the memory they take, be over before anything is
    // counted.
    for (int i = 0; i < 3; ++i) frame();
    const int layouts = ui.layouts, drawings = ui.drawings;
    const long taken = allocations();
    for (int i = 0; i < 300; ++i) frame();
    EXPECT_EQ(allocations(), taken);
    EXPECT_EQ(ui.layouts, layouts);
    EXPECT_EQ(ui.drawings, drawings);
    EXPECT_FALSE(ui.compose());
    // The cast holds because the column has only labels. One new colour may cost one drawing, but
    // no layout.
    static_cast<Label&>(*column.children()[3]).color = BLACK;
    frame();
    EXPECT_EQ(ui.layouts, layouts);
    EXPECT_EQ(ui.drawings, drawings + 1);
    EXPECT_EQ(ui.draws(), 1);
}

TEST_F(Screen, ANewScreenReplacesTheOldOne)
{
    for (const char* text : {"Menu", "Sail"}) {  // alike in everything but the text
        // The new label has the place, size and length of text of the old one, and may even get
        // its address. compose() must still see that the picture has changed.
        root.clear();
        root.make<Label>(text, Font(), 12).place({0, 0, 100, 20});
        ui.layout();
        EXPECT_TRUE(ui.compose());
    }
}

TEST_F(Screen, TweensEndWithTheirControl)
{
    auto& c = root.make<Block>(10, 10);
    double at = -1;
    int done = 0;
    ui.start({&c, 0.1, [&](double t) { at = t; }, Ease::sine, 0, [&] { ++done; }});
    // 5 / 30 = 0.17 s is past the tween's 0.1 s. It must end on exactly 1 and call its end once,
    // whatever frames follow.
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(at, 1);
    EXPECT_EQ(done, 1);
    ui.start({&c, 1, [&](double t) { at = t; }});
    // The second tween has just begun. If it outlived its control, the next frame would set at to
    // a small value instead of leaving the 1.
    root.clear();
    frame();
    EXPECT_EQ(at, 1);
}

TEST_F(Screen, ANameIsWritten)
{
    auto& field = root.make<TextField>();
    field.place({0, 0, 200, 30});
    field.most = 6;
    std::string typing;
    ui.typing = [&](bool on) { typing += on ? "on " : "off "; };
    frame();
    auto type = [&](std::string_view text) {
        Event e{.kind = Kind::text};
        // copy() writes no closing zero. The event starts out zeroed, and leaving the last byte
        // free keeps the text ended.
        text.copy(e.text, sizeof e.text - 1);
        return ui.event(e);
    };
    auto key = [&](SDL_Keycode k) { return ui.event({.kind = Kind::key, .key = k}); };
    // Nothing has the focus yet, so the text isn't taken.
    EXPECT_FALSE(type("x"));
    hand(Kind::press, {10, 10}), hand(Kind::release, {10, 10});
    frame();
    EXPECT_EQ(std::exchange(typing, ""), "on ");
    hand(Kind::press, {190, 10}), hand(Kind::release, {190, 10});
    EXPECT_EQ(typing, "on ") << "a phone's keyboard that he has put away comes back";
    // Delete takes the first letter, the three typed go in before the rest, and backspace removes
    // the last of those. The cursor is left after the second letter.
    type("Šime"), key(SDLK_HOME), key(SDLK_DELETE), type("Žiš"), key(SDLK_BACKSPACE);
    EXPECT_EQ(field.text, "Žiime");
    // There is room for one more, so only the l gets in, at the cursor. Letters are counted, not
    // bytes: the first alone has two in UTF-8.
    type("long\n");
    EXPECT_EQ(field.text, "Žilime") << "six characters at the most";
    // Copied from elsewhere: accents behind their letters, and a mark that nobody sees.
    field.text.clear(), type("Jo\ufb03s");
    EXPECT_EQ(field.text, "Joffis") << "letters that a list in a PDF file draws as one";
    // The mark for the direction of writing is dropped, and each accent joins the letter before
    // it, two of them on the second e. That makes six letters, so the field is full.
    field.text.clear(), type("\u200eRene\u0301e\u0323\u0302x");
    EXPECT_EQ(field.text, "Renéệx");
    key(SDLK_BACKSPACE), type("o"), type("\u0308");
    EXPECT_EQ(field.text, "Renéệö") << "it joins the last letter though there is no more room";
    // With all selected, the text typed replaces the old. The odd apostrophe, the hyphen that
    // forbids a break and the wide letters are turned into common ones.
    ui.event({.kind = Kind::key, .key = SDLK_a, .with = KMOD_LCTRL}), type("Oʻt\u2011Ａｎ");
    EXPECT_EQ(field.text, "O‘t-An");
    ui.event({.kind = Kind::key, .key = SDLK_BACKSPACE});
    // Some systems report AltGr as Ctrl with the right Alt. Taken for Ctrl and A it would select
    // all, and the letter would replace the name instead of joining it.
    ui.event({.kind = Kind::key, .key = SDLK_a, .with = KMOD_LCTRL | KMOD_RALT}), type("ą");
    EXPECT_EQ(field.text, "O‘t-Aą") << "AltGr and A";
    EXPECT_TRUE(key(SDLK_w)) << "the world doesn't hear it";
    // Return ends the typing: keys are no longer taken, and the keyboard is told to go.
    key(SDLK_RETURN);
    frame();
    EXPECT_FALSE(key(SDLK_w));
    EXPECT_EQ(typing, "on off ");
    // The press that gives the field the focus again also makes the next text replace the old.
    // Once it has the focus, a press only sets the cursor, here behind the last letter.
    hand(Kind::press, {10, 10}), hand(Kind::release, {10, 10}), type("Bo");
    EXPECT_EQ(field.text, "Bo") << "another's name in place of the last";
    hand(Kind::press, {190, 10}), hand(Kind::release, {190, 10}), type("b");
    EXPECT_EQ(field.text, "Bob") << "a second press is for a letter";
}

#pragma once
#include "scenes/kit/desk.h"
#include "scenes/kit/shell_ui.h"

// What every screen is put into.

inline Sides insets;  // of those notches, in view units; the application keeps them

std::unique_ptr<Control> root(bool stop = true);  // covers the window; stops the hand, or lets it through

// A column within these margins, in design pixels, and clear of the display's notches.
constexpr Sides MARGINS{22, 14, 22, 14};
Column& fill(Control& screen, double gap = 10, Sides margins = MARGINS);
Column& centre(Control& screen, double gap = 10);

// The whole window shaded from one point to another, given as shares of its width and height.
void shade(Control& screen, dvec2 from, dvec2 to, Color a, Color b);

std::unique_ptr<Control> confirm(
    std::string question, std::string yes, ShellUI::Action on_yes, ShellUI::Action on_no);
// Before what would cost the paused run, or a certificate, if a finger had only slipped. Dark by night.
void ask(
    Desk&, std::string question, std::string yes, ShellUI::Action on_yes, ShellUI::Action on_no = nullptr);
bool just_begun(const Desk&);  // nothing is lost yet
bool is_over(const Desk&);     // nothing more is to be earned
bool unfinished(const Desk&);  // a run is under way, and would be lost
bool earns_marks(const Desk&);
void instead_of_run(Desk&, const std::string& what, std::string yes, ShellUI::Action);  // asks first
bool dark(const Desk&);  // on the bridge: what lies over it mustn't dazzle
constexpr const char* NOT_FINISHED = "End this exercise now? It isn't finished.";
// Says what is chosen; pressed, it goes on to the next.
std::unique_ptr<Button> chooser(
    std::function<std::string()> text, ShellUI::Action next, double width, double height, double size);
std::unique_ptr<Control> logo(double size);  // the brand mark, in the middle of its place
std::unique_ptr<Control> loading_card(std::string title, std::string line);

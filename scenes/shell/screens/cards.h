#pragma once
#include "engine/ui/widgets.h"
#include "scenes/kit/desk.h"

// A line of the main menu: icon, title, what it is.
struct ShellMenuRow : Press {
    ShellMenuRow(
        std::string icon_id, std::string title, std::string desc, bool primary, std::function<void()>);
    void tick(double dt) override;
    void draw(Canvas&) override;

protected:
    void mark(Mark& m) const override { Press::mark(m), m.add(warm); }
    void act() override;

private:
    std::string icon, title, desc;
    bool primary;
    double warm = 0;  // 0..1 under the pointer
};

// An exercise in a list. Missions have a picture over the whole width, the others beside their text.
struct ShellScenCard : Press {
    ShellScenCard(const Desk&, const ScenarioRecord&, int number, std::optional<ScoreEntry> best,
        std::function<void()>);
    void draw(Canvas&) override;
    void resized() override;

    const ScenarioRecord& sc;

protected:
    void act() override;

private:
    void draw_listed(Canvas&) const;
    void draw_mission(Canvas&) const;

    int number;
    std::optional<ScoreEntry> best;
    std::string badge;  // of a mission
    Control* picture = nullptr;
};

// The trainee's rank and the exercise of the day, on the main menu.
std::unique_ptr<Row> career_cards(Desk&);
std::unique_ptr<Control> progress_bar(double share, double height);

// The wordmark and the cross of the verse card.
std::unique_ptr<Control> wordmark();
std::unique_ptr<Control> small_cross();

/*
 * Runs the program by itself from stop to stop and saves what the window shows. run_tour prepares
 * folders and a fixed frame time, then turns the frame loop while the coroutine Tour::run advances
 * within it. The stops call back into show, start, sail and snap. The flag looking links the two
 * sides: a picture raises it, and the loop then has the 3D view drawn. Errors set failed and the
 * tour goes on, so one bad picture doesn't cost the rest.
 */
#include "scenes/shell/tour/tour.h"
#include "base/file.h"
#include "engine/render/gl.h"
#include "scenes/kit/shell_ui.h"
#include <algorithm>
#include <fmt/format.h>

// Without a list, each stop runs unless it is marked asked_for; with a list, exactly the named
// ones run, marked or not.
bool Tour::wants(const TourStop& stop) const
{
    return only.empty() ? !stop.asked_for : std::ranges::find(only, stop.name) != only.end();
}

// The loop in run_tour reads looking between frames, so a flag raised in the middle of a frame
// counts from the next one. Hence the wait for another frame before a drawn one is asked for and
// read back.
Task Tour::look(Image& to, int after)
{
    co_await frames(after);
    looking = true;
    co_await next_frame();
    app.engine.frame.changed = true;
    co_await drawn_frame();
    looking = false;
    const View& view = app.engine.view;
    to.width = view.size.x, to.height = view.size.y;
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.picture);
    to.bytes = gl::read_pixels(view.size);
    // Every fourth byte is a pixel's alpha. Setting it to 255 makes the picture opaque, whatever
    // blending left in the framebuffer.
    for (size_t a = 3; a < to.bytes.size(); a += 4) to.bytes[a] = 255;
    if (const GLenum wrong = gl::GetError()) {  // of any call since the last picture
        fmt::print(stderr, "OpenGL reports error {:#x}.\n", wrong);
        failed = true;
    }
}

void Tour::keep(const std::string& name, const std::string& bytes)
{
    const auto file = folder / name;
    std::error_code none;  // then the write fails
    std::filesystem::create_directories(file.parent_path(), none);
    if (write_file(file, bytes)) return fmt::print("TOUR {}\n", file.stem().string());
    fmt::print(stderr, "{} can't be written.\n", file.string());
    failed = true;
}

Task Tour::snap(std::string name, int after)
{
    Image image;
    co_await look(image, after);
    keep(name + ".png", png(image));
}

// As wide as the widest card shows it.
Task Tour::photograph(std::string name)
{
    Image image;
    co_await look(image, 4);
    // Cuts a strip of 16 to 7 from the middle: a view of 1280 by 720 gives 560 rows, starting at
    // row 80. The view must be at least that high.
    const int high = image.width * 7 / 16, above = (image.height - high) / 2;
    Image middle(image.width, high, 4);
    // One copy is enough because the strip keeps the full width, so its rows lie one after another
    // in both images.
    std::copy_n(image.at(0, above), middle.bytes.size(), middle.bytes.begin());
    while (middle.width > 640) middle = halve(middle);
    keep(name + ".jpg", jpeg(middle, 0.82));
}

Task Tour::show(Screen screen, int exercise, Mode mode)
{
    while (!app.idle()) co_await next_frame();
    app.go({.screen = screen, .exercise = exercise, .mode = mode});
    co_await next_frame();
}

Task Tour::start(ExerciseStart s)
{
    app.start(s);
    while (!app.idle()) co_await next_frame();
    if (app.at() != Screen::play)
        fmt::print(stderr, "Exercise {} can't be sailed.\n", s.exercise), failed = true;
}

// Steps the simulation without waiting for frames, and stops early if it pauses. The small margin
// keeps rounding in the sum of DT from adding one step too many.
void Tour::sail(double seconds)
{
    for (double t = 0; t < seconds - 1e-6 && !sim().paused; t += Simulation::DT) sim().step();
}

// Adds to the course being steered, or to the present heading if there is none.
void Tour::turn(double degrees)
{
    sim().order(CourseOrder{sim().course_steered().value_or(sim().own().hdg) + degrees});
}

static void show_panels(App& app, bool on)
{
    for (Sheet s : {Sheet::hud, Sheet::overlay, Sheet::note}) app.sheet(s).visible = on;
}

// Keep the object alive until the picture is taken: its destructor turns the same three sheets
// back on.
ClearView::ClearView(Tour& t, const Outlook& from)
    : tour(t)
{
    tour.app.world->track_aid = false;
    tour.app.world->look(from);
    show_panels(tour.app, false);
}

ClearView::~ClearView()
{
    show_panels(tour.app, true);
}

Outlook from_wing(double yaw, double pitch)
{
    return {.from = Outlook::From::wing, .yaw = yaw, .pitch = pitch, .by_hand = true};
}

// Pitch comes before yaw here, the other way round from from_wing. Both are doubles, so a mix-up
// compiles.
Outlook from_orbit(double dist, double pitch, double yaw)
{
    return {.from = Outlook::From::orbit, .orbit_yaw = yaw, .orbit_pitch = pitch, .orbit_dist = dist};
}

Outlook through_glasses(double yaw)
{
    Outlook o;
    o.raise_glasses(true), o.by_hand = true, o.yaw = yaw;
    return o;
}

Task Tour::run()
{
    while (app.at() != Screen::intro) co_await next_frame();
    for (const TourStop& stop : tour_stops()) {
        if (!wants(stop)) continue;
        while (!app.idle()) co_await next_frame();
        // A stop may end on another screen, so the menu is brought back, and the program must be
        // idle again before the next one begins.
        if (app.at() != Screen::menu) app.show({.screen = Screen::menu});
        co_await next_frame();
        while (!app.idle()) co_await next_frame();  // the menu's own ship comes back
        co_await stop.run(*this);
    }
    app.quit();
}

// Returns 2 for an unknown name, before any folder is touched; otherwise 1 if something failed and
// 0 if not.
int run_tour(Engine& engine, const std::filesystem::path& folder, const std::vector<std::string>& only)
{
    for (auto& name : only)
        if (std::ranges::find(tour_stops(), name, &TourStop::name) == tour_stops().end())
            return fmt::print(stderr, "The tour has no stop \"{}\".\n", name), 2;
    std::error_code failed;  // then the first picture says so
    std::filesystem::create_directories(folder, failed);
    engine.folders.user = folder / "user";  // the same pictures whoever runs it, and nobody's scores touched
    engine.folders.pictures = engine.folders.user / "Pictures";
    engine.folders.documents = engine.folders.user / "Documents";
    // Clears what an earlier tour left. It must come after the user folder is redirected, or it
    // would delete the player's own.
    std::filesystem::remove_all(engine.folders.user, failed);
    // Makes waits counted in frames equal stretches of time: 130 frames are about 4.3 seconds.
    engine.frame.fixed_dt = 1 / 30.0;
    ShellUI::instant = true;
    // The order of these locals matters, as they are destroyed in reverse: the task goes before
    // the tour, the tour before the app, and the app before the PcEngine it may point to.
    PcEngine pc(engine.folders.user);
    pc.running(engine.window->es ? PcEngine::Api::es : PcEngine::Api::gl);
    App app(engine, PcEngine::available() ? &pc : nullptr, true);
    app.desk.exercises.set_today({2031, 4, 5});  // of the longest verse
    Tour tour(app, folder, only);
    Task run = tour.run();
    while (engine.running) {
        engine.draws_3d = tour.looking || app.takes_still();  // nobody sees the others
        engine.run_frame(app);
    }
    return tour.failed;
}

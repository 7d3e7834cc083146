// The picture book of ships: every kind as other ships see her.
#include "scenes/ships/ships.h"
#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include "engine/scene/shapes.h"
#include "hours.h"
#include "pages.h"
#include "scenes/ships/ship_view.h"
#include "scenes/ships/simple_ship.h"
#include "sim/ship/vessels.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

namespace {

// A kind and the length at which she is drawn.
struct Kind {
    const char* name;
    ShipType type;
    double length;
};
// clang-format off
constexpr Kind kinds[] = {
    {"bulk",      ShipType::bulk,      225},
    {"tanker",    ShipType::tanker,    240},
    {"container", ShipType::container, 260},
    {"general",   ShipType::general,   150},
    {"coaster",   ShipType::coaster,    85},
    {"pctc",      ShipType::pctc,      200},
    {"lng",       ShipType::lng,       285},
    {"lng_moss",  ShipType::lng_moss,  285},
    {"lpg",       ShipType::lpg,       205},
    {"ropax",     ShipType::ropax,     170},
    {"osv",       ShipType::osv,        78},
    {"trawler",   ShipType::trawler,    34},
    {"seiner",    ShipType::seiner,     26},
    {"tug",       ShipType::tug,        32},
    {"pilot",     ShipType::pilot,      18},
    {"yacht",     ShipType::yacht,      16},
    {"banca",     ShipType::banca,      15},
};
// clang-format on

MeshPtr water()
{
    MeshData d;
    add_plane(d.surface(), 12000, 12000, 60);
    return mesh(std::move(d));
}

// From 20 m up, so far off that she fills three quarters of the picture's width.
Camera from(double bearing, const ShipModel& ship)
{
    // Tries the four corners of her waterline box and keeps the greatest distance that any of them
    // needs.
    double a = bearing * SimMath::DEG, L = ship.hull.L, B = ship.hull.B;
    // The bow points to -z and starboard to +x: bearing 0 gives (0, 0, -1), ahead of her, and 90
    // gives (1, 0, 0), abeam to starboard.
    glm::dvec3 toward{std::sin(a), 0, -std::cos(a)}, right{std::cos(a), 0, std::sin(a)};
    Camera c;
    c.fov = 24;
    // The long factor is pi / 360, which halves the angle and turns it to radians. For 24 degrees
    // half is 0.2126 * 0.75 * 16 / 9 = 0.283, the sideways reach allowed for each metre of
    // distance.
    double half = 0.75 * std::tan(c.fov * 0.00872664625997165) * 16 / 9, away = 0;
    for (double x : {-B / 2, B / 2})
        for (double z : {-L / 2, L / 2}) {
            glm::dvec3 corner{x, 0, z};
            // A corner nearer the camera needs that much more distance, on top of its sideways
            // offset divided by half. Abeam of a ship with L 225 and B 32 this is 16 + 112.5 /
            // 0.283, about 413 m.
            away = std::max(away, glm::dot(corner, toward) + std::abs(glm::dot(corner, right)) / half);
        }
    c.pose.position = toward * away + glm::dvec3(0, 20, 0);
    // Aims at 7 percent of her length above the water but no higher than 14 m: 85 m gives about 6,
    // and 225 m is held at 14.
    c.pose.basis = look(c.pose.position, {0, std::min(0.07 * L, 14.0), 0});
    return c;
}

// From 40 m off her side; places as shares of her length from the stem.
Camera close(const ShipModel& ship, double eye, double at, double height)
{
    // The distance and the heights below shrink with small craft. At L 16 the eye is 6.4 m off her
    // side and at most 1.6 m up, where 12 would look down over her.
    double L = ship.hull.L, B = ship.hull.B, away = std::min(40.0, 0.4 * L);
    Camera c;
    c.fov = 50;
    // A share of 0 is the stem and 1 the stern, so -0.05 puts the eye a little ahead of her and
    // 1.1 a little astern.
    c.pose.position = {B / 2 + away, std::min(height, 0.1 * L), (eye - 0.5) * L};
    c.pose.basis = look(c.pose.position, {B / 4, std::min(height / 2, 0.05 * L), (at - 0.5) * L});
    return c;
}

// From a boat alongside, up to her bridge: what is open below would show.
Camera below(const ShipModel& ship)
{
    double away = std::min(14.0, 0.2 * ship.hull.L), z = ship.house.front;
    Camera c;
    c.fov = 70;
    // Forward is -z, so the eye lies ahead of the house front and looks back and up at it.
    c.pose.position = {ship.hull.B / 2 + away, 1.5, z - 0.7 * away};
    c.pose.basis = look(c.pose.position, {0, 0.7 * ship.house.bridge_y + 1, z + 0.1 * ship.hull.L});
    return c;
}

// One ship on still water, at any hour.
struct Berth {
    Gallery& gallery;
    // Its initializer reads gallery, so gallery must stay declared above it.
    ShipLooks looks{gallery.engine.folders.data};
    Scene scene;
    // Built on scene.root, and declared after scene so that it is destroyed first. It is empty
    // until lay() and again after simple(), and set() and show() both need it.
    std::unique_ptr<ShipView> view;
    std::string name;
    // Written by set() and read by show(), which picks the ship's lights and the picture's suffix
    // by it.
    TimeOfDay tod = TimeOfDay::day;

    explicit Berth(Gallery& g)
        : gallery(g)
    {
        auto sea = std::make_shared<Material>();
        sea->albedo = hex(0x12303c), sea->roughness = 0.25f;
        // Added once and kept, so the same water lies under every ship this berth holds.
        scene.root.add("Sea", water()).material = sea;
    }

    // Replaces the ship at the berth and returns her near model. Use that reference only until the
    // next lay(), which drops the view that shows it.
    const ShipModel& lay(std::string as, ShipOrder order)
    {
        name = std::move(as);
        auto ship = std::make_shared<ShipTemplate>();
        ship->near = build_ship(looks, order);
        // Order matters: near is built with the order as it came, then the same order is marked
        // far for the second model. An own ship gets no far model.
        order.far = true;
        if (!order.own) ship->far = build_ship(looks, order);
        for (auto [model, which] : {std::pair(&ship->near, ""), std::pair(&ship->far, ", far")}) {
            auto [triangles, draws] = cost(*model);
            // A model without draws, such as the far one an own ship leaves empty, is not
            // reported.
            if (draws) fmt::print("{}{}: {} triangles in {} draws\n", name, which, triangles, draws);
        }
        // Without this the new view would be built while the old one still stood in the scene,
        // since the assignment drops the old one last.
        view.reset();
        view = std::make_unique<ShipView>(scene.root, ship);
        view->signals.show(looks, ColregLights::plan(view->light_ref(), NavStatus::underway));
        return ship->near;
    }

    // Brings sky, materials and lamps to one hour. Call it after lay(), as it works on the present
    // view, and again for each new ship, whose lamps have not been set.
    void set(TimeOfDay t)
    {
        tod = t;
        // hours is indexed by the enum's value, so its entries must keep the order of TimeOfDay.
        light(scene.environment, hours[int(t)]);
        looks.set_night(t == TimeOfDay::day ? 0 : t == TimeOfDay::dusk ? 0.55 : 1);
        looks.light_rooms(t);
        // House lamps burn at night only and room lamps at dusk only; the spill burns at both.
        view->burn(LocalLight::Use::house, t == TimeOfDay::night);
        view->burn(LocalLight::Use::room, t == TimeOfDay::dusk);
        view->burn(LocalLight::Use::spill, t != TimeOfDay::day);
    }

    void show(std::string_view what, const Camera& camera, glm::ivec2 size = {1280, 720})
    {
        // Done for every picture, not in set(), because the lights are worked out for the camera
        // that sees them.
        if (tod == TimeOfDay::day)
            view->signals.douse();
        else
            view->signals.update({}, 0, camera, 0, tod);
        // Pictures by day carry no suffix; the others end in a dash and the name of their hour.
        std::string hour = tod == TimeOfDay::day ? "" : fmt::format("-{}", hours[int(tod)].name);
        gallery.show({.name = fmt::format("ships-{}-{}{}", name, what, hour),
            .scene = &scene,
            .camera = camera,
            .quality = {.samples = 4},
            .size = size});
    }
};

// As the officer of another ship sees her, 60 degrees on her starboard bow: by eye or through binoculars.
Camera from_a_bridge(double nm, double fov)
{
    Camera c;
    c.fov = fov;
    double away = nm * SimMath::NM;
    // Sixty degrees from ahead, with the bow to -z: at half a mile, 926 m, she is seen from 802 m
    // to starboard and 463 m ahead.
    c.pose.position = {away * std::sin(SimMath::PI / 3), 22, -away * std::cos(SimMath::PI / 3)};
    c.pose.basis = look(c.pose.position, {0, 8, 0});
    return c;
}

// Day comes first, and the loops that skip dusk for some pictures still set it for the rest.
constexpr TimeOfDay ALL_HOURS[] = {TimeOfDay::day, TimeOfDay::dusk, TimeOfDay::night};

// Takes one kind round the compass at every hour, then her far model, then the distances at which
// others meet her, and last two sisters from other seeds.
void traffic(Berth& berth, const Kind& kind)
{
    const ShipModel& ship = berth.lay(kind.name, traffic_ship(kind.type, kind.length));
    for (TimeOfDay t : ALL_HOURS) {
        berth.set(t);
        berth.show("abeam", from(90, ship)), berth.show("bow", from(45, ship)),
            berth.show("stern", from(135, ship));
        // Set after berth.set() has lit the scene and after the three wide views, so only the
        // close pictures of the day get it.
        if (t == TimeOfDay::day)
            berth.scene.environment.sun.direction = {0.35, 0.2, 0.9};  // low, along her side
        berth.show("close", close(ship, 0.2, 0.4, 12));
        if (t == TimeOfDay::dusk) continue;
        berth.show("close-bow", close(ship, -0.05, 0.07, 12));
        berth.show("close-house", close(ship, 0.75, 0.85, 25));
        berth.show("close-stern", close(ship, 1.1, 0.95, 12));
    }
    berth.set(TimeOfDay::day);
    berth.show("below", below(ship));
    // Puts the far model at the distance of the near one's abeam picture, so that the two can be
    // compared.
    berth.view->show_far(true);
    berth.show("far", from(90, ship));
    for (TimeOfDay t : {TimeOfDay::day, TimeOfDay::night}) {
        berth.set(t);
        // Takes back the show_far(true) above, so the distant pictures are not tied to the far
        // model.
        berth.view->show_far(false);
        // The field of 7 degrees against 62 enlarges her about ten times: tan 31 / tan 3.5 is 9.8.
        berth.show("half-a-mile", from_a_bridge(0.5, 62)), berth.show("two-miles", from_a_bridge(2, 7));
    }
    for (unsigned seed : {1u, 2u}) {  // in other colours
        // lay() drops the first ship here, so nothing after this may use the reference taken at
        // the top.
        const ShipModel& sister = berth.lay(kind.name, traffic_ship(kind.type, kind.length, seed));
        berth.set(TimeOfDay::day);
        berth.show(fmt::format("seed{}", seed), from(70, sister));
    }
}

// The trainee's ship, from outside and from where he stands.
void own(Berth& berth, const char* name, const HullRecord& hull)
{
    const ShipModel& ship = berth.lay(name, own_ship(hull));
    const HouseFigures& f = ship.house;
    // A ship without a modelled bridge gets an eye 1.78 m above the bridge height and 1 m ahead of
    // the house front.
    glm::dvec3 eye = ship.bridge ? ship.bridge->eye : glm::dvec3(0, f.bridge_y + 1.78, f.front - 1);
    // Yaw counts to starboard and pitch upward, both in degrees; the minus is there because turn_y
    // turns the other way.
    auto from_bridge = [&](double yaw_, double pitch) {
        Camera c;
        c.fov = 62;
        c.pose = {turn_y(-yaw_ * SimMath::DEG) * turn_x(pitch * SimMath::DEG), eye};
        return c;
    };
    // Side is 1 for starboard and -1 for port. It mirrors both the place and the yaw, so 18 on the
    // port wing looks 18 degrees to port.
    auto on_wing = [&](double side, double yaw_, double pitch) {
        Camera c = from_bridge(yaw_ * side, pitch);
        if (ship.bridge) c.pose.position = ship.bridge->wing_eye * glm::dvec3(side, 1, 1);
        return c;
    };
    Camera keys = from_bridge(0, -21), forecastle;
    // Zooming divides the tangent of the half angle, not the angle: tan 31 / 3 is 0.200, which
    // gives a field of about 22.7 degrees and not 62 / 3.
    keys.fov = 2 * std::atan(std::tan(31 * SimMath::DEG) / 3) / SimMath::DEG;  // the lens zoomed 3 times
    forecastle.pose.position = {5, f.deck_y + 8, -0.5 * ship.hull.L + 24};
    forecastle.pose.basis = look(forecastle.pose.position, {0, f.deck_y + 2, -0.5 * ship.hull.L + 6});
    Camera anchor, boats;
    // The own ships shown here must have a hawse; it is read without a test.
    glm::dvec3 hawse = ship.hull.pt(ship.hawse->xl, ship.hawse->yk);
    // Goes 14 m out along the hull's own normal at the hawse, then 1 m up and 5 m aft, so the
    // camera stays clear of the flare whatever the bow's shape.
    anchor.pose.position = hawse + ship.hull.nrm(ship.hawse->xl, ship.hawse->yk) * 14. + glm::dvec3(0, 1, 5);
    anchor.pose.basis = look(anchor.pose.position, hawse);
    boats.pose.position = {22, f.bridge_y + 4, f.front + 48};
    boats.pose.basis = look(boats.pose.position, {0, f.deck_y + 6, f.front + 24});
    // One that crosses from starboard: at night her lights must show through the windows.
    auto crossing = std::make_shared<ShipTemplate>();
    crossing->near = build_ship(berth.looks, traffic_ship(ShipType::bulk, 180));
    // Stands in the berth's scene until this function returns, so she is there in all the pictures
    // below.
    ShipView other(berth.scene.root, crossing);
    // 230 m to starboard and 1300 m ahead puts her about 10 degrees on the starboard bow, inside
    // the view ahead.
    const Pose course{yaw(70), {230, 0, -1300}};
    other.place(course);
    other.signals.show(berth.looks, ColregLights::plan(other.light_ref(), NavStatus::underway));
    berth.set(TimeOfDay::day);
    for (int i = 0; i < 8; ++i) {  // 0.2 m apart: nothing may sparkle
        Camera c = from_bridge(0, -7);
        c.pose.position.z -= 0.2 * i;
        berth.show(fmt::format("step{}", i), c);
    }
    for (TimeOfDay t : ALL_HOURS) {
        berth.set(t);
        // berth.show() updates the lights of the berth's own view only, so the other ship's are
        // updated here, once an hour and for the camera that looks ahead.
        if (t != TimeOfDay::day) other.signals.update(course, -70, from_bridge(0, -7), 0, t);
        berth.show("ahead", from_bridge(0, -7));
        berth.show("port", from_bridge(-50, -7)), berth.show("starboard", from_bridge(50, -7));
        berth.show("consoles", from_bridge(0, -30)), berth.show("keys", keys, {1920, 1080});
        berth.show("aft", from_bridge(180, -14));
        berth.show("wing", on_wing(1, 18, -14)), berth.show("port-wing", on_wing(-1, 18, -14));
        berth.show("wing-aft", on_wing(1, 215, -20));
        // Dusk stops here: the pictures from outside are made by day and at night.
        if (t == TimeOfDay::dusk) continue;
        berth.show("forecastle", forecastle), berth.show("anchor", anchor), berth.show("boats", boats);
        berth.show("close-bow", close(ship, -0.05, 0.07, 12));
        berth.show("close-house", close(ship, 0.75, 0.85, 25));
        berth.show("close-stern", close(ship, 1.1, 0.95, 12));
    }
}

// Her deck and her sides close by, as she floats.
void deck(Berth& berth, const std::string& name, const HullRecord& hull)
{
    // The hull must come with a bridge, whose eye is read below without a test.
    const ShipModel& ship = berth.lay(name, own_ship(hull));
    // Her trim and her rise out of the water as one pose, used both for the ship and for every
    // camera in this function.
    const Pose afloat{turn_x(hull.trim_angle()), {0, hull.rise, 0}};
    berth.view->place(afloat);
    berth.set(TimeOfDay::day);
    // All in the ship's own frame. The sea stays at height 0 in the scene, so for a ship raised by
    // rise it lies at -rise here.
    const double B = ship.hull.B, bow = -ship.hull.L / 2, stern = -ship.hull.x_tr, y = ship.hull.fb(),
                 high = y + ship.hull.fc_h, water = -hull.rise;
    const glm::dvec3 eye = ship.bridge->eye;
    auto show = [&](const char* what, glm::dvec3 from, glm::dvec3 to, double fov) {
        Camera c;
        // Places are given in the ship's frame and carried through afloat, so a camera keeps its
        // place on deck when she trims or floats higher.
        c.fov = fov, c.pose = {look(afloat * from, afloat * to), afloat * from};
        // Needs the finished camera, so it comes after the pose and before the picture.
        berth.view->choose_gear(c, {});
        berth.show(what, c);
    };
    // Looks 7 degrees below the horizontal: 0.123 m down for each metre forward.
    show("by-eye", eye, eye + glm::dvec3(0, -std::tan(7 * SimMath::DEG), -1), 62);
    show("glasses", eye, {0, high, bow + 10}, 9);
    show("forecastle", {B / 2 + 6, high + 12, bow + 24}, {1, high, bow + 9}, 60);
    show("midships", {B / 2 + 18, y + 16, 20}, {0, y, -6}, 60);
    show("stern", {B / 2 + 14, y + 16, stern + 14}, {0, y + 2, stern - 10}, 60);
    // Distances from midships, positive toward the bow, unlike z, which falls toward it.
    const double marks[] = {0.465 * ship.hull.L, 6, -0.415 * ship.hull.L};
    const char* names[] = {"marks-bow", "marks-midships", "marks-stern"};
    for (int i = 0; i < 3; ++i) {  // from a boat
        // Heights on the hull count from the keel, and d - rise is where the water stands. With d
        // 14 and rise 6 the aim is at 9.5, which is 1.5 m above the water.
        const glm::dvec3 at = ship.hull.pt(marks[i], ship.hull.d - hull.rise + 1.5);
        show(names[i], {at.x + 7, water + 2, at.z + (i < 2 ? -2 : 2)}, at, 50);
    }
}

// Ships of boxes, and a room of boxes.
void simple(Berth& berth)
{
    // Puts a node in the scene for one picture and takes it out again, so the models never stand
    // together.
    auto show = [&](const char* what, std::unique_ptr<Node> node, glm::dvec3 from, glm::dvec3 to) {
        Node& n = berth.scene.root.add(std::move(node));
        Camera c;
        c.fov = 50, c.pose = {look(from, to), from};
        // Goes straight to the gallery because Berth::show() needs a view, and there is none here.
        berth.gallery.show(
            {.name = fmt::format("ships-simple-{}", what), .scene = &berth.scene, .camera = c});
        berth.scene.root.take(n);
    };
    // Clears away the last ship laid, who would otherwise stand among the boxes. The berth cannot
    // be set or shown after this until lay() is called again.
    berth.view.reset();
    light(berth.scene.environment, hours[0]);
    show("bulk", ShipBuilder::bulk_carrier(berth.looks, 225, 32.26, 14.45).node, {130, 40, -190}, {0, 5, 0});
    show("container", ShipBuilder::container_ship(260, 32.2, 11).node, {130, 45, -200}, {0, 10, 0});
    show("wheelhouse", ShipBuilder::wheelhouse_interior(32, {0, 21.7, 0}, -3), {1.5, 21.9, 4}, {0, 21.2, -3});
}

// Black against white, 200 pixels long, in no order: who knows ships can name them all.
void outlines(Gallery& gallery)
{
    ShipLooks looks(gallery.engine.folders.data);
    Scene scene;
    auto flat = [](Color c) {
        auto m = std::make_shared<Material>();
        m->albedo = c, m->vertex_color = false, m->unlit = true;
        return m;
    };
    // thin is a copy of the looks' line material, so turning it black leaves the shared one as it
    // was.
    MaterialPtr black = flat(BLACK), white = flat(WHITE), thin = std::make_shared<Material>(*looks.line);
    thin->albedo = BLACK, thin->vertex_color = false, thin->unlit = true;
    Environment& e = scene.environment;
    light(e, hours[0]);
    // Sky all round in white and no fog, so that nothing but the ships has a tone.
    e.sky->parameters = {{"zenith", WHITE}, {"horizon", WHITE}, {"ground", WHITE}}, e.fog = {};

    constexpr int COLUMNS = 5;
    std::vector<std::unique_ptr<ShipView>> views;
    Batch sea;
    for (size_t i = 0; i < std::size(kinds); ++i) {
        // Steps of 7 through 17 kinds meet each one once, since the numbers share no factor: 0, 7,
        // 14, 4, 11 and so on. With a count divisible by 7 some kinds would repeat and others be
        // left out.
        const Kind& kind = kinds[i * 7 % std::size(kinds)];
        // A kind that cannot be built leaves its place in the grid empty, as the place follows i.
        if (!builder_of(kind.type)) continue;
        auto ship = std::make_shared<ShipTemplate>();
        ship->near = build_ship(looks, traffic_ship(kind.type, kind.length));
        double high
            = ship->near.lights.mast_top.value_or(glm::dvec3(1)).y;  // under sail she is taller than long
        // Columns lie 250 apart around the middle and rows 170 apart from the top: i = 7 is column
        // 2, row 1, so x is 0 and y is 85.
        auto at = glm::dvec3(double(i % COLUMNS) - 2, 1.5 - double(i / COLUMNS), 0) * glm::dvec3(250, 170, 0);
        views.push_back(std::make_unique<ShipView>(scene.root, ship));
        // Turned side on, and scaled to 200 long unless that makes her higher than 125. A yacht of
        // 16 m with a mast of 20 gets 6.25 instead of 12.5.
        views.back()->place(
            {turn_y(-SimMath::PI / 2), at - glm::dvec3(0, 40, 0)}, std::min(200 / kind.length, 125 / high));
        views.back()->paint(black, thin), views.back()->stretch_ranges(8);
        // A white sheet in front of the hull, toward the camera. It is 64 high and centred 72
        // down, so its top lies at -40, just where the ship's waterline was put, and hides all
        // below it.
        sea.box(at + glm::dvec3(0, -72, 40), {240, 64, 1});
    }
    scene.root.add("Sea", mesh(sea.data())).material = white;
    Camera c;
    c.fov = 5;
    // Half the picture's height, 360, over the tangent of half the field gives about 8245 units of
    // distance. So far off and with so narrow a field, perspective hardly bends the outlines.
    c.pose.position = {0, -4.5, 360 / std::tan(2.5 * SimMath::DEG)};  // a unit is a pixel; the earth is round
    gallery.show({.name = "ships-outlines", .scene = &scene, .camera = c, .quality = {.samples = 4}});
}

}

void page_ships(Gallery& gallery)
{
    if (gallery.wants("ships-outlines")) outlines(gallery);
    // One berth serves all the pages below, each of which lays its own ships.
    Berth berth(gallery);
    for (const Kind& kind : kinds)
        if (builder_of(kind.type) && gallery.wants(fmt::format("ships-{}", kind.name))) traffic(berth, kind);
    const std::pair<const char*, HullRecord> ours[] = {{"own_bulk", Hulls::bulk_kamsarmax()},
        {"own_tanker", Hulls::tanker_vlcc()}, {"own_container", Hulls::container_kcs()}};
    for (auto& [name, hull] : ours)
        if (builder_of(hull.type) && gallery.wants(fmt::format("ships-{}", name))) own(berth, name, hull);
    for (ShipType type : {ShipType::bulk, ShipType::tanker, ShipType::container})
        for (Condition c : {Condition::loaded, Condition::ballast}) {
            const auto name
                = fmt::format("deck_{}{}", SHIP_TYPE(type), c == Condition::ballast ? "_ballast" : "");
            if (gallery.wants("ships-" + name)) deck(berth, name, Vessels::hull(type, c));
        }
    // Kept last, because it leaves the berth without a view.
    if (gallery.wants("ships-simple")) simple(berth);
}

#pragma once
#include "engine/scene/node.h"
#include "scenes/ships/ship_model.h"
#include "scenes/ships/signals.h"

// A built ship that any number of copies can show; they share her meshes.
struct ShipTemplate {
    ShipModel near, far;
};

// One ship in the scene.
//
//     ShipView view(scene.root, ship);   // shared_ptr<const ShipTemplate>
//     view.place(pose, length / ship->near.hull.L);
//     view.signals.show(looks, ColregLights::plan(view.light_ref(), NavStatus::anchored));
//     view.burn(LocalLight::Use::house, night);
//     view.turn(PartId::rudder, turn_y(angle));
class ShipView {
public:
    ShipView(Node& parent, std::shared_ptr<const ShipTemplate>);
    ~ShipView();
    ShipView(const ShipView&) = delete;

    void place(const Pose&, double scale = 1);
    void show_far(bool);  // the model for a ship of a few pixels
    // The far model once a pixel covers more metres, and of the near one the light parts; 0: never.
    void choose_model(const Camera&, int picture_height, double far, double light = 0);
    void stretch_ranges(double);  // 8 under binoculars

    // How much of the own ship's gear is drawn, by where the eye is and how far it looks.
    struct GearSight {
        double metres = 75;  // from her hull as far as which it is drawn in full, to an eye without glasses
        bool eased = false;  // light even close by, but for what one looks at through glasses
        bool small = false;  // and so are her other parts, unless one stands among them
        double end = 0;      // m from her hull where it ends, and all that is fine; 0: never
    };
    void choose_gear(const Camera&, const GearSight&);
    void call_on_deck(bool men);

    // From there only what faces the eye is drawn.
    void seen_from(Aboard);

    // How much of her hides the rest from where the eye is: that is drawn by its depth first.
    enum class Before { nothing, room, steel };
    void stands_before(Before, const ShipLooks&);

    Node* part(PartId, int nth = 0);       // null if she has none
    void turn(PartId, const glm::dmat3&);  // all parts of the kind, about their pivots
    void trim_sails(double wind);          // degrees off her bow from which she feels it
    Node& show(
        const ScreenPlace&, MaterialPtr);  // a page on a display of her bridge, in front of its dark glass
    void paint(const MaterialPtr& all, const MaterialPtr& lines);  // over what she is made of
    void burn(LocalLight::Use, double share);
    void work_lights(const Camera*);  // a tug's; each frame while they burn, then null
    LightRef light_ref() const;       // in true metres

    const ShipModel& model() const { return ship->near; }
    Node& node;  // her place, in true metres: for what doesn't grow with her
    ShipSignals signals;

private:
    void fill(Node&, const ShipModel&);
    void lighten(bool);  // what isn't gear
    std::shared_ptr<const ShipTemplate> ship;
    Node &body, &near, &far;  // body: scaled
    Node* work = nullptr;     // has the work lights
    double scale = 1;
    int lee = -1;  // on which side her sails are
    bool shows_far = false, lightened = false;
    bool light_gear = false, no_gear = false, no_room = false, on_deck = true;
    Table<LocalLight::Use, float> burning;  // 0..1
    Before before = Before::nothing;
    Node* large = nullptr;  // faces of her room
};

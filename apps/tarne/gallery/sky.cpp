// The sky by itself: clouds of every cover, low sun, stars and the moon.
#include "engine/scene/scene.h"
#include "pages.h"
#include "scenes/sea/sky_rig.h"

void page_sky(Gallery& gallery)
{
    // One sky and how to look at it: up is the height of the view in degrees and fov its field.
    struct Case {
        const char* name;
        TimeOfDay tod;
        double cover, wind, vis, up, fov;
        double minutes = 0;  // after the exercise's hour
    };
    const Case skies[] = {
        {"clear", TimeOfDay::day, 0, 4, 0, 18, 60},
        {"fair", TimeOfDay::day, 0.25, 12, 0, 18, 60},
        {"half", TimeOfDay::day, 0.5, 20, 0, 18, 60},
        {"broken", TimeOfDay::day, 0.8, 30, 0, 18, 60},
        {"overcast", TimeOfDay::day, 1, 30, 0, 18, 60},
        {"overhead", TimeOfDay::day, 0.5, 12, 0, 75, 60},
        {"fog", TimeOfDay::day, 1, 5, 0.7, 18, 60},
        {"dusk", TimeOfDay::dusk, 0.3, 12, 0, 14, 60},
        {"night", TimeOfDay::night, 0.1, 8, 0, 30, 60},
        {"moon", TimeOfDay::night, 0.2, 8, 0, 0, 7},
    };
    for (const Case& s : skies) {
        std::string name = std::string("sky-") + s.name;
        if (!gallery.wants(name)) continue;
        // A new rig and scene for each case, so no sky carries over into the next.
        SkyRig rig(gallery.engine.folders.data);
        Scene scene;
        SkyState state{.epoch = Celestial::epoch(Celestial::OPEN_SEA, s.tod),
            .time = s.minutes * 60,
            .wind_kn = s.wind,
            .wind_from = 45,
            .vis_nm = s.vis,
            .cover = s.cover};
        rig.apply(state, scene.environment);
        Camera camera;
        camera.fov = s.fov;
        camera.pose.position = {0, 25, 0};
        // Read only after rig.apply(), which is given the hour these directions depend on.
        dvec3 to = s.tod == TimeOfDay::night ? rig.moon_dir : rig.sun_dir;
        // North is -z, so a direction of (1, 0, 0) gives a bearing of 90 degrees.
        double bearing = std::atan2(to.x, -to.z), height = s.up * SimMath::DEG;
        // A narrow field, here the moon's 7 degrees, aims straight at the body and ignores up.
        // Wider views turn aside from it, 12 degrees at dusk and 75 otherwise.
        if (s.fov < 10)
            height = std::asin(to.y);
        else
            bearing += (s.tod == TimeOfDay::dusk ? 12 : 75) * SimMath::DEG;
        camera.pose.basis = turn_y(-bearing) * turn_x(height);
        rig.update(0, state.time, state.pos, camera.pose.position, scene.environment);
        // Set after apply() and update(), which both work on the environment, so that this value
        // is the one in the picture.
        scene.environment.exposure = s.tod == TimeOfDay::day ? 1.12f : s.tod == TimeOfDay::dusk ? 2.2f : 1.6f;
        gallery.show({.name = name, .scene = &scene, .camera = camera});
    }
}

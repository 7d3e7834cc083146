#pragma once
#include "engine/engine.h"
#include <filesystem>
#include <string>
#include <vector>

// One picture of the gallery: a scene, 2D over it, or 2D alone.
struct GalleryPicture {
    std::string name;  // its file, without ".png"; begins with its page's name
    Scene* scene = nullptr;
    Camera camera;
    ViewQuality quality;
    glm::ivec2 size{1280, 720};
    std::function<void(double seconds, Camera&)> move = nullptr;  // what changes; called before each frame
    std::function<void(View&)> over = nullptr;                    // 2D, into view.picture
    int frames = 1;                                               // of 1/30 s, before it is written
};

// Writes pictures as PNGs; in a window it shows each until a key is pressed.
class Gallery {
public:
    Gallery(Engine& e, std::filesystem::path f, std::vector<std::string> o)
        : engine(e)
        , folder(std::move(f))
        , only(std::move(o))
    {
    }
    void show(const GalleryPicture&);
    bool wants(std::string_view name) const;  // a page, a picture, or the beginning of several

    Engine& engine;

private:
    std::filesystem::path folder;  // empty: in the window
    std::vector<std::string> only;
};

// A page is one entry of `pages` in pages.h and one file beside it.
struct GalleryPage {
    std::string_view name;
    void (*draw)(Gallery&);
};

// Draws those named, or all: pages ("ships") or pictures by their beginning ("ships-coaster"). False when
// there is no page of a name.
bool run_gallery(Engine&, const std::filesystem::path& folder, const std::vector<std::string>& only);

#pragma once
#include "engine/canvas/layer.h"

// Canvases laid over each other, kept as one picture. Only what has changed is drawn anew: where a processor
// draws, that takes a third of the time.
class KeptPicture {
public:
    struct Piece {
        const Canvas* canvas;
        int drawing;  // its number: another looks different
        glm::ivec2 at;
        Rect clip;
        Color tint;
        bool operator==(const Piece&) const = default;
    };

    void draw(std::span<const Piece>, glm::ivec2 pixels);  // into the bound framebuffer

private:
    void resize(glm::ivec2 pixels);
    void compare(std::span<const Piece>);
    void soil(const Rect&);
    void paint(std::span<const Piece>, const Rect&);
    void cover();

    glm::ivec2 size{0, 0};
    TexturePtr texture;
    gl::Framebuffer picture;
    std::vector<Piece> shown;
    std::vector<Rect> boxes, before;  // where each of them lies
    std::vector<Rect> changed;
    Layer patch, whole;
    Canvas tiles;
};

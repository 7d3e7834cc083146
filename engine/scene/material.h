#pragma once
#include "base/image.h"
#include "engine/scene/parameters.h"

// An image on its way to a surface. Plain data, made on any thread; uploaded when first drawn.
struct Texture {
    Image image;  // one of the two
    FloatImage floats;
    bool color = true;    // its values are sRGB; false for data such as slopes or heights
    bool mipmaps = true;  // with them also the anisotropic filter, where that is cheap
    bool repeat = true;
    bool smooth = true;
    bool keep = false;     // its pixels stay readable after the upload
    unsigned version = 0;  // add 1 after writing the pixels (with `keep`)

    std::shared_ptr<struct GpuTexture> gpu;  // the renderer's; a canvas page brings its own and no pixels

    Texture() = default;
    explicit Texture(Image);
    explicit Texture(FloatImage);  // data, without mipmaps
};

using TexturePtr = std::shared_ptr<Texture>;

// What a surface is made of. Shared by pointer: equal mesh and material on many nodes become one draw, so
// make one and keep it. All values may be written later.
struct Material {
    enum class Blend { opaque, cut, alpha, add };  // cut: gone where alpha < threshold
    enum class Facing { none, camera, about_y };   // turns toward the eye; about_y stays upright

    Color albedo{1, 1, 1, 1};
    bool vertex_color = true;  // times the vertex's colour, and always times the instance's
    float roughness = 0.8f, metallic = 0, specular = 0.5f;
    TexturePtr texture;

    Color emission{0, 0, 0, 1};
    float emission_energy = 1;
    TexturePtr emission_texture;  // added to the emission colour
    const float* glow = nullptr;  // one factor for the emission of many materials; must outlive them

    Blend blend = Blend::opaque;
    float threshold = 0.5f;
    bool two_sided = false;
    bool unlit = false;
    bool depth_test = true, depth_write = true;  // what blends never writes depth
    bool fog = true;
    int priority = 0;  // -3 (first) to 1 (last) among what blends, and among the rest
    Facing facing = Facing::none;
    bool constant_size = false;  // on screen, as lamps are; with a facing

    ProgramPtr program;  // null: the plain one
    Parameters parameters;

    unsigned seen = 0, order = 0;  // the renderer's: the frame that met it last, and as which
};

using MaterialPtr = std::shared_ptr<Material>;

#pragma once
#include "engine/render/gl_names.h"
#include "engine/scene/material.h"
#include <filesystem>
#include <map>
#include <memory>
#include <set>

// Texture units that every program shares; its own textures take those from OWN on.
enum Unit : int { ALBEDO, EMISSION, SHADOWS, SKY_MAP, SKY_AMBIENT, LIGHT_TILES, OWN };

// A compiled program and where its values go.
struct Linked {
    gl::Program id;
    int node, projection, vertex_color, albedo, finish, emission, threshold, has_fog, fade, textured;

    struct Uniform {
        std::string name;
        int at;
        unsigned type;
        int size;  // of an array
        int unit;  // of a texture
    };
    std::vector<Uniform> own;
    std::set<std::string, std::less<>> declared;  // also those that the compiler found unused
};

// Finds the texts in shaders/ and compiles each program once for each way in which it is drawn.
class Programs {
public:
    enum Pass { COLOR, SHADOW };

    // What lights meshes. They are made for just that: a processor works out all that stands in a program,
    // also behind an `if`, and so what is 0 costs as much as what shines.
    struct Lit {
        uint8_t cascades = 4;  // of the sun's shadows
        bool moon = true, flash = true, lamps = true, banks = true;
        bool plain = false;   // what few see is left out
        bool fitted = false;  // each for just the materials that it draws
        bool operator==(const Lit&) const = default;
    };

    explicit Programs(std::filesystem::path shaders);

    const Linked& mesh(const Material&, Pass, bool fades = false);
    const Linked& sky(const Material&);
    // Over the whole picture, unless another vertex text is named.
    const Linked& screen(
        std::string_view file, std::string_view program = "", std::string_view vertex = "screen_vertex");

    void set_lit(const Lit&);

    // Hands the program its values. A value that it doesn't declare is a slip of ours: it is logged, and
    // counted.
    void apply(const Linked&, const Parameters* own, const Parameters* shared);
    int unknown_names = 0;

private:
    std::string text(const std::string& file, const std::string& program, int depth = 0);
    const Linked& link(const std::string& key, const std::string& vertex, const std::string& fragment,
        const std::string& head, const std::string& program);

    unsigned absent(const Material&);
    std::string world(const Material&, const Lit&, unsigned absent) const;

    std::filesystem::path folder;
    Lit lit;
    std::map<std::string, std::string> files;
    std::map<std::string, std::unique_ptr<Linked>, std::less<>> linked;
    struct Found {
        std::string name;
        const Linked* linked = nullptr;
    };
    std::map<std::pair<const ::Program*, int>, Found> by_material;
    std::map<std::string, std::map<std::string, const Linked*, std::less<>>, std::less<>> by_file;
    std::map<std::string, std::vector<std::string>, std::less<>> seldom;  // by program
    std::set<std::string> complained;
};

#pragma once
#include "base/color.h"
#include "engine/scene/mesh_data.h"
#include <glm/vec2.hpp>
#include <numbers>
#include <span>
#include <vector>

using Ring = std::vector<glm::dvec3>;  // a closed line; the last point joins the first

// Builds a mesh from quads, boxes, outlines and lofts, on any thread. Metres, y up, a bow toward -z. Each
// face is seen from the side toward which its normals point. Ships, wheelhouse and harbour all build like
// this:
//
//     enum Role : uint8_t { paint, deck, glass };   // the builder's own keys
//
//     Batch b;                                      // a batch for each node: "Structure", "Fittings" …
//     b.auto_bevel = 0.04;                          // boxes thick enough get softened edges
//     b.key = deck, b.col = DECK_RED;               // for all that follows
//     b.box({0, 12.5, -40}, {18, 1.2, 11});
//     b.key = paint, b.col = WHITE;
//     b.cyl({0, 13, -40}, {0, 24, -40}, 0.4, 0.25, 12);
//     b.xf = {turn_y(0.2), {6, 13, -52}};           // a part in a frame of its own
//     winch(b);
//     b.xf = {};
//     ship.add("Fittings", mesh(b.data(materials)));
//
// `materials` has an entry a key. Keys of the same material become one surface and so one draw; its program
// tells them apart by Vertex::role, which holds the key.
struct Batch {
    uint8_t key = 0;
    Color col{1, 1, 1};
    Pose xf;

    double uvs = 0.12;      // texture units a metre: a texture repeats every 8.33 m
    bool hull_uv = false;   // instead: one texture over 51.2 m of a ship's length and 25.6 m of her height,
    double huv_top = 26;    // from this height downwards
    double auto_bevel = 0;  // m, for box(); 0: none
    bool coarse = false;    // no bevels and half the segments, for a model seen from afar

    // Boxes. The columns of `basis` are their axes; without `bottom` they stand on something.
    void box(glm::dvec3 center, glm::dvec3 size, const glm::dmat3& basis = glm::dmat3(1), bool bottom = true);
    void bbox(glm::dvec3 center, glm::dvec3 size, double r = 0.05, const glm::dmat3& basis = glm::dmat3(1),
        bool bottom = true);  // bevelled by r

    // Round parts between two points or about one.
    void cyl(glm::dvec3 p0, glm::dvec3 p1, double r0, double r1, int seg = 8, bool caps = true);
    void bcyl(glm::dvec3 p0, glm::dvec3 p1, double r0, double r1, int seg = 12, double bev = 0.02,
        bool caps = true);
    void bar(glm::dvec3 p0, glm::dvec3 p1, double w = 0.05);  // a square rod
    void torus(glm::dvec3 c, glm::dvec3 axis, double big_r, double small_r, int seg = 20, int tube = 6);
    void ball(glm::dvec3 c, double r, int seg = 10, int rings = 5, double lat0 = -std::numbers::pi / 2,
        double lat1 = std::numbers::pi / 2);

    // A rail, a wire, a rope: it turns toward the eye and is never thinner than a pixel, but fades instead.
    // For a material whose program is "line" and which blends.
    void line(glm::dvec3 p0, glm::dvec3 p1, double w = 0.05);

    // An outline of points (z, y), without dents, from x0 to x1 with edges rounded by r; `cols` may colour
    // each side. Without rounding it stays open at its ends.
    void prism(std::span<const glm::dvec2> pts, double x0, double x1, double r = 0.02,
        std::span<const Color> cols = {}, bool caps = true);

    // A skin over rings of equal length, and a lid on a ring without dents.
    void loft(std::span<const Ring> rings, bool cap0 = false, bool cap1 = false);
    void cap(const Ring& ring, glm::dvec3 nh);

    // Flat faces; `nh` says roughly which way they look. Those without an area are left out.
    void quad(glm::dvec3 a, glm::dvec3 b, glm::dvec3 c, glm::dvec3 e, glm::dvec3 nh);
    void tri(glm::dvec3 a, glm::dvec3 b, glm::dvec3 c, glm::dvec3 nh);
    void quad_uv(glm::dvec3 a, glm::dvec3 b, glm::dvec3 c, glm::dvec3 e, glm::dvec3 nh, glm::dvec2 ua,
        glm::dvec2 ub, glm::dvec2 uc, glm::dvec2 ue);

    // Vertices of one's own, for smooth skins. An index holds for the key under which it was made.
    uint32_t vtx(glm::dvec3 p, glm::dvec3 nm);
    void quad_i(uint32_t a, uint32_t b, uint32_t c, uint32_t e);
    void tri_i(uint32_t a, uint32_t b, uint32_t c);

    // Without materials: one surface, drawn with the node's.
    MeshData data(std::span<const MaterialPtr> materials = {}) const;

    struct Surf {
        uint8_t key;
        std::vector<Vertex> vertices;
        std::vector<uint32_t> indices;
    };
    std::vector<Surf> surfs;  // a key each, in the order of their first use

private:
    Surf& surf();
    int segments(int seg) const { return coarse && seg > 5 ? (seg + 1) / 2 : seg; }
};

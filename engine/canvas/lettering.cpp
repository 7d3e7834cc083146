/*
 * Turns a line of text into flat triangles, measured in heights of a capital. The line is shaped
 * into glyphs, each glyph's outlines are put in place and united by Clipper in whole numbers, and
 * the resulting tree of outlines, holes and islands is walked by fill(), which triangulates every
 * outline together with its holes.
 */
#include "base/triangulate.h"
#include "engine/canvas/typeface.h"
#include <polyclipping/clipper.hpp>

namespace {

constexpr double FINE = 1 << 20;  // whole numbers in a capital's height

void fill(const ClipperLib::PolyNode& outer, Lettering& to)
{
    std::vector<glm::dvec2> points;
    std::vector<uint32_t> holes;
    auto add = [&](const ClipperLib::Path& path) {
        for (auto& p : path) points.emplace_back(double(p.X) / FINE, double(p.Y) / FINE);
    };
    add(outer.Contour);
    for (auto* hole : outer.Childs) {
        holes.push_back(uint32_t(points.size()));
        add(hole->Contour);
        // An outline inside a hole is solid again, as in a ring around a dot, and is filled as a
        // shape of its own.
        for (auto* island : hole->Childs) fill(*island, to);
    }
    // Read only after the loop: the islands have appended their points by then, and an earlier
    // value would point at theirs.
    const uint32_t base = uint32_t(to.points.size());
    const auto triangles = triangulate(points, holes);
    for (size_t i = 0; i < triangles.size(); i += 3)  // the other way round: clockwise
        to.triangles.insert(
            to.triangles.end(), {base + triangles[i], base + triangles[i + 2], base + triangles[i + 1]});
    to.points.insert(to.points.end(), points.begin(), points.end());
}

}

Lettering lettering(const Font& font, std::string_view text, int steps)
{
    Lettering result;
    const double em = 1 / font.capital(1);
    const auto line = typeface::shape(font, text);
    for (auto& g : line->glyphs) {
        const glm::dvec2 at{g.x * em + g.letter * font.tracking, g.y * em};
        // A second glyph of letter 0 finds one start already there and adds none.
        if (result.starts.size() <= g.letter) result.starts.push_back(at.x);
        // The strokes of a variable font lie over each other; one outline comes of them.
        ClipperLib::Clipper clipper;
        for (auto& outline : typeface::outlines(g, steps)) {
            ClipperLib::Path path;
            for (glm::dvec2 p : outline) {
                // Clipper works on integers; fill() divides by FINE again.
                const glm::dvec2 q = (at + p * em) * FINE;
                path.emplace_back(ClipperLib::cInt(q.x), ClipperLib::cInt(q.y));
            }
            clipper.AddPath(path, ClipperLib::ptSubject, true);
        }
        ClipperLib::PolyTree tree;
        clipper.Execute(ClipperLib::ctUnion, tree, ClipperLib::pftNonZero, ClipperLib::pftNonZero);
        for (auto* outer : tree.Childs) fill(*outer, result);
    }
    result.width = line->units(font, em);
    return result;
}

#include "engine/canvas/typeface.h"
#include "base/log.h"
#include "base/text.h"
#include <algorithm>
#include <array>
#include <cassert>
#include <cmath>
#include <cstring>
#include <fstream>
#include <ft2build.h>
#include <hb-ot.h>
#include <iterator>
#include <mutex>
#include <unordered_map>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_MULTIPLE_MASTERS_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace typeface {
namespace {

    constexpr const char* files[] = {
        "OpenSans-VF.ttf",
        "Montserrat-VF.ttf",
        "Cinzel-VF.ttf",
        "OpenSansExt-VF.ttf",
        "DejaVuSans-Signs.ttf",
        "NotoSansSymbols2-Signs.ttf",
    };
    constexpr int FILES = std::size(files), SIGNS = 3;  // from there on they only help out

    struct File {
        std::string bytes;
        hb_face_t* face = nullptr;
        float lightest = 400, boldest = 400;  // equal where the file has one weight only
    };

    // A file at one weight. FreeType keeps the weight in its face, so each has its own.
    struct Cut {
        int file;
        float weight;
        hb_font_t* shaper;
        FT_Face face;
    };

    struct HashText {
        using is_transparent = void;
        size_t operator()(std::string_view s) const { return std::hash<std::string_view>()(s); }
    };
    using Lines = std::unordered_map<std::string, std::shared_ptr<const Line>, HashText, std::equal_to<>>;

    class Library {
    public:
        Library() { FT_Init_FreeType(&ft), FT_Stroker_New(ft, &stroker); }
        ~Library() { close(), FT_Stroker_Done(stroker), FT_Done_FreeType(ft); }

        void open(const std::filesystem::path& where) { close(), folder = where; }

        std::shared_ptr<const Line> shape(const Font&, std::string_view text);
        Cut& cut(int file, float weight);
        bool has(int file, const Font&, hb_codepoint_t letter);
        int best_file(const Font&, hb_codepoint_t letter);

        std::mutex mutex;
        std::vector<Cut> cuts;
        FT_Library ft;
        FT_Stroker stroker;
        std::array<Metrics, FILES> metrics;

    private:
        void close();
        File& file(int i);
        void shape_run(Line&, const Font&, int file, std::string_view text, size_t from, size_t to);

        std::filesystem::path folder = "assets/fonts";
        std::array<File, FILES> loaded;
        hb_buffer_t* buffer = hb_buffer_create();
        Lines recent, older;  // a text unused while `recent` fills up is forgotten
        std::string key;
    };

    Library& library()
    {
        static Library l;
        return l;
    }

    void Library::close()
    {
        for (Cut& c : cuts) hb_font_destroy(c.shaper), FT_Done_Face(c.face);
        cuts.clear();
        for (File& f : loaded) hb_face_destroy(f.face), f = {};
        recent.clear(), older.clear();
    }

    File& Library::file(int i)
    {
        File& f = loaded[i];
        if (f.face) return f;
        std::ifstream in(folder / files[i], std::ios::binary);
        f.bytes.assign(std::istreambuf_iterator<char>(in), {});
        hb_blob_t* blob
            = hb_blob_create(f.bytes.data(), f.bytes.size(), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
        f.face = hb_face_create(blob, 0);  // an empty face when the file can't be read
        hb_blob_destroy(blob);
        if (!hb_face_get_glyph_count(f.face)) log_warning("no font in {}", (folder / files[i]).string());
        hb_ot_var_axis_info_t weight;
        if (hb_ot_var_find_axis_info(f.face, HB_TAG('w', 'g', 'h', 't'), &weight))
            f.lightest = weight.min_value, f.boldest = weight.max_value;
        return f;
    }

    Cut& Library::cut(int i, float weight)
    {
        File& f = file(i);
        weight = std::clamp(std::round(weight), f.lightest, f.boldest);
        for (Cut& c : cuts)
            if (c.file == i && c.weight == weight) return c;
        assert(cuts.size() < 255);

        Cut c{i, weight, hb_font_create(f.face), nullptr};
        hb_variation_t wght{HB_TAG('w', 'g', 'h', 't'), weight};
        hb_font_set_variations(c.shaper, &wght, 1);
        if (FT_New_Memory_Face(ft, (const FT_Byte*)f.bytes.data(), FT_Long(f.bytes.size()), 0, &c.face))
            c.face = nullptr;
        if (c.face && f.lightest < f.boldest) {
            FT_Fixed at = FT_Fixed(weight * 65536);
            FT_Set_Var_Design_Coordinates(c.face, 1, &at);
        }
        return cuts.emplace_back(c);
    }

    bool Library::has(int i, const Font& font, hb_codepoint_t letter)
    {
        hb_codepoint_t glyph;
        return hb_font_get_nominal_glyph(cut(i, font.weight).shaper, letter, &glyph);
    }

    // The first of the font's own file, the plain one and the signs that has the letter.
    int Library::best_file(const Font& font, hb_codepoint_t letter)
    {
        hb_codepoint_t glyph;
        auto has
            = [&](int i) { return hb_font_get_nominal_glyph(cut(i, font.weight).shaper, letter, &glyph); };
        if (has(int(font.face))) return int(font.face);
        if (has(0)) return 0;
        for (int i = SIGNS; i < FILES; ++i)
            if (has(i)) return i;
        return int(font.face);
    }

    void Library::shape_run(
        Line& line, const Font& font, int i, std::string_view text, size_t from, size_t to)
    {
        hb_buffer_clear_contents(buffer);
        hb_buffer_add_utf8(buffer, text.data(), int(text.size()), unsigned(from), int(to - from));
        hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
        hb_buffer_guess_segment_properties(buffer);
        const hb_feature_t features[] = {
            {HB_TAG('l', 'i', 'g', 'a'), font.tracking == 0, 0, unsigned(-1)},
            {HB_TAG('t', 'n', 'u', 'm'), font.equal_figures, 0, unsigned(-1)},
        };
        Cut& c = cut(i, font.weight);
        hb_shape(c.shaper, buffer, features, std::size(features));

        unsigned n;
        const hb_glyph_info_t* info = hb_buffer_get_glyph_infos(buffer, &n);
        const hb_glyph_position_t* pos = hb_buffer_get_glyph_positions(buffer, &n);
        const float em = 1.f / hb_face_get_upem(hb_font_get_face(c.shaper));
        for (unsigned k = 0; k < n; ++k) {
            if (line.glyphs.empty() || line.glyphs.back().at != info[k].cluster) ++line.letters;
            line.glyphs.push_back({uint16_t(info[k].codepoint), uint8_t(&c - cuts.data()),
                line.width + pos[k].x_offset * em, pos[k].y_offset * em, line.letters - 1, info[k].cluster});
            line.width += pos[k].x_advance * em;
        }
    }

    std::shared_ptr<const Line> Library::shape(const Font& font, std::string_view text)
    {
        const uint16_t weight = uint16_t(std::lround(font.weight));
        const char head[] = {char(font.face), char(weight >> 8), char(weight),
            char(font.equal_figures + 2 * (font.tracking != 0))};
        key.assign(head, sizeof head).append(text);
        if (auto i = recent.find(key); i != recent.end()) return i->second;
        if (recent.size() >= 4096) older = std::move(recent), recent.clear();
        if (auto i = older.find(key); i != older.end()) return recent.emplace(key, i->second).first->second;

        auto line = std::make_shared<Line>();
        int current = -1;
        size_t start = 0;
        for (std::string_view rest = text; !rest.empty();) {
            const size_t here = text.size() - rest.size();
            const char32_t u = next_char(rest);
            bool joins
                = u == ' ' || (u >= 0x300 && u < 0x370) || (u >= 0xfe00 && u < 0xfe10);  // to what it follows
            int f = joins && current >= 0 && has(current, font, u) ? current : best_file(font, u);
            if (f != current && current >= 0)
                shape_run(*line, font, current, text, start, here), start = here;
            current = f;
        }
        if (current >= 0) shape_run(*line, font, current, text, start, text.size());
        return recent.emplace(key, std::move(line)).first->second;
    }

}

std::shared_ptr<const Line> shape(const Font& font, std::string_view text)
{
    Library& l = library();
    std::lock_guard lock(l.mutex);
    return l.shape(font, text);
}

Metrics metrics(Typeface face)
{
    Library& l = library();
    std::lock_guard lock(l.mutex);
    Metrics& m = l.metrics[size_t(face)];
    if (m.ascent) return m;
    hb_font_t* f = l.cut(int(face), 400).shaper;
    auto ems = [&](hb_ot_metrics_tag_t tag) {
        hb_position_t v = 0;
        hb_ot_metrics_get_position_with_fallback(f, tag, &v);
        return float(v) / float(hb_face_get_upem(hb_font_get_face(f)));
    };
    return m = {ems(HB_OT_METRICS_TAG_HORIZONTAL_ASCENDER), -ems(HB_OT_METRICS_TAG_HORIZONTAL_DESCENDER),
               ems(HB_OT_METRICS_TAG_CAP_HEIGHT)};
}

void draw(const Glyph& glyph, const Look& look, Picture& out)
{
    out.w = out.h = 0;
    Library& l = library();
    std::lock_guard lock(l.mutex);
    FT_Face face = l.cuts[glyph.cut].face;
    if (!face) return;
    FT_Set_Char_Size(face, 0, FT_F26Dot6(look.pixels * 64), 72, 72);
    const int load = look.upright ? FT_LOAD_TARGET_LIGHT | FT_LOAD_FORCE_AUTOHINT : FT_LOAD_NO_HINTING;
    if (FT_Load_Glyph(face, glyph.id, load | FT_LOAD_NO_BITMAP)
        || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return;
    FT_Outline_Translate(&face->glyph->outline, FT_Pos(look.shift * 64), 0);
    FT_Glyph g;
    if (FT_Get_Glyph(face->glyph, &g)) return;
    if (look.outline > 0) {
        FT_Stroker_Set(
            l.stroker, FT_Fixed(look.outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&g, l.stroker, false, true);
    }
    if (!FT_Glyph_To_Bitmap(&g, FT_RENDER_MODE_NORMAL, nullptr, true)) {
        auto* b = FT_BitmapGlyph(g);
        out.w = int(b->bitmap.width), out.h = int(b->bitmap.rows);
        out.left = b->left, out.top = b->top;
        out.coverage.resize(size_t(out.w) * out.h);
        for (int y = 0; y < out.h; ++y)
            std::memcpy(
                &out.coverage[size_t(y) * out.w], b->bitmap.buffer + ptrdiff_t(y) * b->bitmap.pitch, out.w);
    }
    FT_Done_Glyph(g);
}

namespace {

    // Gathers an outline as FreeType takes it apart, curves as chords.
    struct Walk {
        std::vector<std::vector<glm::dvec2>> lines;
        double em;
        int steps;

        glm::dvec2 at(const FT_Vector* v) const { return {double(v->x) / em, double(v->y) / em}; }
        template <class Curve> int bend(Curve curve)
        {
            for (int i = 1; i <= steps; ++i) lines.back().push_back(curve(double(i) / steps));
            return 0;
        }
    };

}

std::vector<std::vector<glm::dvec2>> outlines(const Glyph& glyph, int steps)
{
    static const FT_Outline_Funcs walk{
        [](const FT_Vector* to, void* w) {
            return static_cast<Walk*>(w)->lines.push_back({static_cast<Walk*>(w)->at(to)}), 0;
        },
        [](const FT_Vector* to, void* w) {
            return static_cast<Walk*>(w)->lines.back().push_back(static_cast<Walk*>(w)->at(to)), 0;
        },
        [](const FT_Vector* mid, const FT_Vector* to, void* user) {
            auto& w = *static_cast<Walk*>(user);
            const glm::dvec2 a = w.lines.back().back(), b = w.at(mid), c = w.at(to);
            return w.bend(
                [&](double t) { return a * ((1 - t) * (1 - t)) + b * (2 * t * (1 - t)) + c * (t * t); });
        },
        [](const FT_Vector* m1, const FT_Vector* m2, const FT_Vector* to, void* user) {
            auto& w = *static_cast<Walk*>(user);
            const glm::dvec2 a = w.lines.back().back(), b = w.at(m1), c = w.at(m2), d = w.at(to);
            return w.bend([&](double t) {
                const double u = 1 - t;
                return a * (u * u * u) + b * (3 * u * u * t) + c * (3 * u * t * t) + d * (t * t * t);
            });
        },
        0, 0};
    Library& l = library();
    std::lock_guard lock(l.mutex);
    FT_Face face = l.cuts[glyph.cut].face;
    if (!face || FT_Load_Glyph(face, glyph.id, FT_LOAD_NO_SCALE)) return {};
    Walk w{{}, double(face->units_per_EM), std::max(steps, 1)};
    FT_Outline_Decompose(&face->glyph->outline, &walk, &w);
    return std::move(w.lines);
}

}

void set_font_folder(const std::filesystem::path& folder)
{
    std::lock_guard lock(typeface::library().mutex);
    typeface::library().open(folder);
}

#include "base/file.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include <fmt/format.h>

using namespace ShellUI;

namespace {

struct Component {
    const char *name, *holder, *license;
};

// clang-format off
constexpr Component COMPONENTS[] = {
    {"Clipper",          "Angus Johnson",                                        "BSL-1.0"},
    {"{fmt}",            "Victor Zverovich",                                     "MIT"},
    {"Flite",            "Language Technologies Institute, Carnegie Mellon University", "BSD-style"},
    {"FreeType",         "David Turner, Robert Wilhelm, Werner Lemberg",         "FTL"},
    {"GLM",              "G-Truc Creation",                                      "MIT"},
    {"HarfBuzz",         "Google, Inc., Red Hat, Inc. and others",               "MIT"},
    {"JSON for Modern C++", "Niels Lohmann",                                     "MIT"},
    {"libjpeg-turbo",    "D. R. Commander, the Independent JPEG Group and others", "IJG, BSD-3-Clause"},
    {"libpng",           "Glenn Randers-Pehrson and the PNG authors",            "libpng-2.0"},
    {"Ogg, Vorbis",      "Xiph.Org Foundation",                                  "BSD-3-Clause"},
    {"SDL",              "Sam Lantinga",                                         "Zlib"},
    {"zlib",             "Jean-loup Gailly, Mark Adler",                         "Zlib"},
    {"Zstandard",        "Yann Collet, Facebook, Inc.",                          "BSD-3-Clause"},
};

// Packaged with the data.
constexpr std::pair<const char*, const char*> TEXTS[] = {
    {"Cinzel",              "fonts/cinzel.LICENSE.txt"},
    {"Coastlines",          "licences/coast-licence.txt"},
    {"DejaVu Sans",         "fonts/dejavu.LICENSE.txt"},
    {"Montserrat",          "fonts/montserrat.LICENSE.txt"},
    {"Noto Sans Symbols 2", "fonts/noto-symbols.LICENSE.txt"},
    {"Open Sans",           "fonts/open-sans.LICENSE.txt"},
    {"Star table",          "licences/stars.LICENSE.txt"},
    {"Clipper",             "licences/libpolyclipping-dev.txt"},
    {"{fmt}",               "licences/libfmt-dev.txt"},
    {"Flite",               "licences/flite1-dev.txt"},
    {"FreeType",            "licences/libfreetype-dev.txt"},
    {"GLM",                 "licences/libglm-dev.txt"},
    {"HarfBuzz",            "licences/libharfbuzz-dev.txt"},
    {"JSON for Modern C++", "licences/nlohmann-json3-dev.txt"},
    {"libjpeg-turbo",       "licences/libturbojpeg0-dev.txt"},
    {"libpng",              "licences/libpng-dev.txt"},
    {"Ogg",                 "licences/libogg-dev.txt"},
    {"SDL",                 "licences/libsdl2-dev.txt"},
    {"Vorbis",              "licences/libvorbis-dev.txt"},
    {"zlib",                "licences/zlib1g-dev.txt"},
    {"Zstandard",           "licences/libzstd-dev.txt"},
};
// clang-format on

std::string components()
{
    std::string text = "The program uses these components of other authors. Each belongs to its owners.\n";
    for (const Component& c : COMPONENTS)
        text += fmt::format("\n{}\n    © {}\n    License: {}\n", c.name, c.holder, c.license);
    return text
        + "\nPort training areas\n    The coastlines come from the public-domain Natural Earth 1:10m land. "
          "Depths, buoys, lights, harbours and traffic are designs of our own: training areas inspired by "
          "real places, not charts, not for navigation.\n";
}

struct Reader {
    std::vector<std::pair<std::string, std::string>> texts;
    int at = 0;
    Control* pager = nullptr;
    Label *name = nullptr, *body = nullptr;
    Scroll* area = nullptr;

    void show_components() const
    {
        pager->visible = false;
        body->text = components();
        area->offset = 0;
    }

    void turn(int by)
    {
        const int n = int(texts.size());
        pager->visible = true;
        area->offset = 0;
        if (n == 0) return;
        at = (at + by + n) % n;
        name->text = fmt::format("{}  ({} / {})", texts[size_t(at)].first, at + 1, n);
        body->text = texts[size_t(at)].second;
    }
};

}

std::unique_ptr<Control> licenses(Desk& desk, const Where&)
{
    auto reader = std::make_shared<Reader>();
    for (auto [name, file] : TEXTS)
        if (auto text = read_file(desk.engine.folders.data / file)) reader->texts.emplace_back(name, *text);

    auto screen = root();
    auto& column = fill(*screen);
    auto tabs = segmented<bool>(
        {{false, "THIRD-PARTY"}, {true, "LICENSE TEXTS"}}, false,
        [reader](bool texts) { texts ? reader->turn(0) : reader->show_components(); }, 112, 32);
    tabs->buttons[1].second->name = "license_texts";
    column.add(header(
        "LICENSES", [&desk] { desk.navigator.back(); }, std::move(tabs)));

    auto& pager = column.add(hbox(12));
    pager.fill_x = Fill::middle;
    pager.add(button(
        "PREVIOUS", [reader] { reader->turn(-1); }, Kind::secondary, 90, 32, 11));
    auto& name = pager.add(label("", 12, GOLD_LIGHT));
    name.least.x = px(200), name.align = Align::centre;
    pager.add(button(
        "NEXT", [reader] { reader->turn(1); }, Kind::secondary, 90, 32, 11));

    auto& page = column.add(panel());
    page.share_y = 1;
    auto& area = page.add(scroll());
    auto& body = area.add(margin(2, 0, 12, 0)).add(wrap_label("", 11, INK));
    reader->pager = &pager, reader->name = &name, reader->body = &body, reader->area = &area;
    reader->show_components();
    return screen;
}

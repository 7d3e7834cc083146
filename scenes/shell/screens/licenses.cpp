#include "base/file.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include <fmt/format.h>

using namespace ShellUI;

namespace {

struct Component {
    const char *name, *holder, *license, *text;  // the last in the data folder
};

// clang-format off
constexpr Component COMPONENTS[] = {
    {"Cinzel",              "The Cinzel Project Authors",                        "OFL-1.1",       "fonts/cinzel.LICENSE.txt"},
    {"Clipper",             "Angus Johnson",                                     "BSL-1.0",       "licences/libpolyclipping-dev.txt"},
    {"Coastlines",          "Michael Bostock",                                   "ISC",           "licences/coast-licence.txt"},
    {"DejaVu Sans",         "Bitstream, Inc.",                                   "Bitstream Vera", "fonts/dejavu.LICENSE.txt"},
    {"Flite",               "Language Technologies Institute, Carnegie Mellon University", "BSD-style", "licences/flite1-dev.txt"},
    {"{fmt}",               "Victor Zverovich",                                  "MIT",           "licences/libfmt-dev.txt"},
    {"FreeType",            "David Turner, Robert Wilhelm, Werner Lemberg",      "FTL",           "licences/libfreetype-dev.txt"},
    {"GLM",                 "G-Truc Creation",                                   "MIT",           "licences/libglm-dev.txt"},
    {"HarfBuzz",            "Google, Inc., Red Hat, Inc. and others",            "MIT",           "licences/libharfbuzz-dev.txt"},
    {"JSON for Modern C++", "Niels Lohmann",                                     "MIT",           "licences/nlohmann-json3-dev.txt"},
    {"libjpeg-turbo",       "D. R. Commander, the Independent JPEG Group and others", "IJG, BSD-3-Clause", "licences/libturbojpeg0-dev.txt"},
    {"libpng",              "Glenn Randers-Pehrson and the PNG authors",         "libpng-2.0",    "licences/libpng-dev.txt"},
    {"MinGW-w64",           "The MinGW-w64 project",                             "ZPL-2.1 and others", "licences/mingw-w64.txt"},
    {"Montserrat",          "The Montserrat Project Authors",                    "OFL-1.1",       "fonts/montserrat.LICENSE.txt"},
    {"Noto Sans Symbols 2", "The Noto Project Authors",                          "OFL-1.1",       "fonts/noto-symbols.LICENSE.txt"},
    {"Ogg",                 "Xiph.Org Foundation",                               "BSD-3-Clause",  "licences/libogg-dev.txt"},
    {"Open Sans",           "The Open Sans Project Authors",                     "OFL-1.1",       "fonts/open-sans.LICENSE.txt"},
    {"PocketSphinx",        "Carnegie Mellon University, Alpha Cephei Inc.",     "BSD-2-Clause",  "licences/libpocketsphinx-dev.txt"},
    {"PocketSphinx's English", "Carnegie Mellon University, Alpha Cephei Inc.",  "BSD-2-Clause",  "licences/pocketsphinx-en-us.txt"},
    {"SDL",                 "Sam Lantinga",                                      "Zlib",          "licences/libsdl2-dev.txt"},
    {"Speech embedding",    "Google, changed here",                              "Apache-2.0",    "licences/orders.LICENSE.txt"},
    {"Star table",          "Olaf Frohn",                                        "BSD-3-Clause",  "licences/stars.LICENSE.txt"},
    {"Vorbis",              "Xiph.Org Foundation",                               "BSD-3-Clause",  "licences/libvorbis-dev.txt"},
    {"zlib",                "Jean-loup Gailly, Mark Adler",                      "Zlib",          "licences/zlib1g-dev.txt"},
    {"Zstandard",           "Yann Collet, Facebook, Inc.",                       "BSD-3-Clause",  "licences/libzstd-dev.txt"},
};
// clang-format on

constexpr auto OTHERS = "The program uses these components of other authors. Each belongs to its owners.\n";
constexpr auto AREAS
    = "\nPort training areas\n    The coastlines come from the public-domain Natural Earth 1:10m land. "
      "Depths, buoys, lights, harbours and traffic are designs of our own: training areas inspired by real "
      "places, not charts, not for navigation.\n";

// What it is made of differs from machine to machine: that whose licence is packaged with it.
struct Reader {
    std::string components = OTHERS;
    std::vector<std::pair<std::string, std::string>> texts;
    int at = 0;
    Control* pager = nullptr;
    Label *name = nullptr, *body = nullptr;
    Scroll* area = nullptr;

    explicit Reader(const std::filesystem::path& data)
    {
        for (const Component& c : COMPONENTS) {
            const auto text = read_file(data / c.text);
            if (!text) continue;
            texts.emplace_back(c.name, *text);
            components += fmt::format("\n{}\n    © {}\n    License: {}\n", c.name, c.holder, c.license);
        }
        components += AREAS;
    }

    void show_components() const
    {
        pager->visible = false;
        body->text = components;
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
    auto reader = std::make_shared<Reader>(desk.engine.folders.data);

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
    name.name = "license_name", name.least.x = px(200), name.align = Align::centre;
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

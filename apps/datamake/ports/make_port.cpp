#include "apps/datamake/makers.h"
#include "apps/datamake/ports/bed.h"
#include "apps/datamake/ports/chart_data.h"
#include "apps/datamake/ports/land_mesh.h"
#include "apps/datamake/ports/radar.h"
#include "apps/datamake/ports/town.h"
#include "base/file.h"
#include "base/hash.h"
#include "sim/port/port_file.h"
#include <fmt/format.h>

namespace {

// Every machine must find the same depths, or it would set another daily exercise: once frozen in the
// sources, the grids may only change on purpose.
void write_grid(Making& making, const std::string& file, const DepthGrid& grid)
{
    auto bytes = grid_bytes(grid);
    making.write(file, bytes);
    auto frozen = read_file(making.sources / file);
    if (frozen && *frozen != bytes)
        making.fail(fmt::format("The depths are no longer those of {}. If you mean it, `datamake freeze {} "
                                "{}` keeps the new ones, and tests/ports/frozen_test.cpp needs their "
                                "digests; after a release the days' seed needs its next number, too.",
            file, making.sources.string(), making.data.string()));
}

}

// ports/<id>.port and .coast → the files that the program reads. Everything is measured from the one finished
// coast, so chart, depths, radar and land can't disagree.
void make_port(Making& making)
{
    auto file = [&](const char* ending) { return fmt::format("ports/{}.{}", making.name, ending); };
    auto port = read_file(making.sources / file("port")), raw = read_file(making.sources / file("coast"));
    if (!port || !raw) return making.fail(fmt::format("{} or .coast can't be read.", file("port")));
    auto read = read_source(making.name, *port, *raw);
    if (!read.source) return making.fail(read.why);
    auto& s = *read.source;

    auto ways = lanes(s);
    auto quay = terminal(s.data);
    auto coast = make_coast(s, ways, quay);
    s.data.land = coast.land;

    auto coarse = make_depths(s.data.depth, s, coast, ways, quay);
    std::optional<DepthGrid> fine;
    if (s.data.depth2) fine = make_depths(*s.data.depth2, s, coast, ways, quay);
    write_grid(making, file("depth"), coarse);
    if (fine) write_grid(making, file("depth2"), *fine);

    Relief relief(s, coast, quay);
    Passing ships(ways);
    build_towns(s, coast, relief, ships);
    making.write(file("land"), land_bytes(make_land(s, coast, relief, ships)));
    making.write(file("radar"), make_radar(s, coast, relief));
    making.write(file("radar2"), make_harbour_radar(s, coast, relief));

    PortWorld world(s.id, s.data, std::move(coarse), std::move(fine));
    s.data.contours = make_contours(world);
    s.data.soundings = make_soundings(world, sailed_box(s, ways), fnv1a(s.id));
    auto [picture, place] = make_chart_picture(world, file("png"));
    making.write(file("png"), png(picture));
    s.data.chart_img = place;
    making.write(file("json"), write_port(s.data));
}

void freeze_grids(Making& making)
{
    std::error_code error;
    for (auto& entry : std::filesystem::directory_iterator(making.data / "ports", error)) {
        auto& path = entry.path();
        if (!path.extension().string().starts_with(".depth")) continue;
        auto bytes = read_file(path);
        if (!bytes || !write_file(making.sources / "ports" / path.filename(), *bytes))
            return making.fail(fmt::format("{} can't be kept.", path.string()));
    }
    if (error) making.fail("There are no made ports: build them first.");
}

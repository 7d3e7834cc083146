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
    making.write(file("depth"), grid_bytes(coarse));
    if (fine) making.write(file("depth2"), grid_bytes(*fine));

    Relief relief(s, coast, quay);
    Passing ships(ways);
    build_towns(s, coast, relief, ships);
    making.write(file("land"), land_bytes(make_land(s, coast, relief, ships)));
    making.write(file("radar"), make_radar(s, coast, relief));

    PortWorld world(s.id, s.data, std::move(coarse), std::move(fine));
    s.data.contours = make_contours(world, sailed_box(s, ways));
    s.data.soundings = make_soundings(world, sailed_box(s, ways), fnv1a(s.id));
    auto [picture, place] = make_chart_picture(world, file("png"));
    making.write(file("png"), png(picture));
    s.data.chart_img = place;
    making.write(file("json"), write_port(s.data));
}

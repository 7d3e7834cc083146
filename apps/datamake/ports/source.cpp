/*
 * Turns the text of a port's source and its raw coast into a PortSource, or into a message saying
 * why that failed. read_source first lets complete fill in what the port reader expects and passes
 * the result through parse_port; then the read functions take ground, bed, drawing and towns from
 * the same JSON. They ask for keys through Members, which remembers them, so that leftovers can be
 * refused at the end. Errors are thrown from whatever depth they occur at, and read_source turns
 * them into the message.
 */
#include "apps/datamake/ports/source.h"
#include "apps/datamake/ports/field.h"
#include "apps/datamake/ports/harbour.h"
#include "apps/datamake/ports/polygons.h"
#include "sim/port/port_file.h"
#include <fmt/format.h>
#include <nlohmann/json.hpp>

using json = nlohmann::ordered_json;

namespace {

// Thrown for mistakes in the source; read_source catches it and puts the file's name before `why`.
struct Fault {
    std::string why;
};

// The members of one object. Each must be asked for, so that a misspelt key is found.
class Members {
public:
    Members(const json& object, std::string where)
        : j(object)
        , at(std::move(where))
    {
        if (!j.is_object()) throw Fault{at + " is not an object"};
    }

    // Doesn't mark the key as known: one that is only tested here and never fetched is still
    // refused by no_others.
    bool has(const char* key) const { return j.contains(key); }

    template <class T> T get(const char* key)
    {
        known.push_back(key);
        auto it = j.find(key);
        if (it == j.end()) throw Fault{fmt::format("{}: {} is missing", at, key)};
        try {
            // The null pointer is never read; its type alone picks the overload of value, as
            // return types can't.
            return value(*it, static_cast<T*>(nullptr));
        } catch (const json::exception&) {
            // Replaces the library's message by one that names the place, the key and the
            // offending value.
            throw Fault{fmt::format("{}: {} can't be {}", at, key, it->dump())};
        }
    }
    template <class T> T get(const char* key, T absent)
    {
        // Noted even when absent. A key that is there with a wrong value is still a fault and
        // doesn't fall back to `absent`.
        known.push_back(key);
        return has(key) ? get<T>(key) : absent;
    }

    // Call it last: a key fetched only afterwards would be reported as unknown.
    void no_others() const
    {
        for (auto& [key, _] : j.items())
            if (std::find(known.begin(), known.end(), key) == known.end())
                throw Fault{fmt::format("{}: {} is no key here", at, key)};
    }

private:
    // A reference, so the object must outlive this.
    const json& j;
    std::string at;
    std::vector<std::string> known;

    // Fewer than two numbers throw a JSON exception, which get turns into a Fault; further ones
    // are ignored.
    static dvec2 value(const json& v, dvec2*) { return {v.at(0).get<double>(), v.at(1).get<double>()}; }
    static Polyline value(const json& v, Polyline*)
    {
        Polyline line;
        for (auto& p : v) line.push_back(value(p, static_cast<dvec2*>(nullptr)));
        // Thrown as a JSON error so that get reports it like any other bad value. The code after
        // it can count on at least one point.
        if (line.empty()) throw json::other_error::create(1, "no points", &v);
        return line;
    }
    template <class T> static T value(const json& v, T*) { return v.get<T>(); }
};

// "at" and "r", "pts" and "w" (one width, or one for each end or point), or "pts" alone.
Shape read_shape(Members& m)
{
    // A circle is a line of a single point whose width is the diameter, so Shape::distance needs
    // no case for it.
    if (m.has("at")) return {{m.get<dvec2>("at")}, {2 * m.get<double>("r")}};
    Shape shape{m.get<Polyline>("pts"), {}};
    // No widths at all mark a filled polygon rather than a line.
    if (!m.has("w")) return shape;
    auto w = m.get<json>("w");
    shape.w = w.is_array() ? w.get<std::vector<double>>() : std::vector<double>{w.get<double>()};
    size_t n = shape.pts.size();
    if (shape.w.size() == 1) shape.w.resize(n, shape.w[0]);
    if (shape.w.size() == 2) {
        double a = shape.w[0], b = shape.w[1];
        shape.w.resize(n);
        // Two widths are spread by the points' numbers, not by length: 100 and 200 over five
        // points give 100, 125, 150, 175, 200. A single width on a line of two points passes
        // through here too and comes out unchanged.
        for (size_t i = 0; i < n; i++) shape.w[i] = a + (b - a) * double(i) / double(n - 1);
    }
    if (shape.w.size() != n) throw Fault{"w has neither one width, nor two, nor one for each point"};
    return shape;
}

Draw read_draw(const json& j, const std::string& at)
{
    Members m(j, at);
    Draw d;
    // With both "land" and "water" given, land wins and no_others then refuses "water"; with
    // neither, "water" is reported missing.
    d.land = m.has("land");
    auto word = m.get<std::string>(d.land ? "land" : "water");
    d.exact = word == "quay" || word == "mole" || word == "basin";
    d.paved = word == "quay";
    d.shape = read_shape(m);
    // Asked for only here, so a depth on anything but a basin is refused as an unknown key.
    if (word == "basin") d.depth = m.get<double>("depth");
    if (m.has("rough")) d.rough = m.get<double>("rough");
    m.no_others();
    if (d.exact && !d.shape.w.empty() && d.shape.pts.size() == 1)
        throw Fault{at + ": a " + word + " can't be round"};
    return d;
}

Ground read_ground(const json& j)
{
    Members m(j, "ground");
    Ground g;
    auto rough = m.get<std::vector<double>>("rough");
    g.rough = {rough.at(0), rough.at(1)};
    g.hills = m.get<double>("hills");
    // The default comes from Ground itself and also fixes the type that is read.
    g.ridges = m.get("ridges", g.ridges);
    for (auto& s : m.get("summits", json::array()))
        g.summits.push_back({{s.at(0), s.at(1)}, s.at(2), s.at(3)});
    m.no_others();
    return g;
}

Bed read_bed(const json& j)
{
    Members m(j, "bed");
    Bed bed;
    // A bare number becomes one entry at 0, 0, so whoever reads the bed always finds a list of
    // places.
    if (auto slope = m.get<json>("slope"); slope.is_number())
        bed.slope.push_back({0, 0, slope});
    else
        for (auto& p : slope) bed.slope.push_back({p.at(0), p.at(1), p.at(2)});
    bed.vary = m.get("vary", bed.vary);
    bed.berths = m.get("berths", bed.berths);
    for (auto& f : m.get<json>("floor")) bed.floor.push_back({f.at(0), f.at(1), f.at(2)});
    if (bed.floor.empty()) throw Fault{"bed.floor has no depth"};
    if (bed.slope.empty()) throw Fault{"bed.slope has no place"};
    for (auto& d : m.get("dredged", json::array())) {
        // The size before the push is the index of this entry, so messages count from 0.
        Members one(d, fmt::format("bed.dredged[{}]", bed.dredged.size()));
        bed.dredged.push_back({read_shape(one), one.get<double>("depth"), one.get("side", 10.0)});
        one.no_others();
    }
    for (auto& s : m.get("shoals", json::array())) {
        Members one(s, fmt::format("bed.shoals[{}]", bed.shoals.size()));
        bed.shoals.push_back({read_shape(one), one.get<double>("depth")});
        one.no_others();
    }
    m.no_others();
    return bed;
}

Town read_town(const json& j, const std::string& at)
{
    Members m(j, at);
    // Required but not kept; without this call no_others would refuse the name.
    m.get<std::string>("name");
    Town town{read_shape(m), m.get<double>("tall")};
    m.no_others();
    return town;
}

// What a port file must have and a source needn't.
void complete(json& j, std::string_view id)
{
    // Replaces whatever the source has under this key.
    j["land"] = json::array();
    j.at("depth")["file"] = fmt::format("{}.depth", id);
    if (j.contains("depth2")) j["depth2"]["file"] = fmt::format("{}.depth2", id);
    if (j.contains("tss"))
        for (auto line : {"north_edge", "south_edge", "sep_n", "sep_s", "wb_lane", "eb_lane"})
            j["tss"][line] = json::array();

    json structures = json::array();
    for (auto& s : j.value("structures", json::array())) {
        auto type = s.value("type", "");
        // A block of tanks gives way to its single tanks, whereas a pier stays in the list and its
        // cranes follow it.
        if (type == "tanks") {
            dvec2 middle{s.at("c").at(0), s.at("c").at(1)};
            for (dvec2 c :
                tank_places(middle, s.at("hdg"), s.at("r"), s.at("rows").at(0), s.at("rows").at(1)))
                structures.push_back({{"type", "tank"}, {"c", {c.x, c.y}}, {"r", s["r"]}});
            continue;
        }
        structures.push_back(s);
        if (type != "pier" || !s.contains("cranes")) continue;
        Pier pier{{s.at("c").at(0), s.at("c").at(1)}, s.at("hdg"), s.at("len"), s.at("w")};
        // Anything but "left" means right.
        int side = s.value("side", "right") == "left" ? -1 : 1;
        for (dvec2 c : crane_places(pier, s.at("cranes"), side))
            structures.push_back({{"type", "crane"}, {"c", {c.x, c.y}}});
    }
    j["structures"] = structures;
}

}

double Shape::distance(dvec2 m) const
{
    auto near = nearest_on(pts, m, w.empty());
    if (w.empty()) return inside(pts, m) ? -near.d : near.d;
    // near.at holds the number of a point plus the fraction of the way to the next. At the last
    // point there is no next, so k stays at i.
    size_t i = std::min(size_t(near.at), pts.size() - 1), k = std::min(i + 1, pts.size() - 1);
    double t = near.at - double(i);
    // Negative within the line's width. At 2.25, between widths of 100 and 200, it is 125 wide
    // there, so a point 80 m from the middle is 80 - 62.5 = 17.5 m outside.
    return near.d - (w[i] + (w[k] - w[i]) * t) / 2;
}

double Shape::size() const
{
    // The narrowest place of a line, or the shorter side of a polygon's box.
    if (!w.empty()) return *std::min_element(w.begin(), w.end());
    Box b = box_of(pts);
    return std::min(b.east - b.west, b.north - b.south);
}

Box Shape::box() const
{
    // Half the greatest width on all sides, enough for the widest point wherever it lies.
    return box_of(pts).grown(w.empty() ? 0 : *std::max_element(w.begin(), w.end()) / 2);
}

ReadSource read_source(std::string_view id, std::string_view port, std::string_view coast)
{
    auto fail = [&](std::string_view why) {
        return ReadSource{{}, fmt::format("ports/{}.port: {}.", id, why)};
    };
    try {
        // The last argument lets the source contain comments; the coast, parsed further down, may
        // have none.
        auto j = json::parse(port, nullptr, true, true);
        complete(j, id);
        // Goes back through text, so the source meets the same checks as anything else given to
        // parse_port. Its data is moved out below, after the failure case has returned.
        auto parsed = parse_port(j.dump());
        if (!parsed.data) return fail(parsed.why);

        PortSource s{std::string(id), std::move(*parsed.data), read_ground(j.at("ground")),
            read_bed(j.at("bed")), {}, {}, {}, {}};
        for (auto& d : j.at("draw")) s.draw.push_back(read_draw(d, fmt::format("draw[{}]", s.draw.size())));
        for (auto& t : j.value("towns", json::array()))
            s.towns.push_back(read_town(t, fmt::format("towns[{}]", s.towns.size())));
        if (s.data.tss) lay_out(*s.data.tss);
        if (s.data.channel && j["channel"].value("buoyed", true)) {
            auto pairs = channel_pairs(s.data);
            // The channel's pairs go before the source's own buoys, whose positions in the list
            // shift accordingly.
            s.data.buoys.insert(s.data.buoys.begin(), pairs.begin(), pairs.end());
        }

        auto raw = json::parse(coast);
        s.cut = {raw.at("west"), raw.at("south"), raw.at("east"), raw.at("north")};
        for (auto& polygon : raw.at("land")) {
            auto& line = s.raw_coast.emplace_back();
            for (auto& p : polygon) line.push_back({p.at(0), p.at(1)});
        }
        return {std::move(s), ""};
    } catch (const Fault& fault) {
        return fail(fault.why);
    } catch (const json::exception& e) {
        return fail(e.what());
    }
}

#include "sim/port/port_file.h"
#include <cmath>
#include <fmt/format.h>
#include <nlohmann/json.hpp>

using json = nlohmann::ordered_json;

namespace {

struct Bad {
    std::string why;
};

// The keys of each record stand once, in `keys`, for both directions. A key with a third argument may be
// absent and then has that value.

template <class V> void keys(V& v, GeoPoint& p)
{
    v("lat", p.lat), v("lon", p.lon);
}

template <class V> void keys(V& v, ScenarioStart& s)
{
    v("c", s.c, {}), v("rel_to", s.rel_to, {}), v("brg", s.brg, 0), v("dist_nm", s.dist_nm, 0);
    v("hdg", s.hdg), v("kn", s.kn, {});
}

template <class V> void keys(V& v, DepthGridRef& g)
{
    v("nx", g.nx), v("ny", g.ny), v("x0", g.x0), v("y0", g.y0), v("cell", g.cell), v("file", g.file);
}

template <class V> void keys(V& v, Pier& p)
{
    v("c", p.c), v("hdg", p.hdg), v("len", p.len), v("w", p.w);
}
template <class V> void keys(V& v, Breakwater& b)
{
    v("pts", b.pts), v("w", b.w);
}
template <class V> void keys(V& v, Tank& t)
{
    v("c", t.c), v("r", t.r);
}
template <class V> void keys(V& v, Crane& c)
{
    v("c", c.c);
}

template <class V> void keys(V& v, Bridge& b)
{
    v("name", b.name), v("pts", b.pts), v("span_c", b.span_c), v("span_w", b.span_w), v("clear", b.clear);
    v("w", b.w, 24);
}

template <class V> void keys(V& v, PortBuoy& b)
{
    v("x", b.x), v("y", b.y), v("kind", b.kind), v("col", b.col, {}), v("light", b.light),
        v("name", b.name, {});
}

template <class V> void keys(V& v, PortLight& l)
{
    v("c", l.c), v("h", l.h), v("char", l.character), v("range", l.range), v("name", l.name, {});
    v("bridge", l.bridge, false), v("range_light", l.range_light, false);
}

template <class V> void keys(V& v, PortChannel& c)
{
    v("pts", c.pts), v("half_w", c.half_w, {}), v("depth", c.depth, 0);
}

template <class V> void keys(V& v, PortTss& t)
{
    v("center", t.center), v("sep_hw", t.sep_hw), v("lane_w", t.lane_w);
    v("north_edge", t.north_edge), v("south_edge", t.south_edge);
    v("sep_n", t.sep_n), v("sep_s", t.sep_s), v("wb_lane", t.wb_lane), v("eb_lane", t.eb_lane);
}

template <class V> void keys(V& v, AnchorSpot& s)
{
    v("c", s.c), v("name", s.name);
}
template <class V> void keys(V& v, PortAnchorage& a)
{
    v("name", a.name), v("pts", a.pts), v("spots", a.spots, {});
}

template <class V> void keys(V& v, LightOptions& o)
{
    v("making_way", o.making_way, true), v("tow_len", o.tow_len, 0), v("gear_m", o.gear_m, 0);
    v("gear_dir", o.gear_dir, 1), v("at_anchor", o.at_anchor, false);
    v("rg_mast", o.rg_mast, false), v("flag_h", o.flag_h, true);
}

template <class V> void keys(V& v, PortAnchoredShip& s)
{
    v("c", s.c), v("hdg", s.hdg), v("L", s.L), v("type", s.type, ShipType::container),
        v("condition", s.condition, {});
    keys(v, s.show);
}

template <class V> void keys(V& v, PortTrafficRoute& r)
{
    v("route", r.route), v("start_f", r.start_f, 0), v("L", r.L), v("kn", r.kn);
    v("type", r.type, {}), v("condition", r.condition, {});
    keys(v, r.show);
}

template <class V> void keys(V& v, ChartImageRef& i)
{
    v("file", i.file), v("x0", i.x0), v("y0", i.y0), v("w", i.w), v("h", i.h);
}

template <class V> void keys(V& v, VhfCall& c)
{
    v("at", c.at), v("from", c.from), v("text", c.text);
}

struct BoardingGround {
    dvec2 c{0};
};
template <class V> void keys(V& v, BoardingGround& b)
{
    v("c", b.c);
}

template <class V> void keys(V& v, PortData& d)
{
    v("name", d.name, {}), v("origin", d.origin), v("iala", d.iala, {}), v("start", d.start);
    v("depth", d.depth), v("depth2", d.depth2, {});
    v("channel", d.channel, {}), v("tss", d.tss, {});
    std::optional<BoardingGround> pbg;
    if (d.pbg) pbg = BoardingGround{*d.pbg};
    v("pbg", pbg, {});
    if (pbg) d.pbg = pbg->c;
    v("anchorages", d.anchorages, {}), v("anchored", d.anchored, {}), v("traffic", d.traffic, {});
    v("route", d.route, {}), v("vhf", d.vhf, {});
    v("structures", d.structures, {}), v("buoys", d.buoys, {}), v("lights", d.lights, {});
    v("chart_img", d.chart_img, {}), v("land", d.land);
    v("city", d.city, {}), v("city_pts", d.city_pts, {}), v("blocks", d.blocks, {}), v("trees", d.trees, {});
    v("contours", d.contours, {}), v("soundings", d.soundings, {});
}

// Records written as plain lists of numbers.
template <class F> void numbers(dvec2& p, F f)
{
    f(p.x), f(p.y);
}
template <class F> void numbers(CityBlock& b, F f)
{
    f(b.x), f(b.y), f(b.z), f(b.w), f(b.d), f(b.h), f(b.rot);
}
template <class F> void numbers(CityTree& t, F f)
{
    f(t.x), f(t.y), f(t.z), f(t.size);
}
template <class F> void numbers(Sounding& s, F f)
{
    f(s.x), f(s.y), f(s.depth);
}
template <class F> void numbers(CityPoint& p, F f)
{
    double warm = p.warm;
    f(p.x), f(p.y), f(p.z), f(warm);
    p.warm = warm == 1;
}
template <class T>
concept Record = std::is_class_v<T>;
template <class T>
concept NumberList = Record<T> && requires(T& t)
{
    numbers(t, [](double&) {});
};

constexpr auto& words_of(MarkKind)
{
    return MARK_KIND;
}
constexpr auto& words_of(ShipType)
{
    return SHIP_TYPE;
}
constexpr auto& words_of(Condition)
{
    return CONDITION;
}
template <class E>
concept Worded = std::is_enum_v<E>;

// What "type" chooses, in the order of the variant.
constexpr const char* structure_types[] = {"pier", "breakwater", "bridge", "tank", "crane"};

// ---- reading

struct Reading {
    const json& from;
    std::string at;  // the path to `from`, for the message

    template <class T> void operator()(const char* key, T& value) const
    {
        auto it = from.find(key);
        if (it == from.end()) throw Bad{at + key + " is missing"};
        read(*it, value, at + key);
    }
    template <class T> void operator()(const char* key, T& value, std::type_identity_t<T> absent) const
    {
        auto it = from.find(key);
        if (it == from.end() || it->is_null())
            value = std::move(absent);
        else
            read(*it, value, at + key);
    }

    static void read(const json& j, double& value, const std::string& at)
    {
        if (!j.is_number() || !std::isfinite(value = j.get<double>())) throw Bad{at + " is not a number"};
    }
    static void read(const json& j, int& value, const std::string& at)
    {
        double d = 0;
        read(j, d, at);
        if (d != std::floor(d) || std::abs(d) > 1e9) throw Bad{at + " is not a whole number"};
        value = int(d);
    }
    static void read(const json& j, bool& value, const std::string& at)
    {
        if (!j.is_boolean()) throw Bad{at + " is neither true nor false"};
        value = j.get<bool>();
    }
    static void read(const json& j, std::string& value, const std::string& at)
    {
        if (!j.is_string()) throw Bad{at + " is not a text"};
        value = j.get<std::string>();
    }
    template <Worded E> static void read(const json& j, E& value, const std::string& at)
    {
        std::string text;
        read(j, text, at);
        auto found = words_of(value).find(text);
        if (!found) throw Bad{at + " \"" + text + "\" is unknown"};
        value = *found;
    }
    static void read(const json& j, Structure& value, const std::string& at)
    {
        std::string type;
        object(j, at)("type", type);
        auto pick = [&]<size_t... I>(std::index_sequence<I...>)
        {
            return ((type == structure_types[I] && (read(j, value.emplace<I>(), at), true)) || ...);
        };
        if (!pick(std::make_index_sequence<std::variant_size_v<Structure>>()))
            throw Bad{at + ".type \"" + type + "\" is unknown"};
    }
    template <class T> static void read(const json& j, std::optional<T>& value, const std::string& at)
    {
        read(j, value.emplace(), at);
    }
    template <class T> static void read(const json& j, std::vector<T>& value, const std::string& at)
    {
        if (!j.is_array()) throw Bad{at + " is not a list"};
        value.resize(j.size());
        for (size_t i = 0; i < j.size(); i++) read(j[i], value[i], fmt::format("{}[{}]", at, i));
    }
    static void read(const json& j, std::vector<Contour>& value, const std::string& at)
    {
        if (!j.is_object()) throw Bad{at + " is not an object"};
        for (auto& [depth, lines] : j.items())
            read(lines, value.emplace_back(Contour{depth, {}}).lines, at + "." + depth);
    }
    template <NumberList T> static void read(const json& j, T& value, const std::string& at)
    {
        size_t n = 0;
        numbers(value, [&](double&) { n++; });
        if (!j.is_array() || j.size() < n) throw Bad{fmt::format("{} is not a list of {} numbers", at, n)};
        n = 0;
        numbers(value, [&](double& v) { read(j[n++], v, at); });
    }
    template <Record T> static void read(const json& j, T& value, const std::string& at)
    {
        auto members = object(j, at);
        keys(members, value);
    }

    static Reading object(const json& j, const std::string& at)
    {
        if (!j.is_object()) throw Bad{at + " is not an object"};
        return {j, at.empty() ? "" : at + "."};
    }
};

// ---- checking

void points(const Polyline& line, size_t least, const std::string& at)
{
    if (line.size() < least) throw Bad{fmt::format("{} has fewer than {} points", at, least)};
}

void positive(double value, const std::string& at)
{
    if (!(value > 0)) throw Bad{at + " is not above 0"};
}

void check(const DepthGridRef& g, const std::string& at)
{
    positive(g.cell, at + ".cell");
    if (g.nx < 2 || g.ny < 2) throw Bad{at + " has fewer than 2 by 2 nodes"};
    if (g.file.empty() || g.file.find_first_of("/\\:") != std::string::npos)
        throw Bad{at + ".file is not the name of a file beside the port's"};
}

void check(const PortData& d)
{
    check(d.depth, "depth");
    if (d.depth2) check(*d.depth2, "depth2");
    for (size_t i = 0; i < d.land.size(); i++) points(d.land[i], 3, fmt::format("land[{}]", i));
    for (size_t i = 0; i < d.traffic.size(); i++)
        points(d.traffic[i].route, 2, fmt::format("traffic[{}].route", i));
    for (size_t i = 0; i < d.anchorages.size(); i++)
        points(d.anchorages[i].pts, 3, fmt::format("anchorages[{}].pts", i));
    for (size_t i = 0; i < d.structures.size(); i++) {
        auto at = fmt::format("structures[{}]", i);
        if (auto* p = std::get_if<Pier>(&d.structures[i]))
            positive(p->len, at + ".len"), positive(p->w, at + ".w");
        if (auto* b = std::get_if<Breakwater>(&d.structures[i])) points(b->pts, 2, at + ".pts");
        if (auto* b = std::get_if<Bridge>(&d.structures[i]))
            points(b->pts, 2, at + ".pts"), positive(b->span_w, at + ".span_w");
    }
    if (d.channel) points(d.channel->pts, 2, "channel.pts");
    if (d.channel && d.channel->half_w) positive(*d.channel->half_w, "channel.half_w");
    if (d.tss) points(d.tss->center, 2, "tss.center");
    if (d.chart_img) positive(d.chart_img->w, "chart_img.w"), positive(d.chart_img->h, "chart_img.h");
}

// ---- writing

struct Writing {
    json& to;

    template <class T> void operator()(const char* key, T& value) { to[key] = made(value); }
    template <class T> void operator()(const char* key, T& value, std::type_identity_t<T> absent)
    {
        json j = made(value);
        if (j != made(absent)) to[key] = std::move(j);
    }

    static json made(double v)
    {
        return v == std::floor(v) && std::abs(v) < 1e15 ? json(int64_t(v)) : json(v);
    }
    static json made(int v) { return v; }
    static json made(bool v) { return v; }
    static json made(std::string& v) { return v; }
    template <Worded E> static json made(E& v) { return json(std::string(words_of(v)(v))); }
    static json made(Structure& v)
    {
        json j = {{"type", structure_types[v.index()]}};
        std::visit([&](auto& s) { j.update(made(s)); }, v);
        return j;
    }
    template <class T> static json made(std::optional<T>& v) { return v ? made(*v) : json(); }
    template <class T> static json made(std::vector<T>& v)
    {
        json j = json::array();
        for (auto& e : v) j.push_back(made(e));
        return j;
    }
    static json made(std::vector<Contour>& v)
    {
        json j = json::object();
        for (auto& c : v) j[c.depth] = made(c.lines);
        return j;
    }
    template <NumberList T> static json made(T& v)
    {
        json j = json::array();
        numbers(v, [&](double& n) { j.push_back(made(n)); });
        return j;
    }
    template <Record T> static json made(T& v)
    {
        json j = json::object();
        Writing members{j};
        keys(members, v);
        return j;
    }
};

}

ParsedPort parse_port(std::string_view text)
{
    auto j = json::parse(text, nullptr, false, true);
    if (j.is_discarded() || !j.is_object()) return {{}, "is not a JSON object"};
    try {
        PortData d;
        Reading::read(j, d, "");
        check(d);
        return {std::move(d), ""};
    } catch (const Bad& bad) {
        return {{}, bad.why};
    }
}

std::string write_port(const PortData& data)
{
    PortData d = data;  // `keys` serves both directions, so it wants to write
    json j = Writing::made(d);
    std::string text = "{";
    for (auto& [key, value] : j.items()) {
        text += fmt::format("{}\n\"{}\": ", text.size() > 1 ? "," : "", key);
        bool by_line = value.is_array() && !value.empty() && value[0].is_structured();
        if (!by_line) {
            text += value.dump();
            continue;
        }
        text += "[";
        for (size_t i = 0; i < value.size(); i++) text += (i ? ",\n  " : "\n  ") + value[i].dump();
        text += "]";
    }
    return text + "\n}\n";
}

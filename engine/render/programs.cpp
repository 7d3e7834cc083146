#include "engine/render/programs.h"
#include "base/log.h"
#include "base/text.h"
#include "engine/platform/failure.h"
#include "engine/render/gl.h"
#include "engine/render/gpu.h"
#include <cassert>
#include <fmt/format.h>
#include <fstream>
#include <sstream>
#include <utility>

namespace {

std::string read(const std::filesystem::path& path)
{
    std::ifstream in(path, std::ios::binary);
    std::stringstream all;
    all << in.rdbuf();
    if (!in) give_up(path.string() + " is missing");
    return all.str();
}

// uniform vec3 a, b[4];
void add_declared(std::set<std::string, std::less<>>& names, const std::string& text)
{
    for (size_t at = 0; (at = text.find("uniform ", at)) != std::string::npos;) {
        size_t end = text.find_first_of(";{", at);
        if (end == std::string::npos) break;
        std::string list = text.substr(at + 8, end - at - 8) + ",";
        at = end;
        for (size_t from = 0, comma; (comma = list.find(',', from)) != std::string::npos; from = comma + 1) {
            std::string one = list.substr(from, comma - from);
            one = one.substr(0, one.find('['));
            while (!one.empty() && one.back() == ' ') one.pop_back();
            names.insert(one.substr(one.find_last_of(" \n") + 1));
        }
    }
}

constexpr std::string_view SELDOM = "#seldom ";

void set(const Linked::Uniform& u, const Value& value)
{
    auto floats = [&](const float* v, size_t bytes) {
        GLsizei n = GLsizei(bytes / 4);
        if (u.type == GL_FLOAT)
            gl::Uniform1fv(u.at, std::min(n, u.size), v);
        else if (u.type == GL_FLOAT_VEC2)
            gl::Uniform2fv(u.at, std::min(n / 2, u.size), v);
        else if (u.type == GL_FLOAT_VEC3)
            gl::Uniform3fv(u.at, std::min(n / 3, u.size), v);
        else if (u.type == GL_FLOAT_VEC4)
            gl::Uniform4fv(u.at, std::min(n / 4, u.size), v);
        else if (u.type == GL_FLOAT_MAT4)
            gl::UniformMatrix4fv(u.at, std::min(n / 16, u.size), false, v);
        else if (u.type == GL_INT || u.type == GL_BOOL)
            gl::Uniform1i(u.at, int(*v));
    };
    std::visit(
        [&](const auto& v) {
            using T = std::decay_t<decltype(v)>;
            if constexpr (std::is_same_v<T, std::shared_ptr<Texture>>) {
                if (!v) return;
                gl::ActiveTexture(GLenum(GL_TEXTURE0 + u.unit));
                upload(*v);
                gl::BindTexture(GL_TEXTURE_2D, v->gpu ? GLuint(v->gpu->name) : 0);
            } else if constexpr (std::is_same_v<T, Color>) {
                LinearColor c = linear(v);
                float all[] = {c.r, c.g, c.b, v.a};
                floats(all, u.type == GL_FLOAT_VEC4 ? 16 : 12);
            } else if constexpr (std::is_arithmetic_v<T>) {
                float one = float(v);
                floats(&one, 4);
            } else if constexpr (requires { v.data(); }) {
                if (!v.empty()) floats(reinterpret_cast<const float*>(v.data()), v.size() * sizeof v[0]);
            } else {
                floats(reinterpret_cast<const float*>(&v), sizeof v);
            }
        },
        value);
}

}

Programs::Programs(std::filesystem::path shaders)
    : folder(std::move(shaders))
{
}

void Programs::set_lit(const Lit& by)
{
    if (by == lit) return;
    lit = by;
    by_material.clear();  // the others stay for the way back
}

// The text with what it includes; PROGRAM stands for the program's own file.
std::string Programs::text(const std::string& file, const std::string& program, int depth)
{
    assert(depth < 8);
    auto found = files.find(file);
    if (found == files.end()) found = files.emplace(file, read(folder / file)).first;
    std::stringstream in(found->second);
    std::string out;
    for (std::string line; std::getline(in, line);) {
        if (line.starts_with("#include \""))
            out += text(line.substr(10, line.rfind('"') - 10), program, depth + 1);
        else if (line.starts_with("#include PROGRAM"))
            out += program.empty() ? "" : text(program + ".glsl", program, depth + 1);
        else if (line.starts_with(SELDOM))
            for (auto name : split(std::string_view(line).substr(SELDOM.size()), ' '))
                out += fmt::format("#ifdef NO_{0}\n#define {0} 0.0\n#endif\n", name);
        else
            out += line + "\n";
    }
    return out;
}

const Linked& Programs::link(const std::string& key, const std::string& vertex, const std::string& fragment,
    const std::string& head, const std::string& program)
{
    auto& slot = linked[key];
    if (slot) return *slot;
    slot = std::make_unique<Linked>();
    Linked& l = *slot;
    std::string v = head + "#define VERTEX\n" + text(vertex, program),
                f = head + "#define SURFACE\n" + text(fragment, program);
    l.id = gl::compile(key, v, f);
    if (!program.empty()) add_declared(l.declared, text(program + ".glsl", program));

    gl::UseProgram(l.id);
    for (auto [name, unit] : {std::pair{"albedo_texture", ALBEDO}, {"emission_texture", EMISSION},
             {"shadow_atlas", SHADOWS}, {"sky_map", SKY_MAP}, {"sky_ambient", SKY_AMBIENT},
             {"light_tiles", LIGHT_TILES}, {"light", ALBEDO}, {"shine", EMISSION}})
        if (GLint at = l.id.uniform(name); at >= 0) gl::Uniform1i(at, unit);
    for (auto [name, binding] : {std::pair{"Frame", 0u}, {"PointLights", 1u}, {"Rows", 2u}})
        if (GLuint at = gl::GetUniformBlockIndex(l.id, name); at != GL_INVALID_INDEX)
            gl::UniformBlockBinding(l.id, at, binding);
    l.node = l.id.uniform("node"), l.projection = l.id.uniform("projection");
    l.vertex_color = l.id.uniform("vertex_color"), l.albedo = l.id.uniform("albedo");
    l.finish = l.id.uniform("finish"), l.emission = l.id.uniform("emission");
    l.threshold = l.id.uniform("threshold"), l.has_fog = l.id.uniform("has_fog"),
    l.fade = l.id.uniform("fade");
    l.textured = l.id.uniform("textured");

    GLint count = 0, unit = OWN;
    gl::GetProgramiv(l.id, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i) {
        char name[200];
        GLint size;
        GLenum type;
        gl::GetActiveUniform(l.id, GLuint(i), sizeof name, nullptr, &size, &type, name);
        std::string_view plain(name);
        plain = plain.substr(0, plain.find('['));
        if (!l.declared.contains(plain)) continue;
        bool texture = type == GL_SAMPLER_2D;
        GLint at = l.id.uniform(name);
        l.own.push_back({std::string(plain), at, type, size, texture ? unit : -1});
        if (texture) gl::Uniform1i(at, unit++);
    }
    return l;
}

// Of the uniforms that a program calls seldom: a bit for each that is 0 now.
unsigned Programs::absent(const Material& m)
{
    if (!lit.fitted || !m.program) return 0;
    auto known = seldom.find(m.program->name);
    if (known == seldom.end()) {
        known = seldom.emplace(m.program->name, std::vector<std::string>()).first;
        constexpr std::string_view MARK = "#ifdef NO_";
        const std::string all = text(m.program->name + ".glsl", m.program->name);
        for (size_t at = 0; (at = all.find(MARK, at)) != all.npos;) {
            at += MARK.size();
            known->second.push_back(all.substr(at, all.find('\n', at) - at));
        }
    }
    unsigned bits = 0, bit = 1;
    for (const std::string& name : known->second) {
        float value = 0;
        for (const Parameters* p : {&std::as_const(m.program->shared), &m.parameters})
            if (auto at = p->find(name); at != p->end()) value = std::get<float>(at->second);
        if (value == 0) bits |= bit;
        bit <<= 1;
    }
    return bits;
}

// What a program must reckon with now, and what not.
std::string Programs::world(const Material& m, const Lit& by, unsigned none) const
{
    std::string head;
    if (by.moon) head += "#define MOON\n";
    if (by.flash) head += "#define FLASH\n";
    if (by.lamps) head += "#define LAMPS\n";
    if (by.banks) head += "#define BANKS\n";
    if (by.plain) head += "#define PLAIN\n";
    for (size_t i = 0; none >> i; ++i)
        if (none >> i & 1) head += "#define NO_" + seldom.at(m.program->name)[i] + "\n";
    return head;
}

const Linked& Programs::sky(const Material& m)
{
    const unsigned none = absent(m);
    auto& found = by_material[{m.program.get(), -1 - int(none)}];
    if (found.linked && found.name == m.program->name) return *found.linked;
    found.name = m.program->name;
    return *(found.linked = &link(fmt::format("sky/{}/{}/{}", found.name, none,
                                      lit.banks << 3 | lit.plain << 2 | lit.moon << 1 | lit.flash),
                 "engine/screen_vertex.glsl", "engine/sky.glsl", world(m, lit, none), found.name));
}

const Linked& Programs::mesh(const Material& m, Pass pass, bool fades)
{
    bool cut = m.blend == Material::Blend::cut;
    int way = int(pass) | cut << 1 | m.unlit << 2 | m.two_sided << 3 | int(m.facing) << 4 | fades << 6
        | m.constant_size << 7;
    // Depth alone is the same under any light.
    const Lit by = pass == SHADOW ? Lit{0, false, false, false, false} : lit;
    const unsigned none = pass == SHADOW ? 0 : absent(m);
    if (by.fitted)
        way |= (m.texture != nullptr) << 8 | (m.emission_texture != nullptr) << 9 | m.fog << 10
            | int(none) << 11;
    auto& found = by_material[{m.program.get(), way}];
    if (found.linked && (!m.program || found.name == m.program->name)) return *found.linked;

    std::string program = m.program ? m.program->name : "",
                head = "#define SHADOWS " + std::to_string(by.cascades) + "\n" + world(m, by, none);
    if (by.fitted)
        head += fmt::format("#define FITTED\nconst float has_fog = {:d}.0;\nconst vec3 textured = "
                            "vec3({:d}.0, {:d}.0, 0.0);\n",
            m.fog, m.texture != nullptr, m.emission_texture != nullptr);
    if (cut) head += "#define CUT\n";
    if (fades) head += "#define FADES\n";
    if (m.unlit) head += "#define UNLIT\n";
    if (m.two_sided) head += "#define TWO_SIDED\n";
    if (m.constant_size) head += "#define CONSTANT_SIZE\n";
    if (m.facing != Material::Facing::none) head += "#define FACING " + std::to_string(int(m.facing)) + "\n";
    if (!program.empty()) {
        std::string own = text(program + ".glsl", program);
        if (own.find("void vertex(") != std::string::npos) head += "#define HAS_VERTEX\n";
        if (own.find("void surface(") != std::string::npos) head += "#define HAS_SURFACE\n";
    }
    std::string key = program + "/" + std::to_string(way) + "/"
        + std::to_string(by.cascades | by.moon << 3 | by.lamps << 4 | by.plain << 5 | by.flash << 6
            | by.fitted << 7 | by.banks << 8);
    found.name = program;
    return *(found.linked = &link(key, "engine/vertex.glsl",
                 pass == SHADOW ? "engine/shadow.glsl" : "engine/surface.glsl", head, program));
}

const Linked& Programs::screen(std::string_view file, std::string_view program, std::string_view vertex)
{
    // Asked for every frame: looked up without making a text.
    auto known = by_file.find(file);
    if (known != by_file.end())
        if (auto at = known->second.find(program); at != known->second.end()) return *at->second;
    std::string f(file), p(program);
    const Linked& l
        = link(f + ":" + p, "engine/" + std::string(vertex) + ".glsl", "engine/" + f + ".glsl", "", p);
    by_file[f][p] = &l;
    return l;
}

void Programs::apply(const Linked& l, const Parameters* own, const Parameters* shared)
{
    static const Value nothing = glm::mat4(0);  // else a value stays from whoever drew before
    size_t known = 0, given = (own ? own->size() : 0) + (shared ? shared->size() : 0);
    for (const Linked::Uniform& u : l.own) {
        const Value* value = &nothing;
        for (const Parameters* p : {shared, own})
            if (p)
                if (auto at = p->find(u.name); at != p->end()) value = &at->second, ++known;
        set(u, *value);
    }
    if (known == given) return;
    for (const Parameters* p : {shared, own})
        if (p)
            for (auto& [name, value] : *p)
                if (!l.declared.contains(name) && complained.insert(name).second) {
                    log_warning("no program declares {}", name);
                    ++unknown_names;
                }
}

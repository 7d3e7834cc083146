#include "engine/render/programs.h"
#include "base/log.h"
#include "engine/platform/failure.h"
#include "engine/render/gpu.h"
#include <cassert>
#include <fstream>
#include <sstream>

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

const Linked& Programs::mesh(const Material& m, Pass pass, bool fades)
{
    bool cut = m.blend == Material::Blend::cut;
    int way = int(pass) | cut << 1 | m.unlit << 2 | m.two_sided << 3 | int(m.facing) << 4 | fades << 6
        | m.constant_size << 7;
    auto& found = by_material[{m.program.get(), way}];
    if (found.linked && (!m.program || found.name == m.program->name)) return *found.linked;

    const Lit by = pass == SHADOW ? Lit{0, false, false} : lit;  // depth alone: no light changes it
    std::string program = m.program ? m.program->name : "",
                head = "#define SHADOWS " + std::to_string(by.cascades) + "\n";
    if (by.moon) head += "#define MOON\n";
    if (by.lamps) head += "#define LAMPS\n";
    if (by.plain) head += "#define PLAIN\n";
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
        + std::to_string(by.cascades | by.moon << 3 | by.lamps << 4 | by.plain << 5);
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

#pragma once
#include "base/color.h"
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <map>
#include <memory>
#include <string>
#include <variant>
#include <vector>

struct Texture;

// What a shader program is told, by the names of its uniforms. A Color arrives as linear light.
using Value
    = std::variant<float, int, bool, glm::vec2, glm::vec3, glm::vec4, Color, glm::mat4, std::vector<float>,
        std::vector<glm::vec2>, std::vector<glm::vec3>, std::vector<glm::vec4>, std::shared_ptr<Texture>>;

// References stay valid: find a value once, write it every frame.
//
//     Value& night = material->parameters["night"];
//     night = 0.55f;
struct Parameters : std::map<std::string, Value, std::less<>> {
    using map::map;
    // Not inline: half of the program would compile them again.
    Parameters();
    Parameters(const Parameters&);
    Parameters(Parameters&&) noexcept;
    Parameters& operator=(const Parameters&);
    Parameters& operator=(Parameters&&) noexcept;
    ~Parameters();
};

// A shader program: the text of shaders/NAME.glsl with a function `vertex`, `surface` or both;
// shaders/README.md lists what they are handed. The engine adds lights, shadow, fog and outputs.
struct Program {
    std::string name;
    Parameters shared;  // the same for every material of this program, such as `night`

    explicit Program(std::string name_)
        : name(std::move(name_))
    {
    }
};

using ProgramPtr = std::shared_ptr<Program>;

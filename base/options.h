#pragma once
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// One command-line option and where its value goes. A bool is a switch and takes no value; what isn't given
// keeps the value it has.
struct Option {
    std::string_view name;  // without its dashes
    std::variant<bool*, int*, double*, std::string*, std::optional<double>*> value;
    std::string_view help;
    double min = std::numeric_limits<double>::lowest(), max = std::numeric_limits<double>::max();
};

// Reads --name=value, --name value and --switch; `words` gets what has no dashes. Gives one sentence about
// the first argument that can't be used, or nothing.
std::optional<std::string> read_options(
    std::span<const Option> options, std::span<char* const> args, std::vector<std::string>* words = nullptr);

// A line an option, for --help.
std::string option_help(std::span<const Option> options);

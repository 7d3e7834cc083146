#include "base/options.h"
#include "base/text.h"
#include <algorithm>
#include <fmt/format.h>

template <class... F> struct Cases : F... {
    using F::operator()...;
};
template <class... F> Cases(F...) -> Cases<F...>;

// What is wrong with the value, or nothing.
static std::optional<std::string> take(const Option& o, const std::string& given)
{
    auto number = [&](auto& to, auto value, const char* kind) -> std::optional<std::string> {
        if (!value) return fmt::format("--{} needs a {}, not \"{}\".", o.name, kind, given);
        if (double(*value) < o.min || double(*value) > o.max)
            return fmt::format("--{} lies between {} and {}.", o.name, o.min, o.max);
        to = *value;
        return {};
    };
    return std::visit(Cases{
                          [&](bool*) { return std::optional(fmt::format("--{} takes no value.", o.name)); },
                          [&](int* to) {
                              auto value = parse_whole(given);
                              if (value && *value != int(*value)) value.reset();
                              int whole = *to;
                              auto fault = number(whole, value, "whole number");
                              *to = whole;
                              return fault;
                          },
                          [&](double* to) { return number(*to, parse_real(given), "number"); },
                          [&](std::optional<double>* to) { return number(*to, parse_real(given), "number"); },
                          [&](std::string* to) { return *to = given, std::optional<std::string>(); },
                      },
        o.value);
}

std::optional<std::string> read_options(
    std::span<const Option> options, std::span<char* const> args, std::vector<std::string>* words)
{
    for (size_t i = 1; i < args.size(); ++i) {
        std::string_view arg = args[i];
        if (!arg.starts_with("--")) {
            if (!words) return fmt::format("\"{}\" is no option: options begin with --.", arg);
            words->emplace_back(arg);
            continue;
        }
        arg.remove_prefix(2);
        size_t equals = arg.find('=');
        auto name = arg.substr(0, equals);
        auto o = std::ranges::find(options, name, &Option::name);
        if (o == options.end()) return fmt::format("There is no option --{}.", name);
        if (auto on = std::get_if<bool*>(&o->value); on && equals == arg.npos) {
            **on = true;
            continue;
        }
        if (equals == arg.npos && i + 1 == args.size()) return fmt::format("--{} needs a value.", name);
        if (auto fault = take(*o, std::string(equals == arg.npos ? args[++i] : arg.substr(equals + 1))))
            return fault;
    }
    return {};
}

std::string option_help(std::span<const Option> options)
{
    std::string text;
    for (const Option& o : options) {
        bool on = std::holds_alternative<bool*>(o.value),
             words = std::holds_alternative<std::string*>(o.value);
        text += fmt::format("  {:<26}{}\n",
            fmt::format("--{}{}", o.name,
                on          ? ""
                    : words ? "=TEXT"
                            : "=N"),
            o.help);
    }
    return text;
}

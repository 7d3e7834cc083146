#include "apps/simrun/options.h"
#include "base/options.h"
#include "base/text.h"

double number(std::string_view text, std::string_view what, Range range)
{
    const auto x = parse_real(text);
    if (!x) throw Refusal(fmt::format("{}: \"{}\" isn't a number", what, text));
    if (*x < range.lo || *x > range.hi)
        throw Refusal(fmt::format("{}: {} lies outside {} to {}", what, text, range.lo, range.hi));
    return *x;
}

std::vector<double> numbers(std::string_view list, std::string_view what, std::initializer_list<Range> ranges)
{
    const auto parts = split(list, ',');
    if (parts.size() != ranges.size())
        throw Refusal(
            fmt::format("{}: {} numbers with commas between, not \"{}\"", what, ranges.size(), list));
    std::vector<double> all;
    for (Range range : ranges) all.push_back(number(parts[all.size()], what, range));
    return all;
}

std::optional<Condition> Options::loading() const
{
    if (condition.empty()) return {};
    return word(CONDITION, condition, "--condition");
}

Telegraph Options::order() const
{
    return telegraph.empty() ? Telegraph::NAV : word(TELEGRAPH, telegraph, "--telegraph");
}

static bool names(std::string_view usage, std::string_view option)
{
    const std::string name = fmt::format("--{}", option);
    const size_t at = usage.find(name);
    return at != usage.npos && std::string_view(" ]").find(usage[at + name.size()]) != std::string_view::npos;
}

Options read_options(int count, char** arguments, std::string_view usage)
{
    Options o;
    const Option all[] = {
        {"ship", &o.ship, ""},
        {"condition", &o.condition, ""},
        {"telegraph", &o.telegraph, ""},
        {"at", &o.at, ""},
        {"orders", &o.orders, ""},
        {"port", &o.port, ""},
        {"depth", &o.depth, ""},
        {"quay", &o.quay, ""},
        {"current", &o.current, ""},
        {"wind", &o.wind, ""},
        {"sea", &o.sea, ""},
        {"swell", &o.swell, ""},
        {"tod", &o.tod, ""},
        {"bf", &o.bf, "", 0, 9},
        {"seconds", &o.seconds, "", 0.1, 1e6},
        {"every", &o.every, "", 0.1, 1e6},
        {"guide", &o.guide, ""},
        {"seed", &o.seed, "", 0, 2147483647},
    };
    std::vector<Option> taken;
    for (const Option& option : all)
        if (names(usage, option.name)) taken.push_back(option);

    const bool bare = usage.starts_with('[');  // no words before the options
    const std::span<char* const> args(arguments, size_t(count));
    if (const auto wrong = ::read_options(taken, args, bare ? nullptr : &o.words)) throw Refusal(*wrong);
    return o;
}

#include "base/key_file.h"
#include "base/file.h"
#include "base/text.h"
#include <algorithm>
#include <cassert>
#include <cmath>

constexpr size_t MOST_BYTES = 16 << 20;
constexpr int MOST_NESTED = 32;

KeyFile::Loaded KeyFile::load(const std::filesystem::path& path)
{
    *this = {};
    std::error_code error;
    if (!std::filesystem::exists(path, error) && !error) return Loaded::missing;
    if (auto bytes = read_file(path, MOST_BYTES))
        *this = parse(*bytes);
    else
        damaged = true;
    return damaged ? Loaded::damaged : Loaded::read;
}

static std::optional<KeyFile::Value> parse_value(std::string_view text)
{
    bool too_deep = false;
    auto value = KeyFile::Value::parse(
        text,
        [&](int depth, auto, auto&) {
            too_deep |= depth > MOST_NESTED;
            return !too_deep;
        },
        false);
    if (value.is_discarded() || too_deep) return {};
    return value;
}

// What another program or a bad byte has spoilt costs its own line, not every score.
KeyFile KeyFile::parse(std::string_view text)
{
    KeyFile file;
    std::optional<std::string> section;                           // none: unknown, so its keys belong nowhere
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);  // a byte order mark
    for (auto line : split(text, '\n')) {
        line = trim(line);
        if (line.empty()) continue;
        if (line.front() == '[') {
            const auto name = line.substr(1, line.size() - 2);
            const bool good = line.size() > 1 && line.back() == ']' && valid_utf8(line) && fits(name, "");
            section = good ? std::optional<std::string>(name) : std::nullopt;
            file.damaged |= !good;
            continue;
        }
        const size_t equals = line.find('=');
        const auto key = trim(line.substr(0, equals));
        auto value = section && equals != line.npos && valid_utf8(line) && fits(*section, key)
            ? parse_value(line.substr(equals + 1))
            : std::nullopt;
        if (value)
            file.set(*section, key, std::move(*value));
        else
            file.damaged = true;
    }
    return file;
}

std::string KeyFile::text() const
{
    std::string text;
    for (auto& [name, keys] : sections) {
        text += (text.empty() ? "[" : "\n[") + name + "]\n";
        for (auto& [key, value] : keys)
            text += key + "=" + value.dump(-1, ' ', false, Value::error_handler_t::replace) + "\n";
    }
    return text;
}

const KeyFile::Value* KeyFile::find(std::string_view section, std::string_view key) const
{
    for (auto& s : sections)
        if (s.name == section)
            for (auto& [name, value] : s.keys)
                if (name == key) return &value;
    return nullptr;
}

bool KeyFile::fits(std::string_view section, std::string_view key)
{
    return section.find_first_of("]\r\n") == section.npos && key.find_first_of("=\r\n") == key.npos;
}

void KeyFile::set(std::string_view section, std::string_view key, Value value)
{
    assert(fits(section, key));
    auto s = std::ranges::find(sections, section, &Section::name);
    if (s == sections.end()) s = sections.insert(s, {std::string(section), {}});
    auto k = std::ranges::find(
        s->keys, key, [](auto& pair) -> auto& { return pair.first; });
    if (k == s->keys.end())
        s->keys.emplace_back(key, std::move(value));
    else
        k->second = std::move(value);
}

template <class T> std::optional<T> KeyFile::get(std::string_view section, std::string_view key) const
{
    auto value = find(section, key);
    if (!value) return {};
    bool same = std::is_same_v<T, std::string> ? value->is_string()
        : std::is_same_v<T, bool>              ? value->is_boolean()
        : std::is_same_v<T, int64_t>           ? value->is_number_integer()
                                               : value->is_number_float();
    return same ? std::optional(value->template get<T>()) : std::nullopt;
}

template std::optional<std::string> KeyFile::get(std::string_view, std::string_view) const;
template std::optional<bool> KeyFile::get(std::string_view, std::string_view) const;
template std::optional<int64_t> KeyFile::get(std::string_view, std::string_view) const;
template std::optional<double> KeyFile::get(std::string_view, std::string_view) const;

std::optional<int64_t> KeyFile::whole(std::string_view section, std::string_view key) const
{
    if (auto n = get<int64_t>(section, key)) return n;
    const auto real = get<double>(section, key);
    if (!real || !std::isfinite(*real)) return {};
    return int64_t(std::clamp(*real, -1e9, 1e9));
}

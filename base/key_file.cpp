#include "base/key_file.h"
#include "base/file.h"
#include "base/text.h"
#include <algorithm>
#include <cassert>

constexpr size_t MOST_BYTES = 16 << 20;
constexpr int MOST_NESTED = 32;

KeyFile::Loaded KeyFile::load(const std::filesystem::path& path)
{
    sections.clear();
    std::error_code error;
    if (!std::filesystem::exists(path, error) && !error) return Loaded::missing;
    auto bytes = read_file(path, MOST_BYTES);
    auto file = bytes ? parse(*bytes) : std::nullopt;
    if (!file) return Loaded::unreadable;
    *this = std::move(*file);
    return Loaded::read;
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

std::optional<KeyFile> KeyFile::parse(std::string_view text)
{
    KeyFile file;
    if (!valid_utf8(text)) return {};
    std::string section;
    bool open = false;
    for (auto line : split(text, '\n')) {
        line = trim(line);
        if (line.empty()) continue;
        if (line.front() == '[') {
            if (line.back() != ']') return {};
            section = line.substr(1, line.size() - 2), open = true;
            continue;
        }
        size_t equals = line.find('=');
        if (!open || equals == line.npos) return {};
        auto value = parse_value(line.substr(equals + 1));
        if (!value) return {};
        file.set(section, trim(line.substr(0, equals)), std::move(*value));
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

void KeyFile::set(std::string_view section, std::string_view key, Value value)
{
    assert(section.find_first_of("]\r\n") == section.npos && key.find_first_of("=\r\n") == key.npos);
    auto s = std::ranges::find(sections, section, &Section::name);
    if (s == sections.end()) s = sections.insert(s, {std::string(section), {}});
    auto k = std::ranges::find(
        s->keys, key, [](auto& pair) -> auto& { return pair.first; });
    if (k == s->keys.end())
        s->keys.emplace_back(key, std::move(value));
    else
        k->second = std::move(value);
}

void KeyFile::erase(std::string_view section)
{
    std::erase_if(sections, [&](auto& s) { return s.name == section; });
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

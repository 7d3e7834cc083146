#pragma once
#include <cstddef>
#include <optional>
#include <string_view>

// The words of an enum, in its order: what files, screens and logs call its values.
template <class E, size_t N> struct Words {
    std::string_view word[N];

    constexpr std::string_view operator()(E value) const { return word[size_t(value)]; }
    constexpr std::optional<E> find(std::string_view text) const
    {
        for (size_t i = 0; i < N; ++i)
            if (word[i] == text) return E(i);
        return {};
    }
};

#pragma once

#include <cstdint>
#include <string_view>

// Equal on every machine and in every run, so it may choose a voice, a tree or a colour for a name.
constexpr std::uint32_t text_hash(std::string_view text)
{
    std::uint32_t result = 2166136261u;
    for (char c : text)
        result = (result ^ static_cast<unsigned char>(c)) * 16777619u;
    return result;
}

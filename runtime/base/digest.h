#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

// Tells whether a lot of data is still the same, four bytes at a time. Only within one run of the program.
inline std::uint64_t digest_of(const void* data, std::size_t size, std::uint64_t digest = 0xcbf29ce484222325u)
{
    const char* bytes = static_cast<const char*>(data);
    for (std::size_t i = 0; i + 4 <= size; i += 4) {
        std::uint32_t word;
        std::memcpy(&word, bytes + i, 4);
        digest = (digest ^ word) * 0x9E3779B97F4A7C15u;
        digest ^= digest >> 32;
    }
    return digest;
}

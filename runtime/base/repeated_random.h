#pragma once

#include <cstdint>

// For tests with dice: from now on each Random() of this program begins as in the last run with this seed.
void repeat_random(std::uint64_t seed);

#include "base/random.h"

#include "base/repeated_random.h"

#include <random>

// PCG with 64 bits of state: small, quick, and its low bits are as good as its high ones.

static std::uint64_t repeated_seed = 0; // 0: each time another

void repeat_random(std::uint64_t seed) { repeated_seed = seed; }

static std::uint64_t new_seed()
{
    return repeated_seed ? repeated_seed++
                         : std::random_device{}() ^ static_cast<std::uint64_t>(std::random_device{}()) << 32;
}

Random::Random() : Random(new_seed()) {}

Random::Random(std::uint64_t seed) : _state(0)
{
    bits();
    _state += seed;
    bits();
}

std::uint32_t Random::bits()
{
    std::uint64_t old = _state;
    _state = old * 6364136223846793005u + 1442695040888963407u;
    auto mixed = static_cast<std::uint32_t>((old >> 18 ^ old) >> 27);
    auto turn = static_cast<std::uint32_t>(old >> 59);
    return mixed >> turn | mixed << (-turn & 31);
}

double Random::share() { return bits() * 0x1p-32; }
double Random::real(double from, double below) { return from + (below - from) * share(); }

int Random::whole(int from, int to)
{
    if (to <= from)
        return from;
    std::uint64_t choices = static_cast<std::uint64_t>(static_cast<std::int64_t>(to) - from) + 1;
    return static_cast<int>(from + static_cast<std::int64_t>(bits() * choices >> 32));
}

double Random::normal()
{
    // Twelve shares add up to nearly the bell curve, with the same bits everywhere, which log() and cos() don't give.
    double sum = -6;
    for (int i = 0; i < 12; ++i)
        sum += share();
    return sum;
}

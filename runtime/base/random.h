#pragma once

#include <cstdint>
#include <vector>

// The same seed gives the same sequence on every machine, which the standard library's ranges don't promise.
// What only one machine decides takes Random(), which is different each time. Never for secrets.
class Random {
public:
    Random();
    explicit Random(std::uint64_t seed);

    std::uint32_t bits();                   // all 32 of them
    double share();                         // 0 to below 1
    double real(double from, double below); // also the other way round
    int whole(int from, int to);            // both included
    bool chance(double share) { return this->share() < share; }
    double normal(); // around 0, mostly within 3

    template<class T>
    const T& one_of(const std::vector<T>& choices) // not of an empty list
    {
        return choices[static_cast<std::size_t>(whole(0, static_cast<int>(choices.size()) - 1))];
    }
    template<class T>
    void shuffle(std::vector<T>& list)
    {
        for (std::size_t i = list.size(); i > 1; --i) {
            T& other = list[static_cast<std::size_t>(whole(0, static_cast<int>(i) - 1))];
            T kept = std::move(list[i - 1]);
            list[i - 1] = std::move(other);
            other = std::move(kept);
        }
    }

private:
    std::uint64_t _state;
};

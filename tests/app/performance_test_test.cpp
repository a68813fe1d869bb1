#include "game/app/frontend/performance_test.h"

#include <gtest/gtest.h>

TEST(PerformanceTest, JudgesAverageAndStutter)
{
    const auto times = [](int count, double usual, int slow_ones, double slow) {
        std::vector<double> out(std::size_t(count), usual);
        std::fill_n(out.begin(), slow_ones, slow);
        return out;
    };
    const struct {
        const char* what;
        std::vector<double> times;
        bool ok;
    } CASES[] = {
        {"smooth", times(300, 1 / 60.0, 0, 0), true},
        {"too slow", times(300, 1 / 35.0, 0, 0), false},
        {"one hiccup in 300 frames", times(300, 1 / 60.0, 1, 0.2), true},
        {"stutters", times(300, 1 / 60.0, 6, 0.06), false},
        {"nothing measured", {}, false},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(PerformanceTest::judge(0, c.times).ok, c.ok) << c.what;
}

#include "base/random.h"
#include "game/play/player/remote_smoothing.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

// Somebody runs, seen over a line with 80 ms of jitter that loses every fiftieth datagram.
TEST(RemoteSmoothing, RunnersRunEvenlyOnABadLine)
{
    const struct {
        const char* what;
        int every; // steps between two places
        bool tells_moment;
        float stride;   // metres a step
        int most_still; // percent: a lost place costs up to half a second
    } CASES[]
        = {{"near", 2, true, 0.1f, 1}, {"far", 12, false, 0.1f, 1}, {"an enemy that flees, far", 30, false, 0.27f, 2}};
    for (const auto& c : CASES) {
        Random random(7);
        RemoteSmoothing smoothing;
        struct Arrival {
            double time;
            int step;
        };
        std::vector<Arrival> arrivals;
        for (int step = 0; step < 60 * 60; step += c.every)
            if (!random.chance(0.02))
                arrivals.push_back({step / 60.0 + 0.04 + 0.08 * random.share(), step});
        std::sort(arrivals.begin(), arrivals.end(), [](const Arrival& a, const Arrival& b) { return a.time < b.time; });
        std::size_t next = 0;
        int newest = -1, pictures = 0, still = 0, leaps = 0;
        float before = 0;
        for (int picture = 60; picture < 60 * 59; ++picture) {
            const double now = picture / 60.0;
            for (; next < arrivals.size() && arrivals[next].time <= now; ++next)
                if (const int step = arrivals[next].step; step > newest) { // an older place comes too late
                    newest = step;
                    smoothing.add(
                        now, c.tells_moment ? step % RemoteSmoothing::MOMENTS : 0, {{step * c.stride, 0, 0}, 0});
                }
            const float x = smoothing.at(now).position.x;
            if (picture > 60 * 5) {
                ++pictures;
                still += x - before < 0.1f * c.stride;
                leaps += x - before > 3 * c.stride;
            }
            before = x;
        }
        EXPECT_LE(still, pictures * c.most_still / 100) << c.what;
        EXPECT_LE(leaps, pictures / 200) << c.what;
    }
}

// Half a minute in which the line hangs for a second, then brings all at once.
TEST(RemoteSmoothing, OthersAreSoonWhereTheyAreAfterALineHung)
{
    RemoteSmoothing smoothing;
    int step = 0;
    for (int picture = 0; picture < 60 * 30; ++picture) {
        const double now = picture / 60.0;
        const bool hangs = now > 10 && now < 11;
        for (; !hangs && step / 60.0 + 0.05 <= now; step += 2)
            smoothing.add(now, step % RemoteSmoothing::MOMENTS, {{step * 0.1f, 0, 0}, 0});
        if (!smoothing.is_empty() && (now < 10 || now > 12.5)) {
            const double shown = smoothing.at(now).position.x / 6;
            EXPECT_LT(now - shown, 0.2) << now;
        }
    }
}

// From there on his places come rarely, and without their moment.
TEST(RemoteSmoothing, WhoRunsFarAwayDoesNotLeap)
{
    constexpr int FAR_FROM = 600;
    RemoteSmoothing smoothing;
    smoothing.far_delay = 0.4;
    float before = 0;
    for (int step = 0; step < 2 * FAR_FROM; ++step) {
        const bool is_far = step >= FAR_FROM;
        if (step % (is_far ? 12 : 2) == 0)
            smoothing.add(
                step / 60.0, std::min(step, FAR_FROM - 2) % RemoteSmoothing::MOMENTS, {{step * 0.1f, 0, 0}, 0});
        const float x = smoothing.at(step / 60.0).position.x;
        EXPECT_LT(x - before, 0.2f) << step;
        before = x;
    }
}

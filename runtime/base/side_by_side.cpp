#include "base/side_by_side.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

void side_by_side(std::size_t count, std::size_t worth, const Function<void(std::size_t)>& work)
{
    std::atomic<std::size_t> next = 0;
    const auto go_on = [&] {
        for (std::size_t i; (i = next++) < count;)
            work(i);
    };
    std::vector<std::thread> helpers;
    const std::size_t most = std::min<std::size_t>(count / worth, std::thread::hardware_concurrency());
    while (helpers.size() + 1 < most)
        helpers.emplace_back(go_on);
    go_on();
    for (std::thread& helper : helpers)
        helper.join();
}

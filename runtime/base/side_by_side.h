#pragma once

#include "base/function.h"

#include <cstddef>

// Does work(i) for every i below `count` on all cores, and returns when all of it is done. `worth` of them take as long
// as starting a thread, or longer.
void side_by_side(std::size_t count, std::size_t worth, const Function<void(std::size_t)>& work);

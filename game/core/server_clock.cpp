#include "game/core/server_clock.h"

#include "base/calendar.h"
#include "math/scalar.h"

std::int64_t server_offset()
{
    constexpr int QUARTER = 900;
    return static_cast<std::int64_t>(nearest(local_offset(unix_time()) / QUARTER)) * QUARTER;
}

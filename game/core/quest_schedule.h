#pragma once

#include "base/value.h"
#include "game/core/server_clock.h"

#include <cstdint>

// When scheduled quests open again, on the server's own clock: unix time plus its offset to UTC, in quarters of an
// hour.
namespace QuestSchedule {
inline constexpr std::int64_t DAY = 86400;

std::int64_t now_unix();

// Local seconds of the latest reset at or before then, and of the first one after; -1: none within 800 days.
std::int64_t last_reset(const Record& quest, std::int64_t local);
std::int64_t next_reset(const Record& quest, std::int64_t local);

bool is_open(const Record& quest, std::int64_t done_at, std::int64_t now = now_unix(),
    std::int64_t offset = server_offset()); // has a reset passed since it was done?
std::int64_t seconds_left(
    const Record& quest, std::int64_t now = now_unix(), std::int64_t offset = server_offset());   // -1: never
std::int64_t next_midnight(std::int64_t now = now_unix(), std::int64_t offset = server_offset()); // as unix time
} // namespace QuestSchedule

#pragma once

#include <cstdint>

// The server's own clock, by which shops, quests, capture points and the seasons go: unix time plus this many seconds,
// in quarters of an hour.
std::int64_t server_offset();

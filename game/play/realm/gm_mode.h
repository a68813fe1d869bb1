#pragma once

#include <string_view>

// Game masters: accounts that may run test and moderation commands.
namespace GmMode {
enum { OFF, TESTER, GM };
inline constexpr const char* NAMES[] = {"aus", "tester", "gm"};

int level_of(std::string_view name);
} // namespace GmMode

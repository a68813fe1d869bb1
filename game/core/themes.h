#pragma once

#include "gui/theme.h"

inline constexpr const char* START_PICTURE = "textures/splash.png"; // behind all menus, and until a map stands

// The looks of all windows. With touch controls everything that can be pressed is large enough for a finger.

const Theme& game_theme(bool touch);  // windows over the game
const Theme& quest_theme(bool touch); // of people's quests and the book of them
const Theme& menu_theme(bool touch);  // main menu and pause: amber texts on edged buttons

#pragma once

#include "input/action.h"
#include "input/keys.h"

// Everything a player can do by a key, a button or a touch, with the keys it starts with. What a controller does
// is set by Gamepad.

inline const Action MOVE_FORWARD{"move_forward", {Binding::key(Keys::W), Binding::key(Keys::UP)}};
inline const Action MOVE_BACK{"move_back", {Binding::key(Keys::S), Binding::key(Keys::DOWN)}};
inline const Action MOVE_LEFT{"move_left", {Binding::key(Keys::A), Binding::key(Keys::LEFT)}};
inline const Action MOVE_RIGHT{"move_right", {Binding::key(Keys::D), Binding::key(Keys::RIGHT)}};
inline const Action JUMP{"jump", {Binding::key(Keys::SPACE)}};
inline const Action SPRINT{"sprint", {Binding::key(Keys::SHIFT)}};
inline const Action CROUCH{"crouch", {Binding::key(Keys::CONTROL)}};

inline const Action SHOOT{"shoot", {Binding::mouse(1)}};
inline const Action ALT_FIRE{"alt_fire", {Binding::mouse(3)}};
inline const Action RELOAD{"reload", {Binding::key(Keys::R)}};
inline const Action WEAPON_NEXT{"weapon_next"};
inline const Action WEAPON_PREV{"weapon_prev"};
inline const Action DRONE_FOLLOW{"drone_follow", {Binding::key(Keys::F)}};
inline const Action TOGGLE_SIGHT{"toggle_sight", {Binding::key(Keys::TAB)}};

inline const Action INTERACT{"interact", {Binding::key(Keys::E)}};
inline const Action TOGGLE_MOUSE{"toggle_mouse", {Binding::key(Keys::ESCAPE)}}; // pause, or close a window
inline const Action TOGGLE_BAG{"toggle_bag", {Binding::key(Keys::B)}};
inline const Action TOGGLE_CHAR{"toggle_char", {Binding::key(Keys::C)}};
inline const Action TOGGLE_CHAT{"toggle_chat", {Binding::key(Keys::ENTER), Binding::key(Keys::PAD_ENTER)}};
inline const Action TOGGLE_MINIMAP{"toggle_minimap", {Binding::key(Keys::M)}};
inline const Action TOGGLE_QUESTS{"toggle_quests", {Binding::key(Keys::L)}};
inline const Action TOGGLE_RADAR{"toggle_radar", {Binding::key(Keys::X)}};

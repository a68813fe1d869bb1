#pragma once

#include "input/input_event.h"

#include <optional>

union SDL_Event;

// What a key, button, stick, wheel or finger did, in our words; nothing when the event is about something else.
std::optional<InputEvent> device_event(const SDL_Event& event);

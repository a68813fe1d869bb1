#include "game/play/player/player_events.h"

#include "game/play/player/player_character.h"
#include "scene/tree.h"

void tell(const PlayerEvent& event) { event.player.tree().keep<PlayerEvents>().happened(event); }

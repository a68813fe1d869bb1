#include "game/core/encounter.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "net/spawn_root.h"

void Encounter::begin()
{
    _is_running = true;
    began();
}

void Encounter::reset()
{
    _is_running = false;
    GameWorld& world = world_of(*this);
    for (SpawnRoot* root : {&world.enemies, &world.pickups, &world.projectiles, &world.animals, &world.mines})
        root->remove_children();
    print("Keine Spieler mehr, Encounter zurueckgesetzt.");
}

/*
 * Turns a record into the node it describes. build_entity() reads the kind, looks for its row in
 * KINDS and lets that row's function construct the class from the whole record. A kind without a
 * row may still be an enemy; what remains unknown gives a warning and an empty result, so callers
 * have to check for one.
 */
#include "base/text.h"
#include "base/value.h"
#include "game/core/assembly.h"
#include "game/core/enemy_kinds.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/houses/brown_enemy.h"
#include "game/maps/seasonal/firework_show.h"
#include "game/people/ai/street_cat.h"
#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/anti_drone.h"
#include "game/play/weapons/cluster_mine.h"
#include "game/play/weapons/glow_stick.h"
#include "game/play/weapons/heal_circle.h"
#include "game/play/weapons/jam_grenade.h"
#include "game/play/weapons/smoke_grenade.h"
#include "game/play/weapons/socks_barrier.h"
#include "game/play/weapons/thrown_grenade.h"
#include "scene/node3d.h"

#include <algorithm>

struct SpawnKind {
    const char* kind;
    Owned<Node3D> (*build)(const Record&);
};

// Gives make<T> the one signature that a row's pointer can hold. T has to be a Node3D that can be
// built from a record alone.
template<class T>
static Owned<Node3D> entity(const Record& record)
{
    return make<T>(record);
}

// By alphabet. All other kinds of enemies are StreetEnemies.
static const std::initializer_list<SpawnKind> KINDS = {
    {"antidrone", entity<AntiDrone>},
    {"brown_enemy", entity<BrownEnemy>},
    {"cat", entity<StreetCat>},
    {"dungeon_guard", entity<DungeonGuard>},
    {"firework", entity<FireworkShow>},
    {"glowstick", entity<GlowStick>},
    {"grenade", entity<ThrownGrenade>},
    {"jammer", entity<JamGrenade>},
    {"npc", entity<QuestNpc>},
    {"heal_circle", entity<HealCircle>},
    {"mine", entity<ClusterMine>},
    {"pickup", entity<StreetPickup>},
    {"player", entity<PlayerCharacter>},
    {"smoke", entity<SmokeGrenade>},
    {"socks", entity<SocksBarrier>},
};

Owned<Node> build_entity(const Record& record)
{
    const std::string kind = record.text("t");
    // One side is a std::string, so the texts are compared and not the pointers.
    const SpawnKind* row = std::ranges::find(KINDS, kind, &SpawnKind::kind);
    Owned<Node3D> node;
    if (row != KINDS.end())
        node = row->build(record);
    else if (kind == enemy_kind(kind).kind)
        node = make<StreetEnemy>(record);
    else
        warn("Unbekannte Art \"%s\".", kind);
    // Set here for all kinds alike and after the constructor, which can't count on it yet and
    // whose own position would be overwritten.
    if (node)
        node->position = record.vector("p");
    return node;
}

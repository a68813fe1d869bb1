#include "game/core/spawn_kinds.h"

#include "base/text.h"
#include "base/value.h"
#include "game/ai/street_cat.h"
#include "game/ai/brown_enemy.h"
#include "game/ai/street_enemy.h"
#include "game/dungeon/dungeon_guard.h"
#include "game/items/street_pickup.h"
#include "game/npc/quest_npc.h"
#include "game/player/player_character.h"
#include "game/seasonal/firework_show.h"
#include "game/weapons/anti_drone.h"
#include "game/weapons/cluster_mine.h"
#include "game/weapons/glow_stick.h"
#include "game/weapons/heal_circle.h"
#include "game/weapons/jam_grenade.h"
#include "game/weapons/smoke_grenade.h"
#include "game/weapons/socks_barrier.h"
#include "game/weapons/thrown_grenade.h"
#include "scene/node3d.h"

struct SpawnKind {
    const char* kind;
    Owned<Node3D> (*build)(const Record&);
};

template<class T>
static Owned<Node3D> entity(const Record& record)
{
    return make<T>(record);
}

// In alphabetical order.
static const std::initializer_list<SpawnKind> KINDS = {
    {"antidrone", entity<AntiDrone>},
    {"blue_enemy", entity<StreetEnemy>},
    {"brown_enemy", entity<BrownEnemy>},
    {"cat", entity<StreetCat>},
    {"dungeon_guard", entity<DungeonGuard>},
    {"enemy", entity<StreetEnemy>},
    {"firework", entity<FireworkShow>},
    {"glowstick", entity<GlowStick>},
    {"grenade", entity<ThrownGrenade>},
    {"jammer", entity<JamGrenade>},
    {"npc", entity<QuestNpc>},
    {"heal_circle", entity<HealCircle>},
    {"mine", entity<ClusterMine>},
    {"pickup", entity<StreetPickup>},
    {"player", entity<PlayerCharacter>},
    {"security_guard", entity<StreetEnemy>},
    {"smoke", entity<SmokeGrenade>},
    {"socks", entity<SocksBarrier>},
    {"yellow_enemy", entity<StreetEnemy>},
};

bool is_entity(std::string_view kind)
{
    for (const SpawnKind& row : KINDS)
        if (row.kind == kind)
            return true;
    return false;
}

Owned<Node> build_entity(const Record& record)
{
    std::string kind = record.text("t");
    for (const SpawnKind& row : KINDS)
        if (row.kind == kind) {
            Owned<Node3D> node = row.build(record);
            node->position = record.vector("p");
            return node;
        }
    warn("Unbekannte Art \"%s\".", kind);
    return {};
}

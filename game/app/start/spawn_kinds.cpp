#include "base/text.h"
#include "base/value.h"
#include "game/core/assembly.h"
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

#include "game/maps/seasonal/firework_manager.h"

#include "base/calendar.h"
#include "game/core/game_world.h"
#include "game/maps/seasonal/firework_show.h"
#include "game/people/enemies/enemy_waves.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/item_hooks.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_events.h"
#include "game/play/player/player_items.h"
#include "net/spawn_root.h"
#include "scene/tree.h"

#include <algorithm>
#include <map>

namespace {

constexpr float ARRIVE_DISTANCE = 30;
constexpr int POLICE_COUNT = 3;
constexpr double POLICE_DISTANCE = 15;
constexpr double REPEAT_GUARD = 2; // seconds

// Outlives maps, not the program.
struct FireworkBans {
    std::map<int, double> until;  // by faction, unix time
    std::map<int, double> placed; // by player, when the last one
};

double tuned(const Node& node, double ItemType::*field, double otherwise)
{
    return ItemCatalog::of(node).tuned("feuerwerk", field, otherwise);
}

} // namespace

FireworkManager::FireworkManager() : Node("Fireworks") {}

void FireworkManager::ready()
{
    if (!is_server())
        return;
    tree().keep<EnemyLures>().find = [this](Vector3 place) { return lure_for(place); };
    tree().keep<ItemHooks>().firework
        = [this](PlayerCharacter& player, Vector3 point) { server_ignite(player, point); };
}

void FireworkManager::leave_world()
{
    tree().keep<EnemyLures>().find = {};
    tree().keep<ItemHooks>().firework = {};
}

void FireworkManager::gm_clear_cooldown() { tree().keep<FireworkBans>().until.clear(); }

void FireworkManager::server_ignite(PlayerCharacter& player, Vector3 point)
{
    FireworkBans& bans = tree().keep<FireworkBans>();
    const auto placed = bans.placed.find(player.peer_id);
    if (placed != bans.placed.end() && tree().seconds() - placed->second < REPEAT_GUARD)
        return;
    if (!player.items().take(ItemKind::FIREWORK))
        return;
    bans.placed[player.peer_id] = tree().seconds();

    const double now = unix_time(), fuse = tuned(*this, &ItemType::fuse, 10),
                 put_out = tuned(*this, &ItemType::burn_out, 10);
    const bool is_forbidden = now < bans.until[player.team];
    if (is_forbidden)
        _punish(player, std::min(fuse, put_out));
    else
        bans.until[player.team] = now + tuned(*this, &ItemType::cooldown, 3600);
    tell({.name = "firework", .player = player, .place = point, .number = is_forbidden ? 1.0 : 0.0});
    GameWorld& world = world_of(*this);
    FireworkShow& show = world.spawn<FireworkShow>(world.projectiles,
        {{"t", "firework"}, {"p", point}, {"v", is_forbidden}, {"z", fuse},
            {"b", tuned(*this, &ItemType::duration, 300)}, {"o", put_out}});
    show.lure_radius = tuned(*this, &ItemType::lure_radius, show.lure_radius);
    show.lure_factor = tuned(*this, &ItemType::lure_factor, show.lure_factor);
    show.attack_radius = tuned(*this, &ItemType::attack_radius, show.attack_radius);
}

void FireworkManager::_punish(PlayerCharacter& player, double until_put_out)
{
    for (int left = player.items().count(ItemKind::FIREWORK); left > 0 && player.items().take(ItemKind::FIREWORK);
         --left)
        ;
    player.notice("Verbotenes Feuerwerk! Pro Fraktion nur eines pro Stunde. Die Polizei kommt, alle deine Dosen sind "
                  "beschlagnahmt.",
        "");
    if (EnemyWaves* waves = world_of(*this).part<EnemyWaves>())
        waves->server_spawn_enemies(
            "security_guard", POLICE_COUNT, player.position, POLICE_DISTANCE, "", player.peer_id);
    call_after(until_put_out, [who = Handle<PlayerCharacter>(player)] {
        if (who)
            who->notice("Die Feuerwehr hat das Feuerwerk gelöscht.", "");
    });
}

std::optional<EnemyLure> FireworkManager::lure_for(Vector3 place) const
{
    if (count(FIREWORK_SHOWS) == 0) // hundreds ask in every step
        return {};
    const FireworkShow* nearest = nullptr;
    double reach = 0;
    for (const FireworkShow& show : all(FIREWORK_SHOWS)) {
        const double distance = show.position.flat_distance(place);
        if (!show.is_burning() || distance > show.lure_radius || (nearest && distance >= reach))
            continue;
        nearest = &show;
        reach = distance;
    }
    if (!nearest)
        return {};
    return EnemyLure{nearest->position, reach <= ARRIVE_DISTANCE, nearest->lure_factor, nearest->attack_radius};
}

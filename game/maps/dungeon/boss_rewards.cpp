#include "game/maps/dungeon/boss_rewards.h"

#include "base/random.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/looks/clothing/andenken.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/play/items/boss_loot.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/loot_placement.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_session.h"
#include "math/scalar.h"

#include <cmath>

// Several notices come with the victory, and each takes the place of the one before: so there is time to read it.
static void tell(PlayerCharacter& player, int place, const std::string& text)
{
    constexpr double NEWS_TIME = 2.5; // seconds
    player.call_after(place * NEWS_TIME, [&player, text] { player.notice(text, "pickup_ammo"); });
}

// By "boss/endboss.cfg": into bags or onto the floor, rolled once or for each. Badges always go to somebody.
static void hand_out_loot(DungeonWorld& dungeon, const std::vector<PlayerCharacter*>& rewarded)
{
    GameWorld& world = world_of(dungeon);
    using Drops = std::vector<BossLoot::Drop>;
    const BossLoot& loot = BossLoot::of(dungeon);
    const ItemCatalog& items = ItemCatalog::of(dungeon);
    const Andenken& badges = Andenken::of(dungeon);
    if (loot.entries.empty())
        return;
    Random random;
    const Drops shared = loot.roll(items, badges, random);
    Drops floor;
    auto lay_down = [&](const Drops& drops) {
        for (const BossLoot::Drop& drop : drops)
            if (loot.on_the_floor && !drop.is_badge())
                floor.push_back(drop);
    };
    if (loot.once_for_all)
        lay_down(shared);
    for (PlayerCharacter* player : rewarded) {
        const Drops drops = loot.once_for_all ? shared : loot.roll(items, badges, random);
        print("Endboss-Beute fuer Peer %d: %s.", player->peer_id, BossLoot::describe(drops, items, badges));
        if (!loot.once_for_all)
            lay_down(drops);
        std::string received;
        for (const BossLoot::Drop& drop : drops) {
            if (!player->realm || (loot.on_the_floor && !drop.is_badge()))
                continue;
            std::string line = world.part<RealmSession>()->bags.give_to_keep(*player, drop.item, drop.count);
            if (line.empty() && drop.is_badge()) // he has it already
                continue;
            if (line.empty())
                line = format("%s erhalten", BossLoot::describe({drop}, items, badges));
            received += (received.empty() ? "" : "; ") + line;
        }
        if (!received.empty())
            tell(*player, loot.on_the_floor ? 3 : 2, "Beute: " + received);
    }
    for (std::size_t i = 0; i < floor.size(); ++i) {
        const double angle = TAU * double(i) / double(floor.size());
        spawn_item(world, floor[i].item, floor[i].count,
            dungeon.boss_center + Vector3{float(std::cos(angle)), 0, float(std::sin(angle))} * 3);
    }
    if (!floor.empty()) // told before what is in the bags: it stays behind when people leave
        for (PlayerCharacter* player : dungeon.run->real_players())
            tell(*player, 2, "Der Boss hat Beute fallen lassen: " + BossLoot::describe(floor, items, badges));
}

void reward_for_boss(DungeonWorld& dungeon, const std::vector<PlayerCharacter*>& rewarded)
{
    for (PlayerCharacter* player : rewarded) {
        if (player->realm) // which tells it at once
            world_of(dungeon).part<RealmSession>()->experience.server_dungeon_bonus(player->peer_id);
        tell(*player, 1, "Endboss besiegt! Das Portal ist offen.");
    }
    hand_out_loot(dungeon, rewarded);
}

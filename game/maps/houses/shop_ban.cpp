#include "game/maps/houses/shop_ban.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/notices.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/player/player_character.h"
#include "physics/physics_body.h"
#include "scene/tree.h"

#include <utility>

constexpr double LOOKS_EVERY = 0.1;

ShopBan::ShopBan(Vector2 doorway)
    : Node3D("Hausverbot")
    , _width(float(doorway.x))
    , _blocker(add<StaticBody>(
          Shape::box({_width + 0.4f, float(doorway.y) + 0.4f, 0.8f}, {_width / 2, float(doorway.y) / 2, 0}), 0,
          "Sperre"))
{
}

std::string ShopBan::reason(const PlayerCharacter& player, const std::string& shop)
{
    const QuestManager* quests = world_of(player).part<QuestManager>();
    return quests && quests->ban_seconds_left(shop) > 0 ? "Du hast Hausverbot bis morgen." : "";
}

bool ShopBan::keeps_out(const PlayerCharacter& player) const { return _is_barred && &player == first(LOCAL_PLAYER); }

void ShopBan::step(double seconds)
{
    constexpr float NOTICE_AT = 3;
    if (shop.empty() || (_until_look -= seconds) > 0)
        return;
    _until_look = LOOKS_EVERY;
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const std::string why = player ? reason(*player, shop) : "";
    const bool was_barred = std::exchange(_is_barred, !why.empty());
    if (_is_barred != was_barred) {
        _blocker.layers = _is_barred ? WORLD : 0;
        _blocker.place();
    }
    if (_is_barred && player->position.flat_distance(to_world({_width / 2, 0, 0})) < NOTICE_AT)
        show_notice(tree(), why, 2 * LOOKS_EVERY);
}

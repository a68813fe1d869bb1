#include "game/maps/houses/shop_ban.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "physics/physics_body.h"

#include <utility>

constexpr double LOOKS_EVERY = 0.1;

ShopBan::ShopBan(Vector2 doorway, int inward)
    : Node3D("Hausverbot")
    , _width(float(doorway.x))
    , _inward(float(inward))
    , _blocker(add<StaticBody>(
          Shape::box({_width + 0.4f, float(doorway.y) + 0.4f, 0.8f}, {_width / 2, float(doorway.y) / 2, 0}), 0,
          "Sperre"))
{
}

bool ShopBan::keeps_out(const PlayerCharacter& player) const { return _is_barred && &player == first(LOCAL_PLAYER); }

// Whoever comes from inside gets through once.
bool ShopBan::_bars(const PlayerCharacter& player)
{
    constexpr float NEAR = 4, IN_DOORWAY = 0.3f, OUTSIDE = 0.9f;
    const QuestManager* quests = world_of(player).part<QuestManager>();
    const bool is_banned = quests && quests->ban_seconds_left(shop) > 0;
    const float way_out = to_local(player.position).z * _inward;
    const bool was_watched = _is_watched;
    _is_watched = is_banned && player.position.flat_distance(to_world({_width / 2, 0, 0})) < NEAR;
    _may_leave = _is_watched && (was_watched ? _may_leave && way_out < OUTSIDE : way_out < IN_DOORWAY);
    return is_banned && !_may_leave;
}

void ShopBan::step(double seconds)
{
    constexpr float NOTICE_AT = 3;
    if (shop.empty() || (_until_look -= seconds) > 0)
        return;
    _until_look = LOOKS_EVERY;
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const bool was_barred = std::exchange(_is_barred, player && _bars(*player));
    if (_is_barred != was_barred) {
        _blocker.layers = _is_barred ? WORLD : 0;
        _blocker.place();
    }
    const bool had_told = _has_told; // other doors have the same text
    _has_told = _is_barred && player->position.flat_distance(to_world({_width / 2, 0, 0})) < NOTICE_AT;
    if (!player || !player->controls)
        return;
    std::string& notice = player->controls->door_notice;
    if (_has_told)
        notice = REASON;
    else if (had_told && notice == REASON)
        notice.clear();
}

#include "game/play/player/player_health.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/match_rules.h"
#include "game/core/session.h"
#include "game/core/spawn_points.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/damage_numbers.h"
#include "game/play/combat/world_effects.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_events.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_items.h"
#include "game/play/player/player_supplies.h"
#include "math/scalar.h"
#include "net/network.h"
#include "scene/tree.h"

#include <algorithm>

// Seconds without being hurt: for who has just come, and for who was down.
constexpr double NEWCOMERS_PROTECTION = 10, PROTECTION_AFTER_DOWN = 10;
constexpr double REVIVE_BONUS_COOLDOWN = 60;
// Slow machines draw the town for the first time without a word. Others speak each second.
constexpr double LONGEST_LOADING = 120, LOADING_SILENCE = 2;

PlayerHealth::PlayerHealth(PlayerCharacter& player) : PlayerPart(player, "Health") {}

void PlayerHealth::ready()
{
    if (!is_server() || player.companion)
        return;
    player.state.protection_left = NEWCOMERS_PROTECTION;
    _is_awaited = true;
    network().wait_for(player.peer_id, LONGEST_LOADING);
}

int PlayerHealth::max_health() const
{
    const GearBonus bonus = player.items().bonus(BonusStat::HEALTH);
    return std::max(1, static_cast<int>(nearest(MAX_HEALTH * (1 + bonus.percent / 100) + bonus.flat)));
}

HitResult PlayerHealth::take_damage(int amount, PlayerCharacter* attacker, const Foe* foe)
{
    PlayerStateRecord& state = player.state;
    if (!is_server() || !player.is_alive() || state.protection_left > 0 || is_invulnerable)
        return HitResult::NONE;
    was_hit();
    if (player.companion) {
        if (player.brain)
            player.brain->was_hit();
        return HitResult::HURT;
    }
    PlayerCharacter* other = attacker == &player ? nullptr : attacker; // nobody is told that he has hit himself
    const int before = state.health;
    const DamageNumbers::Roll hit = DamageNumbers::roll(other, amount);
    state.health = std::max(before - hit.amount, 0);
    if (state.health < before)
        _since_damage = _regeneration_carry = 0;
    if (other)
        player.play_sound("friendly_hit");
    DamageNumbers::notify(other, player.position + UP * 2.1f, {before - state.health, hit.is_critical});
    if (state.health == 0)
        _go_down(attacker, foe);
    return hit.is_critical ? HitResult::CRITICAL : HitResult::HURT;
}

void PlayerHealth::_go_down(PlayerCharacter* attacker, const Foe* foe)
{
    world_of(player).part<WorldEffects>()->server_sound("player_down", player.position);
    player.state.state = LifeState::DOWN;
    player.state.down_time = 0;
    player.state.revive_progress = 0;
    if (!player.ghost)
        world_of(player).part<ChatManager>()->server_announce(
            ChatKind::DOWN, player.team, format("%s ist down.", player.player_name));
    tell({.name = "down", .player = player, .other = attacker, .place = player.position, .foe = foe});
}

void PlayerHealth::_stand_up(int health)
{
    player.state.health = health;
    player.state.state = LifeState::ALIVE;
    player.state.revive_progress = 0;
    player.state.protection_left = PROTECTION_AFTER_DOWN;
}

void PlayerHealth::heal(int amount)
{
    if (!player.is_alive())
        return;
    const int before = player.state.health;
    const int healed = static_cast<int>(nearest(amount * player.items().factor(BonusStat::HEALING)));
    player.state.health = std::min(before + healed, max_health());
    if (player.state.health > before)
        player.play_sound("heal");
}

void PlayerHealth::server_respawn()
{
    _stand_up(max_health());
    player.supplies.reset_for_new_life();
    player.recall_drone();
    const Vector3 from = player.position;
    player.forces.server_move_to(player_spawn_position(world_of(player), player.team, player.team_slot, &from));
    player.play_sound("respawn");
    tell({.name = "respawn", .player = player});
}

void PlayerHealth::server_revive_by_circle(int health)
{
    if (player.is_alive())
        return;
    _stand_up(health);
    player.play_sound("revived");
    tell({.name = "revive", .player = player, .other = &player});
}

void PlayerHealth::_revived_by(PlayerCharacter& mate)
{
    _stand_up(REVIVE_HEALTH);
    if (!session(*this).has_accounts() && mate.health._bonus_cooldown_left == 0) {
        mate.supplies.add_grenades(player.state.grenades);
        mate.health._bonus_cooldown_left = REVIVE_BONUS_COOLDOWN;
    }
    player.play_sound("revived");
    mate.play_sound("revive_done");
    tell({.name = "revive", .player = player, .other = &mate});
}

void PlayerHealth::end_protection()
{
    if (player.state.protection_left <= 0)
        return;
    player.state.protection_left = 0;
    player.play_sound("protection_end");
}

void PlayerHealth::add_hit(const char* kind)
{
    ++player.state.hit_count;
    tell({.name = "enemy", .player = player, .text = kind});
}

bool PlayerHealth::can_request_respawn() const
{
    return !player.is_alive() && tree().keep<MatchRules>().death_mode == DeathMode::BOTH
        && player.state.down_time >= RESPAWN_DELAY;
}

void PlayerHealth::update_protection(double seconds)
{
    _bonus_cooldown_left = std::max(0.0, _bonus_cooldown_left - seconds);
    if (player.state.protection_left <= 0) {
        if (_is_awaited && network().silence(player.peer_id) < LOADING_SILENCE) {
            _is_awaited = false;
            network().wait_for(player.peer_id, 0);
        }
        return;
    }
    if (player.state.protection_left > seconds)
        player.state.protection_left = player.state.protection_left - seconds;
    else
        end_protection();
}

void PlayerHealth::update_regeneration(double seconds)
{
    const double rate = player.is_alive() ? player.items().regeneration(_since_damage += seconds) : 0;
    if (rate <= 0 || player.state.health >= max_health()) {
        _regeneration_carry = 0;
        return;
    }
    _regeneration_carry += rate * seconds;
    const int whole = static_cast<int>(_regeneration_carry);
    _regeneration_carry -= whole;
    player.state.health = std::min(player.state.health + whole, max_health());
}

void PlayerHealth::update_down(double seconds)
{
    if (player.is_alive())
        return;
    PlayerStateRecord& state = player.state;
    state.down_time = state.down_time + seconds;
    if (tree().keep<MatchRules>().death_mode == DeathMode::RESPAWN) {
        if (state.down_time >= RESPAWN_DELAY)
            server_respawn();
        return;
    }
    PlayerCharacter* mate = _find_reviver();
    if (!mate) {
        state.revive_progress = 0;
        return;
    }
    if (state.revive_progress == 0) {
        player.play_sound("revive_start");
        mate->play_sound("revive_start");
    }
    state.revive_progress = state.revive_progress + seconds;
    if (state.revive_progress >= REVIVE_TIME)
        _revived_by(*mate);
}

PlayerCharacter* PlayerHealth::_find_reviver() const
{
    for (PlayerCharacter& mate : all(ALL_PLAYERS))
        if (&mate != &player && mate.team == player.team && mate.is_alive() && mate.motion.interact_held
            && mate.position.distance(player.position) <= REVIVE_DISTANCE && mate.server_trusts_position())
            return &mate;
    return nullptr;
}

const PlayerCharacter* nearest_down_mate(const PlayerCharacter& player)
{
    if (player.tree().keep<MatchRules>().death_mode == DeathMode::RESPAWN)
        return nullptr;
    for (const PlayerCharacter& mate : player.all(ALL_PLAYERS))
        if (&mate != &player && mate.team == player.team && !mate.is_alive()
            && mate.position.distance(player.position) <= PlayerHealth::REVIVE_DISTANCE)
            return &mate;
    return nullptr;
}

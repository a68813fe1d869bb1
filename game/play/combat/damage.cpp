#include "game/play/combat/damage.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/match_rules.h"
#include "game/core/pve_zones.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/team_match.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_events.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_zones.h"
#include "scene/tree.h"

bool hit_counts(const Hit& hit, bool friendly_fire)
{
    if (hit.attacker_team == hit.victim_team)
        return !hit.by_bot && (friendly_fire || hit.forced);
    return !hit.by_somebody || !hit.zone_protects;
}

HitResult damage_player(PlayerCharacter& victim, const Damage& damage)
{
    PlayerCharacter* attacker = damage.attacker == &victim ? nullptr : damage.attacker;
    const MatchRules& rules = victim.tree().keep<MatchRules>();
    const bool is_same_team = victim.team == damage.attacker_team;

    // Before the victim is looked at: shooting out of a zone costs the shooter its own protection even when the victim
    // can't be hurt.
    if (attacker && !is_same_team)
        if (const PveZone* zone = pve_zones(victim).zone_at(attacker->position); zone && !zone->is_strict)
            attacker->zones.server_enter_pvp(zone->pvp_seconds);
    const Hit hit{
        .attacker_team = damage.attacker_team,
        .victim_team = victim.team,
        .forced = damage.forced,
        .by_bot = damage.attacker && damage.attacker->ghost,
        .by_somebody = attacker != nullptr,
        .zone_protects = victim.state.pve_zone && !victim.state.pvp_mode,
    };
    if (!hit_counts(hit, rules.friendly_fire))
        return HitResult::NONE;
    const HitResult result = victim.health.take_damage(damage.amount, damage.attacker, damage.foe);
    if (result == HitResult::NONE)
        return result;

    TeamMatch& match = *world_of(victim).part<TeamMatch>();
    if (damage.attacker) {
        tell({.name = "hit", .player = *damage.attacker, .other = &victim, .number = is_same_team ? 1.0 : 0.0});
        if (damage.is_announced && attacker && !attacker->ghost && !victim.ghost)
            world_of(victim).part<ChatManager>()->server_announce(ChatKind::HIT, attacker->team,
                format("%s hittet %s", attacker->player_name, victim.player_name), attacker->team);
    }
    if (!is_same_team) {
        match.record_hit(damage.attacker_team, victim.team);
        if (damage.attacker)
            damage.attacker->play_sound("hit_marker");
    } else if (attacker) {
        match.record_penalty(damage.attacker_team, rules.friendly_fire_penalty);
    }
    return result;
}

void damage_drone(PlayerCharacter* owner, PlayerCharacter* attacker, int attacker_team)
{
    if (!owner || !owner->is_drone_active() || owner->state.drone_recall)
        return;
    const Hit hit{.attacker_team = attacker_team, .victim_team = owner->team, .by_bot = attacker && attacker->ghost};
    if (!hit_counts(hit, owner->tree().keep<MatchRules>().friendly_fire))
        return;
    owner->recall_drone();
    TeamMatch& match = *world_of(*owner).part<TeamMatch>();
    if (owner->team == attacker_team)
        match.record_penalty(attacker_team);
    else
        match.record_hit(attacker_team, owner->team);
    if (attacker)
        attacker->play_sound("hit_marker");
}

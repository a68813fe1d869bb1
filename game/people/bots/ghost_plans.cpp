#include "game/people/bots/ghost_plans.h"

#include "game/core/game_world.h"
#include "game/core/map_border.h"
#include "game/core/map_object.h"
#include "game/core/map_profile.h"
#include "game/core/match_rules.h"
#include "game/core/teams.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_self.h"
#include "game/people/bots/ghost_sight.h"
#include "game/play/chat/map_marks.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

// Metres and seconds
constexpr double THINK_INTERVAL = 0.4;
constexpr float FIGHT_DISTANCE = 34, FIGHT_STOP = 30, FIGHT_STICKY = 10, SEARCH_STOP = 3;
constexpr float REVIVE_STOP = 1.3f, REVIVE_SEARCH = 70, REVIVE_THREAT = 40;
constexpr double HUNT_RANGE = 150, HUNT_MISSION_RANGE = 260, HUNT_ENEMY_RANGE = 300;
constexpr float HUNT_STOP = 6, HUNT_STICKY = 30;
constexpr double HUNT_MEMORY = 6;
constexpr double MISSION_TEAM_SHARE = 0.55, MISSION_BIAS = 0.5;
constexpr float PATROL_ARRIVE = 15, PATROL_STOP = 10;
constexpr double PATROL_MISSION_SHARE = 0.6, PATROL_MAP_SHARE = 0.5;
constexpr double PROGRESS_TIME = 14, BLOCK_TIME = 60;
constexpr float PROGRESS_STEP = 4, BLOCK_RADIUS = 45, SAME_GOAL = 25;

// All that the maps in players' hands show.
Rect area_of(const Node& node)
{
    const Rect& area = node.tree().keep<MapPicture>().area;
    return area.width > 0 ? area : MapGround().area;
}

} // namespace

float GhostPlans::_way_to(Vector3 place) const { return place.flat_distance(_self.player.position); }

bool GhostPlans::is_fighting() const { return _intent == FIGHT && _sight.sees_target(); }

void GhostPlans::new_life()
{
    _mission_left = 0;
    _progress.reset(); // the time that it lay there doesn't count
}

void GhostPlans::give_up()
{
    _patrol_left = 0;
    _goal.reset();
    _sight.forget();
}

void GhostPlans::think()
{
    _update_mission();
    _mate = _find_down_mate();
    _pick_goal();
    _check_progress();
}

void GhostPlans::_set_goal(Vector3 place, float stop) { _goal = {place, stop, _intent}; }

void GhostPlans::_set_goal_sticky(Vector3 place, float stop, float radius)
{
    if (!_goal || _goal->intent != _intent || _way_to(_goal->place) <= _goal->stop + 2
        || _goal->place.flat_distance(place) > radius)
        _set_goal(place, stop);
}

void GhostPlans::_pick_goal()
{
    const CapsuleBody* target = _sight.target();
    const bool sees_target = _sight.sees_target();
    if (_mate && !(sees_target && _way_to(target->position) < REVIVE_THREAT)) {
        _intent = REVIVE;
        return _set_goal(_mate->position, REVIVE_STOP);
    }
    if (sees_target) {
        _intent = FIGHT;
        if (_way_to(target->position) > FIGHT_DISTANCE && !_is_blocked(target->position))
            return _set_goal_sticky(target->position, FIGHT_STOP, FIGHT_STICKY);
        return _goal.reset(); // it holds its ground
    }
    if (target && !_is_blocked(_sight.last_seen_place())) {
        _intent = SEARCH;
        return _set_goal(_sight.last_seen_place(), SEARCH_STOP);
    }
    if (const std::optional<Vector3> prey = _hunt_point()) {
        _intent = HUNT;
        _last_hunt = _self.now;
        return _set_goal_sticky(*prey, HUNT_STOP, HUNT_STICKY);
    }
    if (_intent == HUNT && _goal && _way_to(_goal->place) > _goal->stop && _self.now - _last_hunt < HUNT_MEMORY)
        return;
    _intent = SCOUT;
    _patrol_left -= THINK_INTERVAL;
    // The goal may be left from a fight, where it stopped farther away.
    if (_patrol_left <= 0 || !_goal || _way_to(_goal->place) < std::max(PATROL_ARRIVE, _goal->stop)) {
        _patrol_left = _self.draw(40, 90);
        _set_goal(_next_patrol_point(), PATROL_STOP);
    }
}

// --- Where to go ------------------------------------------------------------------------------------

void GhostPlans::_update_mission()
{
    _mission_left -= THINK_INTERVAL;
    if (_mission_left > 0 && !(_mission_place && _way_to(*_mission_place) < 2 * PATROL_ARRIVE))
        return;
    _mission_left = _self.draw(90, 180);
    _mission_team = -1;
    _mission_place.reset();
    std::vector<int> teams;
    for (int team = 0; team < Teams::COUNT; ++team)
        if (team != _self.player.team && _team_focus(team))
            teams.push_back(team);
    if (_self.random.chance(MISSION_TEAM_SHARE) && !teams.empty()) {
        _mission_team = _self.random.one_of(teams);
        return;
    }
    for (int i = 0; i < 4; ++i)
        if (const std::optional<Vector3> place = _ground(_random_place()))
            if (!_mission_place || _way_to(*place) > _way_to(*_mission_place))
                _mission_place = place;
}

std::optional<Vector3> GhostPlans::_team_focus(int team) const
{
    std::optional<Vector3> focus;
    for (const CapsuleBody* body : _sight.candidates(true)) {
        const auto* player = dynamic_cast<const PlayerCharacter*>(body);
        if (player && player->team == team
            && (!focus || player->position.distance(_self.player.position) < focus->distance(_self.player.position)))
            focus = player->position;
    }
    return focus;
}

Vector3 GhostPlans::_random_place()
{
    const Rect area = area_of(_self.player);
    return {
        static_cast<float>(_self.draw(area.x, area.right())), 0, static_cast<float>(_self.draw(area.y, area.bottom()))};
}

std::optional<Vector3> GhostPlans::_ground(Vector3 place) const
{
    const MapBorder& border = map_border(_self.player);
    if (border.has_hard() && !border.inside_hard_deep({place.x, place.z}, 5))
        return {};
    const GameWorld& world = world_of(_self.player);
    const std::optional<Vector3> ground = ground_at(world, place, 80);
    const bool is_roof = ground && ground->y > world.ground.height_at(place.x, place.z) + 1.5f;
    return is_roof ? std::nullopt : ground;
}

Vector3 GhostPlans::_next_patrol_point()
{
    const std::optional<Vector3> focus = _mission_team >= 0 ? _team_focus(_mission_team) : _mission_place;
    const Vector3 here = _self.player.position;
    const Rect area = area_of(_self.player);
    auto around = [this](Vector3 middle, double nearest, double farthest) {
        return middle
            + direction_of(static_cast<float>(_self.draw(0, TAU))) * static_cast<float>(_self.draw(nearest, farthest));
    };
    for (int i = 0; i < 12; ++i) {
        Vector3 place;
        if (focus && _self.random.chance(PATROL_MISSION_SHARE))
            place = around(*focus, 30, 250);
        else if (_self.random.chance(PATROL_MAP_SHARE))
            place = _random_place();
        else
            place = around(here, 250, 900);
        place.x = clamp(place.x, float(area.x), float(area.right()));
        place.z = clamp(place.z, float(area.y), float(area.bottom()));
        if (const std::optional<Vector3> ground = _ground(place); ground && !_is_blocked(*ground))
            return *ground;
    }
    return here + Vector3{static_cast<float>(_self.draw(-100, 100)), 0, static_cast<float>(_self.draw(-100, 100))};
}

// --- Whom to look for -------------------------------------------------------------------------------

PlayerCharacter* GhostPlans::_find_down_mate() const
{
    const PlayerCharacter& self = _self.player;
    if (self.tree().keep<MatchRules>().death_mode == DeathMode::RESPAWN)
        return nullptr;
    // In the bunker it would wait below a mate who lies two storeys higher.
    const float highest = map_profile(self).is_bunker() ? 0.6f * STOREY : REVIVE_SEARCH;
    PlayerCharacter* nearest = nullptr;
    float distance = REVIVE_SEARCH;
    for (PlayerCharacter& player : self.all(ALL_PLAYERS)) {
        const Vector3 way = player.position - self.position;
        if (player.team == self.team && !player.is_alive() && way.length() < distance && std::abs(way.y) < highest) {
            nearest = &player;
            distance = way.length();
        }
    }
    return nearest;
}

// Players first, those of the mission's team above all; else the nearest street enemy.
std::optional<Vector3> GhostPlans::_prey() const
{
    const Vector3 here = _self.player.position;
    const double darkness = _self.ghosts.darkness();
    std::optional<Vector3> player_place, enemy_place;
    double best = 1e9, nearest = HUNT_ENEMY_RANGE;
    auto consider = [&](const CapsuleBody& body, Vector3 place, double reach) {
        const double distance = place.distance(here);
        const auto* player = dynamic_cast<const PlayerCharacter*>(&body);
        const bool is_mission = player && player->team == _mission_team;
        const double range = !player ? HUNT_ENEMY_RANGE : is_mission ? HUNT_MISSION_RANGE : HUNT_RANGE;
        const double weighed = distance * (is_mission ? MISSION_BIAS : 1);
        double& limit = player ? best : nearest;
        if (distance > range * reach || weighed >= limit || _is_blocked(place))
            return;
        limit = weighed;
        (player ? player_place : enemy_place) = place;
    };
    for (const CapsuleBody* body : _sight.candidates(true))
        consider(*body, body->position, darkness < 0.05 || _sight.is_lit(*body) ? 1 : 1 - 0.7 * darkness);
    for (const GhostManager::Sighting& sighting : _self.ghosts.intel_for(_self.player.team))
        if (_sight.accepts(*sighting.body, true))
            consider(*sighting.body, sighting.place, 1e9); // mates have told it
    return player_place ? player_place : enemy_place;
}

std::optional<Vector3> GhostPlans::_hunt_point()
{
    const std::optional<Vector3> prey = _prey();
    if (!prey)
        return {};
    if ((_hunt_noise_left -= THINK_INTERVAL) <= 0) {
        _hunt_noise_left = _self.draw(14, 25);
        _hunt_noise = direction_of(static_cast<float>(_self.draw(0, TAU)))
            * static_cast<float>(_self.draw(8, 30) * (1 + 1.5 * _self.ghosts.darkness()));
    }
    return *prey + _hunt_noise;
}

// --- Where it can't get -----------------------------------------------------------------------------

bool GhostPlans::_is_blocked(Vector3 place) const
{
    return _self.now < _blocked_until && place.flat_distance(_blocked_place) < BLOCK_RADIUS;
}

void GhostPlans::_check_progress()
{
    if (!_goal || _intent == REVIVE)
        return _progress.reset();
    const float distance = _way_to(_goal->place);
    if (distance <= _goal->stop)
        return _progress.reset(); // arrived: the time that it stands there doesn't count against its next goal
    if (!_progress || _goal->place.flat_distance(_progress->goal) > SAME_GOAL) {
        _progress = {_goal->place, distance, _self.now};
    } else if (distance < _progress->best - PROGRESS_STEP) {
        _progress->best = distance;
        _progress->since = _self.now;
    } else if (_self.now - _progress->since > PROGRESS_TIME && distance > _goal->stop + 6) {
        _blocked_place = _goal->place;
        _blocked_until = _self.now + BLOCK_TIME;
        _progress.reset();
        give_up();
    }
}

/*
 * Keeps the team's common knowledge of where opponents are. At intervals it collects the eyes of
 * the own team, tests the possible targets against them and forgets what is too old. _known
 * carries the results from one round to the next, and add_marks turns them into marks whenever the
 * map asks, independent of these rounds.
 */
#include "game/screen/sight/team_sight.h"

#include "game/core/layers.h"
#include "game/core/teams.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/chat/map_marks.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/anti_drone.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/smoke_grenade.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr double UPDATE_INTERVAL = 0.2;
// The cosine of 45 degrees, the angle to either side of the line of sight.
static constexpr float HALF_VIEW_COSINE = 0.70710678f; // 90 degrees in all
static constexpr float AIM_HEIGHT = 1.2f;
static constexpr Color STALE_COLOR{0.62, 0.62, 0.62, 0.85}, ENEMY_COLOR{1.0, 0.15, 0.1};

// The forward vector must have length 1 or be zero. A point 10 ahead and 5 aside has a cosine of
// 0.89 and is in view; one 5 ahead and 10 aside has 0.45 and is not. The least distance keeps the
// division from zero.
bool TeamSight::is_in_view(const Eye& eye, Vector3 point)
{
    const Vector3 way = point - eye.place;
    const float distance = way.length();
    if (eye.forward == Vector3{})
        return distance <= DRONE_SIGHT_RANGE;
    return distance >= 0.01f && distance <= SIGHT_RANGE && dot(way * (1 / distance), eye.forward) >= HALF_VIEW_COSINE;
}

void TeamSight::ready()
{
    tree().keep<MapMarks>().wanted.connect(*this, [this](std::vector<MapMark>& marks) { add_marks(marks); });
}

void TeamSight::frame(double seconds)
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!player || (_until_update -= seconds) > 0)
        return;
    _until_update = UPDATE_INTERVAL;
    _update(*player);
}

void TeamSight::_update(const PlayerCharacter& player)
{
    _eyes.clear();
    // The own player is among them. A mate's drone is tested apart from his life, so it goes on
    // seeing after his death.
    for (const PlayerCharacter& mate : all(ALL_PLAYERS)) {
        if (mate.team != player.team)
            continue;
        if (mate.is_alive())
            _eyes.push_back({mate.eye(), mate.view()});
        if (mate.motion.drone_deployed)
            _eyes.push_back({mate.motion.drone_position, {}});
    }
    // Cleared for all before anybody is looked at. _look_at sets it again for those in sight, and
    // the others stay as memories of their last place.
    for (auto& [node, known] : _known)
        known.is_live = false;
    for (const PlayerCharacter& other : all(ALL_PLAYERS)) {
        if (other.team == player.team)
            continue;
        // Cloaking hides the body but not the drone.
        if (!other.state.cloaked)
            _look_at(other, other.position, PLAYER, other.team);
        if (other.motion.drone_deployed)
            if (const Drone* drone = other.drone.get())
                _look_at(*drone, other.motion.drone_position, DRONE, other.team);
    }
    for (const AntiDrone& interceptor : all(ANTI_DRONES))
        if (interceptor.team != player.team)
            _look_at(interceptor, interceptor.position, INTERCEPTOR, interceptor.team);
    for (const StreetEnemy& enemy : all(STREET_ENEMIES))
        if (enemy.is_alive() && enemy.is_shown_in_world())
            _look_at(enemy, enemy.position, ENEMY, -1);

    const double now = tree().seconds();
    // A dead street enemy goes at once, while a dead player stays until his time is up. If the
    // node itself is gone, the cast gives null and only the time counts.
    std::erase_if(_known, [now](const auto& entry) {
        const Known& known = entry.second;
        const auto* enemy = known.kind == ENEMY ? dynamic_cast<const StreetEnemy*>(known.target.get()) : nullptr;
        return now - known.time > FORGET_TIME || (enemy && !enemy->is_alive());
    });
}

void TeamSight::_look_at(const Node& target, Vector3 place, Kind kind, int team)
{
    // Aims above the feet, as a ray to the ground itself could end at the floor.
    const Vector3 point = place + UP * AIM_HEIGHT;
    const bool is_seen = std::any_of(_eyes.begin(), _eyes.end(), [&](const Eye& eye) {
        return is_in_view(eye, point) && !physics(*this).ray(eye.place, point, WORLD)
            && !SmokeGrenade::blocks_sight(*this, eye.place, point);
    });
    // Leaves place and time of an earlier sighting as they were.
    if (!is_seen)
        return;
    const auto [entry, is_new] = _known.try_emplace(&target);
    Known& known = entry->second;
    // The key is a bare address, which a new node may get after the old one is deleted. The empty
    // handle reveals that, and the newcomer counts as a fresh discovery.
    if (is_new || !known.target)
        known.number = _next_number++;
    known.target = const_cast<Node*>(&target);
    known.place = place;
    known.time = tree().seconds();
    known.kind = kind;
    known.team = team;
    known.is_live = true;
}

void TeamSight::add_marks(std::vector<MapMark>& marks) const
{
    // In the order of Kind, which indexes it.
    static constexpr MapMark::Kind MARKS[] = {MapMark::PERSON, MapMark::ENEMY, MapMark::DRONE, MapMark::INTERCEPTOR};
    std::vector<const Known*> order;
    for (const auto& [node, known] : _known)
        order.push_back(&known);
    // The map is ordered by addresses, which mean nothing; the numbers keep the marks in a steady
    // order.
    std::sort(order.begin(), order.end(), [](const Known* a, const Known* b) { return a->number < b->number; });
    for (const Known* known : order) {
        const bool is_live = known->is_live && known->target;
        const auto* body = dynamic_cast<const Node3D*>(known->target.get());
        const auto* player = dynamic_cast<const PlayerCharacter*>(known->target.get());
        Color color = !is_live ? STALE_COLOR : known->kind == ENEMY ? ENEMY_COLOR : Teams::color(known->team);
        if (is_live && player && !player->is_alive())
            color = color.darkened(0.6);
        // A live mark follows its body between two rounds; a stale one stays where the target was
        // last seen.
        marks.push_back({MARKS[known->kind], is_live && body ? body->world_position() : known->place, color});
    }
}

#include "game/people/enemies/enemy_waves.h"

#include "base/text.h"
#include "game/core/fear_zones.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_border.h"
#include "game/core/map_profile.h"
#include "game/core/open_ground.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_character.h"
#include "game/play/session/play_time.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cmath>
#include <utility>

constexpr double BUILDING_DISTANCE = 5;

EnemyWaves::EnemyWaves() : Node("EnemyWaves") {}

void EnemyWaves::enter_world()
{
    if (!map_profile(*this).is_home())
        initial_enemy_count = max_active_enemies = max_blue_enemies = 0;
    const CommandLine& line = tree().keep<CommandLine>();
    if (!line.has("enemy-count"))
        return;
    initial_enemy_count = std::max(line.whole("enemy-count"), 0);
    max_active_enemies = std::max(initial_enemy_count, 1);
    if (initial_enemy_count == 0)
        max_blue_enemies = 0;
}

void EnemyWaves::ready()
{
    world_of(*this).part<PlayTime>()->began.connect(*this, [this] { _is_new = true; });
}

void EnemyWaves::_begin()
{
    _spawn_wave("enemy", initial_enemy_count);
    _spawn_wave("blue_enemy", max_blue_enemies);
    _wave_left = enemy_spawn_interval;
    _blue_left = blue_enemy_spawn_interval;
}

void EnemyWaves::frame(double seconds)
{
    if (!is_server() || max_active_enemies <= 0)
        return;
    if (std::exchange(_is_new, false)) // by now the first player stands, and they keep away from him
        _begin();
    if (!world_of(*this).part<PlayTime>()->is_running() || !first(ALL_PLAYERS))
        return;
    if (enemy_spawn_interval > 0 && enemies_per_wave > 0 && (_wave_left -= seconds) <= 0) {
        _wave_left = enemy_spawn_interval;
        _spawn_wave("enemy", enemies_per_wave);
    }
    if (max_blue_enemies > 0 && (_blue_left -= seconds) <= 0) {
        _blue_left = blue_enemy_spawn_interval;
        int blue = 0;
        for (const StreetEnemy& enemy : all(STREET_ENEMIES))
            blue += enemy.kind.kind == std::string_view("blue_enemy");
        if (blue < max_blue_enemies)
            _spawn_wave("blue_enemy", 1);
    }
}

bool EnemyWaves::has_room() const { return count(STREET_ENEMIES) + enemies_per_wave <= max_active_enemies; }

void EnemyWaves::_spawn_wave(const std::string& kind, int count)
{
    for (int i = std::min(count, max_active_enemies - this->count(STREET_ENEMIES)); i > 0; --i)
        if (const std::optional<Vector3> place = _random_place()) // else the next wave tries again
            spawn_on_ground({{"t", kind}, {"p", *place}});
}

bool EnemyWaves::_is_allowed(Vector3 place) const
{
    const MapBorder& border = map_border(*this);
    return !border.has_hard() || border.inside_hard_deep({place.x, place.z}, 5);
}

std::optional<Vector3> EnemyWaves::_random_place()
{
    const GameWorld& world = world_of(*this);
    const Rect& area = world.ground.area;
    std::vector<Vector3> people;
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        people.push_back(player.position);
    for (int team = 0; team < 4; ++team)
        people.push_back(team_spawn(world, team));
    for (int attempt = 0; attempt < 30; ++attempt) {
        const Vector3 place{static_cast<float>(_random.real(area.x, area.right())), 0,
            static_cast<float>(_random.real(area.y, area.bottom()))};
        if (!_is_allowed(place) || std::any_of(people.begin(), people.end(), [&](Vector3 person) {
                return person.flat_distance(place) < enemy_min_spawn_distance;
            }))
            continue;
        const RayHit ground = physics(*this).ray(place + UP * 300, place - UP * 50, WORLD);
        if (ground && ground.point.y <= 0.5f) // else a roof
            return ground.point;
    }
    return {};
}

StreetEnemy* EnemyWaves::spawn_on_ground(const Record& record)
{
    GameWorld& world = world_of(*this);
    Vector3 place = record.vector("p");
    if (is_enclosed_area(world, place) || !_is_allowed(place))
        return nullptr;
    // Not between a house and its fence; guards find their way round.
    const auto& off_plots = world.open_ground.off_plots;
    if (off_plots && record.text("t") != "security_guard") {
        const std::optional<Vector2> outside = off_plots({place.x, place.z}, BUILDING_DISTANCE);
        if (!outside) {
            warn("Enemy-Spawn fehlgeschlagen, kein Platz ausserhalb der Zaeune bei (%.1f, %.1f, %.1f)", place.x,
                place.y, place.z);
            return nullptr;
        }
        place = {float(outside->x), place.y, float(outside->y)};
    }
    const std::optional<Vector3> ground = ground_at(world, place, 4);
    if (!ground) {
        warn("Spawn fehlgeschlagen, kein Boden bei (%.1f, %.1f, %.1f)", place.x, place.y, place.z);
        return nullptr;
    }
    constexpr int STOPS_ENEMIES = WORLD | WALK_ONLY | ENEMY_ONLY; // in a hedge, a car or deep water
    if (physics(*this).touches_cylinder(*ground + UP * 0.6f, 0.6f, 1.5f, STOPS_ENEMIES))
        return nullptr;
    Record spawned = record.deep_copy();
    spawned.set("p", *ground);
    return &world.spawn<StreetEnemy>(world.enemies, spawned);
}

void EnemyWaves::server_spawn_enemies(
    const std::string& kind, int amount, Vector3 centre, double distance, const std::string& model, int target_peer)
{
    constexpr int ATTEMPTS = 8; // for one enemy: the first place may be taken
    const EnemyKind &wanted = enemy_kind(kind), &sent = wanted.comes_when_called ? wanted : enemy_kinds().front();
    for (int i = 0; i < std::clamp(amount, 1, 20); ++i)
        for (int attempt = ATTEMPTS; attempt > 0; --attempt) {
            const double angle = TAU * (i + _random.share()) / std::max(amount, 1);
            const double radius = distance * _random.real(0.8, 1.2);
            const Vector3 place = centre
                + Vector3{
                    static_cast<float>(std::cos(angle) * radius), 0, static_cast<float>(std::sin(angle) * radius)};
            // Guards walk straight on: they would stay behind a house, or on a tent. Others would run from their fears.
            const bool is_bad = sent.is_guard ? bool(physics(*this).ray(place + UP, centre + UP, WORLD))
                                              : tree().keep<FearZones>().reached(place) != nullptr;
            if (is_bad && attempt > 1)
                continue;
            if (spawn_on_ground({{"t", sent.kind}, {"p", place}, {"md", model}, {"tg", target_peer}}))
                break;
        }
}

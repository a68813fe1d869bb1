// How somebody fares who plays for the first time: he walks out of the camp, shoots what he sees, turns round when he
// hears something, and makes noise when nobody comes, as his quartermaster has told him. Twelve set out, each in
// another direction, for ten minutes.

#include "benchmark.h"
#include "town_guest.h"

#include "game/core/bb_numbers.h"
#include "game/core/layers.h"
#include "game/people/bots/ghost_hands.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_movement.h"

#include <cmath>

namespace {

constexpr double VIEW_HALF_ANGLE = radians(48), REACTION = 0.7, PATIENCE = 10, BOREDOM = 60;
constexpr float HEARING = 14; // as near as an enemy growls
constexpr double DAY_SIGHT = 45, NIGHT_SIGHT = 35;
constexpr int DIRECTIONS = 12;

struct Evening {
    int kills = 0, hits = 0, seen_hits = 0;
    double longest_pause = 0;
};

class Newcomer : public TownGuest {
public:
    Newcomer(PlayerCharacter& player, GhostManager& ghosts, int number, double sight)
        : TownGuest(player, ghosts, number)
        , _camp(player.position)
        , _bearing(number * 360.0 / DIRECTIONS)
        , _sight(sight)
    {
    }

    Evening evening;

private:
    void begin_anew() override
    {
        _target = {};
        _goal.reset();
    }

    void live(PlayerCharacter& player, double seconds) override
    {
        _count(player);
        if ((_look_left -= seconds) <= 0)
            _look(player);
        if ((_reload_left -= seconds) <= 0 && _rounds == 0)
            _rounds = RIFLE.magazine;
        const bool fights = _target && _target->is_alive();
        if (fights)
            _shoot(player, seconds);
        else if (_noise && _self.now >= _noise_heard)
            GhostHands::aim(player, *_noise - player.eye(), 0.6 * seconds);
        else
            GhostHands::relax(player, seconds);
        const bool walks = !fights && !_noise;
        _legs.walk(
            {.goal = walks ? _goal : std::nullopt, .speed = PlayerMovement::WALK_SPEED, .faces_way = walks}, seconds);
    }

    void _count(const PlayerCharacter& player)
    {
        const int kills = player.state.hit_count;
        if (kills > evening.kills)
            _last_kill = _self.now;
        evening.kills = kills;
        evening.longest_pause = std::max(evening.longest_pause, _self.now - _last_kill);
        const int health = player.state.health, lost = std::exchange(_health, health) - health;
        if (lost <= 0)
            return;
        const StreetEnemy* attacker = _nearest(player, 5);
        ++evening.hits;
        if (attacker && _in_view(player, attacker->position))
            ++evening.seen_hits;
        else if (attacker) { // whatever he was at
            _target = {};
            _look_left = 2 * REACTION;
            _turn_to(attacker->position);
        }
    }

    static bool _in_view(const PlayerCharacter& player, Vector3 place)
    {
        const Vector3 way = normalized((place - player.position).flat());
        return dot(direction_of(player.rotation.y), way) >= std::cos(VIEW_HALF_ANGLE);
    }

    StreetEnemy* _nearest(const PlayerCharacter& player, float within) const
    {
        StreetEnemy* nearest = nullptr;
        for (StreetEnemy& enemy : player.all(STREET_ENEMIES))
            if (const float distance = enemy.position.distance(player.position);
                enemy.is_alive() && distance < within) {
                within = distance;
                nearest = &enemy;
            }
        return nearest;
    }

    void _turn_to(Vector3 place)
    {
        if (_noise)
            return;
        _noise = place + UP;
        _noise_heard = _self.now + REACTION;
    }

    void _look(PlayerCharacter& player)
    {
        _look_left = 0.2;
        if (_noise && _self.now > _noise_heard + 1.5)
            _noise.reset();
        StreetEnemy* best = nullptr;
        double least = _sight;
        for (StreetEnemy& enemy : player.all(STREET_ENEMIES)) {
            const Vector3 chest = enemy.position + UP * (enemy.height / 2);
            const double distance = player.eye().distance(chest);
            if (enemy.is_alive() && !(_given_up == &enemy) && distance < least && _in_view(player, chest)
                && !physics(player).ray(player.eye(), chest, WORLD, player.ignored())) {
                best = &enemy;
                least = distance;
            }
        }
        if (best && _target != best)
            _seen_since = _self.now;
        else if (best && _self.now - _seen_since > PATIENCE)
            _given_up = *best; // there is something between them
        if (best)
            _last_seen = _self.now;
        else if (_self.now - _last_seen > BOREDOM) {
            _last_seen = _self.now;
            GhostHands::fire(player, UP, RIFLE);
        }
        _target = best;
        if (!best && _self.now >= _next_growl)
            if (const StreetEnemy* near = _nearest(player, HEARING)) { // it growls every three seconds
                _next_growl = _self.now + 3;
                if (_self.random.chance(0.6)) // else he thinks nothing of it
                    _turn_to(near->position);
            }
        const bool is_late = (_goal_left -= 0.2) <= 0; // it lies in a house, say
        if (!_goal || _goal->flat_distance(player.position) < 3 || _legs.is_lost() || is_late) {
            _goal_left = 60;
            const float way = static_cast<float>(radians(_bearing + _self.draw(-50, 50)));
            _goal = _camp + direction_of(way) * static_cast<float>(_self.draw(30, 110));
        }
        _legs.find_way(_goal, 1);
    }

    void _shoot(PlayerCharacter& player, double seconds)
    {
        const Vector3 way = _target->position + UP * (_target->height / 2) - player.eye();
        GhostHands::aim(player, way, 0.6 * seconds);
        if (_self.now - _seen_since < REACTION || _reload_left > 0 || (_shot_left -= seconds) > 0
            || !GhostHands::is_aimed(player, way))
            return;
        const Vector3 aside = normalized(cross(way, UP));
        GhostHands::fire(player,
            normalized(way) + aside * float(_self.draw(-0.08, 0.08)) + UP * float(_self.draw(-0.08, 0.08)), RIFLE);
        _shot_left = RIFLE.interval;
        if (--_rounds == 0)
            _reload_left = RIFLE.reload_time;
    }

    const Vector3 _camp;
    const double _bearing, _sight;
    Handle<StreetEnemy> _target, _given_up;
    std::optional<Vector3> _goal, _noise;
    double _goal_left = 0, _noise_heard = 0, _next_growl = 0, _seen_since = 0, _last_seen = 0, _look_left = 0,
           _last_kill = 0;
    double _shot_left = 0, _reload_left = 0;
    int _rounds = RIFLE.magazine, _health = 100;
};

void play_first_evening(const std::string& when, double sight)
{
    constexpr double MINUTES = 10;
    Evening all;
    double pauses = 0;
    int longest = 0, downs = 0, most_downs = 0;
    for (int i = 0; i < DIRECTIONS; ++i) {
        const std::unique_ptr<Party> town = open_town();
        const Newcomer& newcomer = let_in<Newcomer>(*town, i, sight);
        town->run(60 * MINUTES);
        const Evening& one = newcomer.evening;
        all.kills += one.kills;
        downs += newcomer.downs;
        all.hits += one.hits;
        all.seen_hits += one.seen_hits;
        pauses += one.longest_pause;
        longest = std::max(longest, int(one.longest_pause));
        most_downs = std::max(most_downs, newcomer.downs);
    }
    report("newcomer by " + when + ": kills a minute", all.kills / MINUTES / DIRECTIONS, "");
    report("newcomer by " + when + ": longest pause between two", pauses / DIRECTIONS, "s",
        "at most " + std::to_string(longest));
    report("newcomer by " + when + ": defeats in ten minutes", double(downs) / DIRECTIONS, "",
        "at most " + std::to_string(most_downs));
    report("newcomer by " + when + ": hits by somebody in view", 100.0 * all.seen_hits / std::max(all.hits, 1), "%",
        "of " + std::to_string(all.hits));
}

const Benchmark BY_DAY{"newcomers by day", [] { play_first_evening("day", DAY_SIGHT); }};
const Benchmark BY_NIGHT{"newcomers by night", [] { play_first_evening("night", NIGHT_SIGHT); }};

} // namespace

TownGuest& let_in_newcomer(Party& town, int number) { return let_in<Newcomer>(town, number, DAY_SIGHT); }

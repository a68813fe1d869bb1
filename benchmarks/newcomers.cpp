// How somebody fares who plays for the first time: he walks out of the camp, shoots what he sees, and turns round when
// he hears something. Twelve set out, each in another direction, for ten minutes.

#include "benchmark.h"

#include "game/core/bb_numbers.h"
#include "game/core/layers.h"
#include "game/people/bots/ghost_hands.h"
#include "game/people/bots/ghost_legs.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_self.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_movement.h"
#include "play/match.h"

#include <cmath>

namespace {

constexpr double VIEW_HALF_ANGLE = radians(48), REACTION = 0.7, PATIENCE = 10;
constexpr float HEARING = 14; // as near as an enemy growls
constexpr double DAY_SIGHT = 45, NIGHT_SIGHT = 35;

struct Evening {
    int kills = 0, downs = 0, hits = 0, seen_hits = 0;
    double longest_pause = 0;
};

class Newcomer : public PlayerBrain {
public:
    Newcomer(PlayerCharacter& player, GhostManager& ghosts, double bearing, double sight)
        : _self{player, ghosts, Random(std::uint64_t(bearing) + 7)}
        , _camp(player.position)
        , _bearing(bearing)
        , _sight(sight)
    {
    }

    Evening evening;

private:
    void update(PlayerCharacter& player, double seconds) override
    {
        _self.now += seconds;
        _count(player);
        if (!player.is_alive()) {
            player.movement.fall(seconds);
            _target = {};
            if (player.state.down_time >= 5) {
                player.health.server_respawn();
                _legs.new_life();
                _goal.reset();
            }
            return;
        }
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
        _legs.walk({.goal = walks ? _goal : std::nullopt, .speed = PlayerMovement::WALK_SPEED, .faces_way = walks},
            seconds);
    }

    void _count(const PlayerCharacter& player)
    {
        const int kills = player.state.hit_count;
        if (kills > evening.kills)
            _last_kill = _self.now;
        evening.kills = kills;
        evening.longest_pause = std::max(evening.longest_pause, _self.now - _last_kill);
        const int health = player.state.health, lost = std::exchange(_health, health) - health;
        if (lost <= 0 || !_was_alive) {
            _was_alive = player.is_alive();
            return;
        }
        evening.downs += !player.is_alive();
        _was_alive = player.is_alive();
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
            if (const float distance = enemy.position.distance(player.position); enemy.is_alive() && distance < within) {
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
        _target = best;
        if (!best && _self.now >= _next_growl)
            if (const StreetEnemy* near = _nearest(player, HEARING)) { // it growls every three seconds
                _next_growl = _self.now + 3;
                if (_self.random.chance(0.6)) // else he thinks nothing of it
                    _turn_to(near->position);
            }
        if (!_goal || _goal->flat_distance(player.position) < 3 || _legs.is_lost()) {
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

    GhostSelf _self;
    GhostLegs _legs{_self};
    const Vector3 _camp;
    const double _bearing, _sight;
    Handle<StreetEnemy> _target, _given_up;
    std::optional<Vector3> _goal, _noise;
    double _noise_heard = 0, _next_growl = 0, _seen_since = 0, _look_left = 0, _last_kill = 0;
    double _shot_left = 0, _reload_left = 0;
    int _rounds = RIFLE.magazine, _health = 100;
    bool _was_alive = true;
};

struct Town : GameWorld {
    bool starts_session() const override { return false; }
    void enter_world() override
    {
        GameWorld::enter_world();
        ItemCatalog::of(*this).load(tree().keep<CommandLine>());
    }
};

void play_first_evening(const std::string& when, double sight)
{
    constexpr int DIRECTIONS = 12;
    constexpr double MINUTES = 10;
    Evening all;
    double pauses = 0;
    int longest = 0, most_downs = 0;
    for (int i = 0; i < DIRECTIONS; ++i) {
        Party party([]() -> Owned<Node> { return make<Town>(); }, {},
            [](Tree& tree) { tree.keep<CommandLine>().game = {"--join"}; });
        GameWorld& town = *party.server.scene<GameWorld>();
        auto& ghosts = *town.part<GhostManager>();
        Node* node = town.part<Admission>()->server_add_ghost(i % 4, ghosts.take_id(), "Neuling", 1, {});
        auto& player = static_cast<PlayerCharacter&>(*node);
        player.brain = make<Newcomer>(player, ghosts, i * 360.0 / DIRECTIONS, sight);
        party.run(60 * MINUTES);
        const Evening& one = static_cast<Newcomer&>(*player.brain).evening;
        all.kills += one.kills;
        all.downs += one.downs;
        all.hits += one.hits;
        all.seen_hits += one.seen_hits;
        pauses += one.longest_pause;
        longest = std::max(longest, int(one.longest_pause));
        most_downs = std::max(most_downs, one.downs);
    }
    report("newcomer by " + when + ": kills a minute", all.kills / MINUTES / DIRECTIONS, "");
    report("newcomer by " + when + ": longest pause between two", pauses / DIRECTIONS, "s",
        "at most " + std::to_string(longest));
    report("newcomer by " + when + ": defeats in ten minutes", double(all.downs) / DIRECTIONS, "",
        "at most " + std::to_string(most_downs));
    report("newcomer by " + when + ": hits by somebody in view", 100.0 * all.seen_hits / std::max(all.hits, 1), "%",
        "of " + std::to_string(all.hits));
}

const Benchmark BY_DAY{"newcomers by day", [] { play_first_evening("day", DAY_SIGHT); }};
const Benchmark BY_NIGHT{"newcomers by night", [] { play_first_evening("night", NIGHT_SIGHT); }};

} // namespace

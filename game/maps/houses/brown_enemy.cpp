#include "game/maps/houses/brown_enemy.h"

#include "game/core/game_world.h"
#include "game/maps/houses/red_house.h"
#include "game/people/enemies/enemy_figure.h"
#include "game/people/enemies/enemy_mind.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/quest_tally.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <utility>

static RedHouse* red_house(const Node& node) { return world_of(node).part<RedHouse>(); }

class BrownEnemy::Mind : public EnemyMind {
public:
    explicit Mind(BrownEnemy& enemy) : EnemyMind(enemy), _target_peer(enemy.target_peer) {}

    enum Phase { TO_DOOR, THROUGH_DOOR, OUTSIDE, BACK_TO_DOOR, BACK_INSIDE, HOME, WAITING };
    Phase phase = TO_DOOR;

    // From home: fireworks draw it behind the stairs or far off, from where it finds no way to the door.
    void wake_up(int target_peer)
    {
        if (const RedHouse* house = red_house(_enemy))
            _enemy.position = house->brown_enemy_spawn_point();
        _target_peer = target_peer;
        forget_target();
        _return_left = RETURN_TIME;
        phase = TO_DOOR;
    }

    // Whatever holds it up on its way out or home, it gets there.
    void hurry_home(double seconds)
    {
        const RedHouse* house = red_house(_enemy);
        const bool is_under_way = phase == TO_DOOR || phase == BACK_TO_DOOR || phase == BACK_INSIDE;
        if (!is_under_way || !house || (_return_left -= seconds) > 0)
            return;
        _enemy.position = house->brown_enemy_spawn_point();
        _enemy.velocity = {};
        phase = WAITING;
    }

private:
    static constexpr double RETURN_TIME = 30;
    static constexpr float LEASH = 100, INSIDE = -1.2f, OUT = 2.5f;

    std::optional<Vector3> _waypoint() override
    {
        const RedHouse* house = red_house(_enemy);
        if (!house) {
            phase = OUTSIDE;
            return {};
        }
        const Vector3 inside = house->door_point(INSIDE), outside = house->door_point(OUT);
        auto is_near
            = [this](Vector3 place, float distance) { return _enemy.position.flat_distance(place) < distance; };
        switch (phase) {
        case TO_DOOR:
            if (is_near(inside, 0.4f))
                phase = THROUGH_DOOR;
            return inside;
        case THROUGH_DOOR:
            if (!is_near(outside, 0.6f))
                return outside;
            phase = OUTSIDE;
            _held_since = _enemy.tree().seconds();
            return {};
        case OUTSIDE:
            if (is_near(house->door_point(0), LEASH) && !_is_held_up())
                return {};
            phase = BACK_TO_DOOR;
            _return_left = RETURN_TIME;
            _tell_escape();
            return outside;
        case BACK_TO_DOOR:
            if (is_near(outside, 0.6f))
                phase = BACK_INSIDE;
            return outside;
        case BACK_INSIDE:
            if (is_near(inside, 0.5f))
                phase = HOME;
            return inside;
        case HOME:
            if (is_near(house->brown_enemy_spawn_point(), 0.4f))
                phase = WAITING;
            return house->brown_enemy_spawn_point();
        case WAITING: return _enemy.position;
        }
        return {};
    }

    // It doesn't find round houses, nor does it follow anybody into a safe place.
    bool _is_held_up()
    {
        const Vector3 here = _enemy.position;
        const double now = _enemy.tree().seconds();
        const PlayerCharacter* player = target() ? target() : world_of(_enemy).find_player(_target_peer);
        if (player && !player->is_alive()) // it has got him, and nobody else is about
            return true;
        const bool is_at_hand = player && may_hunt(*player) && player->position.flat_distance(here) < 15;
        if (is_at_hand || here.flat_distance(_held_at) > 2) {
            _held_at = here;
            _held_since = now;
        }
        return now - _held_since > 20;
    }
    Vector3 _held_at;
    double _held_since = 0;

    void _tell_escape()
    {
        const GameWorld& world = world_of(_enemy);
        const PlayerCharacter* player = world.find_player(_target_peer);
        QuestManager* quests = world.part<QuestManager>();
        if (player && player->is_alive() && quests)
            quests->server.tally.red_house_escaped(_target_peer);
    }

    double _speed() const override
    {
        constexpr double SQUEEZED = 1.2;
        const RedHouse* house = red_house(_enemy);
        return house && house->in_doorway(_enemy.position) ? SQUEEZED : EnemyMind::_speed();
    }
    bool _can_hop(Vector3 direction) const override
    {
        return (phase == OUTSIDE || phase == BACK_TO_DOOR) && EnemyMind::_can_hop(direction);
    }
    bool _avoids_obstacles() const override { return false; }
    PlayerCharacter* _pick_target() override
    {
        PlayerCharacter* wanted = world_of(_enemy).find_player(_target_peer);
        return wanted && may_hunt(*wanted) ? wanted : EnemyMind::_pick_target();
    }

    int _target_peer;
    double _return_left = RETURN_TIME;
};

BrownEnemy::BrownEnemy(const Record& record) : StreetEnemy(record) { join(BROWN_ENEMIES); }

void BrownEnemy::release(GameWorld& world, int target_peer)
{
    const RedHouse* house = world.part<RedHouse>();
    for (const BrownEnemy& enemy : world.all(BROWN_ENEMIES))
        if (enemy.is_alive())
            return;
    if (house)
        world.spawn(
            world.enemies, {{"t", "brown_enemy"}, {"p", house->brown_enemy_spawn_point()}, {"tg", target_peer}});
}

Owned<EnemyBrain> BrownEnemy::make_mind()
{
    Owned<Mind> mind = make<Mind>(*this);
    _own_mind = mind.get();
    return mind;
}

void BrownEnemy::ready()
{
    StreetEnemy::ready();
    if (is_server())
        server_sound("brown_enemy_spawn", 100);
}

bool BrownEnemy::is_waiting() const { return is_alive() && _own_mind && _own_mind->phase == Mind::WAITING; }

void BrownEnemy::wake_up(int target_peer)
{
    if (!is_waiting())
        return;
    _own_mind->wake_up(target_peer);
    server_sound("brown_enemy_spawn", 100);
}

bool BrownEnemy::_is_in_doorway() const
{
    const RedHouse* house = red_house(*this);
    return house && house->in_doorway(position);
}

void BrownEnemy::act(double seconds)
{
    StreetEnemy::act(seconds);
    const bool is_in_doorway = _is_in_doorway();
    if (is_in_doorway && !std::exchange(_was_in_doorway, is_in_doorway))
        server_sound("brown_enemy_squeeze", 40);
    _was_in_doorway = is_in_doorway;
    _own_mind->hurry_home(seconds);
}

void BrownEnemy::frame(double seconds)
{
    constexpr Vector3 SQUEEZED{0.62f, 0.96f, 1.35f};
    constexpr double BLEND = 4;
    StreetEnemy::frame(seconds);
    _squeeze = move_toward(_squeeze, is_alive() && _is_in_doorway(), BLEND * seconds);
    if (EnemyFigure* figure = find<EnemyFigure>())
        figure->scale = mix(Vector3{1, 1, 1}, SQUEEZED, float(_squeeze));
}

#include "game/maps/dungeon/dungeon_guard.h"

#include "game/core/game_world.h"
#include "game/looks/figures/character_figure.h"
#include "game/maps/dungeon/boss_mind.h"
#include "game/maps/dungeon/dungeon_mind.h"
#include "game/maps/dungeon/dungeon_rules.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/play/session/admission.h"
#include "math/scalar.h"
#include "render/label3d.h"
#include "scene/tree.h"

#include <cmath>

constexpr double BOSS_PUSH = 0.25;   // it is heavy
constexpr int STEPS_A_DECISION = 12; // of far ones; a hundred of them share one thread

DungeonGuard::DungeonGuard(const Record& record)
    : StreetEnemy(record)
    , role(record.text("dr"))
    , display_name(record.text("nm"))
    , look(record.text("lk"))
    , hold(record.whole("ho"))
    , figure_size(static_cast<float>(clamp(record.number("ss", 1), 0.3, 4.0)))
    , patrol_from(record.number("pf"))
    , patrol_to(record.number("pt"))
    , lateral(static_cast<float>(record.number("lat")))
    , home_yaw(static_cast<float>(record.number("yaw")))
    , has_shock_rifle(record.whole("sk") != 0)
    , is_thrower(record.whole("tw") != 0)
    , _step_count(static_cast<int>(record.text("n").size()) * 5 % STEPS_A_DECISION)
{
    rotation.y = home_yaw;
    body_size = figure_size / kind.size;
    fit_body();
}

DungeonGuard::~DungeonGuard() = default;

void DungeonGuard::ready()
{
    StreetEnemy::ready();
    _last_place = position;
    GameWorld& world = world_of(*this);
    DungeonWorld* dungeon = world.part<DungeonWorld>();
    if (!is_server() || !dungeon)
        return;
    state.max_health = state.health = is_boss()
        ? DungeonRules::boss_hp(world.part<Admission>()->real_player_count() + 1) // who comes now counts already
        : DungeonRules::role_hp(role, has_shock_rifle, is_thrower);
}

Owned<EnemyBrain> DungeonGuard::make_mind()
{
    DungeonWorld* dungeon = world_of(*this).part<DungeonWorld>();
    if (!dungeon)
        return StreetEnemy::make_mind();
    Owned<DungeonMind> mind
        = is_boss() ? Owned<DungeonMind>(make<BossMind>(*this, *dungeon)) : make<DungeonMind>(*this, *dungeon);
    _own_mind = mind.get();
    return mind;
}

void DungeonGuard::act(double seconds)
{
    if (!_own_mind)
        return;
    if (pushed.left > 0)
        be_pushed(seconds);
    if (slow_left > 0) {
        slow_left -= seconds;
        seconds *= SLOW_FACTOR;
    }
    _waited += seconds;
    _step_count = (_step_count + 1) % STEPS_A_DECISION;
    if (_step_count % _own_mind->steps_between()) // the motion of near ones is seen
        return;
    _own_mind->step(std::exchange(_waited, 0));
}

void DungeonGuard::push(Vector3 direction, double speed, double seconds)
{
    StreetEnemy::push(direction, is_boss() ? BOSS_PUSH * speed : speed, seconds);
}

int DungeonGuard::damage_taken(int amount) const { return is_boss() ? DungeonRules::enemy_damage(amount) : amount; }

void DungeonGuard::was_killed(const std::vector<int>& hitters)
{
    if (DungeonWorld* dungeon = world_of(*this).part<DungeonWorld>(); dungeon && is_boss())
        dungeon->run->boss_defeated(hitters);
}

// Looks

void DungeonGuard::build_figure()
{
    Owned<CharacterFigure> figure = CharacterFigure::make(
        {.look = look, .player_color = {0.48, 0.12, 0.08}, .face = static_cast<int>(position.length_squared())});
    figure->scale = Vector3{1, 1, 1} * figure_size;
    _figure = adopt(std::move(figure));
    Label3D& label = add<Label3D>("Name", display_name);
    label.position.y = 2.05f * figure_size;
    label.size = is_boss() ? 80 : 32;
    label.outline = 8;
    label.color = {1.0, 0.75, 0.6};
    label.to = 25;
}

void DungeonGuard::show_shot()
{
    if (CharacterFigure* figure = _figure.get())
        figure->fire_shot();
}

void DungeonGuard::frame(double seconds)
{
    StreetEnemy::frame(seconds);
    CharacterFigure* figure = _figure.get();
    if (!figure || seconds <= 0)
        return;
    Vector3 way = (position - _last_place) / static_cast<float>(seconds);
    _last_place = position;
    Vector3 ahead{-std::sin(rotation.y), 0, -std::cos(rotation.y)}, left{ahead.z, 0, -ahead.x};
    figure->update(seconds,
        {.speed = static_cast<double>(dot(way, ahead) / figure_size),
            .side_speed = static_cast<double>(dot(way, left) / figure_size),
            .crouches = state.crouched,
            .is_down = !state.alive,
            .hold = is_boss() ? HOLD_RIFLE_AIM : hold});
}

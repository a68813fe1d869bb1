#include "game/maps/dungeon/dungeon_guard.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_figure.h"
#include "game/maps/dungeon/boss_figure.h"
#include "game/maps/dungeon/boss_mind.h"
#include "game/maps/dungeon/dungeon_mind.h"
#include "game/maps/dungeon/dungeon_rules.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_sight.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/play/combat/world_effects.h"
#include "game/play/player/player_character.h"
#include "game/play/session/admission.h"
#include "math/scalar.h"
#include "models/skeleton.h"
#include "render/camera.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <chrono>
#include <cmath>

constexpr double BOSS_PUSH = 0.25;   // it is heavy
constexpr float FASTEST_STEPS = 6;   // metres a second; its legs go no faster
constexpr float POSED_TO = 60;       // metres from the camera
constexpr int STEPS_A_DECISION = 12; // of far ones; a hundred of them share one thread

DungeonGuard::DungeonGuard(const Record& record)
    : StreetEnemy(record)
    , role(record.text("dr"))
    , display_name(record.text("nm"))
    , look(record.text("lk"))
    , hold(record.whole("ho"))
    , girth(static_cast<float>(clamp(record.number("bg", 1), 0.5, 2.0)))
    , body(record.color("col"))
    , visor(record.color("vc"))
    , patrol_from(record.number("pf"))
    , patrol_to(record.number("pt"))
    , lateral(static_cast<float>(record.number("lat")))
    , home_yaw(static_cast<float>(record.number("yaw")))
    , has_shock_rifle(record.whole("sk") != 0)
    , is_thrower(record.whole("tw") != 0)
    , _clothes(CharLook::decode(look))
    , _step_count(static_cast<int>(record.text("n").size()) * 5 % STEPS_A_DECISION)
{
    rotation.y = home_yaw;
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
    state.max_health = state.health = is_boss() ? DungeonRules::boss_hp(world.part<Admission>()->real_player_count())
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

void DungeonGuard::take_shot(const Shot& shot)
{
    if (shot.is_pistol)
        pistol_slow_left = BossMind::SLOW_TIME;
    StreetEnemy::take_shot(shot);
}

const char* DungeonGuard::_voice() const { return _clothes.text("sex") == CharLook::SEX_FEMALE ? "frau" : "mann"; }

void DungeonGuard::was_hurt()
{
    constexpr double BREATH = 0.9;
    if (is_boss() || tree().seconds() - _last_cry < BREATH)
        return;
    _last_cry = tree().seconds();
    server_sound(format("gegner_%s_schmerz", _voice()), 70);
}

// Who plays here gives up when hit, waits with raised hands, and is taken out of the game.
void DungeonGuard::end(PlayerCharacter* killer)
{
    if (is_boss())
        return StreetEnemy::end(killer);
    constexpr double WAITS = 10;
    server_sound(format("gegner_%s_hit", _voice()), 80);
    call_after(WAITS, [this, killer = Handle<PlayerCharacter>(killer)] {
        world_of(*this).part<WorldEffects>()->server_shimmer(position, killer ? killer->team : 0);
        remove();
    });
}

// Looks

// A hundred of them dressed at once would stop the picture: one at a time, the nearest first.
struct FigureTurns {
    double time = -1;
    const DungeonGuard* next = nullptr;
};

bool DungeonGuard::_is_its_turn() const
{
    constexpr float RANGE = 130;
    FigureTurns& turns = tree().keep<FigureTurns>();
    const double now = tree().seconds();
    if (std::exchange(turns.time, now) == now)
        return turns.next == this;
    turns.next = nullptr;
    const Camera* camera = current_camera(tree());
    if (!camera)
        return false;
    float nearest = RANGE;
    for (const StreetEnemy& enemy : all(STREET_ENEMIES)) {
        const auto* guard = dynamic_cast<const DungeonGuard*>(&enemy);
        if (!guard || guard->_figure || guard->is_boss())
            continue;
        const bool is_ready = LookFigure::is_sewn(*guard, guard->_clothes); // also of those who are still far away
        const float distance = guard->position.distance(camera->world_position());
        if (is_ready && distance < nearest) {
            turns.next = guard;
            nearest = distance;
        }
    }
    return turns.next == this;
}

void DungeonGuard::build_figure()
{
    if (!is_boss())
        return;
    EnemyKind giant = kind;
    giant.girth = girth;
    giant.body = body;
    giant.visor = visor;
    add<BossFigure>(*this, giant);
}

void DungeonGuard::_dress()
{
    const auto begun = std::chrono::steady_clock::now();
    Owned<CharacterFigure> figure = CharacterFigure::make(
        {.look = look, .player_color = {0.48, 0.12, 0.08}, .face = static_cast<int>(position.length_squared())});
    figure->scale = Vector3{1, 1, 1} * kind.size;
    _figure = adopt(std::move(figure));
    _skeleton = _figure->find<Skeleton>();
    if (tree().keep<CommandLine>().has("hitch-test"))
        print("HITCHTEST Figur gebaut in %.1f ms",
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begun).count());
}

// Not from behind the corridor's bends: dressed people cost more than all else.
bool DungeonGuard::_may_be_seen() const
{
    const DungeonWorld* dungeon = world_of(*this).part<DungeonWorld>();
    const double arc = dungeon && dungeon->sight ? dungeon->path.nearest_arc(position, position.y) : -1;
    return arc < 0 || dungeon->sight->reaches(arc, arc);
}

void DungeonGuard::show_shot()
{
    _aim_left = 1;
    if (CharacterFigure* figure = _figure.get())
        figure->fire_shot();
}

void DungeonGuard::frame(double seconds)
{
    StreetEnemy::frame(seconds);
    if (!_figure && !is_boss() && has_display() && _is_its_turn())
        _dress();
    CharacterFigure* figure = _figure.get();
    if (!figure || seconds <= 0)
        return;
    if ((_until_sight -= seconds) <= 0) {
        _until_sight = 0.25;
        figure->is_shown = _may_be_seen();
    }
    if (!figure->is_shown) {
        _last_place = position;
        return;
    }
    Vector3 way = (position - _last_place).flat() / static_cast<float>(seconds);
    _last_place = position;
    if (way.length() > FASTEST_STEPS)
        way = normalized(way) * FASTEST_STEPS;
    _way = mix(_way, way, static_cast<float>(clamp(8 * seconds, 0.0, 1.0))); // on its server it moves in jerks
    const Camera* camera = current_camera(tree());
    _dressed_for += seconds;
    const bool is_posed = !state.alive || !camera || camera->world_position().distance(position) <= POSED_TO
        || _dressed_for < 1; // until it stands as it should
    if (Skeleton* skeleton = _skeleton.get())
        skeleton->is_moving = is_posed;
    if (!is_posed)
        return;
    Vector3 ahead{-std::sin(rotation.y), 0, -std::cos(rotation.y)}, left{ahead.z, 0, -ahead.x};
    _aim_left -= seconds;
    const int carried = _aim_left > 0 && !state.crouched ? aimed(hold) : hold;
    figure->update(seconds,
        {.speed = dot(_way, ahead),
            .side_speed = dot(_way, left),
            .crouches = state.crouched,
            .is_down = !state.alive,
            .hold = state.alive ? carried : HOLD_NONE});
}

#include "game/play/combat/shock_server.h"

#include "game/core/bb_numbers.h"
#include "game/core/game_world.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/shock_effects.h"
#include "game/play/combat/damage.h"
#include "game/play/combat/explosion.h"
#include "game/play/combat/flying.h"
#include "game/play/combat/shot_server.h"
#include "game/play/combat/shot_target.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_items.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"

#include <algorithm>

constexpr double HEARING = 80;
constexpr double SHOWN_LONGEST = ShockGun::BALL_RANGE / ShockGun::BALL_SPEED + 2; // seconds, when no blast was told
constexpr float OFF_THE_WALL = 0.05f; // a blast inside of what it hit would reach nobody

ShockServer::ShockServer() : Node("Shocks")
{
    static const RemoteCalls CALLS = {
        {"fx_shock_ball", &ShockServer::fx_shock_ball, SERVER},
        {"fx_shock_beam", &ShockServer::fx_shock_beam, SERVER},
        {"fx_shock_explode", &ShockServer::fx_shock_explode, SERVER},
    };
    answers(CALLS);
}

// --- Server ------------------------------------------------------------------------------------

// To players, as the gun in the hand says. Who has just changed hands fires the weaker one.
static int player_damage(const PlayerCharacter& shooter)
{
    if (!shooter.items().is_active())
        return PLAYER_HIT_DAMAGE;
    const ItemType& held = shooter.hands.active_type();
    const bool is_shock_gun = held.kind == ItemKind::SHOCK_BLACK || held.kind == ItemKind::SHOCK_TAN;
    const ItemType& gun = is_shock_gun ? held : ItemCatalog::of(shooter).first_of_art("shock_schwarz");
    return gun.player_damage > 0 ? gun.player_damage : PLAYER_HIT_DAMAGE;
}

void ShockServer::server_beam(PlayerCharacter& shooter, Vector3 origin, Vector3 direction, Vector3 muzzle)
{
    const RayHit wall
        = ray_as_seen(*this, origin, origin + direction * ShockGun::BEAM_RANGE, shooter, seen_ago(shooter));
    const float free = wall.share * ShockGun::BEAM_RANGE;
    const PlayerOnRay victim = player_on_ray(*this, origin, direction, free, &shooter, seen_ago(shooter));
    const float reach = victim ? victim.distance : free;
    if (Ball* ball = _ball_on(shooter, origin, direction, reach)) {
        to_all(&ShockServer::fx_shock_beam, shooter.peer_id, muzzle,
            origin + direction * dot(ball->position - origin, direction));
        const Ball hit = *ball;
        _balls.erase(_balls.begin() + (ball - _balls.data()));
        return _blast(hit, ShockGun::SHOT, &shooter);
    }
    to_all(&ShockServer::fx_shock_beam, shooter.peer_id, muzzle, origin + direction * reach);
    if (victim)
        damage_player(*victim.player,
            {.amount = player_damage(shooter), .attacker = &shooter, .attacker_team = shooter.team, .forced = true});
    else if (wall)
        ShotServer::hit(*wall.body, {shooter, wall.point, origin, false, true});
}

// His own ball is ahead on his screen by as much as his beam comes late. Others' he sees late, too.
ShockServer::Ball* ShockServer::_ball_on(const PlayerCharacter& shooter, Vector3 origin, Vector3 direction, float reach)
{
    const float late = ShockGun::BALL_SPEED * static_cast<float>(network().round_trip(shooter.peer_id));
    Ball* nearest = nullptr;
    for (Ball& ball : _balls) {
        const float flown = ball.position.distance(ball.start);
        const Vector3 seen = ball.position - ball.direction * (ball.shooter == &shooter ? 0 : std::min(late, flown));
        const float along = dot(seen - origin, direction);
        if (along > 0 && along < reach && seen.distance(origin + direction * along) <= ShockGun::BALL_HIT_RADIUS) {
            nearest = &ball;
            reach = along;
        }
    }
    return nearest;
}

void ShockServer::server_ball(PlayerCharacter& shooter, Vector3 start, Vector3 direction, int id)
{
    for (const Ball& ball : _balls)
        if (ball.id == id)
            return;
    _balls.push_back({id, start, start, direction, shooter, shooter.team, player_damage(shooter)});
    to_all(&ShockServer::fx_shock_ball, shooter.peer_id, id, start, direction);
}

void ShockServer::step(double seconds)
{
    let_fly(_balls, [&](Ball& ball) { return _fly(ball, seconds); });
}

bool ShockServer::_fly(Ball& ball, double seconds)
{
    PlayerCharacter* shooter = ball.shooter.get();
    if (!shooter) {
        to_all(&ShockServer::fx_shock_explode, ball.id, ball.position, -1, ball.team);
        return false;
    }
    const float way = ShockGun::BALL_SPEED * static_cast<float>(seconds);
    const Vector3 next = ball.position + ball.direction * way;
    const RayHit hit = physics(*this).ray(ball.position, next, ShotServer::MASK, shooter->ignored());
    const PlayerOnRay victim = player_on_ray(*this, ball.position, ball.direction, way * hit.share, shooter);
    if (victim || hit) {
        ball.position = (victim ? victim.point : hit.point) - ball.direction * OFF_THE_WALL;
        _blast(ball, ShockGun::IMPACT, shooter);
        return false;
    }
    ball.position = next;
    if (next.distance(ball.start) <= ShockGun::BALL_RANGE)
        return true;
    _blast(ball, ShockGun::RANGE, shooter);
    return false;
}

void ShockServer::_blast(const Ball& ball, ShockGun::Blast kind, PlayerCharacter* attacker)
{
    to_all(&ShockServer::fx_shock_explode, ball.id, ball.position, kind, ball.team);
    const ShockGun::BlastNumbers& numbers = ShockGun::NUMBERS[kind];
    Explosion{
        .place = ball.position,
        .radius = numbers.radius,
        .damage = numbers.damage,
        .player_damage = ball.damage,
        .attacker = attacker,
        .attacker_team = attacker->team,
        .forced = true,
    }
        .go_off(*this);
}

// --- What is seen and heard --------------------------------------------------------------------

void ShockServer::fx_shock_beam(int shooter, Place from, Place to)
{
    GameWorld& world = world_of(*this);
    const PlayerCharacter* player = world.find_player(shooter);
    const Color color = bb_color(player ? player->team : -1);
    ShockEffects::spark(world, to, color);
    if (player && player->is_local()) // who fired has seen it already
        return;
    ShockEffects::beam(world, player && player->look ? player->look->muzzle() : from, to, color);
    play_at(*this, "shock_beam", from, HEARING);
}

void ShockServer::fx_shock_ball(int shooter, BallId id, Place start, Vector3 direction)
{
    const PlayerCharacter* player = world_of(*this).find_player(shooter);
    if (player && player->is_local())
        return;
    show_ball(id, start, direction, bb_color(player ? player->team : -1));
    play_at(*this, "shock_ball_launch", start, HEARING);
}

void ShockServer::fx_shock_explode(BallId id, Place point, Whole<-1, ShockGun::BLASTS - 1> kind, int team)
{
    std::erase_if(_shown, [id](ShownBall& ball) {
        if (ball.id == id && ball.node)
            ball.node->remove();
        return ball.id == id;
    });
    if (kind >= 0)
        ShockEffects::blast(world_of(*this), point, ShockGun::Blast(int(kind)), bb_color(team));
}

void ShockServer::show_ball(int id, Vector3 start, Vector3 direction, Color color)
{
    const bool is_known = std::any_of(_shown.begin(), _shown.end(), [id](ShownBall& ball) { return ball.id == id; });
    if (!has_display() || is_known)
        return;
    Node3D& node = world_of(*this).adopt(ShockEffects::build_ball(color));
    node.position = start;
    _shown.push_back({id, node, direction});
}

void ShockServer::frame(double seconds)
{
    std::erase_if(_shown, [seconds](ShownBall& ball) {
        ball.age += seconds;
        if (!ball.node)
            return true;
        ball.node->position += ball.direction * (ShockGun::BALL_SPEED * static_cast<float>(seconds));
        if (ball.age > SHOWN_LONGEST)
            ball.node->remove();
        return ball.age > SHOWN_LONGEST;
    });
}

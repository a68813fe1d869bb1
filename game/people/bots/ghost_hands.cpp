#include "game/people/bots/ghost_hands.h"

#include "game/core/game_world.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/bots/ghost_plans.h"
#include "game/people/bots/ghost_self.h"
#include "game/people/bots/ghost_sight.h"
#include "game/play/combat/shot_server.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "math/scalar.h"

#include <cmath>

namespace {

// Metres, seconds and radians
constexpr double AIM_TURN_SPEED = 7, AIM_OK_ANGLE = 0.1, MOST_PITCH = radians(60);
constexpr double HELP_TURN_SPEED = 4.5, RELAX_SPEED = 1.5;
constexpr float FIRE_RANGE = 85, REVIVE_RANGE = 1.6f;

} // namespace

GhostHands::GhostHands(GhostSelf& self, const GhostPlans& plans, const GhostSight& sight, double accuracy)
    : accuracy(clamp(accuracy, 0.0, 1.0))
    , _self(self)
    , _plans(plans)
    , _sight(sight)
    , _magazine(RIFLE.magazine)
{
}

double GhostHands::spread(double accuracy, bool is_target_lit, double darkness)
{
    return radians(4.5 - 3.9 * accuracy) * (is_target_lit ? 1 : 1 + 0.8 * darkness);
}

void GhostHands::drop() { _self.player.motion.aiming = _self.player.motion.interact_held = false; }

void GhostHands::reload()
{
    _magazine = RIFLE.magazine;
    _reload_left = 0;
}

void GhostHands::aim(PlayerCharacter& player, Vector3 way, double seconds)
{
    const double turn = AIM_TURN_SPEED * seconds, pitch = clamp<double>(pitch_of(way), -MOST_PITCH, MOST_PITCH);
    player.rotation.y = static_cast<float>(angle_toward(player.rotation.y, yaw_of(way), turn));
    player.head.rotation.x = static_cast<float>(move_toward(player.head.rotation.x, pitch, turn));
}

void GhostHands::relax(PlayerCharacter& player, double seconds)
{
    player.head.rotation.x = static_cast<float>(move_toward(player.head.rotation.x, 0, RELAX_SPEED * seconds));
}

bool GhostHands::is_aimed(const PlayerCharacter& player, Vector3 way)
{
    return dot(player.view(), normalized(way)) >= std::cos(AIM_OK_ANGLE);
}

bool GhostHands::is_mate_in_line(const PlayerCharacter& player, Vector3 way)
{
    const PlayerOnRay first = player_on_ray(player, player.eye(), way, way.length(), &player);
    return first && first.player->team == player.team;
}

void GhostHands::fire(PlayerCharacter& player, Vector3 direction, const BbGun& gun)
{
    player.health.end_protection();
    player.state.shot_serial += 1;
    world_of(player).part<ShotServer>()->server_fire(player, player.eye(), normalized(direction), gun);
}

void GhostHands::update(double seconds)
{
    _fight(seconds);
    _help_mate(seconds);
}

void GhostHands::_fight(double seconds)
{
    PlayerCharacter& player = _self.player;
    const CapsuleBody* target = _sight.target();
    const bool aims = target && _sight.sees_target() && GhostSight::is_alive(*target);
    player.motion.aiming = aims;
    if (!aims) {
        relax(player, seconds);
        _burst = 0;
        return;
    }
    const Vector3 way = GhostSight::chest(*target) - player.eye();
    aim(player, way, seconds);
    if (!_is_ready(seconds) || way.length() > FIRE_RANGE || !is_aimed(player, way) || is_mate_in_line(player, way))
        return;
    if (_burst == 0)
        _burst = _self.random.whole(1, 3);
    _shoot();
    _shot_left = RIFLE.interval + 0.02;
    if (--_burst == 0)
        _pause_left = _self.draw(0.5, 1.2) / (0.5 + accuracy);
}

bool GhostHands::_is_ready(double seconds)
{
    _shot_left -= seconds;
    _pause_left -= seconds;
    if (_reload_left > 0) {
        if ((_reload_left -= seconds) <= 0)
            _magazine = RIFLE.magazine;
        return false;
    }
    if (_magazine <= 0) {
        _reload_left = RIFLE.reload_time + _self.draw(0, 0.8);
        return false;
    }
    return _shot_left <= 0 && _pause_left <= 0;
}

void GhostHands::_shoot()
{
    PlayerCharacter& player = _self.player;
    const double cone = spread(accuracy, _sight.is_target_lit(), _self.ghosts.darkness());
    const double angle = cone * std::sqrt(_self.random.share()); // evenly over the disc
    const double bearing = _self.draw(0, TAU);
    const Vector3 view = player.view(), right = normalized(cross(view, UP)), up = cross(right, view);
    const Vector3 aside = right * static_cast<float>(std::cos(bearing)) + up * static_cast<float>(std::sin(bearing));
    --_magazine;
    fire(player, view * static_cast<float>(std::cos(angle)) + aside * static_cast<float>(std::sin(angle)), RIFLE);
}

void GhostHands::_help_mate(double seconds)
{
    PlayerCharacter& player = _self.player;
    const PlayerCharacter* mate = _plans.mate();
    const Vector3 way = mate ? mate->position - player.position : Vector3{};
    const bool helps
        = mate && !mate->is_alive() && _plans.intent() == GhostPlans::REVIVE && way.flat().length() <= REVIVE_RANGE;
    player.motion.interact_held = helps;
    if (helps)
        player.rotation.y = static_cast<float>(angle_toward(player.rotation.y, yaw_of(way), HELP_TURN_SPEED * seconds));
}

#include "game/play/weapons/drone_launcher.h"

#include "base/german.h"
#include "base/text.h"
#include "game/core/notices.h"
#include "game/core/sound/sound.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_interceptor.h"
#include "game/play/weapons/anti_drone.h"
#include "game/play/weapons/anti_drone_sight.h"
#include "game/play/weapons/player_hands.h"
#include "net/remote_calls.h"

bool DroneLauncher::has_level() const { return _player.state.level >= AntiDrone::tuning(_player).min_level; }

bool DroneLauncher::is_ready() const
{
    return has_level() && _player.state.antidrone_wait == 0 && !_player.state.antidrone_out;
}

void DroneLauncher::update(const HandWish& wish, double)
{
    if (wish.starts_aiming && !is_ready() && !_player.state.antidrone_out)
        say_why_not();
    _aim(is_ready() && wish.aims && _player.hands.zoom() > 0.5);
    if (!wish.starts_shooting || !_is_aimed)
        return;
    if (const int target = _sight ? _sight->locked_peer() : 0)
        _player.interceptor.to_server(&PlayerInterceptor::request_antidrone_launch, target);
    else
        play(_player, "empty_click");
}

void DroneLauncher::_aim(bool on)
{
    if (on == _is_aimed)
        return;
    _is_aimed = on;
    _player.interceptor.to_server(&PlayerInterceptor::request_antidrone_arm, on);
    if (_sight)
        _sight->remove();
    if (on && _player.has_display())
        _sight = _player.hands.add<AntiDroneSight>();
}

void DroneLauncher::say_why_not() const
{
    const int min_level = AntiDrone::tuning(_player).min_level, wait = _player.state.antidrone_wait;
    show_notice(_player.tree(),
        _player.state.level < min_level ? format("Die Anti-Drohnen-Drohne braucht Level %d.", min_level)
                                        : format("Pause: noch %s min.", minutes_and_seconds(wait)),
        3);
    play(_player, "empty_click");
}

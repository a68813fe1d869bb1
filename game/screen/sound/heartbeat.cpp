/*
 * Lets the player's heart be heard when he sees an enemy. Heartbeat looks for enemies at intervals
 * and passes the last answer to HeartRhythm in each frame, along with the player's speed. The
 * rhythm decides on a single beat at the first sight and on a loop after it, and Heartbeat plays
 * what it decides. Without a player it goes on as if nobody were seen, so the loop still fades
 * out.
 */
#include "game/screen/sound/heartbeat.h"

#include "audio/sound_player.h"
#include "game/core/layers.h"
#include "game/core/sound/sfx.h"
#include "game/core/sound/sound.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_movement.h"
#include "game/play/weapons/smoke_grenade.h"
#include "math/scalar.h"
#include "physics/physics_world.h"

#include <cmath>

namespace {

constexpr double SIGHT_RANGE = 160; // as far as shots fly
constexpr double VIEW_HALF_ANGLE = 45;
constexpr double CHECK_INTERVAL = 0.2;
constexpr float AIM_HEIGHT = 1.2f;

constexpr double SINGLE_COOLDOWN = 20;
constexpr double SINGLE_LENGTH = 1.6;
constexpr double HOLD_SECONDS = 30;
constexpr double FADE_IN_SECONDS = 1, FADE_OUT_SECONDS = 2;
constexpr double DB_STAND = -14, DB_WALK = -8, DB_SPRINT = -3, DB_SILENT = -60;
constexpr double DB_PER_SECOND = 12;

// Yields a loudness in decibels: the faster he moves, the louder the heart.
double effort_at(double speed)
{
    return speed > 1.4 * PlayerMovement::WALK_SPEED ? DB_SPRINT : speed > 0.5 ? DB_WALK : DB_STAND;
}

} // namespace

void HeartRhythm::pass(double seconds, bool sees_enemy, double speed)
{
    // Must come before the updates below, as it needs the state of the last call. An enemy seen
    // again after 25 seconds meets the cooldown of 20, but 5 seconds of _hold are left: the loop
    // goes on and no single beat is due.
    beats_once = sees_enemy && !_saw && _hold == 0 && _quiet >= SINGLE_COOLDOWN;
    _saw = sees_enemy;
    if (beats_once) {
        _delay = SINGLE_LENGTH;
        _effort = DB_STAND;
    }
    _quiet = sees_enemy ? 0 : _quiet + seconds;
    _hold = sees_enemy ? HOLD_SECONDS : move_toward(_hold, 0, seconds);
    // Holds the loop back for 1.6 seconds, so that it does not begin over the single beat.
    _delay = move_toward(_delay, 0, seconds);

    const bool is_wanted = _hold > 0 && _delay == 0;
    _fade = move_toward(_fade, is_wanted, seconds / (is_wanted ? FADE_IN_SECONDS : FADE_OUT_SECONDS));
    loops = _fade > 0;
    // From standing to sprinting are 11 dB, which at 12 a second takes about 0.9 seconds. Once
    // silent, it starts again from the level for standing.
    _effort = loops ? move_toward(_effort, effort_at(speed), DB_PER_SECOND * seconds) : DB_STAND;
    // Mixed in decibels: half faded in and standing, it is at -37.
    level = mix(DB_SILENT, _effort, _fade);
}

Heartbeat::Heartbeat() : Node("Heartbeat") {}

void Heartbeat::ready() { run_frames(has_display()); }

void Heartbeat::frame(double seconds)
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    // Looking costs a ray for each candidate in view, so the answer is kept between the checks.
    _next_look -= seconds;
    if (_next_look <= 0) {
        _next_look = CHECK_INTERVAL;
        _is_seeing = player && _sees_enemy(*player);
    }
    _rhythm.pass(seconds, _is_seeing, player ? player->velocity.flat().length() : 0);
    if (_rhythm.beats_once)
        play(*this, "heartbeat_single");
    if (!_rhythm.loops) {
        if (_loop)
            _loop->stop();
        return;
    }
    if (!_loop)
        _loop = &add<SoundPlayer>();
    // Set before playing starts, so that the loop does not come in at an old level.
    _loop->level = _rhythm.level;
    if (!_loop->is_playing())
        _loop->play(SFX::of(*this).looping_stream("heartbeat_loop"));
}

bool Heartbeat::_sees_enemy(const PlayerCharacter& player) const
{
    if (!player.is_alive())
        return false;
    const Vector3 eye = player.eye(), view = normalized(player.view());
    const auto sees = [&](const Node3D& body) {
        const Vector3 aim = body.world_position() + Vector3{0, AIM_HEIGHT, 0}, way = aim - eye;
        const float distance = way.length();
        // Comparing with distance * cosine saves dividing by the distance. The cheap tests stand
        // first, and the ray and the smoke are asked only for what lies within range and angle.
        return distance >= 0.01f && distance <= SIGHT_RANGE
            && dot(view, way) >= distance * std::cos(radians(VIEW_HALF_ANGLE)) && !physics(*this).ray(eye, aim, WORLD)
            && !SmokeGrenade::blocks_sight(*this, eye, aim);
    };
    // One visible enemy is enough, so the search ends at the first.
    for (const PlayerCharacter& other : all(ALL_PLAYERS))
        if (&other != &player && other.team != player.team && other.is_alive() && !other.state.cloaked && sees(other))
            return true;
    for (const StreetEnemy& enemy : all(STREET_ENEMIES))
        if (enemy.is_alive() && enemy.is_shown_in_world() && sees(enemy))
            return true;
    return false;
}

#include "game/people/ai/street_cats.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/people/ai/street_cat.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/player/player_character.h"
#include "game/play/session/play_time.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cmath>

static constexpr double CAT_AHEAD_MIN = 8, CAT_AHEAD_MAX = 18; // metres before somebody's eyes
static constexpr float CAT_SIDE_DISTANCE = 20;                 // from both sides of the way
static constexpr double DUZIDE_COOLDOWN = 600, DUZIDE_FOLLOW_SECONDS = 45;
static constexpr float DUZIDE_START_DISTANCE = 3.5f, CAT_EYES = 0.25f;
static constexpr int ATTEMPTS = 12;

void StreetCats::ready()
{
    if (!map_profile(*this).is_home())
        _min_interval = INFINITY; // none comes unless somebody asks for them
    const CommandLine& line = tree().keep<CommandLine>();
    if (line.has("cat-interval")) {
        _min_interval = std::max(line.number("cat-interval"), 0.0);
        _random_extra = 0;
    }
    GameWorld& world = world_of(*this);
    world.part<PlayTime>()->began.connect(*this, [this] {
        for (double& left : _left)
            left = _pause();
    });
    world.part<ChatManager>()->duzide_called.connect(
        *this, [this](PlayerCharacter& player) { server_call_duzide(player); });
}

double StreetCats::_pause() { return _min_interval + _random.share() * _random_extra; }

void StreetCats::frame(double seconds)
{
    if (!is_server() || !world_of(*this).part<PlayTime>()->is_running())
        return;
    for (const bool is_duzide : {false, true}) {
        double& left = _left[is_duzide];
        left -= seconds;
        const bool is_one_there = [&] {
            for (const StreetCat& cat : all(STREET_CATS))
                if (cat.is_duzide == is_duzide && !cat.was_called())
                    return true;
            return false;
        }();
        if (left <= 0 && !is_one_there)
            left = spawn_cat(is_duzide) ? _pause() : 10;
    }
}

bool StreetCats::_is_clear(Vector3 from, Vector3 to) const
{
    return !physics(*this).ray(from + UP * CAT_EYES, to + UP * CAT_EYES, WORLD | WALK_ONLY);
}

bool StreetCats::spawn_cat(bool is_duzide)
{
    std::vector<const PlayerCharacter*> watchers;
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        if (player.is_alive())
            watchers.push_back(&player);
    if (watchers.empty())
        return false;
    const PlayerCharacter& watcher = *_random.one_of(watchers);
    GameWorld& world = world_of(*this);
    for (int attempt = 0; attempt < ATTEMPTS; ++attempt) {
        const double yaw = watcher.rotation.y + _random.real(-0.6, 0.6);
        const Vector3 ahead = direction_of(static_cast<float>(yaw));
        const Vector3 aside = cross(ahead, UP) * (_random.chance(0.5) ? CAT_SIDE_DISTANCE : -CAT_SIDE_DISTANCE);
        const Vector3 crossing
            = watcher.position + ahead * static_cast<float>(_random.real(CAT_AHEAD_MIN, CAT_AHEAD_MAX));
        const std::optional<Vector3> from = ground_at(world, crossing - aside, 3);
        const std::optional<Vector3> to = ground_at(world, crossing + aside, 3);
        if (!from || !to || !_is_clear(*from, *to))
            continue;
        world.spawn(world.animals, StreetCat::spawn_record(*from, *to, is_duzide));
        return true;
    }
    return false;
}

void StreetCats::server_call_duzide(PlayerCharacter& player)
{
    double& may_call_from = _may_call_from[player.player_name];
    if (!player.is_alive() || tree().seconds() < may_call_from)
        return;
    StreetCat* duzide = nullptr;
    for (StreetCat& cat : all(STREET_CATS))
        if (cat.was_called())
            duzide = &cat; // she leaves whom she followed
    GameWorld& world = world_of(*this);
    for (int attempt = 0; attempt < ATTEMPTS && !duzide; ++attempt) {
        const Vector3 aside = direction_of(static_cast<float>(_random.real(0, TAU))) * DUZIDE_START_DISTANCE;
        const std::optional<Vector3> from = ground_at(world, player.position + aside, 3);
        if (from && _is_clear(player.position, *from))
            duzide = &world.spawn<StreetCat>(world.animals, StreetCat::spawn_record(*from, player.position, true));
    }
    if (!duzide)
        return;
    duzide->follow(player, DUZIDE_FOLLOW_SECONDS);
    may_call_from = tree().seconds() + DUZIDE_COOLDOWN;
}

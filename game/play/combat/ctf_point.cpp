#include "game/play/combat/ctf_point.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/quest_families.h"
#include "game/play/combat/ctf_flag.h"
#include "game/play/player/player_character.h"
#include "math/placing.h"
#include "net/synchronizer.h"
#include "physics/physics_body.h"
#include "scene/tree.h"

#include <algorithm>

constexpr float ABOVE_LOWEST = 10; // until its flag has found the ground

CtfPoint::CtfPoint(const Record& map_object) : Node3D("CtfFlag_" + map_object.text("id")), site(map_object)
{
    join(CTF_POINTS);
    position = lifted(site.place, map_object.number("hoehe_von") + ABOVE_LOWEST);
    static const Fields<State> STATE
        = {{":owner", &State::owner}, {":reset_left", &State::reset_left}, {":period", &State::period}};
    sync(state, STATE, {}, [this](const State& before) {
        if (state.owner == before.owner)
            return;
        if (CtfFlag* flag = child<CtfFlag>("Fahne"))
            flag->show_owner();
    });
}

void CtfPoint::ready()
{
    if (is_server()) { // enemies walk round the pole; people, who fight for the place, may stand in it
        const auto height = static_cast<float>(site.highest - site.lowest);
        add<StaticBody>(
            Shape::cylinder(0.12f, height, UP * (height / 2 + float(site.lowest) - position.y)), ENEMY_ONLY, "Mast");
    }
    if (has_display())
        add<CtfFlag>(*this);
}

bool CtfPoint::is_open_to(const PlayerCharacter& player) const
{
    const auto& has_done = tree().keep<QuestsDone>().has_done;
    const bool is_quest_done = site.quest.empty() || !has_done || has_done(player, site.quest);
    return site.access_ok(player.state.level, is_quest_done);
}

void CtfPoint::server_reset()
{
    state.owner = _taker = NEUTRAL;
    _taken = 0;
    _is_contested = false;
    _hurt.clear();
}

// Reckoned anew each time: the machine's clock may be set, and twice a year the whole country's is.
void CtfPoint::server_watch_clock(double now, std::int64_t offset)
{
    const std::int64_t last = site.last_reset(std::int64_t(now), offset);
    if (last < 0)
        return;
    if (_last_reset >= 0 && last > _last_reset)
        state.owner = NEUTRAL; // whoever is taking it goes on
    _last_reset = last;
    const std::int64_t next = site.next_reset(std::int64_t(now), offset);
    state.period = int(next - last);
    state.reset_left = double(next) - now;
}

bool CtfPoint::server_serve(std::vector<Visitor>& visitors, double seconds)
{
    bool counts[Teams::COUNT] = {}, stands[Teams::COUNT] = {};
    for (Visitor& visitor : visitors) {
        const PlayerCharacter& player = visitor.player;
        if (!site.contains(player.position)) {
            _hurt.erase(player.peer_id);
            continue;
        }
        if (visitor.is_hurt)
            _hurt.insert(player.peer_id);
        if (!player.is_alive())
            continue;
        stands[player.team] = true;
        if (_hurt.contains(player.peer_id) || !is_open_to(player))
            continue;
        counts[player.team] = true;
        if (player.team == _taker)
            visitor.takes = this;
    }
    if (_taker != NEUTRAL && counts[_taker]) {
        stands[_taker] = false;
        _is_contested = std::count(stands, std::end(stands), true) > 0;
        if (!_is_contested)
            _taken += seconds;
        if (_taken < site.capture_seconds)
            return false;
        state.owner = _taker;
        _taker = NEUTRAL;
        return true;
    }
    const bool is_one_team = std::count(counts, std::end(counts), true) == 1;
    const int team = int(std::find(counts, std::end(counts), true) - counts);
    _taker = is_one_team && team != state.owner ? team : NEUTRAL;
    _taken = 0;
    _is_contested = false;
    return false;
}

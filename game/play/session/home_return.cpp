#include "game/play/session/home_return.h"

#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "game/play/session/map_travel.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

constexpr const char* ZORIZE_ID = "zorize_001";
constexpr float RETURN_AHEAD = 1.5f, RETURN_LIFT = 0.3f;
constexpr double RETURN_TIME = 30;

const RemoteCalls HomeReturn::CALLS = {{"request_zorize_return", &HomeReturn::request_zorize_return, ANYONE}};

HomeReturn::HomeReturn() : Node("HomeReturn") { answers(CALLS); }

void HomeReturn::ready()
{
    world_of(*this).part<Admission>()->player_joined.connect(
        *this, [this](int peer, const Record&) { server_arrived(peer); });
}

void HomeReturn::server_arrived(int peer)
{
    double now = tree().seconds();
    std::erase_if(
        _arrivals, [&](const Arrival& other) { return other.peer == peer || now - other.time > RETURN_TIME; });
    if (!map_profile(*this).is_home() || !RealmSession::of(*this).bags.has_just_come_home(peer))
        return;
    _arrivals.push_back({peer, now});
}

void HomeReturn::step(double)
{
    Journey& travel = journey(*this);
    if (travel.return_from_map.empty() || travel.is_pending || is_server() || !map_profile(*this).is_home()
        || !first(LOCAL_PLAYER))
        return; // pending: the old world may have a moment left
    travel.return_from_map.clear();
    to_server(&HomeReturn::request_zorize_return);
}

void HomeReturn::request_zorize_return(Caller caller)
{
    GameWorld& world = world_of(*this);
    bool has_just_come = std::erase_if(_arrivals, [&](const Arrival& arrival) {
        return arrival.peer == caller.peer && tree().seconds() - arrival.time <= RETURN_TIME;
    });
    PlayerCharacter* player = world.find_player(caller.peer);
    const Node3D* zorize = world.find_npc(ZORIZE_ID);
    if (!has_just_come || !player || !player->is_alive() || !zorize || !map_profile(*this).is_home())
        return;
    const auto is_taken = [&](Vector3 place) {
        for (const PlayerCharacter& other : all(ALL_PLAYERS))
            if (&other != player && other.position.flat_distance(place) < 0.8f)
                return true;
        return false;
    };
    const Vector3 ahead = direction_of(zorize->rotation.y), right = cross(ahead, UP);
    Vector3 place = zorize->position + ahead * RETURN_AHEAD;
    for (int step = 1; step <= 8 && is_taken(place); ++step) // to the right, to the left, further to the right
        place += right * static_cast<float>(step % 2 ? step : -step);
    place = ground_at(world, place + UP, 3).value_or(place);
    player->forces.server_move_to(place + UP * RETURN_LIFT);
}

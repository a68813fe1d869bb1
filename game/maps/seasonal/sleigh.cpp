#include "game/maps/seasonal/sleigh.h"

#include "base/calendar.h"
#include "files/content.h"
#include "files/json.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/server_calendar.h"
#include "game/core/map_object_list.h"
#include "game/core/season_range.h"
#include "game/core/server_clock.h"
#include "game/maps/seasonal/sleigh_train.h"
#include "game/maps/town/terrain.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/player/player_character.h"
#include "math/placing.h"
#include "net/synchronizer.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double SPEED = 5 / 3.6; // metres a second
constexpr Vector3 SEATS[] = {{-0.5f, 0.72f, -0.27f}, {-0.5f, 0.72f, 0.27f}};

double local_time() { return unix_time() + static_cast<double>(server_offset()); }

} // namespace

Sleigh::Sleigh() : Node3D("Sleigh")
{
    static const Fields<State> STATE = {{":driven", &State::driven}};
    sync(_state, STATE, {});
}

void Sleigh::ready()
{
    _day = parent()->child<DayCycle>("DayCycle");
    NpcVehicle& ride = tree().keep<NpcVehicle>();
    ride.runs = [this] { return _is_active; };
    ride.talks_on = [this](const std::string& days) { return day_allowed(days); };
    ride.hold = [this] { hold(); };
    _route = SleighRoute(read_json(content_path("data/schlitten_route.json")).array("punkte"));
    run_steps(_route.is_usable());
    run_frames(_route.is_usable() && has_display());
    if (!_route.is_usable())
        return;
    if (is_server()) // where it would be, had it never stopped: a new start of the server doesn't move it far
        _state.driven = std::fmod(unix_time(), _route.length() / SPEED);
    if (has_display())
        _train = &add<SleighTrain>(*this);
    map_object_list(*this).follow(*this, [this] { _settings = LightChainSettings::of(*this); });
    _look();
    call_every(1, [this] { _look(); });
}

void Sleigh::leave_world() { tree().keep<NpcVehicle>() = {}; }

void Sleigh::_look()
{
    // A server's DayCycle shows nothing, so what it would show stays on the day of the start.
    const bool is_shown_day = _day && (has_display() || !is_server());
    const double now = is_shown_day ? server_calendar(*_day) : local_time();
    _is_active = _settings.has_sleigh && _settings.hang(utc_moment(now));
}

double Sleigh::distance_now() const { return _state.driven * SPEED; }

void Sleigh::hold()
{
    if (is_server() && _is_active)
        _hold.ask();
}

bool Sleigh::day_allowed(const std::string& days) const
{
    return (_is_active && _settings.mode == "an") || SeasonRange::is_among(days, utc_moment(local_time()));
}

Transform Sleigh::frame_at(double metres) const
{
    const Vector2 point = _route.point_at(metres), way = _route.direction_at(metres);
    const double ground = std::max(terrain(*this).height_at(point), 0.0);
    return upright_along(lifted(way, 0), lifted(point, ground));
}

void Sleigh::step(double seconds)
{
    if (is_server() && !_hold.pass(seconds))
        _state.driven = std::fmod(_state.driven + seconds, _route.length() / SPEED);
    _seat_riders();
    if (_is_active)
        _push_player();
}

void Sleigh::frame(double seconds)
{
    _train->is_shown = _is_active;
    _train->drive(seconds, _day ? _day->darkness_by_clock() : 1);
}

void Sleigh::_seat_riders()
{
    for (QuestNpc& npc : all(QUEST_NPCS)) {
        const int seat = npc.definition.section.whole("schlitten");
        if (seat != 1 && seat != 2)
            continue;
        const Transform frame = frame_at(distance_now());
        npc.position = frame * SEATS[seat - 1];
        npc.rotation.y = yaw_of(frame.axis(0));
    }
}

// By code and not by bodies: it must never lift anybody or press him into the ground.
void Sleigh::_push_player()
{
    PlayerCharacter* player = first(LOCAL_PLAYER);
    const double place = distance_now();
    if (!player || player->position.distance(frame_at(place).place()) > 20)
        return;
    if (!player->is_alive()) // the server lets nobody who lies there be moved so far
        return;
    constexpr float PLAYER_RADIUS = 0.4f, HALF_WIDTH = 0.85f;
    const auto push_out = [&](const Transform& box, float half_length) {
        const Vector3 offset = player->position - box.place();
        if (offset.y < -1 || offset.y > 2.8f)
            return;
        const float along = dot(offset, box.axis(0)), aside = dot(offset, box.axis(2));
        const float from_end = half_length + PLAYER_RADIUS - std::fabs(along);
        const float from_side = HALF_WIDTH + PLAYER_RADIUS - std::fabs(aside);
        if (from_end <= 0 || from_side <= 0)
            return;
        const bool lengthwise = from_end < from_side;
        const float side = (lengthwise ? along : aside) < -0.001f ? -1.0f : 1.0f;
        player->position += (box.axis(lengthwise ? 0 : 2) * (side * std::min(from_end, from_side))).flat();
    };
    push_out(frame_at(place), 1.9f);
    for (const double ahead : PAIRS_AHEAD)
        push_out(frame_at(place + ahead), 1);
}

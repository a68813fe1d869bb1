#include "game/play/combat/ctf_manager.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/core/notices.h"
#include "game/core/server_clock.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/player/player_character.h"
#include "game/play/session/admission.h"
#include "gui/gui.h"
#include "math/placing.h"
#include "net/remote_calls.h"
#include "net/spawn_root.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr double TICK = 0.25, PROGRESS_INTERVAL = 0.5, PROGRESS_SHOWN = 2;

static Owned<Node> build_point(const Record& map_object) { return make<CtfPoint>(map_object); }

CtfManager::CtfManager() : Node("Ctf"), _points(add<SpawnRoot>("Punkte", &build_point))
{
    static const RemoteCalls CALLS = {{"_client_progress", &CtfManager::_client_progress, SERVER}};
    answers(CALLS);
}

void CtfManager::ready()
{
    GameWorld& world = world_of(*this);
    world.part<Admission>()->player_left.connect(*this, [this](int peer) {
        _players.erase(peer);
        for (CtfPoint& point : all(CTF_POINTS))
            point.server_forget(peer);
    });
    world.spawn_points.of_capture_points = [this, &world](int team, int slot, Vector3 from) -> std::optional<Vector3> {
        const CtfPoint* point = spawn_for(team, from, team_spawn(world, team));
        if (!point)
            return {};
        const bool is_underground = map_profile(*this).is_underground();
        const double spread = std::min(point->site.spawn_spread, is_underground ? 1.5 : 1.5 + slot / 8);
        const Vector3 ring = SpawnPoints::ring(slot),
                      aside = ring.length() > 0 ? ring * float(spread / ring.length()) : ring;
        const Vector3 place = lifted(point->site.spawn, 0) + aside;
        return is_underground ? floor_at(world, place, point->site.floor) : ground_at(world, place, 80).value_or(place);
    };
    if (!has_display())
        return;
    add<Layer>(6, "Fortschritt")
        .add(_progress)
        .centre()
        .font(30)
        .outline(8, BLACK.alpha(0.9))
        .height(50)
        .visible(false);
}

void CtfManager::server_start()
{
    _is_started = true;
    map_object_list(*this).follow(*this, [this] { _place_points(); });
}

void CtfManager::frame(double seconds)
{
    if (!_is_started)
        return;
    const double now = unix_time();
    const std::int64_t offset = server_offset();
    for (CtfPoint& point : all(CTF_POINTS))
        point.server_watch_clock(now, offset);
    _until_tick -= seconds;
    if (_until_tick > 0)
        return;
    _until_tick = TICK;
    _tick();
}

// A server's own file may replace the points at any time.
void CtfManager::_place_points()
{
    _points.remove_children();
    for (const Record& object : map_objects(*this))
        if (object.text("type") == CtfSite::TYPE && !object.text("id").empty())
            _points.spawn(object);
}

void CtfManager::server_reset_all()
{
    for (CtfPoint& point : all(CTF_POINTS))
        point.server_reset();
}

void CtfManager::_tick()
{
    if (count(CTF_POINTS) == 0)
        return;
    std::vector<CtfPoint::Visitor> visitors;
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        if (player.ghost || player.companion)
            continue;
        Known& known = _players.try_emplace(player.peer_id, Known{player.state.health}).first->second;
        visitors.push_back({player, !player.is_alive() || player.state.health < known.health});
        known.health = player.state.health;
    }
    _until_progress -= TICK;
    for (CtfPoint& point : all(CTF_POINTS))
        if (point.server_serve(visitors, TICK)) {
            _announce(point);
            _until_progress = 0;
        }
    if (_until_progress <= 0) {
        _until_progress = PROGRESS_INTERVAL;
        _show_progress(visitors);
    }
}

void CtfManager::_announce(const CtfPoint& point)
{
    const int team = point.state.owner;
    print("CTF: %s erobert von Team %s", point.site.name, Teams::team_name(team));
    world_of(*this).part<ChatManager>()->server_announce(
        ChatKind::QUEST, team, format("Team %s hat %s erobert!", Teams::team_name(team), point.site.name));
}

const CtfPoint* CtfManager::spawn_for(int team, Vector3 from, Vector3 team_spawn) const
{
    const CtfPoint* nearest = nullptr;
    double least = from.flat_distance(team_spawn);
    for (const CtfPoint& point : all(CTF_POINTS)) {
        const double distance = (point.site.spawn - Vector2{from.x, from.z}).length();
        if (point.state.owner != team || !(distance < least))
            continue;
        nearest = &point;
        least = distance;
    }
    return nearest;
}

// --- What those see who take a point

void CtfManager::_show_progress(const std::vector<CtfPoint::Visitor>& visitors)
{
    for (const CtfPoint::Visitor& visitor : visitors) {
        const int peer = visitor.player.peer_id;
        bool& sees_progress = _players.at(peer).sees_progress;
        if (const CtfPoint* point = visitor.takes)
            to_peer(peer, &CtfManager::_client_progress, point->site.id, point->capture_left(), point->is_contested());
        else if (sees_progress)
            to_peer(peer, &CtfManager::_client_progress, std::string(), 0.0, false);
        sees_progress = visitor.takes;
    }
}

void CtfManager::_client_progress(std::string point, double left, bool is_contested)
{
    if (!_progress)
        return;
    const int seconds = int(left);
    const char* contest = is_contested ? "  (umkämpft)" : "";
    _progress->text(format("CAPTURE THE FLAG  %02d:%02d%s", seconds / 60, seconds % 60, contest))
        .color(is_contested ? Color{1, 0.55, 0.2} : Color{1, 0.95, 0.5})
        .pin(At::TOP, 0, tree().keep<NoticeLine>().next)
        .visible(!point.empty());
    if (!point.empty())
        _progress->show_for(PROGRESS_SHOWN);
}

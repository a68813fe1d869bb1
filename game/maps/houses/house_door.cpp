#include "game/maps/houses/house_door.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/notices.h"
#include "game/core/sound/sound.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/player/player_character.h"
#include "game/play/player/usable.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "net/synchronizer.h"
#include "physics/physics_body.h"
#include "physics/physics_world.h"
#include "scene/tree.h"

constexpr float THICKNESS = 0.05f, REACH = 3, NEAR = 2, HANDLE_TO = 20;
constexpr double OPEN_ANGLE = PI / 2, TURN_SPEED = 3.5, PAUSE = 0.3;

const RemoteCalls HouseDoor::CALLS = {{"request_toggle", &HouseDoor::request_toggle, ANYONE, {.most_per_second = 4}}};

HouseDoor::HouseDoor(std::string name, Vector2 size, int swing, const Look& look)
    : Node3D(std::move(name))
    , _width(float(size.x))
    , _swing(float(swing))
    , _leaf(add<Node3D>("Fluegel"))
    , _body(_leaf.add<StaticBody>(
          Shape::box({_width - 0.02f, float(size.y) - 0.01f, THICKNESS}, {_width / 2, float(size.y) / 2, 0}), WORLD))
{
    static const Fields<State> STATE = {{":is_open", &State::is_open}};
    join(HOUSE_DOORS);
    answers(CALLS);
    sync(_state, STATE, {}, [this](const State&) {
        if (!network().is_catching_up())
            return play_at(*this, is_open() ? "door_open" : "door_close", centre(), 25);
        _turn(is_open() ? float(OPEN_ANGLE) : 0);
    });
    StaticBatch pieces(true);
    const float high = float(size.y);
    for (float side : {-1.0f, 1.0f}) {
        const StaticBatch::Look& face = side == _swing && look.outside.material ? look.outside : look.leaf;
        pieces.add_box({_width - 0.02f, high - 0.01f, THICKNESS / 2},
            Transform::at({_width / 2, high / 2, side * THICKNESS / 4}), face);
        for (const auto& [low, top] : {std::pair{0.18f, high * 0.42f}, {high * 0.42f + 0.16f, high - 0.16f}})
            pieces.add_box({_width - 0.34f, top - low, 0.012f},
                Transform::at({_width / 2, (low + top) / 2, side * (THICKNESS / 2 + 0.004f)}), face);
    }
    StaticBatch::Look handle = look.handle;
    handle.shadow = Visual::NONE;
    handle.to = HANDLE_TO;
    for (float side : {-1.0f, 1.0f})
        pieces.add_box({0.14f, 0.025f, 0.04f}, Transform::at({_width - 0.14f, 1.05f, side * 0.055f}), handle);
    pieces.place_in(_leaf);
}

Vector3 HouseDoor::centre() const { return to_world({_width / 2, 1, 0}); }

void HouseDoor::step(double seconds)
{
    _pause -= seconds;
    const float wanted = is_open() ? float(OPEN_ANGLE) : 0;
    if (_angle != wanted)
        _turn(move_toward(_angle, wanted, float(TURN_SPEED * seconds)));
    else if (_body.has_moved_lately())
        _settle();
}

// A leaf shoves nobody: it stops people only at rest, and not before whoever stands in it has gone.
void HouseDoor::_settle()
{
    _body.layers = physics(*this).capsules_in(_body.shape(), _body.world(), PLAYERS | ENEMIES).empty() ? WORLD : 0;
    if (!_body.layers)
        _body.place();
}

void HouseDoor::_turn(float angle)
{
    _angle = angle;
    _leaf.rotation.y = angle * _swing;
    _body.layers = 0;
    _body.place();
}

void HouseDoor::enter_world()
{
    tree().keep<Uses>().offers[Uses::DOOR] = [](const PlayerCharacter& player) {
        HouseDoor* door = _meant_by(player);
        if (!door)
            return Use{};
        if (const std::string reason = door->refuses ? door->refuses(player) : ""; !reason.empty())
            return Use{
                .touch = "TUER", .hint = "E  öffnen", .act = [door, reason] { show_notice(door->tree(), reason, 6); }};
        return Use{.touch = "TUER", .hint = door->is_open() ? "" : "E  öffnen", .act = [door] {
                       door->to_server(&HouseDoor::request_toggle);
                   }};
    };
}

// The one that this player looks at, or stands before.
HouseDoor* HouseDoor::_meant_by(const PlayerCharacter& player)
{
    const Vector3 eye = player.eye(), view = player.head.world().forward();
    if (RayHit hit = physics(player).ray(eye, eye + view * REACH, WORLD, {&player}))
        for (Node* node = hit.body; node; node = node->parent())
            if (auto* door = dynamic_cast<HouseDoor*>(node))
                return door;
            else if (dynamic_cast<QuestNpc*>(node)) // who stands beside a door wants to be spoken to
                return nullptr;
    HouseDoor* nearest = nullptr;
    float distance = NEAR;
    for (HouseDoor& door : player.all(HOUSE_DOORS)) {
        const Vector3 way = door.centre() - eye;
        if (way.length() < distance && dot(normalized(way), view) > 0.3f) {
            nearest = &door;
            distance = way.length();
        }
    }
    return nearest;
}

void HouseDoor::request_toggle(Caller caller)
{
    PlayerCharacter* player = world_of(*this).find_player(caller.peer);
    if (!player || !player->is_alive() || !player->server_trusts_position()
        || player->position.distance(centre()) > REACH + 1 || (refuses && !refuses(*player).empty()) || _pause > 0)
        return;
    _pause = PAUSE;
    _state.is_open = !_state.is_open;
}

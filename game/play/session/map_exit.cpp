#include "game/play/session/map_exit.h"

#include "game/core/game_world.h"
#include "game/core/map_exits.h"
#include "game/core/map_profile.h"
#include "game/play/player/player_character.h"
#include "game/play/session/map_travel.h"
#include "math/scalar.h"
#include "math/transform.h"

MapExit::MapExit(Function<bool(Vector3)> is_out, Function<bool(Vector3)> near)
    : Node("Ausgang")
    , _is_out(std::move(is_out))
    , _near(std::move(near))
{
}

void MapExit::ready()
{
    world_of(*this).exits.places.push_back([this](Vector3 place) { return _was_near(place); });
}

// The server last heard of somebody just before he was out.
bool MapExit::_was_near(Vector3 place) const
{
    if (_near)
        return _near(place);
    constexpr float A_STEP = 1;
    for (int way = 0; way < 8; ++way)
        if (_is_out(place + direction_of(float(way * PI / 4)) * A_STEP))
            return true;
    return _is_out(place);
}

void MapExit::frame(double)
{
    const PlayerCharacter* player = is_server() ? nullptr : first(LOCAL_PLAYER);
    if (!player || !player->is_alive())
        return;
    const bool is_out = _is_out(player->position);
    if (is_out && _is_armed)
        change_map(*this, MapProfile::HOME);
    _is_armed = !is_out;
}

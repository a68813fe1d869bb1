#include "game/maps/houses/sliding_door.h"

#include "game/core/layers.h"
#include "game/core/sound/sound.h"
#include "game/maps/houses/shop_ban.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "physics/physics_body.h"

#include <algorithm>

constexpr float OPENS_AT = 3.5f, SPEED = 1.4f, IN = 0.09f, THICKNESS = 0.04f, STRIP = 0.05f;
constexpr double STAYS_OPEN = 1, LOOKS_EVERY = 0.1;

SlidingDoor::SlidingDoor(std::string name, Vector2 size, int inward, const Look& look)
    : Node3D(std::move(name))
    , ban(add<ShopBan>(size, inward))
    , _width(float(size.x))
{
    join(SLIDING_DOORS);
    const float wide = _width / 2, high = float(size.y);
    for (Leaf& leaf : _leaves) {
        leaf.node = &add<Node3D>("Fluegel");
        leaf.node->position.z = inward > 0 ? -IN : IN;
        leaf.body = &leaf.node->add<StaticBody>(
            Shape::box({wide - 0.02f, high - 0.02f, THICKNESS}, {wide / 2, high / 2, 0}), WORLD);
        leaf.body->opens_by_itself = true;
        StaticBatch pieces(true);
        auto box = [&](Vector3 extent, Vector3 middle, const StaticBatch::Look& material) {
            pieces.add_box(extent, Transform::at(middle), material);
        };
        box({wide - 0.1f, high - 0.1f, 0.012f}, {wide / 2, high / 2, 0}, look.glass);
        for (float y : {STRIP / 2, high - STRIP / 2})
            box({wide, STRIP, THICKNESS}, {wide / 2, y, 0}, look.strips);
        for (float x : {STRIP / 2, wide - STRIP / 2})
            box({STRIP, high, THICKNESS}, {x, high / 2, 0}, look.strips);
        pieces.place_in(*leaf.node);
    }
    _slide(0);
}

Vector3 SlidingDoor::centre() const { return to_world({_width / 2, 0, 0}); }

bool SlidingDoor::_is_anybody_near() const
{
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        if (player.is_alive() && player.position.flat_distance(centre()) < OPENS_AT && !ban.keeps_out(player))
            return true;
    return false;
}

void SlidingDoor::step(double seconds)
{
    if ((_until_look -= seconds) <= 0) {
        _until_look = LOOKS_EVERY;
        _hold = _is_anybody_near() ? STAYS_OPEN : std::max(_hold - LOOKS_EVERY, 0.0);
        const bool wants_open = _hold > 0;
        if (wants_open != _wants_open && (wants_open || _share > 0))
            play_at(*this, wants_open ? "door_open" : "door_close", centre(), 25);
        _wants_open = wants_open;
    }
    const float wanted = _wants_open ? 1 : 0;
    if (_share != wanted)
        _slide(float(move_toward(_share, wanted, SPEED / (_width / 2) * seconds)));
}

void SlidingDoor::_slide(float share)
{
    _share = share;
    _leaves[0].node->position.x = -share * _width / 2;
    _leaves[1].node->position.x = (1 + share) * _width / 2;
    for (Leaf& leaf : _leaves)
        leaf.body->place();
}

#pragma once

#include "game/core/layers.h"
#include "game/play/weapons/hand_item.h"
#include "scene/node3d.h"

#include <optional>

class HeldBbGuns;
class HeldBeams;
class DroneLauncher;
class HandModels;
class Placing;
class PlayerCharacter;
class ShockRifle;
struct ItemType;

// What a player holds, and the ten-slot bar it is chosen from. Its owner uses it; on every other machine it knows what
// is in the hand and where its muzzle is.
class PlayerHands : public Node3D {
public:
    explicit PlayerHands(PlayerCharacter& player);
    ~PlayerHands() override;

    static constexpr int STARTING_GRENADES = 3;

    // --- The bar, on every machine
    ItemKind slot_item(int slot) const;
    bool slot_filled(int slot) const;
    ItemKind active_item() const;
    const ItemType& type_in(int slot) const; // what the catalogue says of it; unknown without a bag
    const ItemType& active_type() const;
    std::string slot_info(int slot) const; // what stands in the slot: rounds, pieces, a pause

    // --- Its owner
    void select_slot(int slot);
    void cycle_slot(int step); // +1 or -1, over what can't be held
    void select_rifle();
    void update(const HandWish& wish, double seconds);
    bool is_aiming() const { return _zoom > 0.4; }
    double zoom() const { return _zoom; } // 0 to 1
    double look_scale() const;            // zoomed in, the view turns slower
    float field_of_view() const;

    void place_firework(); // from the bag
    void refill();
    void change_magazine();
    void server_give_ammo(int amount);
    HeldBbGuns& guns() { return *_guns; }
    const ShockRifle& shock_rifle() const { return *_shock_rifle; }
    const HeldBeams& beam_guns() const { return *_beam_guns; }

    // --- What is seen
    Vector3 muzzle_position() const;
    float glare() const; // share of a light at the muzzle: a wall before one's nose isn't to blind
    Vector3 before_walls(Vector3 point, int walls = WORLD) const; // towards there from the eyes, but through no wall
    // Server: where a shot or throw really begins, when its owner's machine says that it began there. Nowhere: too far.
    std::optional<Vector3> start_of(Vector3 told) const;
    Vector3 place_ahead(float distance) const; // at the feet's height; what is laid behind a wall would be lost
    Vector3 lamp_position() const;             // where the laser or the hand lamp shines from
    Node3D& muzzle() { return _muzzle; }
    void show_shot(Vector3 from, Vector3 to, bool did_hit, bool is_pistol);

private:
    void ready() override;
    void frame(double seconds) override;
    void _receive_ammo(int amount);
    void _update_zoom(const HandWish& wish, double seconds);
    HandItem* _handler(ItemKind kind) const;

    PlayerCharacter& _player;
    Node3D& _muzzle;
    Handle<HandModels> _models;
    Owned<HeldBbGuns> _guns;
    Owned<ShockRifle> _shock_rifle;
    Owned<HeldBeams> _beam_guns;
    Owned<HandItem> _throwing;
    Owned<Placing> _placing;
    Owned<HandItem> _sling;
    Owned<DroneLauncher> _launcher;
    ItemKind _held = ItemKind::NONE; // in the last step
    bool _is_trigger_spent = false;
    double _zoom = 0;
};

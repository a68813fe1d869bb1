#pragma once

#include "base/shared.h"
#include "game/core/item_kinds.h"
#include "scene/node3d.h"

struct Material;
class PlayerCharacter;
class PointLight;

// What the player of this program sees in its own hand. One model for each kind, built when first held.
class HandModels : public Node3D {
public:
    explicit HandModels(PlayerCharacter& player);

    void show(ItemKind kind); // none: empty hands
    void fire();
    // All of it is drawn so much nearer to the eye, and as much smaller: it looks the same and reaches into no wall.
    static constexpr float NEARER = 0.25f;
    static Vector3 muzzle(ItemKind kind); // in the axes of the weapon holder
    static Vector3 lamp_tip(ItemKind kind);

private:
    void frame(double seconds) override;
    Node3D* _build(ItemKind kind);

    PlayerCharacter& _player;
    Handle<Node3D> _models[static_cast<int>(ItemKind::LAST) + 1];
    ItemKind _shown = ItemKind::NONE;
    Handle<PointLight> _flash;
    Shared<Material> _stick, _lens; // what shines of their models
    double _flash_left = 0;
};

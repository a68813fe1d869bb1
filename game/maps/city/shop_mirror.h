#pragma once

#include "base/shared.h"
#include "scene/node3d.h"

class Camera;
class MeshInstance;
class OffscreenView;
class PlayerCharacter;
struct Material;

// The mirror of the airsoft shop, in which this machine's player sees its own figure. From farther away it is only a
// dull pane.
class ShopMirror : public Node3D {
public:
    explicit ShopMirror(double floor);

    static constexpr float RANGE = 6;
    bool is_reflecting() const;

private:
    void enter_world() override;
    void leave_world() override;
    void frame(double seconds) override;
    void _stop();
    void _place_camera(Vector3 eye);

    const double _floor;
    OffscreenView* _view = nullptr;
    Camera* _camera = nullptr;
    MeshInstance* _glass = nullptr;
    Shared<Material> _idle, _shine;
    Handle<PlayerCharacter> _player; // whose figure it shows
    Handle<Camera> _eye;
};

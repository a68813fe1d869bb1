#pragma once

#include "base/shared.h"
#include "game/play/combat/past_places.h"
#include "game/play/combat/shot_target.h"
#include "game/play/player/remote_smoothing.h"
#include "math/vector2.h"
#include "physics/capsule_body.h"

#include <vector>

class Camera;
class PlayerCharacter;
class PointLight;
class SoundPlayer3D;
class StaticBody;
struct Material;

// The small camera drone that every player may send up. Its owner's machine flies it; all others, the server included,
// show it where the owner says.
class Drone : public CapsuleBody, public ShotTarget {
public:
    explicit Drone(PlayerCharacter& owner);

    bool can_fly() const; // it is there, charged and not on its way home
    void launch();
    void look(Vector2 by); // radians
    void toggle_follow();  // circles round its owner
    bool follows() const { return _follows; }
    Vector3 centre() const { return position + UP * (height / 2); } // of what one sees
    int owner_peer() const;
    StaticBody& hull() { return *_hull; } // what shots meet
    PastPlaces past;                      // server

    static constexpr double SPEED = 14, SPRINT_SPEED = 28, VERTICAL_SPEED = 7, RETURN_SPEED = 20;
    static constexpr float MAX_HEIGHT = 150, START_HEIGHT = 2;

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void take_shot(const Shot& shot) override;
    void _update_view();
    void _fly(double seconds);
    void _fly_home(double seconds);
    void _circle(double seconds);
    Vector3 _steer(); // metres a second
    void _build();
    void _move_eyes();

    Handle<PlayerCharacter> _owner;
    float _yaw = 0, _pitch = 0;
    bool _follows = false;
    double _orbit_angle = 0, _orbit_height = 0;
    int _slot_before = 0;       // what was in the hand
    RemoteSmoothing _smoothing; // others see it fly as evenly as it flew

    Handle<StaticBody> _hull;

    Handle<Camera> _camera; // its owner's
    Vector3 _place_before;  // one step ago
    Handle<Node3D> _model, _rotors[4];
    Handle<SoundPlayer3D> _hum;
    Shared<Material> _rear_light;
    std::vector<Handle<PointLight>> _lights;
};

#pragma once

#include "physics/capsule_body.h"

#include <string>
#include <vector>

class Camera;
class Label;
class SpotLight;
struct InputEvent;

// Somebody who looks round a place that nobody plays on: on foot, or flying through its walls. What all such scenes
// share: W A S D, Shift, Space, G to fly with E and Q, L for a lamp, the mouse to look, a line that says where one is,
// and the switches --cam=x,y,z,yaw,pitch (degrees) and --lampe.
class Walker : public CapsuleBody {
public:
    struct Manner {
        double walking = 4, sprinting = 10.5;        // m/s
        double flying_speed = 12, flying_sprint = 0; // 0: Shift changes nothing
        float farthest = 400;                        // that the camera sees
        int rounds_before_shot = 30;
        double widest = 0;    // x and z stay within it; 0: no limit
        bool is_ghost = true; // flies through walls, and hangs in the air where --cam= puts it
    };
    explicit Walker(const Manner& manner);

    std::string title, help; // on the screen; the place stands between them
    enum { PLACE, FLAT_PLACE, NO_PLACE } shows = PLACE;

    // A key that leads to a place, or does something else.
    void on_key(int key, Function<void()> call) { _keys.push_back({key, std::move(call)}); }

    void put(Vector3 feet);                               // stands still there
    void put(Vector3 feet, double yaw, double pitch = 0); // radians; yaw 0 looks along -z
    void teleport(Vector3 target) { put(target + UP * 0.3f); }
    void face(Vector3 direction, double pitch = 0);
    void fly(bool on, bool through_walls);
    void read_switches(); // once, when the place is there and `put` has been called

    Camera& camera() { return _camera; }

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void _look(double yaw, double pitch);
    void _go(double seconds);
    bool _takes(const InputEvent& event);
    bool _holds(int key) const;

    struct Key {
        int key;
        Function<void()> call;
    };
    const Manner _manner;
    Camera& _camera;
    SpotLight& _lamp;
    Label* _text = nullptr;
    std::vector<Key> _keys;
    std::vector<int> _held;
    double _pitch = 0;
    bool _flies = false, _has_read = false;
};

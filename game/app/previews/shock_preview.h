#pragma once

#include "game/core/shock_gun.h"
#include "scene/node3d.h"
#include "scene/task.h"

#include <vector>

class Label;
class Label3D;
class Lookout;
class MeshInstance;
class PhysicsBody;

// Both fire modes of a shock gun on a dark training ground, with targets and the blasts' reach:
//
//     wendelmoor --scene shock -- --shot=FOLDER
class ShockPreview : public Node3D {
public:
    ShockPreview() : Node3D("Schockwaffe") {}

    void fire_beam();
    void fire_ball();
    void reset();

    static constexpr int MOST_HEALTH = 100, BEAM_DAMAGE = 40, BLAST_DAMAGE = 60;
    int player_health() const { return _health; }
    int balls_in_flight() const { return int(_balls.size()); }
    std::vector<int> target_health() const;
    const std::string& message() const { return _message; }
    Lookout& eye() { return *_eye; }

private:
    struct Ball {
        Node3D* node;
        Vector3 speed, start;
    };
    struct Target {
        Vector3 place;
        PhysicsBody* body;
        MeshInstance* figure;
        Label3D* tag;
        int health = MOST_HEALTH;
        double flash = 0; // seconds
    };
    void ready() override;
    void frame(double seconds) override;
    bool _press(int key);
    void _build_ground();
    void _add_target(Vector3 place);
    void _mount(int gun);
    void _hurt(Target& target, int damage);
    void _explode(ShockGun::Blast kind, Vector3 point);
    void _fly_balls(double seconds);
    void _say(std::string message);
    Vector3 _muzzle() const;
    Task<> _take_pictures();

    std::vector<Ball> _balls; // in the order of their launch
    std::vector<Target> _targets;
    Lookout* _eye = nullptr;
    Node3D* _gun = nullptr;
    Label *_info = nullptr, *_hit = nullptr;
    std::string _message;
    int _health = MOST_HEALTH;
    double _to_beam = 0, _to_ball = 0, _message_left = 0;
};

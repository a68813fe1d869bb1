#pragma once

#include "base/color.h"
#include "base/random.h"
#include "scene/node3d.h"

class Particles;
class PointLight;

enum class FireworkKind { BOELLER, KETTE, FONTAENE, BATTERIE, RAKETE, GROSSRAKETE, VERBUND };
int size_class(FireworkKind kind); // 0 small, 1 medium, 2 large

// One piece of the New Year's show. Kind and seed decide every shot, so all who see it see the same.
class FireworkPiece : public Node3D {
public:
    struct Look {
        bool is_night = true;
        double amount = 1;      // of particles
        bool may_shine = false; // by night, with a light of its own
    };
    FireworkPiece(FireworkKind kind, std::uint32_t seed, const Look& look);

    int shots_left() const { return _shots; }

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;
    void _fire();
    void _bang(Vector3 place, double size);
    void _rocket(double height, double time, double size, bool crackles, Vector3 offset);
    void _burst(Vector3 top, Color color, double size);
    void _fountain(double seconds);
    void _light_up(Vector3 place, Color color, double energy, double seconds);

    const FireworkKind _kind;
    const Look _look;
    Random _random;
    double _life = 5;
    int _shots = 0;
    double _gap = 0, _next_shot = 0;
    double _lowest = 0, _highest = 0, _smallest = 0, _largest = 0; // of the shots
    double _fountain_left = 0;
    Particles* _sparks = nullptr;
    PointLight* _light = nullptr;
    double _fading = 0; // energy a second
};

// How many pieces shine at the moment: tree().keep<FireworkLights>().
struct FireworkLights {
    int active = 0;
};

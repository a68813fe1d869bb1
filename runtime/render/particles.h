#pragma once

#include "base/function.h"
#include "base/random.h"
#include "math/vector2.h"
#include "render/visual.h"

// A value that changes from stop to stop; before the first and after the last one it stays.
template<class T>
struct Ramp {
    struct Stop {
        float at;
        T value;
    };
    std::vector<Stop> stops;

    T at(float share, T otherwise) const // what an empty one gives
    {
        for (std::size_t i = 0; i < stops.size(); ++i)
            if (share < stops[i].at) {
                if (!i)
                    return stops[0].value;
                const Stop &a = stops[i - 1], &b = stops[i];
                return between(a.value, b.value, (share - a.at) / (b.at - a.at));
            }
        return stops.empty() ? otherwise : stops.back().value;
    }

private:
    static float between(float a, float b, float share) { return a + (b - a) * share; }
    static Color between(const Color& a, const Color& b, float share) { return a.mixed(b, share); }
};

// Sparks, smoke, rain, confetti. Every value may change while it runs; particles take the new one at their birth, but
// acceleration and what goes over life count for all at once.
//
//     Particles& smoke = add<Particles>("Rauch", 60, 2.5);
//     smoke.from = {Particles::SPHERE, {0.2f, 0.2f, 0.2f}};
//     smoke.speed = {0.5f, 1};
//     smoke.material = soft_puff; // a plate that faces the camera, unless `mesh` says otherwise
class Particles : public Visual {
public:
    Particles(std::string name, int amount, double lifetime);

    int amount;             // alive at most
    double lifetime;        // seconds, the same for all
    bool emits = true;      // false: the living ones end their life
    float share_in_use = 1; // of the amount
    bool is_one_shot = false;
    float explosiveness = 0; // 0: evenly over the lifetime; 1: all at once
    double pre_run = 0;      // starts as if it had run that long
    enum Space { IN_WORLD, WITH_NODE };
    Space space = IN_WORLD; // where they stay when the node moves

    struct Range {
        float from = 1, to = 1;
    };
    enum Shape { POINT, SPHERE, BOX, RING };
    struct From {
        Shape shape = POINT;
        Vector3 half;                            // sphere and box: half of the size
        float radius = 1, inner = 0, height = 0; // ring about the node's y
    } from;
    Vector3 direction = UP; // in the node's axes
    float spread = 0;       // radians away from it; PI is everywhere
    Range speed{0, 0};
    Vector3 acceleration; // in the world
    Range damping{0, 0};  // loses that much speed a second
    Range size;
    Ramp<float> size_over_life;
    Ramp<Color> color_over_life;
    std::vector<Color> first_colors; // each takes one of them
    Vector2 plate{0.1, 0.1};         // of size 1
    Shared<Mesh> mesh;               // v_numbers: age from 0 to 1, a random share, its number
    Function<float(Vector3)> ground; // how high it lies at a place; nothing is born below it

    void advance(double seconds);

private:
    void frame(double seconds) override { advance(seconds); }
    Box3 box() const override;
    void show(DrawList& list, const Placed& placed) override;

    struct Particle {
        Vector3 place, velocity;
        float age = -1; // below 0: not alive
        float size = 1, damping = 0, chance = 0;
        Color color;
    };
    void _give_birth(Particle& particle, const Transform& node, float age);
    void _move(Particle& particle, float seconds) const;
    void _run(double seconds, const Transform& node);

    std::vector<Particle> _particles;
    Random _random;
    double _clock = 0;
    bool _has_started = false;
};

#pragma once

#include "base/random.h"
#include "scene/node3d.h"

class InstancedMesh;

// What is left in lying snow on this machine: the steps of whoever walks, and bare spots where something struck. Old
// marks give their places to new ones.
class SnowTracks : public Node3D {
public:
    SnowTracks();

    enum Gait { PERSON, ENEMY, CAT };
    static constexpr double LOOK_SECONDS = 0.08; // how often follow() wants to hear of everybody
    void follow(const Node3D& walker, Gait gait, float size = 1);
    bool holds() const; // the snow is deep enough

    // `near` stands in the world whose snow it is; without tracks there nothing happens.
    static void shot(const Node& near, Vector3 from, Vector3 to);
    static void grenade(const Node& near, Vector3 point);

private:
    enum Type { FOOT, GROOVE, PAW, SPOT, CUT };
    struct Walker {
        Handle<const Node3D> body;
        Vector3 last;
        bool is_left_next = false;
    };
    struct Groove {
        Vector3 place;
        double made;
    };
    struct Layer {
        InstancedMesh* marks;
        std::size_t most, next = 0;
    };
    void frame(double seconds) override;
    Layer _layer(const char* name, std::size_t most, float lifetime);
    void _print(Vector3 near, Vector3 direction, Gait gait, float size, bool is_left);
    bool _is_new_groove(Vector3 place, float size);
    bool _ground(Vector3 near, float above, float below, Vector3& place) const;
    void _mark(Layer& layer, Vector3 place, Vector3 along, float width, float length, Type type, double strength);
    void _spot(Vector3 near, float diameter, float window);
    void _blast(Vector3 point);

    Layer _prints, _bare;
    std::vector<Walker> _walkers;
    std::vector<Groove> _grooves;
    Random _random;
};

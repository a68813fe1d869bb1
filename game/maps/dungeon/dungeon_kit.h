#pragma once

#include "game/maps/dungeon/dungeon_shell.h"
#include "render/static_batch.h"
#include "scene/node3d.h"

class StaticBody;

struct Paint {
    Color color;
    float roughness = 0.8f;
    float metal = 0;
    float glow = 0;    // how bright, whatever the lamps
    int concrete = -1; // DungeonShell::FLOOR or WALL instead of a colour
};

// Builds furniture and machines from boxes and cylinders. All pieces of a kit become a few meshes and one body.
//
//     DungeonKit kit(*this);
//     kit.box({2, 1, 1}, {0, 0.5f, 0}, {STEEL}, DungeonKit::SOLID);
//     kit.place();
class DungeonKit {
public:
    static constexpr Paint WALL{.color = WHITE, .roughness = 1, .concrete = DungeonShell::WALL},
        FLOOR{.color = WHITE, .roughness = 1, .concrete = DungeonShell::FLOOR};
    static constexpr Paint YELLOW{{0.95, 0.75, 0.08}, 0.6f}, BLACK_PAINT{{0.05, 0.05, 0.05}, 0.6f};
    static constexpr Paint STEEL{{0.42, 0.45, 0.43}, 0.55f, 0.25f}, DARK_STEEL{{0.3, 0.32, 0.31}, 0.6f, 0.3f};
    static const Paint& striped(int number) { return number % 2 ? BLACK_PAINT : YELLOW; }
    static constexpr Paint glow(Color color, float energy = 2.5f)
    {
        return {.color = color, .roughness = 0.5f, .glow = energy};
    }

    enum Body { THIN_AIR, SOLID };

    explicit DungeonKit(Node3D& parent);
    ~DungeonKit();

    Transform frame;                      // where the following pieces are told from, below the parent
    unsigned layers = 1;                  // which lamps light them
    Visual::Shadow shadow = Visual::NONE; // under the sun: CASTS

    void box(Vector3 size, Vector3 middle, const Paint& paint, Body body = THIN_AIR, float yaw = 0);
    void solid_box(Vector3 size, Vector3 middle); // that nobody sees
    void cylinder(float radius, float height, Vector3 middle, const Paint& paint, Body body = THIN_AIR, int sides = 16);
    void pipe(Vector3 from, Vector3 to, float radius, const Paint& paint);
    void add(const Surface& surface, const Paint& paint, Body body = THIN_AIR);    // in the frame
    void hazard(Vector3 middle, Vector3 size, float stripe = 0.3f, float yaw = 0); // stripes along its longest side
    // Read from its +z; lines are `size` metres high.
    class Label3D* label(const std::string& text, Vector3 at, float yaw, float size = 0.3f,
        Color color = {0.95, 0.95, 0.9}, bool has_plate = true);
    class PointLight* light(Vector3 at, Color color, float energy, float range, float steepness = 1);

    StaticBody* place(); // nothing when nothing of it is solid

private:
    StaticBatch::Look _look(const Paint& paint) const;

    Node3D& _parent;
    StaticBatch _seen;
    Triangles _solid;
};

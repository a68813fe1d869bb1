#include "game/app/previews/treadmill.h"

#include "models/shapes.h"
#include "render/mesh_instance.h"

#include <cmath>

static constexpr int LINES = 24;
static constexpr float GAP = 1.5f, LENGTH = LINES * GAP;

Treadmill::Treadmill(Vector3 line) : Node3D("Laufband")
{
    const auto mesh = share<Mesh>(make_box(line));
    for (int i = 0; i < LINES; ++i) {
        _lines.push_back(&add<MeshInstance>("Strich", mesh));
        _lines.back()->position.z = (float(i) - LINES / 2) * GAP;
    }
}

void Treadmill::run(double ahead, double to_left)
{
    for (Node3D* line : _lines) {
        float& z = line->position.z;
        z += float(ahead);
        z -= LENGTH * std::round(z / LENGTH);
        line->position.x += float(to_left);
    }
}

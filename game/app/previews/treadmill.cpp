#include "game/app/previews/treadmill.h"

#include "models/shapes.h"
#include "render/mesh_instance.h"

#include <cmath>

static constexpr int LINES = 24;
static constexpr float GAP = 1.5f, LENGTH = LINES * GAP;

Treadmill::Treadmill(Vector3 line) : Node3D("Laufband"), _width(line.x)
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
        float& x = line->position.x;
        x += float(to_left);
        x -= std::round(x / _width) * _width; // their ends give the way sidewards
    }
}

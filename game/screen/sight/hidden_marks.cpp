#include "game/screen/sight/hidden_marks.h"

#include "base/value.h"
#include "game/core/game_world.h"
#include "game/core/map_ground.h"
#include "game/core/map_object_list.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/shapes.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"

constexpr int STEPS = 8;
constexpr float STEP_LENGTH = 0.75f, TEXT_HEIGHT = 1.6f;
constexpr Color GLOW{0, 1, 0.85}; // what the goggles show as an enemy's glow

void HiddenMarks::ready()
{
    for (const Record& object : map_objects(*this))
        if (object.text("type") == "geheimzeichen")
            _add(object);
}

// Footprints come from where `rot` points, clockwise from above, and end below the text.
void HiddenMarks::_add(const Record& object)
{
    const Vector3 place{static_cast<float>(object.number("x")), 0, static_cast<float>(object.number("z"))};
    Node3D& mark = add<Node3D>("Zeichen");
    mark.join(HIDDEN_MARKS);
    mark.is_shown = false;
    Label3D& text = mark.add<Label3D>("Schrift", object.text("text"));
    text.position = floor_at(world_of(*this), place, 0) + UP * TEXT_HEIGHT;
    text.color = GLOW;
    text.is_bold = true;
    text.metres_per_pixel = 0.011f;
    text.to = 60;

    auto paint = share<Material>();
    paint->albedo = GLOW;
    paint->is_unshaded = true;
    paint->has_fog = false;
    Surface sole = make_floor(0.11f, 0.3f);
    sole.material = paint;
    const auto print = share<Mesh>(std::move(sole));
    const auto yaw = static_cast<float>(-radians(object.number("rot")));
    const Vector3 back = direction_of(yaw), side = cross(back, UP);
    for (int i = 1; i <= STEPS; ++i) {
        MeshInstance& foot = mark.add<MeshInstance>("Spur", print);
        const Vector3 at = place + back * (STEP_LENGTH * float(i)) + side * (i % 2 ? 0.12f : -0.12f);
        foot.position = floor_at(world_of(*this), at, 0) + UP * 0.02f;
        foot.rotation.y = yaw;
        foot.shadow = Visual::NONE;
        foot.to = 40;
    }
}

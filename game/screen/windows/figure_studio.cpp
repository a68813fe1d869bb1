#include "game/screen/windows/figure_studio.h"

#include "game/core/item_kinds.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"

#include <algorithm>

FigureStudio::FigureStudio(Framing framing, int width, int height) : OffscreenView("Studio", width, height)
{
    Environment& air = add<Environment>();
    air.background = Environment::COLOR;
    air.background_color = framing == FACE ? Color{0.12, 0.14, 0.17} : Color{0.13, 0.15, 0.2};
    air.ambient = framing == FACE ? Color{0.75, 0.75, 0.75} : Color{0.7, 0.7, 0.72};
    air.ambient_energy = 0.4f;
    air.has_fog = air.has_glow = false;
    DirectionalLight& light = add<DirectionalLight>("Licht"); // from the figure's front, which is -z
    light.rotation = framing == FACE ? Vector3{float(radians(-35)), float(radians(180 + 25)), 0}
                                     : Vector3{float(radians(-40)), float(radians(180 + 30)), 0};
    light.energy = 0.8f;
    light.has_shadow = false;
    camera = add<Camera>();
    camera->field_of_view = framing == FACE ? 32 : 38;
    if (framing == FACE) {
        camera->set_local(Transform::looking({0, 1.7f, -1.25f}, {0, 1.58f, 0}));
        _yaw = 0;
    } else {
        come_nearer(0);
    }
}

CharacterFigure& FigureStudio::show(const CharacterFigure::Wish& wish)
{
    if (_figure)
        _figure->remove();
    _figure = adopt(CharacterFigure::make(wish));
    _figure->rotation.y = float(_yaw);
    _figure->show_item(ItemKind::NONE); // soldiers are made with a rifle in the hand
    return *_figure;
}

void FigureStudio::turn(double by)
{
    _yaw += by;
    if (_figure)
        _figure->rotation.y = float(_yaw);
}

void FigureStudio::come_nearer(double by)
{
    _distance = std::clamp(_distance - by, 1.6, 5.0);
    camera->set_local(Transform::looking({0, 1.3f, float(-_distance)}, {0, 1, 0})); // the studio goes with the player
}

void FigureStudio::frame(double seconds)
{
    if (_figure && update != NEVER)
        _figure->update(seconds, {});
}

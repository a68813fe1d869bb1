#include "game/app/previews/studio.h"

#include "gui/label.h"
#include "gui/layer.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"

static void add_floor(Node3D& scene, float size, Color color)
{
    Surface floor = make_floor(size, size, size);
    floor.material = share<Material>();
    floor.material->albedo = color;
    floor.material->roughness = 0.95f;
    floor.material->order = 1;
    scene.add<MeshInstance>("Boden", share<Mesh>(std::move(floor)));
}

void add_studio(Node3D& scene)
{
    scene.add<Environment>();
    scene.add<DirectionalLight>("Sonne").rotation = {-0.8f, 0.6f, 0};
    add_floor(scene, 80, {0.42, 0.45, 0.42});
}

Environment& add_studio(Node3D& scene, const Studio& studio)
{
    Environment& air = scene.add<Environment>();
    air.background = Environment::COLOR;
    air.background_color = air.sky_top = air.sky_horizon = studio.background;
    air.ambient = studio.ambient;
    air.ambient_energy = studio.ambient_energy;
    air.has_fog = false;
    DirectionalLight& sun = scene.add<DirectionalLight>("Sonne");
    sun.rotation = {float(radians(studio.sun_pitch)), float(radians(studio.sun_yaw)), 0};
    sun.energy = studio.sun_energy;
    if (studio.floor.a > 0)
        add_floor(scene, studio.floor_size, studio.floor);
    return air;
}

Label& add_caption(Node& scene, std::string text)
{
    return scene.add<Layer>(0).add<Label>().fill({12, 8}).wrap().down(Align::START).outline(5).text(std::move(text));
}

#include "game/previews/gallery.h"

#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

Gallery::Gallery() : Node3D("Galerie") {}

void Gallery::ready()
{
    add<Environment>();
    DirectionalLight& sun = add<DirectionalLight>("Sun");
    sun.rotation = {-0.7f, 0.8f, 0};
    sun.energy = 1;
    sun.color = {1, 0.95, 0.85};

    auto ground = share<Mesh>();
    ground->surfaces.emplace_back();
    ground->surfaces[0].add_quad({-40, 0, 40}, {-40, 0, -40}, {40, 0, -40}, {40, 0, 40}, {0.4, 0.5, 0.3});
    add<MeshInstance>("Boden", ground);
    if (auto model = Model::load("objects/anti_drohne.glb")) {
        Node3D& thing = adopt(build_model(*model));
        thing.position = {0, 0.5f, 0};
        thing.scale = {3, 3, 3};
    }
    PointLight& lamp = add<PointLight>("Lampe");
    lamp.position = {2, 1, 1};
    lamp.color = {1, 0.5, 0.2};
    Camera& camera = add<Camera>();
    camera.position = {0, 2, 6};
    camera.look_at({0, 0.7f, 0});
    camera.field_of_view = 50;
    camera.make_current();
}

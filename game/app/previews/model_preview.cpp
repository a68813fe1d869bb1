#include "game/app/previews/model_preview.h"

#include "base/letters.h"
#include "base/text.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cmath>

static void show_far_version(Node& below, std::size_t number)
{
    for (Node& node : below.children()) {
        if (auto* mesh = dynamic_cast<MeshInstance*>(&node); mesh && !mesh->mesh->far_versions.empty())
            mesh->mesh = mesh->mesh->far_versions[std::min(number, mesh->mesh->far_versions.size()) - 1].mesh;
        show_far_version(node, number);
    }
}

void ModelPreview::ready()
{
    const CommandLine& line = tree().keep<CommandLine>();
    Box3 all;
    float x = 0;
    for (const std::string& file : split_list(line.text("files", "objects/anti_drohne.glb"))) {
        const Shared<const Model> model = Model::load(file);
        if (!model)
            continue;
        Node3D& shown = adopt(build_model(*model, file));
        if (const int far = line.whole("far"); far > 0)
            show_far_version(shown, static_cast<std::size_t>(far));
        shown.rotation.y = static_cast<float>(radians(line.number("each")));
        const Box3 box = shown.local() * model->bounds();
        const Vector3 size = box.size();
        const float gap = std::max(size.x, 0.1f) * 0.15f;
        shown.position = {x + gap - box.low.x, -box.low.y, -box.middle().z};
        x += size.x + 2 * gap;
        all.add(shown.local() * model->bounds());
        int triangles = 0;
        for (const Model::Part& part : model->parts)
            triangles += part.mesh ? part.mesh->triangles() : 0;
        print("%s: %d Dreiecke, %.2f x %.2f x %.2f m", file, triangles, size.x, size.y, size.z);
    }

    Environment& air = add<Environment>();
    DirectionalLight& sun = add<DirectionalLight>("Sun");
    sun.rotation = {-0.7f, 0.7f, 0};
    sun.color = {1, 0.96, 0.88};
    if (line.has("night")) {
        air.night = 1;
        air.sky_top = {0.02, 0.03, 0.08};
        air.sky_horizon = air.fog = air.ground = {0.06, 0.08, 0.14};
        air.ambient = {0.3, 0.36, 0.55};
        air.ambient_energy = 0.12f;
        sun.energy = 0.03f;
    }
    if (line.whole("floor", 1)) {
        Surface floor = make_floor(2000, 2000);
        floor.material = share<Material>();
        floor.material->albedo = {0.42, 0.44, 0.4};
        floor.material->order = 1;
        add<MeshInstance>("Boden", share<Mesh>(std::move(floor)));
    }

    Camera& camera = add<Camera>();
    camera.field_of_view = 35;
    const float yaw = static_cast<float>(radians(line.number("yaw", 25))),
                pitch = static_cast<float>(radians(line.number("pitch", 12)));
    const Vector3 away = -direction_of(yaw, -pitch), middle = all.middle();
    camera.look_at(camera.position - away);
    const float half = std::tan(static_cast<float>(radians(camera.field_of_view)) / 2), aspect = 16.f / 9;
    float distance = 0.1f; // the least from which every corner is in the picture
    for (int i = 0; i < 8; ++i) {
        const Vector3 corner{
            i & 1 ? all.high.x : all.low.x, i & 2 ? all.high.y : all.low.y, i & 4 ? all.high.z : all.low.z};
        const Vector3 seen = camera.to_local(corner - middle);
        distance = std::max(distance, seen.z + std::max(std::fabs(seen.x) / aspect, std::fabs(seen.y)) / half);
    }
    distance *= static_cast<float>(line.number("zoom", 1.06));
    camera.position = middle + away * distance;
    camera.nearest = std::max(distance / 200, 0.01f);
    sun.shadow_distance = std::max(distance * 2.2f, 4.f);
    camera.make_current();
}

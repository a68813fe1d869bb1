#include "game/map/model_copies.h"

#include "render/mesh_instance.h"

#if __has_include("game/frontend/graphics_settings.h")
#include "game/frontend/graphics_settings.h"
#endif

#include <cmath>
#include <map>
#include <tuple>

struct ModelCopies::Groups {
    using Key = std::tuple<std::string, int, int, double, float>;
    std::map<Key, std::vector<InstancedMesh::Instance>> groups;
};

ModelCopies::ModelCopies(bool is_seen, float cell) : _is_seen(is_seen), _cell(cell), _groups(make<Groups>()) {}
ModelCopies::~ModelCopies() = default;

void ModelCopies::add(const std::string& file, const Transform& place, const Look& look)
{
    if (!_is_seen)
        return;
    Vector3 at = place.place();
    int x = static_cast<int>(std::floor(at.x / _cell)), z = static_cast<int>(std::floor(at.z / _cell));
    _groups->groups[{file, x, z, look.vegetation, look.to}].push_back({.place = place, .tint = look.tint});
}

void ModelCopies::place_in(Node& parent)
{
    for (auto& [key, instances] : _groups->groups) {
        auto& [file, x, z, vegetation, to] = key;
        Shared<const Model> model = Model::load("objects/" + file);
        if (!model)
            continue;
        for (const Model::Part& part : model->parts) {
            if (!part.mesh)
                continue;
            Transform inside = model->place_of(part);
            std::vector<InstancedMesh::Instance> placed = instances;
            for (InstancedMesh::Instance& instance : placed)
                instance.place = instance.place * inside;
            InstancedMesh& copies = parent.add<InstancedMesh>("", part.mesh);
            copies.set(std::move(placed));
            copies.to = to;
#if __has_include("game/frontend/graphics_settings.h")
            if (vegetation > 0)
                GraphicsSettings::mark_vegetation(copies, vegetation);
#endif
        }
    }
    _groups->groups.clear();
}

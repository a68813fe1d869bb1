#include "render/draw_list.h"

#include "base/digest.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/skeleton.h"
#include "render/light_list.h"
#include "render/outlook.h"
#include "render/visual_cell.h"
#include "scene/outer.h"
#include "scene/tree.h"

#include <algorithm>
#include <unordered_map>

void SceneList::gather(Tree& tree, const OffscreenView* view)
{
    if (const unsigned changes = tree.keep<VisualCell::Changes>().count; changes != _known_changes) {
        _known_changes = changes;
        _find_cells(tree, view);
    }
    for (Neighbours& group : _cells) {
        group.is_shown = !group.outer || group.outer->is_shown_in_world();
        if (!group.is_shown)
            continue;
        if (const Transform place = group.outer ? group.outer->world() : Transform(); place != group.place)
            _place(group, place);
    }

    _moving.clear();
    const Node *last_parent = nullptr, *last_node = nullptr; // siblings stand side by side in the list
    Transform outer;
    bool is_outer_shown = true;
    for (Visual& visual : tree.root().all(VISUALS)) {
        if (!visual.is_shown || visual.opacity <= 0 || visual._view(visual) != view)
            continue;
        const Node3D& node = visual.stands_with();
        const Node* own = &node == &visual ? nullptr : &node;
        if (visual.parent() != last_parent || own != last_node) {
            last_parent = visual.parent();
            last_node = own;
            const Node3D* above = outer_of(node);
            is_outer_shown = visual.is_shown_in_world();
            if (is_outer_shown)
                outer = above ? above->world() : Transform();
        }
        if (!is_outer_shown)
            continue;
        const Box3 box = visual.box();
        if (box.is_empty())
            continue;
        if (!visual._known)
            visual._known = make<Visual::Known>();
        Visual::Known& known = *visual._known;
        if (!(node.position == known.position && node.rotation == known.rotation && node.scale == known.scale
                && box == known.own && outer == known.outer)) {
            const Transform place = outer * node.local();
            known = {outer, place, node.position, node.rotation, node.scale, box, place * box};
        }
        _moving.push_back({&visual, known.place, known.box});
    }
}

void SceneList::_find_cells(Tree& tree, const OffscreenView* view)
{
    _cells.clear();
    for (VisualCell& cell : tree.root().all(VISUAL_CELLS)) {
        Visual& visual = cell;
        if (visual._view(visual) != view || visual.box().is_empty())
            continue;
        if (_cells.empty() || _cells.back().parent != visual.parent())
            _cells.push_back({visual.parent(), outer_of(visual)});
        _cells.back().things.push_back({&visual});
    }
    for (Neighbours& group : _cells)
        _place(group, group.outer ? group.outer->world() : Transform());
}

void SceneList::_place(Neighbours& group, const Transform& place)
{
    group.place = place;
    group.box = {};
    for (Placed& thing : group.things) {
        thing.place = place * thing.visual->local();
        thing.box = thing.place * thing.visual->box();
        group.box.add(thing.box);
    }
}

DrawList::DrawList(const Eye& eye, GpuMeshes& meshes, FrameStreams& streams)
    : eye(eye)
    , _meshes(meshes)
    , _streams(streams)
{
    _instances.reserve(1024);
    _solid.reserve(1024);
}

bool DrawList::Eye::shows(const Box3& box) const
{
    return !outlook || (is_shadow ? outlook->shows_shadow(box, to_sun) : outlook->shows(box));
}

void DrawList::choose(const SceneList& scene)
{
    scene.find(
        [this](const Box3& box) { return eye.frustum.sees(box); }, [this](const Placed& thing) { choose(thing); });
}

std::vector<DrawList::Look> DrawList::looks_of(const SceneList& scene)
{
    std::vector<Look> looks;
    _looks = &looks;
    scene.find([](const Box3&) { return true; }, [this](const Placed& thing) { choose(thing); });
    _looks = nullptr;
    return looks;
}

void DrawList::choose(const Placed& thing)
{
    const Visual& visual = *thing.visual;
    if (_looks)
        return thing.visual->show(*this, thing);
    if (!visual.is_shown || !(visual.layers & eye.layers)
        || visual.shadow == (eye.is_shadow ? Visual::NONE : Visual::ONLY))
        return;
    const float distance = thing.box.distance(eye.place);
    if ((eye.farthest > 0 && distance > eye.farthest) || (visual.to > 0 && distance >= visual.to))
        return;
    if (eye.is_shadow && visual.shadow_to > 0 && distance >= visual.shadow_to)
        return;
    if (eye.is_shadow && eye.small_to > 0 && !visual._has_pieces) {
        const Vector3 size = thing.box.high - thing.box.low;
        if (size.x + size.z < 6 && (distance > eye.small_to || distance < eye.small_from))
            return;
    }
    if (!eye.shows(thing.box))
        return;
    Placed placed = thing;
    placed.distance = distance;
    placed.opacity *= visual.opacity;
    if (visual.to > 0 && visual.fade > 0)
        placed.opacity *= std::min((visual.to - distance) / visual.fade, 1.f);
    if (visual.from > 0)
        placed.opacity *= visual.fade > 0 ? clamp((distance - visual.from) / visual.fade + 1, 0.f, 1.f)
                                          : static_cast<float>(distance >= visual.from);
    _layers = visual.layers;
    _is_lit = !eye.lights || eye.lights->reach(thing.box);
    if (placed.opacity > 0)
        placed.visual->show(*this, placed);
}

static bool is_blended(const Material& m)
{
    return m.blend == Material::ALPHA || m.blend == Material::ADD || m.blend == Material::MULTIPLY;
}

void DrawList::add(const Shared<Mesh>& mesh, std::size_t surface, const Shared<Material>& material,
    const GpuInstance* instances, std::size_t count, float distance, bool is_on_top)
{
    static const Material PLAIN;
    const Material& shown = material ? *material : PLAIN;
    const bool blends = is_on_top || is_blended(shown) || !shown.tests_depth;
    if (!count || (eye.is_shadow && blends))
        return;
    if (_looks) {
        const bool is_packed = surface < mesh->packed.size();
        const Surface& plain = mesh->surfaces[surface];
        const Look look{material,
            {is_packed ? mesh->packed[surface].influences() : plain.influences, false,
                is_packed ? mesh->packed[surface].has_extra() : !plain.extra[0].empty()}};
        if (material && std::find(_looks->begin(), _looks->end(), look) == _looks->end())
            _looks->push_back(look);
        return;
    }
    const GpuSurface& sent = _meshes.surfaces(mesh)[surface];
    if (!sent.index_count)
        return;
    const Transform& place = instances->place;
    Piece piece{&sent, &shown, _instances.size(), count, _layers, distance,
        dot(cross(place.axis(0), place.axis(1)), place.axis(2)) < 0, false, _is_lit};
    for (std::size_t i = 0; i < count; ++i)
        piece.is_faded |= instances[i].tint.a < 255;
    _instances.insert(_instances.end(), instances, instances + count);
    (blends ? _blended : _solid).push_back(piece);
}

int DrawList::bone_row(Skeleton& skeleton, const Shared<const Skin>& skin)
{
    std::vector<FrameStreams::Figure>& figures = _streams.figures;
    for (std::size_t i = figures.size(); i-- > 0;)
        if (figures[i].skeleton == &skeleton && figures[i].skin == skin.get())
            return static_cast<int>(i);
    figures.push_back({&skeleton, skin.get(), {}});
    skeleton.fill(skin, figures.back().bones);
    return static_cast<int>(figures.size()) - 1;
}

void DrawList::finish()
{
    // What is near hides most, so materials come in the order of their nearest piece; within one, near pieces first.
    std::unordered_map<const Material*, float> nearest;
    for (const Piece& piece : _solid) {
        auto [place, is_new] = nearest.try_emplace(piece.material, piece.distance);
        place->second = std::min(place->second, piece.distance);
    }
    std::vector<std::pair<const Material*, float>> materials(nearest.begin(), nearest.end());
    std::sort(materials.begin(), materials.end(), [](const auto& a, const auto& b) {
        return a.first->order != b.first->order ? a.first->order < b.first->order : a.second < b.second;
    });
    std::unordered_map<const Material*, int> rank;
    for (std::size_t i = 0; i < materials.size(); ++i)
        rank[materials[i].first] = static_cast<int>(i);
    std::vector<std::pair<int, Piece>> ranked;
    ranked.reserve(_solid.size());
    for (const Piece& piece : _solid)
        ranked.push_back({rank[piece.material], piece});
    std::stable_sort(ranked.begin(), ranked.end(), [](const auto& a, const auto& b) {
        if (a.first != b.first)
            return a.first < b.first;
        return a.second.is_lit != b.second.is_lit ? a.second.is_lit : a.second.distance < b.second.distance;
    });
    for (std::size_t i = 0; i < ranked.size(); ++i)
        _solid[i] = ranked[i].second;
    std::stable_sort(_blended.begin(), _blended.end(), [](const Piece& a, const Piece& b) {
        return a.material->order != b.material->order ? a.material->order < b.material->order : a.distance > b.distance;
    });
    _write(_solid, solid);
    _write(_blended, blended);
}

std::uint64_t DrawList::digest() const
{
    std::uint64_t sum = 1;
    for (const Draw& draw : solid) {
        const std::uint64_t look
            = digest_of(&draw.surface, sizeof draw.surface, digest_of(&draw.material, sizeof draw.material));
        for (int i = draw.first; i < draw.first + draw.count; ++i) {
            GpuInstance instance = _streams.instances[static_cast<std::size_t>(i)];
            std::uint64_t own = look;
            if (draw.surface->influences) { // its row is another one in each frame
                const std::vector<Transform>& bones
                    = _streams.figures[static_cast<std::size_t>(instance.numbers.w)].bones;
                own = digest_of(bones.data(), bones.size() * sizeof(Transform), own);
                instance.numbers.w = 0;
            }
            sum += digest_of(&instance, sizeof instance, own);
        }
    }
    return sum;
}

// Neighbours of the same look become one draw.
void DrawList::_write(std::vector<Piece>& pieces, std::vector<Draw>& draws)
{
    std::vector<GpuInstance>& out = _streams.instances;
    for (const Piece& piece : pieces) {
        const int first = static_cast<int>(out.size()), count = static_cast<int>(piece.count);
        out.insert(out.end(), _instances.begin() + static_cast<std::ptrdiff_t>(piece.first),
            _instances.begin() + static_cast<std::ptrdiff_t>(piece.first + piece.count));
        Draw* last = draws.empty() ? nullptr : &draws.back();
        if (last && last->surface == piece.surface && last->material == piece.material && last->layers == piece.layers
            && last->is_mirrored == piece.is_mirrored && last->is_faded == piece.is_faded
            && last->is_lit == piece.is_lit)
            last->count += count;
        else
            draws.push_back({piece.surface, piece.material, first, count, piece.layers, piece.is_mirrored,
                piece.is_faded, piece.is_lit});
    }
}

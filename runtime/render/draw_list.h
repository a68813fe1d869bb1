#pragma once

#include "render/gpu_meshes.h"
#include "render/matrix4.h"
#include "render/programs.h"
#include "render/render_settings.h"
#include "render/visual.h"

class LightList;
class OffscreenView;
class Outlook;
class Skeleton;
class Tree;
struct Skin;

// Something shown of a world, and where it stands in this frame.
struct Placed {
    Visual* visual = nullptr;
    Transform place;
    Box3 box;           // in the world
    float distance = 0; // from the eye to the nearest point of the box
    float opacity = 1;
};

// All that is shown of one world in one frame; every camera and shadow map chooses from it.
class SceneList {
public:
    void gather(Tree& tree, const OffscreenView* view);

    // Calls take() with those whose box is wanted.
    template<class Wanted, class Take>
    void find(Wanted wanted, Take take) const
    {
        for (const Neighbours& group : _cells)
            if (group.is_shown && wanted(group.box))
                for (const Placed& thing : group.things)
                    if (wanted(thing.box))
                        take(thing);
        for (const Placed& thing : _moving)
            if (wanted(thing.box))
                take(thing);
    }

private:
    struct Neighbours { // cells side by side
        const Node* parent;
        const Node3D* outer;
        Transform place;
        bool is_shown = false;
        Box3 box; // of all
        std::vector<Placed> things;
    };
    void _find_cells(Tree& tree, const OffscreenView* view);
    static void _place(Neighbours& group, const Transform& place);

    std::vector<Neighbours> _cells;
    unsigned _known_changes = 0; // VisualCell::Changes
    std::vector<Placed> _moving;
};

// What goes to the graphics chip in one frame beside meshes and textures, for all its lists together.
struct FrameStreams {
    std::vector<GpuInstance> instances;
    struct Figure {
        const Skeleton* skeleton;
        const Skin* skin;
        std::vector<Transform> bones;
    };
    std::vector<Figure> figures;
};

// The draws of one picture or shadow map, in the order that costs least.
class DrawList {
public:
    struct Eye {
        Vector3 place;
        Frustum frustum;
        unsigned layers = ~0u;
        bool is_shadow = false;
        float farthest = 0;                 // 0: without limit
        float small_from = 0, small_to = 0; // shadow maps: small things at other distances are in another one
        const Outlook* outlook = nullptr;   // leaves out what it doesn't show, in shadow maps whose shadow
        Vector3 to_sun;
        const LightList* lights = nullptr; // what they don't reach takes cheaper programs
        bool shows(const Box3& box) const;
    };
    struct Draw {
        const GpuSurface* surface;
        const Material* material;
        int first, count; // in FrameStreams::instances
        unsigned layers;
        bool is_mirrored, is_faded, is_lit;
    };

    DrawList(const Eye& eye, GpuMeshes& meshes, FrameStreams& streams);
    void choose(const SceneList& scene);
    void choose(const Placed& thing); // what the frustum sees
    void finish();                    // sorts; then the draws stand
    std::uint64_t digest() const;     // of what is solid, in whatever order: another one is another picture
    std::vector<Draw> solid, blended;

    // What all of a scene needs programs for, wherever it stands; in place of choosing and drawing.
    struct Look {
        Shared<Material> material;
        MeshStyle mesh;
        bool operator==(const Look&) const = default;
    };
    std::vector<Look> looks_of(const SceneList& scene);

    // --- For visuals ---
    const Eye eye;
    // Instances in the world. `distance` orders them: from the eye to the nearest point of what is solid, to the middle
    // of what isn't. What lies on top is drawn after the solid things that it covers.
    void add(const Shared<Mesh>& mesh, std::size_t surface, const Shared<Material>& material,
        const GpuInstance* instances, std::size_t count, float distance, bool is_on_top = false);
    int bone_row(Skeleton& skeleton, const Shared<const Skin>& skin);

private:
    struct Piece {
        const GpuSurface* surface;
        const Material* material;
        std::size_t first, count; // in _instances
        unsigned layers;
        float distance;
        bool is_mirrored, is_faded, is_lit;
    };
    void _write(std::vector<Piece>& pieces, std::vector<Draw>& draws);

    GpuMeshes& _meshes;
    FrameStreams& _streams;
    std::vector<GpuInstance> _instances;
    std::vector<Piece> _solid, _blended;
    unsigned _layers = 0; // of the visual that is adding
    bool _is_lit = true;  // by lamps
    std::vector<Look>* _looks = nullptr;
};

#pragma once

#include "base/color.h"
#include "base/owned.h"
#include "base/shared.h"
#include "game/core/net_config.h"

#include <string>
#include <string_view>
#include <vector>

struct Material;
class Node;
class Node3D;

// Classic figures, for whoever has no look: soldier, voxel figure, waste bin, or a model file of the "characters"
// folder. They look along -z and stand on their origin.
class ClassicModels {
public:
    static constexpr double FIGURE_HEIGHT = 1.8;
    static constexpr Color SKIN{0.93, 0.74, 0.58};
    static constexpr const char* TEAM_COLOR = "Teamfarbe"; // the material's name
    static constexpr const char* RIG_FIGURE = "characters/rig/soldat_rig_uniform.glb";

    struct Order {
        std::string figure = NetConfig::FIGURE_SOLDIER;
        Color color, team_color;
        bool with_helmet = true; // for model files
        int uniform = 0;
    };
    static Owned<Node3D> build(const Order& order);                                       // never nothing
    static Owned<Node3D> build_kneeling(Color color, Color team_color, int uniform = -1); // nothing without its file
    static bool is_soldier(std::string_view figure);

    // Any model file, brought to a size; nothing when it can't be loaded.
    static Owned<Node3D> build_plain(const std::string& path);                 // as tall as a figure
    static Owned<Node3D> build_fitted(const std::string& path, double length); // its longest side, centred

    struct Paint {
        std::string_view name; // of the material in the model file
        Shared<Material> material;
    };
    // Again and again: what counts is the mesh's own material, not an earlier paint.
    static void recolor(Node& model, const std::vector<Paint>& paints);
    static Shared<Material> team_material(Color team_color);
    static Owned<Node3D> load_colored(const std::string& path, const char* root, Color color, Color team_color);
};

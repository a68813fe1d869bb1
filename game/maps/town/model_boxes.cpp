#include "game/maps/town/model_boxes.h"

#include "base/text.h"
#include "files/content.h"
#include "files/json.h"
#include "scene/tree.h"

#include <unordered_map>
#include <unordered_set>

namespace {

struct ModelBoxes {
    std::unordered_map<std::string, Box3> boxes;
    std::unordered_set<std::string> missing;

    ModelBoxes()
    {
        for (auto [file, value] : read_json(content_path("objects/boxes.json"))) {
            Array v = value.array();
            auto at = [&](int i) { return static_cast<float>(v[i].number()); };
            boxes[file] = {{at(0), at(1), at(2)}, {at(3), at(4), at(5)}};
        }
    }
};

} // namespace

const Box3* model_box(const Node& node, const std::string& file)
{
    ModelBoxes& known = node.tree().keep<ModelBoxes>();
    auto found = known.boxes.find(file);
    if (found != known.boxes.end())
        return &found->second;
    if (known.missing.insert(file).second)
        warn("Kartenobjekte: Modell %s nicht ladbar.", file);
    return nullptr;
}

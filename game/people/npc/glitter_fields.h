#pragma once

#include "base/value.h"
#include "scene/node3d.h"

#include <map>
#include <string>

class InstancedMesh;

// Golden sparkles over the places that the current steps of the own player's quests name.
class GlitterFields : public Node3D {
public:
    GlitterFields() : Node3D("Glitter") {}

    static int sparkles_of(const Record& field);

private:
    void ready() override;
    void frame(double seconds) override;
    void _refresh();
    InstancedMesh& _build(const Record& field);

    std::map<std::string, Handle<InstancedMesh>> _shown; // by the field's id
};

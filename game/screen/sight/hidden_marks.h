#pragma once

#include "scene/node3d.h"

class Record;

// What somebody has written and where he went, for eyes that look for enemies. No others see it.
class HiddenMarks : public Node3D {
public:
    HiddenMarks() : Node3D("Geheimzeichen") {}

private:
    void ready() override;
    void _add(const Record& object);
};

inline const Group<Node3D> HIDDEN_MARKS{"nur_enemy_sicht"};

#pragma once

#include "scene/node3d.h"

// Models side by side, in daylight and fitted into the picture:
//
//     wendelmoor --scene models -- --files=objects/anti_drohne.glb,objects/Baum/Tree-01-1.glb --yaw=25 --pitch=12
//
// --each=DEGREES turns every model; --far=1 shows the next far version; --night; --floor=0 leaves the floor out.
class ModelPreview : public Node3D {
public:
    ModelPreview() : Node3D("Modelle") {}

private:
    void ready() override;
};

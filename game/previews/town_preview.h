#pragma once

#include "scene/node3d.h"

// The home town from a list of places, without a server:
//
//     wendelmoor --scene town -- --place=market --hour=17.5 --shot=out.png
//     wendelmoor --scene town -- --eye=12,60,146 --at=12,0,86
class TownPreview : public Node3D {
public:
    TownPreview();

private:
    void ready() override;
};

#pragma once

#include "scene/node3d.h"

// Everything the renderer can do, for looking at after a change:
//
//     wendelmoor --scene gallery -- --page=materials --shot=out.png
class Gallery : public Node3D {
public:
    Gallery();

private:
    void ready() override;
};

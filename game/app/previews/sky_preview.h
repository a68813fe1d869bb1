#pragma once

#include "scene/node3d.h"

// The sky over a meadow at any time:
//
//     wendelmoor --scene sky -- --hour=21.5 --date=1862-06-30 --clouds=0.2 --yaw=180 --pitch=20 --comet --shot=out.png
class SkyPreview : public Node3D {
public:
    SkyPreview();

private:
    void ready() override;
};

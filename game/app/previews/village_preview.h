#pragma once

#include "game/app/previews/map_walk.h"

class DayCycle;
class VillageWorld;

// The village of 1862, at any hour and under any clouds: --zeit=4 --wolken=0.1 --allgras
class VillagePreview : public MapWalk {
public:
    VillagePreview();

private:
    void begin() override;
    void leave_world() override;

    VillageWorld* _village = nullptr;
    DayCycle* _day = nullptr;
};

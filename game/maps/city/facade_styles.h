#pragma once

#include "scene/node3d.h"

class CityModel;
class Record;

// Dresses the town for the eye: walls with windows, plinths and doors, roofs with gables, chimneys and dormers. Nothing
// of it blocks anybody. Without a display it does nothing.
class FacadeStyles : public Node3D {
public:
    FacadeStyles() : Node3D("FacadeStyles") {}

    // Anew at every call. Objects of the type "roof" change the roof of the building they name.
    void apply(const CityModel& city, const std::vector<Record>& objects);

private:
    void ready() override;
};

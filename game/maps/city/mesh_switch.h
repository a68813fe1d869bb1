#pragma once

#include <vector>

class CityModel;
class Record;

// Map objects of the type "mesh_off" take single buildings out of the town.
class MeshSwitch {
public:
    // Brings back what an earlier list took away. Answers how many are gone now.
    static int apply(CityModel& city, const std::vector<Record>& objects);
};

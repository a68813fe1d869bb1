#include "game/maps/city/mesh_switch.h"

#include "base/text.h"
#include "base/value.h"
#include "game/maps/town/city_model.h"

#include <set>

int MeshSwitch::apply(CityModel& city, const std::vector<Record>& objects)
{
    for (Node& child : city.children())
        static_cast<CityMesh&>(child).set_switched_off(false);
    std::set<std::string> asked;
    int count = 0;
    for (const Record& object : objects) {
        std::string name = object.text("mesh");
        if (object.text("type") != "mesh_off" || name.empty() || !asked.insert(name).second)
            continue;
        if (CityMesh* mesh = city.child<CityMesh>(name)) {
            mesh->set_switched_off(true);
            ++count;
        } else
            warn("Karten-Objekt entfernen: %s nicht in der Karte gefunden.", name);
    }
    return count;
}

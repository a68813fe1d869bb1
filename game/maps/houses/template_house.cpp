#include "game/maps/houses/template_house.h"

#include "base/color_text.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/open_ground.h"
#include "game/maps/city/building_footprint.h"
#include "game/maps/houses/green_garden.h"
#include "game/maps/houses/house_door.h"
#include "game/maps/houses/house_layout.h"
#include "game/maps/houses/red_house.h"
#include "game/maps/town/city_model.h"
#include "math/scalar.h"

#include <cmath>
#include <set>

// The red house builds itself.
static bool is_house(const Record& object)
{
    return object.text("type") == "house" && object.text("mesh") != RedHouse::MESH_NAME;
}

static BuildingFootprint footprint(const CityMesh& building, const Record& object)
{
    const double facing = radians(object.number("facing"));
    return BuildingFootprint::fit(building, {std::sin(facing), -std::cos(facing)});
}

// What the map says of this one house replaces what its template says of all.
Record TemplateHouse::_prepared_template(const Record& object, Templates& loaded)
{
    const std::string name = object.text("template", "gruenes_haus");
    auto found = loaded.find(name);
    if (found == loaded.end())
        found = loaded.emplace(name, HouseLayout::load_template(name)).first;
    Record data;
    for (auto [key, value] : found->second)
        data.set(key, value);
    if (data.is_empty())
        return data;
    const Record interior = object.record("interior"), settings = interior.record("settings");
    if (interior.array("floors").size() > 0)
        data.set("floors", interior.array("floors").deep_copy());
    for (const char* key : {"lamps_on", "lamp_range", "lamp_energy", "lamp_shadows", "lamp_box", "roof", "facade"})
        if (settings.has(key))
            data.set(key, settings[key]);
    if (object.flag("cellar", true))
        return data;
    Array floors, stairs;
    std::set<std::string> names;
    for (const Record& floor : data.array("floors").records())
        if (floor.number("level") >= 0) {
            floors.append(floor);
            names.insert(floor.text("name"));
        }
    for (const Record& stair : data.array("stairs").records())
        if (names.contains(stair.text("from")) && names.contains(stair.text("to")))
            stairs.append(stair);
    data.set("floors", floors);
    data.set("stairs", stairs);
    return data;
}

static bool has_cellar(const Record& data)
{
    for (const Record& floor : data.array("floors").records())
        if (floor.number("level") < 0)
            return true;
    return false;
}

void TemplateHouse::dig_cellars(const CityModel& city, GroundHoles& holes, const std::vector<Record>& objects)
{
    Templates loaded;
    std::set<const CityMesh*> replaced; // only the first house of each is built
    for (const Record& object : objects) {
        const CityMesh* building = is_house(object) ? city.child<CityMesh>(object.text("mesh")) : nullptr;
        if (!building)
            continue;
        const Record data = _prepared_template(object, loaded);
        if (data.is_empty() || !replaced.insert(building).second || !has_cellar(data))
            continue;
        const BuildingFootprint place = footprint(*building, object);
        const Vector3 middle = place.transform.place(), out = place.transform.axis(0);
        constexpr double IN = HousePlan::WALL / 2;
        holes.add({middle.x, middle.z}, {out.x, out.z}, {place.depth / 2 - IN, place.width / 2 - IN});
    }
}

void TemplateHouse::build_all(GameWorld& world, CityModel& city, const std::vector<Record>& objects)
{
    Templates loaded;
    for (const Record& object : objects) {
        if (!is_house(object))
            continue;
        const std::string name = object.text("mesh");
        CityMesh* building = city.child<CityMesh>(name);
        if (!building) {
            if (name != GreenGarden::MESH_NAME) // it tells so itself
                warn("Vorlagen-Haus: OSM-Haus %s nicht in der Map gefunden.", name);
            continue;
        }
        const Record data = _prepared_template(object, loaded);
        if (data.is_empty() || building->is_replaced())
            continue;
        TemplateHouse& house = world.add<TemplateHouse>(*building, object, data);
        building->set_replaced(true);
        world.open_ground.enclosed.push_back([house = Handle<TemplateHouse>(house)](Vector3 point, double margin) {
            return house && house->contains(point, margin);
        });
    }
}

TemplateHouse::TemplateHouse(const CityMesh& building, const Record& object, const Record& data)
    : Node3D("TemplateHouse_" + building.name())
    , data(data)
    , _object(object)
{
    const BuildingFootprint place = footprint(building, object);
    const double height = object.number("hoehe");
    _size = {place.depth, height > 0 ? float(height) : place.height, place.width};
    position = place.transform.place();
    rotation = place.transform.rotation();
}

void TemplateHouse::enter_world()
{
    HouseLayout(*this, data, _size, _object.flag("mirrored"))
        .build(color_of(_object.text("color", "#e8e4da"), {0.91, 0.89, 0.85}), _object.number("plaster_top", 1000));
}

Vector3 TemplateHouse::at(double e, double n, double height) const
{
    const HousePlan plan(HouseLayout::plan_size(data), _size.x, _size.z, _object.flag("mirrored"));
    return to_world(plan.point(e, n, height));
}

bool TemplateHouse::contains(Vector3 point, double margin) const
{
    const Vector3 at = to_local(point);
    return std::abs(at.x) <= _size.x / 2 + margin && std::abs(at.z) <= _size.z / 2 + margin;
}

std::vector<Vector2> TemplateHouse::door_fronts(double distance) const
{
    constexpr float IN = HousePlan::WALL + 0.2f;
    std::vector<Vector2> fronts;
    for (const Node& child : children()) {
        const auto* door = dynamic_cast<const HouseDoor*>(&child);
        if (!door)
            continue;
        Vector3 at = to_local(door->centre());
        if (std::abs(at.x) < _size.x / 2 - IN && std::abs(at.z) < _size.z / 2 - IN)
            continue;
        const bool is_front_or_back = std::abs(at.x) / _size.x > std::abs(at.z) / _size.z;
        float& out = is_front_or_back ? at.x : at.z;
        out += (out < 0 ? -1 : 1) * float(0.3 + distance);
        const Vector3 front = to_world(at);
        fronts.push_back({front.x, front.z});
    }
    return fronts;
}

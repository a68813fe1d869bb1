#include "game/maps/town/home_town.h"

#include "files/content.h"
#include "files/json.h"
#include "game/core/environment/sky_light.h"
#include "game/core/game_world.h"
#include "game/core/map_object_list.h"
#include "game/core/open_ground.h"
#include "game/maps/bunker/bunker_entrance.h"
#include "game/maps/city/facade_styles.h"
#include "game/maps/city/house_fence.h"
#include "game/maps/city/mesh_switch.h"
#include "game/maps/city/shop_front.h"
#include "game/maps/city/underground_garage.h"
#include "game/maps/houses/church.h"
#include "game/maps/houses/green_garden.h"
#include "game/maps/houses/red_house.h"
#include "game/maps/houses/template_house.h"
#include "game/maps/town/city_model.h"
#include "game/maps/town/far_woods.h"
#include "game/maps/town/field_plants.h"
#include "game/maps/town/neighborhood.h"
#include "game/maps/town/shore.h"
#include "game/maps/town/terrain.h"
#include "game/play/chat/map_marks.h"
#include "math/scalar.h"
#include "models/texture.h"
#include "render/environment.h"
#include "scene/tree.h"

// Where each faction arrives.
static void add_team_spawns(GameWorld& world, const Record& places)
{
    Node3D& spawns = world.add<Node3D>("TeamSpawns");
    for (auto [name, place] : places) {
        Node3D& marker = spawns.add<Node3D>(name);
        marker.position = {float(place.array()[0].number()), 0, float(place.array()[1].number())};
    }
}

// What others ask about the town's ground.
static void describe_ground(GameWorld& world, const CityModel& city)
{
    Terrain& land = terrain(world);
    MapGround& ground = world.ground;
    ground.hill_height = [&land](float x, float z) { return float(land.height_at({x, z})); };
    ground.area = city.rect_of(CityModel::AREA);
    world.open_ground.enclosed.push_back([&city](Vector3 point, double margin) {
        constexpr double EDGE = 0.3;
        return city.holes.contains({point.x, point.z}, margin + EDGE);
    });
    world.spawn_points.anchors.set(
        "ausblick", Vector3{0, 0, -1e5f}); // from each camp to the north, where its people and tents are
    world.tree().keep<MapPicture>() = {.texture = "textures/minimap.jpg", .area = ground.area};
}

// The town's file may switch them on.
static HouseFence& add_fences(GameWorld& world, const CityModel& city, const Record& settings)
{
    const double radius = clamp(settings.number("radius", 50), 0.0, 300.0),
                 distance = clamp(settings.number("distance", 1.5), 0.5, 5.0);
    auto flat = [](const Node& marker) {
        Vector3 place = static_cast<const Node3D&>(marker).position;
        return Vector2{place.x, place.z};
    };
    const Node& spawns = *world.child("TeamSpawns");
    HouseFence& fences = world.add<HouseFence>(city, flat(*spawns.child("Blau")), radius, distance);
    fences.fence_enabled = settings.flag("enabled");
    for (Node& spawn : spawns.children())
        fences.gaps.push_back({flat(spawn), HouseFence::SPAWN_CLEAR_RADIUS});
    for (Node& child : world.children())
        if (const auto* house = dynamic_cast<const TemplateHouse*>(&child))
            for (Vector2 front : house->door_fronts(distance))
                fences.gaps.push_back({front, 1});
        else if (const auto* shop = dynamic_cast<const ShopFront*>(&child))
            for (Vector2 front : shop->door_fronts(distance))
                fences.gaps.push_back({front, 2});
    world.open_ground.off_plots
        = [&fences](Vector2 point, double margin) { return fences.push_outside(point, margin - fences.distance); };
    fences.excluded_areas = {Neighborhood::AREA, Neighborhood::AREA_STREET};
    return fences;
}

bool build_home_town(GameWorld& world)
{
    Record town = read_json(content_path("data/town.json"));
    CityModel& city = world.add<CityModel>(town);
    if (city.is_empty())
        return false;
    if (world.has_display()) {
        add_daylight(world);
        Environment& air = static_cast<Environment&>(*world.child("WorldEnvironment"));
        air.open_sky = Texture::load("textures/open_sky.jpg");
        air.open_sky->has_mipmaps = false;
        air.open_sky->repeats = false;
        air.open_sky_area = city.rect_of(CityModel::AREA);
    }
    add_team_spawns(world, town.record("spawns"));
    const std::vector<Record>& objects = map_objects(world);
    MeshSwitch::apply(city, objects);
    UndergroundGarage::add_to(city, world);
    const Church* church = Church::add_to(city, world);
    BunkerEntrance::open_ground(city.holes, objects);
    TemplateHouse::dig_cellars(city, city.holes, objects);
    city.finish_ground();
    city.add_water(town.array("water"));
    city.add_deep_water(town.array("deep"));
    add_shores(world, town.array("shores"), city.rect_of(CityModel::AREA));
    add_far_woods(world, town.array("woods"));
    if (world.has_display())
        world.add<FieldPlants>(town.array("grown"), city.rect_of(CityModel::AREA));
    describe_ground(world, city);
    const RedHouse* red_house = RedHouse::add_to(city, world, objects);
    TemplateHouse::build_all(world, city, objects);
    const GreenGarden* garden = GreenGarden::add_to(world);
    Passage::apply(city, objects);
    ShopFront::build_all(world, city, objects);
    HouseFence& fences = add_fences(world, city, town.record("fences"));
    for (const HouseFence::Gap& gap : UndergroundGarage::fence_gaps())
        fences.gaps.push_back(gap);
    if (church)
        fences.gaps.push_back({church->door_front(fences.distance), 2});
    if (red_house)
        fences.gaps.push_back({red_house->door_front(fences.distance), 1});
    BunkerEntrance::build_all(world, objects);
    Neighborhood& neighborhood = world.add<Neighborhood>();
    if (garden)
        neighborhood.add_brush(garden->brush);
    world.ground.footstep = [&neighborhood](Vector3 place) { return neighborhood.footstep_effect(place); };
    world.add<FacadeStyles>().apply(city, objects);
    return true;
}

#include "game/maps/houses/red_house.h"

#include "base/color_text.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/open_ground.h"
#include "game/core/sound/sound.h"
#include "game/maps/city/building_footprint.h"
#include "game/maps/houses/brown_enemy.h"
#include "game/maps/houses/house_pieces.h"
#include "game/maps/houses/house_shell.h"
#include "game/maps/town/city_model.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/shine_detector.h"
#include "net/synchronizer.h"
#include "render/light.h"

#include <cmath>

namespace {

constexpr float WALL = HousePlan::WALL;
constexpr double GROUND_FLOOR = 0.05, GROUND_CEILING = 3, UPPER_FLOOR = 3.3, UPPER_CEILING = 6.6;
constexpr double DOOR_WIDTH = 1.2, DOOR_HEIGHT = 2.25, DOOR_CORNER = 0.7;
constexpr double WINDOW_BOTTOM = 4.2, WINDOW_TOP = 6.2, FRAME = 0.08;
constexpr double STAIR_WIDTH = 1.1, RUN = 0.28, STAIR_START = 0.5, RAILING = 1;
constexpr int STEPS = 18;
constexpr double STAIR_TOP = STAIR_START - (STEPS - 1) * RUN, STAIR_FOOT = STAIR_START + RUN;
constexpr double OFF_DELAY = 300;
constexpr Color LAMP{1.0, 0.8, 0.42}, LIT{0.82, 0.78, 0.7}, DARK{0.16, 0.15, 0.14}, WOOD_LIT{0.55, 0.38, 0.22},
    WOOD_DARK{0.11, 0.08, 0.06};

struct Room {
    double floor, ceiling;
};
constexpr Room ROOMS[] = {{GROUND_FLOOR, GROUND_CEILING}, {UPPER_FLOOR, UPPER_CEILING}};

Box3 box(double x0, double x1, double y0, double y1, double z0, double z1)
{
    return {{float(x0), float(y0), float(z0)}, {float(x1), float(y1), float(z1)}};
}

} // namespace

RedHouse* RedHouse::add_to(CityModel& city, GameWorld& world, const std::vector<Record>& objects)
{
    CityMesh* building = city.child<CityMesh>(MESH_NAME);
    if (!building) {
        warn("Rotes Haus %s nicht in der Map gefunden.", MESH_NAME);
        return nullptr;
    }
    Color paint{0.6, 0.24, 0.19};
    for (const Record& object : objects)
        if (object.text("type") == "house" && object.text("mesh") == MESH_NAME)
            paint = color_of(object.text("color"), paint);
    const BuildingFootprint place = BuildingFootprint::fit(*building, BuildingFootprint::EAST);
    building->set_replaced(true);
    RedHouse& house = world.add<RedHouse>(place.transform, Vector3{place.depth, place.height, place.width}, paint);
    world.open_ground.enclosed.push_back([house = Handle<RedHouse>(house)](Vector3 point, double margin) {
        return house && house->is_in_room(point, margin);
    });
    return &house;
}

RedHouse::RedHouse(const Transform& place, Vector3 size, Color paint) : Node3D("RedHouse"), _size(size), _paint(paint)
{
    position = place.place();
    rotation = place.rotation();
    static const Fields<State> STATE
        = {{":is_ground_lit", &State::is_ground_lit}, {":is_upper_lit", &State::is_upper_lit}};
    sync(_state, STATE, {}, [this](const State& before) {
        const bool was[] = {before.is_ground_lit, before.is_upper_lit};
        for (Floor floor : {GROUND, UPPER}) {
            _show_light(floor);
            if (was[floor] != is_lit(floor)) // newcomers hear it, too
                play_at(*this, "light_switch", to_world({0, float(ROOMS[floor].ceiling - 1), 0}), 40);
        }
    });
}

// --- Where things are ---------------------------------------------------------------------------

double RedHouse::_door_z() const { return -_size.z / 2 + DOOR_CORNER + DOOR_WIDTH / 2; }

Vector3 RedHouse::door_point(double out) const
{
    return to_world({float(_size.x / 2 + out), float(GROUND_FLOOR), float(_door_z())});
}

Vector2 RedHouse::door_front(double distance) const
{
    const Vector3 point = door_point(distance);
    return {point.x, point.z};
}

bool RedHouse::in_doorway(Vector3 point) const
{
    const Vector3 at = to_local(point);
    return at.x > _size.x / 2 - WALL - 0.6f && at.x < _size.x / 2 + 0.6f
        && std::abs(at.z - _door_z()) < DOOR_WIDTH / 2 + 0.4 && at.y < DOOR_HEIGHT;
}

bool RedHouse::is_in_room(Vector3 point, double margin) const
{
    const Vector3 at = to_local(point);
    return std::abs(at.x) <= _size.x / 2 + margin && std::abs(at.z) <= _size.z / 2 + margin;
}

Vector3 RedHouse::brown_enemy_spawn_point() const
{
    return to_world({-_size.x / 2 + WALL + 1.5f, float(GROUND_FLOOR + 0.1), 0});
}

std::optional<RedHouse::Floor> RedHouse::shone_on(Vector3 at, Vector3 size)
{
    constexpr float MARGIN = 0.15f; // a light falls on the face of a wall, not beyond
    if (std::abs(at.x) > size.x / 2 - WALL + MARGIN || std::abs(at.z) > size.z / 2 - WALL + MARGIN || at.y < -0.1f
        || at.y > UPPER_CEILING + MARGIN)
        return {};
    return at.y < (GROUND_CEILING + UPPER_FLOOR) / 2 ? GROUND : UPPER;
}

// --- What it is built of ------------------------------------------------------------------------

void RedHouse::enter_world()
{
    HousePieces pieces(*this, HousePlan({}, _size.x, _size.z, false), HouseMaterials::OFF);
    if (has_display()) {
        for (Storey& storey : _storeys) {
            storey.walls = HouseMaterials::changing(DARK, 0.9f);
            storey.panels = HouseMaterials::changing({0.9, 0.88, 0.8}, 0.6f);
            storey.panels->emission = LAMP;
        }
        _wood = HouseMaterials::changing(WOOD_DARK, 0.8f);
    }
    _build_shell(pieces);
    _build_window(pieces);
    _build_stairs(pieces);
    _build_lamps(pieces);
    pieces.place();
    for (Floor floor : {GROUND, UPPER})
        _show_light(floor);
}

void RedHouse::_build_shell(HousePieces& pieces)
{
    const double x = _size.x / 2, z = _size.z / 2, in_x = x - WALL, in_z = z - WALL, door = _door_z();
    HouseShell shell(box(-x, x, -0.2, _size.y, -z, z));
    for (Floor floor : {GROUND, UPPER}) {
        shell.cut(box(-in_x, in_x, ROOMS[floor].floor, ROOMS[floor].ceiling, -in_z, in_z), floor);
        pieces.daylight.add({float(ROOMS[floor].floor), float(ROOMS[floor].ceiling)});
        if (floor == GROUND)
            pieces.daylight.add_window({{float(x), 1.1f, float(door)}, {1, 0, 0}, 60});
        else
            pieces.daylight.add_window({{float(x), 5.2f, 0}, {1, 0, 0}, float(16 * (_size.z - 1.2))});
    }
    shell.cut(box(STAIR_TOP, STAIR_FOOT, 2.9, 3.4, -in_z, -in_z + STAIR_WIDTH), GROUND);
    shell.cut(box(in_x - 0.1, x + 0.1, GROUND_FLOOR, 2.3, door - DOOR_WIDTH / 2, door + DOOR_WIDTH / 2), GROUND);
    shell.cut(box(in_x - 0.1, x + 0.1, WINDOW_BOTTOM, WINDOW_TOP, -z + 0.6, z - 0.6), UPPER);
    pieces.add_shell(shell, {{.material = _storeys[GROUND].walls}, {.material = _storeys[UPPER].walls}},
        pieces.materials.plaster(_paint));
}

void RedHouse::_build_window(HousePieces& pieces)
{
    if (!pieces.is_seen)
        return;
    const StaticBatch::Look frame{
        .material = HouseMaterials::outdoors({0.92, 0.92, 0.9}, 0.6f), .to = HouseMaterials::FRAMES_TO};
    const double x = _size.x / 2 - WALL / 2, half = _size.z / 2 - 0.6, middle = (WINDOW_BOTTOM + WINDOW_TOP) / 2;
    auto add = [&](Vector3 size, Vector3 at, const StaticBatch::Look& look) {
        pieces.seen.add_box(size, Transform::at(at), look);
    };
    for (double y : {WINDOW_BOTTOM + FRAME / 2, WINDOW_TOP - FRAME / 2})
        add({0.1f, float(FRAME), float(2 * half)}, {float(x), float(y), 0}, frame);
    for (double z : {-half + FRAME / 2, 0.0, half - FRAME / 2})
        add({0.1f, float(WINDOW_TOP - WINDOW_BOTTOM), z == 0 ? 0.12f : float(FRAME)},
            {float(x), float(middle), float(z)}, frame);
    add({0.18f, 0.05f, float(2 * half + 0.1)}, {_size.x / 2 + 0.06f, float(WINDOW_BOTTOM - 0.03), 0}, frame);
    for (double z : {-half / 2, half / 2})
        add({0.012f, 1.84f, float(half - 0.12)}, {float(x), float(middle), float(z)}, pieces.materials.find("glass"));
    const StaticBatch::Look pane = pieces.materials.far_pane(false, pieces.panes_from());
    const float face = _size.x / 2 - 0.02f;
    add({0.01f, float(WINDOW_TOP - WINDOW_BOTTOM + 0.03), float(2 * half + 0.03)}, {face, float(middle), 0}, pane);
    add({0.01f, 2.25f, float(DOOR_WIDTH)}, {face, 1.175f, float(_door_z())}, pane);
}

// Steps for the eye; people walk on a slope.
void RedHouse::_build_stairs(HousePieces& pieces)
{
    constexpr double RISE = (UPPER_FLOOR - GROUND_FLOOR) / STEPS;
    const double wall = -_size.z / 2 + WALL, edge = wall + STAIR_WIDTH, middle = wall + STAIR_WIDTH / 2;
    const StaticBatch::Look wood{.material = _wood};
    auto add = [&](double x0, double x1, double y0, double y1, double z0, double z1) {
        const Box3 all = box(x0, x1, y0, y1, z0, z1);
        pieces.add(all, wood);
    };
    for (int i = 0; i < STEPS - 1; ++i)
        add(STAIR_START - (i + 1) * RUN, STAIR_START - i * RUN, GROUND_FLOOR, GROUND_FLOOR + (i + 1) * RISE, wall,
            edge);
    pieces.add_ramp({float(STAIR_FOOT), float(GROUND_FLOOR), float(middle)},
        {float(STAIR_TOP), float(UPPER_FLOOR), float(middle)}, STAIR_WIDTH);

    auto railing = [&](Vector3 from, Vector3 to) {
        const Vector3 way = to - from, half{way.x == 0 ? 0.025f : 0, 0, way.z == 0 ? 0.025f : 0};
        const Box3 body{from - half, to + half + UP * float(RAILING)};
        pieces.solid.add_box(body.size(), Transform::at(body.middle()));
        const Vector3 rail = half * 1.2f, top = UP * float(RAILING);
        pieces.add({from - rail + top - UP * 0.06f, to + rail + top}, wood);
        const int count = int(way.length() / 0.25f);
        for (int i = 0; i <= count; ++i) {
            const Vector3 foot = from + way * (float(i) / float(count)), thick{0.015f, 0, 0.015f};
            pieces.add({foot - thick, foot + thick + top}, wood);
        }
    };
    const auto y = float(UPPER_FLOOR);
    railing({float(STAIR_TOP), y, float(edge)}, {float(STAIR_FOOT), y, float(edge)});
    railing({float(STAIR_FOOT), y, float(wall)}, {float(STAIR_FOOT), y, float(edge)});
}

void RedHouse::_build_lamps(HousePieces& pieces)
{
    if (!pieces.is_seen)
        return;
    for (Floor floor : {GROUND, UPPER})
        for (float x : {-(_size.x - 0.6f) / 4, (_size.x - 0.6f) / 4}) {
            const auto top = float(ROOMS[floor].ceiling);
            pieces.add({{x - 0.45f, top - 0.08f, 0.325f}, {x + 0.45f, top, 0.675f}},
                {.material = _storeys[floor].panels, .shadow = Visual::NONE});
            PointLight& lamp = add<PointLight>("Lampe");
            lamp.position = {x, top - 0.35f, 0.5f};
            lamp.color = LAMP;
            lamp.energy = 1.4f * HouseMaterials::LAMPS;
            lamp.range = 9;
            lamp.steepness = 0.8f;
            lamp.has_shadow = true;
            lamp.fade_from = 60;
            lamp.room = {Vector3{-_size.x / 2, float(ROOMS[floor].floor) - 0.05f, -_size.z / 2} - lamp.position,
                Vector3{_size.x / 2, top + 0.05f, _size.z / 2} - lamp.position};
            _storeys[floor].lamps.push_back(lamp);
        }
}

void RedHouse::_show_light(Floor floor)
{
    Storey& storey = _storeys[floor];
    if (!storey.walls)
        return;
    const bool is_lit = this->is_lit(floor);
    for (const Handle<PointLight>& lamp : storey.lamps)
        if (lamp)
            lamp->is_shown = is_lit;
    storey.walls->albedo = is_lit ? LIT : DARK;
    storey.panels->emission_energy = is_lit ? 3 : 0;
    if (floor == GROUND)
        _wood->albedo = is_lit ? WOOD_LIT : WOOD_DARK;
}

// --- Light against the dark ---------------------------------------------------------------------

void RedHouse::step(double seconds)
{
    if (!is_server())
        return;
    double rates[FLOORS] = {};
    int shiners[FLOORS] = {};
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        if (const std::optional<ShineHit> hit = ShineDetector::detect(player))
            if (const std::optional<Floor> floor = shone_on(to_local(hit->point), _size)) {
                rates[*floor] += hit->rate;
                shiners[*floor] = player.peer_id;
            }
    for (Floor floor : {GROUND, UPPER}) {
        Storey& storey = _storeys[floor];
        bool& is_lit = floor == GROUND ? _state.is_ground_lit : _state.is_upper_lit;
        if (rates[floor] > 0) {
            storey.left = OFF_DELAY;
            if (!is_lit && (storey.progress += rates[floor] * seconds) >= 1) {
                is_lit = true;
                if (floor == UPPER)
                    BrownEnemy::release(world_of(*this), shiners[floor]);
            }
        } else {
            storey.progress = 0;
            if (is_lit && (storey.left -= seconds) <= 0)
                is_lit = false;
        }
    }
    if (rates[UPPER] > 0)
        for (BrownEnemy& enemy : all(BROWN_ENEMIES))
            enemy.wake_up(shiners[UPPER]);
}

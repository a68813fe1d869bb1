#include "game/maps/houses/church.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/open_ground.h"
#include "game/maps/city/finish.h"
#include "game/maps/houses/house_door.h"
#include "game/maps/houses/house_materials.h"
#include "game/maps/town/city_model.h"
#include "game/maps/town/model_copies.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "physics/physics_body.h"
#include "render/label3d.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "render/static_batch.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float WALL = 0.4f, FLOOR_Y = 0.06f, EAVE = 5, RIDGE = 11.5f, GABLE_RIDGE = 12.5f, GABLE_WIDTH = 22;
constexpr float ROOF_THICKNESS = 0.3f, ROOF_STEP = 1, WALL_TOP = EAVE - ROOF_THICKNESS + 0.05f;
constexpr float DOOR_WIDTH = 1.2f, DOOR_HEIGHT = 2.4f, DOOR_Z = 14;
constexpr float CONCRETE_TOP = 2.8f, BAND_HEIGHT = 0.5f;
constexpr float BENCH_LENGTH = 3, BENCH_ROW_SPACING = 1.3f, PEW_FIRST_X = 12.5f;
constexpr int BENCH_ROWS = 13;
constexpr Color LAMP_COLOR{1, 0.86, 0.6};
constexpr float ALTAR_FLOOR = 0.36f;
constexpr float INSIDE_SEEN = 90; // metres
constexpr float OPEN = 0.45f;     // to the sky: the gables are of glass
constexpr Vector3 BOUNCED{0.24f, 0.19f, 0.13f};

enum Stuff {
    FACADE,
    CONCRETE,
    PANELS,
    FLOOR,
    ROOF_INSIDE,
    ROOF_TOP,
    BLUE,
    RED,
    WOOD,
    DARK_WOOD,
    ALTAR,
    STEEL,
    METAL,
    BRASS,
    FRAME,
    ROOF_EDGE,
    BRICK,
    STONE,
    GLASS,
    LAMP,
    STUFFS
};
constexpr Finish ROWS[STUFFS] = {
    [FACADE] = {{0.93, 0.88, 0.82}, 0.9f, "textures/backstein.jpg", 0.36f},
    [CONCRETE] = {{0.86, 0.85, 0.83}, 0.95f, "textures/beton.jpg", 0.3f, 0, OPEN},
    [PANELS] = {{0.95, 0.82, 0.66}, 0.9f, "textures/bretter.jpg", 0.3f, 0, OPEN},
    [FLOOR] = {{0.9, 0.88, 0.85}, 0.55f, "textures/church/floor_tiles.jpg", 0.25f, 0, OPEN},
    [ROOF_INSIDE] = {{0.92, 0.74, 0.55}, 0.7f, "textures/bretter.jpg", 0.35f, 0, OPEN},
    [ROOF_TOP] = {{0.38, 0.40, 0.45}, 0.8f, "textures/dachpfannen.jpg", 0.3f},
    [BLUE] = {{0.2, 0.27, 0.5}, 0.6f, nullptr, 0, 0, OPEN},
    [RED] = {{0.62, 0.17, 0.13}, 0.7f, nullptr, 0, 0, OPEN},
    [WOOD] = {{0.41, 0.20, 0.12}, 0.6f, "textures/bretter.jpg", 0.17f, 0, OPEN},
    [DARK_WOOD] = {{0.14, 0.09, 0.07}, 0.6f, nullptr, 0, 0, OPEN},
    [ALTAR] = {WHITE, 0.9f, "textures/beton.jpg", 0.5f, 0, OPEN},
    [STEEL] = {{0.2, 0.21, 0.23}, 0.4f, nullptr, 0, 0, OPEN},
    [METAL] = {{0.75, 0.76, 0.78}, 0.25f, nullptr, 0, 0.8f, OPEN},
    [BRASS] = {{0.78, 0.6, 0.25}, 0.3f, nullptr, 0, 0.9f, OPEN},
    [FRAME] = {{0.16, 0.2, 0.3}, 0.5f, nullptr, 0, 0, OPEN},
    [ROOF_EDGE] = {{0.16, 0.2, 0.3}, 0.9f},
    [BRICK] = {{1.15, 0.59, 0.49}, 0.95f, "textures/pflaster.jpg", 0.5f},
    [STONE] = {{0.6, 0.6, 0.57}, 0.95f},
    [GLASS] = {{0.5, 0.66, 0.8, 0.28}, 0.05f, nullptr, 0, 0, OPEN},
    [LAMP] = {{0.95, 0.94, 0.9}, 0.4f, nullptr, 0, 0, OPEN},
};

struct Picture {
    const char* file;
    float width, height, z, above;
};
constexpr Picture PICTURES[] = {{"tapestry", 2.7f, 2.75f, 9.8f, 1.6f}, {"painting1", 1.5f, 2.05f, 3.6f, 1.7f},
    {"painting2", 2.1f, 1.6f, -1, 1.7f}, {"painting3", 1.4f, 2.15f, -5, 1.7f}};

Shared<Material> material_of(Stuff stuff)
{
    Finish finish = ROWS[stuff];
    finish.bounced = BOUNCED;
    Shared<Material> made = material_of(finish);
    if (stuff == GLASS) {
        made->blend = Material::ALPHA;
        made->specular = 0.9f;
    }
    if (stuff == LAMP) {
        made->emission = LAMP_COLOR;
        made->emission_energy = 2;
    }
    if (stuff == GLASS || stuff == ROOF_TOP || stuff == ROOF_INSIDE)
        made->sides = Material::BOTH;
    return made;
}

} // namespace

// Boxes are given by two opposite corners, as on a plan.
struct Church::Works {
    explicit Works(bool is_seen) : batch(is_seen), is_seen(is_seen) {}

    void box(Vector3 low, Vector3 high, Stuff stuff, StaticBatch::Body body = StaticBatch::SOLID)
    {
        batch.add_box(high - low, Transform::at((low + high) * 0.5f), look(stuff), body);
    }
    void add(const Surface& surface, const Transform& place, Stuff stuff) { batch.add(surface, place, look(stuff)); }
    void rod(Vector3 from, Vector3 to, float radius)
    {
        if (const float length = from.distance(to); length > 0.05f)
            add(make_cylinder(radius, radius, length, 6), rod_between(from, to), BRASS);
    }
    StaticBatch::Look look(Stuff stuff)
    {
        if (!is_seen)
            return {};
        if (!materials[stuff])
            materials[stuff] = material_of(stuff);
        if (ROWS[stuff].open == 1)
            return {.material = materials[stuff]};
        return {.material = materials[stuff], .to = INSIDE_SEEN, .shadow_to = HouseMaterials::SHADOWS_TO};
    }

    StaticBatch batch;
    Triangles unseen; // what else is solid
    bool is_seen;
    Shared<Material> materials[STUFFS];
};

Church* Church::add_to(CityModel& city, GameWorld& world)
{
    CityMesh* old = city.child<CityMesh>(MESH_NAME);
    if (!old || old->surface().places.empty()) {
        warn("Kirche '%s' nicht in der Map gefunden.", MESH_NAME);
        return nullptr;
    }
    const BuildingFootprint place = BuildingFootprint::fit(*old, BuildingFootprint::WEST);
    old->set_replaced(true);
    Church& church = world.adopt(Owned<Church>(new Church(place)));
    church._build();
    world.open_ground.enclosed.push_back(
        [&church](Vector3 point, double margin) { return church.contains(point, margin); });
    return &church;
}

Church::Church(const BuildingFootprint& place)
    : Node3D("Church")
    , _depth(place.depth)
    , _width(place.width)
    , _roof{.x = _depth / 2,
          .z = _width / 2,
          .eave = EAVE,
          .ridge = RIDGE,
          .thickness = ROOF_THICKNESS,
          .gable = GABLE_WIDTH / 2,
          .gable_ridge = GABLE_RIDGE}
{
    set_local(place.transform);
}

bool Church::contains(Vector3 point, double margin) const
{
    const Vector3 own = to_local(point);
    return std::fabs(own.x) <= _depth / 2 + margin && std::fabs(own.z) <= _width / 2 + margin;
}

Vector2 Church::door_front(double distance) const
{
    const Vector3 at = to_world({_depth / 2 + 0.4f + float(distance), 0, DOOR_Z});
    return {at.x, at.z};
}

Vector3 Church::altar_point() const { return to_world({-_depth / 2 + 0.4f + 6, 0.46f, 0}); }

void Church::_build()
{
    Works works(has_display());
    works.box({-_depth / 2, 0, -_width / 2}, {_depth / 2, FLOOR_Y, _width / 2}, FLOOR);
    _build_walls(works);
    _build_roof(works);
    _build_entrance(works);
    _build_altar(works);
    _build_pews(works);
    _build_surroundings(works);
    if (works.is_seen) {
        _hang_pictures();
        _hang_sculpture(works);
        _hang_lamps(works);
    }
    works.batch.place_in(*this);
    works.unseen.add(works.batch.solid());
    add<StaticBody>(Shape(works.unseen), WORLD, "Shell");
}

void Church::_build_walls(Works& works)
{
    struct Stretch { // of a side that lies `out` metres from the middle
        bool is_front;
        float out, from, to;
    };
    // Between two distances from its outer face.
    auto layer
        = [&](const Stretch& at, float a, float b, float bottom, float top, Stuff stuff, StaticBatch::Body body) {
              if (top - bottom <= 0.01f)
                  return;
              const float way = at.out < 0 ? -1.f : 1.f, near = std::min(at.out + way * a, at.out + way * b),
                          far = std::max(at.out + way * a, at.out + way * b);
              if (at.is_front)
                  works.box({near, bottom, at.from}, {far, top, at.to}, stuff, body);
              else
                  works.box({at.from, bottom, near}, {at.to, top, far}, stuff, body);
          };
    constexpr float SKIN = 0.08f, LINING = 0.04f;
    constexpr auto THIN_AIR = StaticBatch::THIN_AIR;
    auto piece = [&](const Stretch& at, float low) {
        layer(at, -WALL, 0, low, WALL_TOP, CONCRETE, StaticBatch::SOLID);
        layer(at, 0, SKIN, low, WALL_TOP, FACADE, THIN_AIR);
        const float panels = std::max(low, CONCRETE_TOP), band = WALL_TOP - BAND_HEIGHT;
        layer(at, -WALL - LINING, -WALL, low, CONCRETE_TOP, CONCRETE, THIN_AIR);
        layer(at, -WALL - LINING, -WALL, panels, band, PANELS, THIN_AIR);
        layer(at, -WALL - LINING, -WALL, band, WALL_TOP, BLUE, THIN_AIR);
    };
    const float x = _depth / 2, z = _width / 2;
    piece({true, -x, -z, z}, 0);
    piece({true, x, -z, DOOR_Z - DOOR_WIDTH}, 0);
    piece({true, x, DOOR_Z + DOOR_WIDTH, z}, 0);
    piece({true, x, DOOR_Z - DOOR_WIDTH, DOOR_Z + DOOR_WIDTH}, DOOR_HEIGHT);
    for (float side : {-z, z}) {
        piece({false, side, -x, x}, 0);
        const float pillar = side < 0 ? -16.f : 16.f;
        works.box({-x + WALL, FLOOR_Y, pillar - 0.3f}, {-x + WALL + 0.6f, WALL_TOP, pillar + 0.3f}, RED);
    }
}

float Church::_ceiling(float x, float z) const { return float(_roof.height(x, z)) - ROOF_THICKNESS; }

void Church::_build_roof(Works& works)
{
    const RoofForm::Sides sides = _roof.sides(ROOF_STEP);
    works.batch.add(sides.top, {}, works.look(ROOF_TOP), StaticBatch::SOLID);
    works.batch.add(sides.edge, {}, works.look(ROOF_EDGE), StaticBatch::SOLID);
    // Solid from below, too: under a roof with one side only everybody counts as inside of it and can't stand up.
    works.batch.add(sides.under, {}, works.look(ROOF_INSIDE), StaticBatch::SOLID);
    for (float end : {-1.f, 1.f}) {
        const float x = end * (_depth / 2 - WALL / 2);
        works.add(_roof.gable_pane(x, WALL_TOP), {}, GLASS);
        if (works.is_seen) {
            const HouseMaterials materials(*this, HouseMaterials::OFF);
            works.batch.add(_roof.gable_pane(x, WALL_TOP), {}, materials.far_pane(true, INSIDE_SEEN));
        }
        for (const Box3& bar : _roof.gable_bars(x, WALL_TOP))
            works.box(bar.low, bar.high, FRAME, StaticBatch::THIN_AIR);
    }
}

void Church::_build_entrance(Works& works)
{
    const float front = _depth / 2;
    const HouseDoor::Look look
        = works.is_seen ? HouseDoor::Look{works.look(STEEL), works.look(METAL)} : HouseDoor::Look();
    for (int swing : {1, -1}) {
        auto door = make<HouseDoor>(
            swing > 0 ? "EntranceDoor" : "EntranceDoor2", Vector2{DOOR_WIDTH, DOOR_HEIGHT - FLOOR_Y}, swing, look);
        door->position = {front - WALL / 2, FLOOR_Y, DOOR_Z + float(swing) * DOOR_WIDTH};
        door->rotation.y = float(swing * PI / 2);
        adopt(std::move(door)); // its body is placed where it stands now
    }
    works.box({front - WALL, 0, DOOR_Z - DOOR_WIDTH}, {front + 0.5f, FLOOR_Y, DOOR_Z + DOOR_WIDTH}, STONE);
}

void Church::_build_altar(Works& works)
{
    constexpr struct {
        Vector3 low, high;
        Stuff stuff;
        StaticBatch::Body body;
    } PARTS[] = {
        {{0, 0, -14}, {9, 0.18f, 14}, ALTAR, StaticBatch::SOLID},
        {{0, 0, -12}, {7, ALTAR_FLOOR, 12}, ALTAR, StaticBatch::SOLID},
        {{3.6f, 0.36f, -3.1f}, {5, 1.36f, -0.9f}, ALTAR, StaticBatch::SOLID},
        {{3.4f, 1.36f, -3.3f}, {5.2f, 1.42f, -0.7f}, ALTAR, StaticBatch::THIN_AIR},
        {{4.6f, 0.36f, 5.8f}, {5.3f, 1.56f, 6.4f}, WOOD, StaticBatch::SOLID},
        {{4.45f, 1.56f, 5.65f}, {5.45f, 1.64f, 6.55f}, WOOD, StaticBatch::THIN_AIR},
        {{1.93f, 0.36f, 8.23f}, {2.07f, 2.66f, 8.37f}, DARK_WOOD, StaticBatch::SOLID},
        {{1.94f, 1.96f, 7.85f}, {2.06f, 2.08f, 8.75f}, DARK_WOOD, StaticBatch::THIN_AIR},
    };
    const Vector3 back{-_depth / 2 + WALL, 0, 0};
    for (const auto& part : PARTS)
        works.box(back + part.low, back + part.high, part.stuff, part.body);
}

void Church::_hang_pictures()
{
    for (const Picture& picture : PICTURES) {
        const Shared<Material> paint = material_of(Finish{.color = WHITE, .open = OPEN, .bounced = BOUNCED});
        paint->picture = Texture::load(format("textures/church/%s.jpg", picture.file));
        MeshInstance& canvas = add<MeshInstance>("Bild", share<Mesh>(make_plate(picture.width, picture.height)));
        canvas.material = paint;
        canvas.position = {-_depth / 2 + WALL + 0.06f, ALTAR_FLOOR + picture.above + picture.height / 2, picture.z};
        canvas.rotation.y = float(PI / 2);
        canvas.to = INSIDE_SEEN;
    }
}

void Church::_build_pews(Works& works)
{
    constexpr float MIDDLES[] = {-3.1f, 3.1f, -9.5f, -12.7f, -15.9f, 9.5f, 12.7f, 15.9f}, HALF = BENCH_LENGTH / 2;
    for (int row = 0; row < BENCH_ROWS; ++row)
        for (float z : MIDDLES) {
            const float x = PEW_FIRST_X - BENCH_ROW_SPACING * float(row);
            auto board = [&](Vector3 low, Vector3 high) {
                works.box(Vector3{x, 0, z} + low, Vector3{x, 0, z} + high, WOOD, StaticBatch::THIN_AIR);
            };
            board({-0.25f, 0.42f, -HALF}, {0.25f, 0.48f, HALF});
            board({0.2f, 0.48f, -HALF}, {0.27f, 1, HALF}); // on the door side: who sits there looks at the altar
            for (float end : {-HALF, HALF - 0.06f})
                board({-0.25f, FLOOR_Y, end}, {0.27f, 0.95f, end + 0.06f});
            works.unseen.add_box({0.52f, 0.9f, BENCH_LENGTH}, Transform::at({x + 0.01f, 0.5f, z}));
        }
}

void Church::_hang_sculpture(Works& works)
{
    constexpr Vector3 BALLS[] = {{-3, 8, 0}, {2, 7.2f, 9}, {2, 7.2f, -9}, {-9, 7.6f, 6}, {-9, 7.6f, -6}, {8, 6.8f, 0}};
    constexpr int JOINED[][2] = {{0, 1}, {0, 2}, {0, 3}, {0, 4}, {1, 5}, {2, 5}, {3, 4}, {1, 2}};
    for (const Vector3& ball : BALLS) {
        works.add(make_sphere(0.28f), Transform::at(ball), BRASS);
        works.rod(ball, {ball.x, _ceiling(ball.x, ball.z), ball.z}, 0.02f);
    }
    for (const auto& [from, to] : JOINED)
        works.rod(BALLS[from], BALLS[to], 0.015f);
}

void Church::_hang_lamps(Works& works)
{
    for (float x : {4.f, -8.f})
        for (float z : {0.f, 16.f, -16.f}) {
            const float high = std::min(6.5f, _ceiling(x, z) - 0.5f);
            works.add(make_sphere(0.2f, 16, 8), Transform::at({x, high, z}), LAMP);
            works.rod({x, high, z}, {x, _ceiling(x, z), z}, 0.02f);
            PointLight& lamp = add<PointLight>("Lampe");
            lamp.position = {x, high, z};
            lamp.color = LAMP_COLOR;
            lamp.energy = 0.9f;
            lamp.range = 18;
            lamp.fade_from = INSIDE_SEEN / 2;
            lamp.room = Box3({-_depth / 2 - x, -7, -_width / 2 - z}, {_depth / 2 - x, 7, _width / 2 - z});
        }
}

void Church::_build_surroundings(Works& works)
{
    const float front = _depth / 2;
    works.box({front + 0.5f, 0, 8}, {front + 7.5f, 0.05f, 19}, BRICK, StaticBatch::THIN_AIR);
    works.box({front + 3.32f, 0, 7.32f}, {front + 3.68f, 5.2f, 7.68f}, DARK_WOOD);
    works.box({front + 3.33f, 3.7f, 5.1f}, {front + 3.67f, 4.15f, 9.9f}, DARK_WOOD, StaticBatch::THIN_AIR);
    works.box({front + 2.4f, 0, 16.8f}, {front + 3.6f, 0.8f, 18}, STONE);
    works.unseen.add_box({1.4f, 1.9f, 14}, Transform::at({front + 1.5f, 0.95f, -10}));
    if (!works.is_seen)
        return;
    ModelCopies plants(true);
    for (float z = -15.25f; z < -3; z += 3.5f)
        plants.add("Strauch/Hedge-01.glb", Transform::of({front + 1.5f, 0, z}, {0, float(PI / 2), 0}, {0.95f, 1.5f, 2}),
            {.vegetation = 2});
    plants.add(
        "Strauch/Bush-02.glb", Transform::of({front + 3, 0.72f, 17.4f}, {}, {0.55f, 0.75f, 0.55f}), {.vegetation = 2});
    plants.place_in(*this);
    Label3D& sign = add<Label3D>("Schild", SIGN_TEXT);
    sign.size = 48;
    sign.facing = Label3D::FIXED;
    sign.is_lit = true;
    sign.metres_per_pixel = 0.0075f;
    sign.color = {0.85, 0.85, 0.8};
    sign.position = {front + 3.69f, 3.93f, 7.5f};
    sign.rotation.y = float(PI / 2);
}

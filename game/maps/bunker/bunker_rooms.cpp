#include "game/maps/bunker/bunker_rooms.h"

#include "base/color_text.h"
#include "base/random.h"
#include "game/core/map_object.h"
#include "game/maps/bunker/bunker_furniture.h"
#include "game/maps/bunker/bunker_materials.h"
#include "game/maps/bunker/bunker_plan.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/camera.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float WALL = 0.2f, SLAB = 0.2f, PILLAR = 0.5f, COVER_HEIGHT = 1.2f;
constexpr float WALL_SHADE_BOTTOM = 0.78f, SHADE_X = 0.93f, SHADE_Z = 0.86f; // baked, for rooms without sunlight
constexpr float CORNER_WIDTH = 0.45f, CORNER_STRENGTH = 0.22f;
constexpr Color BLACKLIGHT_TINT{0.42, 0.22, 1.0};
constexpr Color GLOW_COLORS[] = {{0.2, 1.0, 0.9}, {1.0, 0.2, 0.8}, {0.6, 1.0, 0.2}, {1.0, 0.85, 0.2}};

struct Opening {
    float width, bottom, top;
};
constexpr Opening DOOR{1.1f, 0, 2.1f}, WINDOW{1.4f, 1.0f, 2.0f}, OUTER_DOOR{1.4f, 0, 2.2f};

// The lamp of the room that will not last the night.
class FlickeringPanel : public MeshInstance {
public:
    FlickeringPanel(Vector3 size, Shared<Material> lit, Shared<Material> dark)
        : MeshInstance("Flackerlicht", share<Mesh>(make_box(size)))
        , _lit(std::move(lit))
        , _dark(std::move(dark))
    {
        shadow = NONE;
    }

    void frame(double seconds) override
    {
        _left -= seconds;
        if (_left > 0)
            return;
        const bool is_dark = _random.chance(0.35);
        _left = is_dark ? _random.real(0.03, 0.12) : _random.real(0.2, 2.5);
        material = is_dark ? _dark : _lit;
    }

private:
    Shared<Material> _lit, _dark;
    Random _random;
    double _left = 0;
};

// Holds a room's furniture. Walls hide it from everywhere else, which the renderer can't know.
class Furniture : public Node3D {
public:
    explicit Furniture(const BunkerRoom& room) : Node3D("Einrichtung"), _rect(room.rect), _floor(room.floor()) {}

    void frame(double) override
    {
        constexpr double THROUGH_DOORS = 8;
        const Camera* camera = has_display() ? current_camera(tree()) : nullptr;
        if (!camera)
            return;
        const Vector3 eye = camera->world_position();
        is_shown = eye.y > _floor - 0.5f && eye.y < _floor + STOREY && eye.x > _rect.x - THROUGH_DOORS
            && eye.x < _rect.right() + THROUGH_DOORS && eye.z > _rect.y - THROUGH_DOORS
            && eye.z < _rect.bottom() + THROUGH_DOORS;
    }

private:
    Rect _rect;
    float _floor;
};

class RoomBuilder {
public:
    RoomBuilder(const BunkerRoom& room, MapParts& parts)
        : _room(room)
        , _parts(parts)
        , _tint(room.is_blacklight ? BLACKLIGHT_TINT : WHITE)
        , _wall(BunkerUse::of(room).wall)
    {
    }

    void build()
    {
        BunkerPlan plan(_room);
        _slab(BunkerUse::of(_room).floor, -SLAB, 0);
        _slab("ceiling", _room.height, _room.height + SLAB);
        _outer_walls();
        for (const BunkerPlan::Wall& wall : plan.walls)
            _inner_wall(wall);
        for (Vector2 pillar : plan.pillars)
            _box(_wall, lifted(pillar, 0), {PILLAR, _room.height, PILLAR}, true);
        DungeonKit kit(_parts.map.add<Furniture>(_room));
        kit.layers = _room.layer();
        furnish_bunker_room(_room, plan, kit);
        kit.place();
        if (!_parts.is_seen)
            return;
        _panels();
        if (_room.is_blacklight)
            _glow_strips(plan);
    }

private:
    // `foot` is the middle of its lower side, above the room's floor.
    void _box(const char* material, Vector3 foot, Vector3 size, bool has_gradient)
    {
        if (size.x <= 0 || size.y <= 0 || size.z <= 0)
            return;
        Transform middle = Transform::at(foot + Vector3{0, _room.floor() + size.y / 2, 0});
        _parts.solid.add_box(size, middle);
        if (!_parts.is_seen)
            return;
        Surface box = make_box(size);
        box.colors.resize(box.places.size());
        for (std::size_t i = 0; i < box.places.size(); ++i) {
            float height = foot.y + size.y / 2 + box.places[i].y;
            float shade = _room.light;
            if (has_gradient)
                shade *= static_cast<float>(mix(WALL_SHADE_BOTTOM, 1, clamp(height / _room.height, 0.0f, 1.0f)));
            shade *= std::abs(box.normals[i].x) > 0.5f ? SHADE_X : std::abs(box.normals[i].z) > 0.5f ? SHADE_Z : 1;
            shade = std::pow(shade, 1 / 2.2f); // a share of light, told as a colour
            box.colors[i] = Color{_tint.r * shade, _tint.g * shade, _tint.b * shade};
        }
        _parts.seen.add(box, middle,
            {.material = bunker_material(_parts.map, material), .shadow = Visual::NONE, .layers = _room.layer()});
    }

    void _slab(const char* material, float bottom, float top)
    {
        Vector2 middle = _room.rect.centre();
        _box(material, lifted(middle, bottom),
            {static_cast<float>(_room.rect.width), top - bottom, static_cast<float>(_room.rect.height)}, false);
    }

    // Along x or z. Pieces that stand on the floor reach a little further, so that corners are closed.
    void _piece(Vector2 from, Vector2 to, float bottom, float top, bool is_post = true)
    {
        double length = (to - from).length();
        if (length < 0.01)
            return;
        bool is_along_x = std::abs(to.x - from.x) > std::abs(to.y - from.y);
        float reach = static_cast<float>(length) + (is_post ? WALL : 0);
        Vector2 middle = (from + to) / 2;
        Vector3 size{is_along_x ? reach : WALL, top - bottom, is_along_x ? WALL : reach};
        _box(_wall, lifted(middle, bottom), size, true);
        if (is_post && _parts.is_seen)
            for (double side : {-1.0, 1.0}) {
                if (bottom == 0)
                    _corner(from, to, side, 0.012f, UP);
                if (top == _room.height)
                    _corner(from, to, side, _room.height - 0.012f, -UP);
            }
    }

    // Where walls meet floor and ceiling it is darker.
    void _corner(Vector2 from, Vector2 to, double side, float height, Vector3 normal)
    {
        Vector2 along = (to - from) / (to - from).length(), out = Vector2{-along.y, along.x} * side;
        auto at = [&](Vector2 point, double way) {
            Vector2 place = point + out * way;
            return lifted(place, _room.floor() + height);
        };
        Vector3 inner[2] = {at(from, WALL / 2), at(to, WALL / 2)};
        Vector3 outer[2] = {at(from, WALL / 2 + CORNER_WIDTH), at(to, WALL / 2 + CORNER_WIDTH)};
        Surface strip;
        strip.add_quad(inner[0], inner[1], outer[1], outer[0]);
        const Color dark = BLACK.alpha(CORNER_STRENGTH), clear = BLACK.alpha(0);
        strip.colors = {dark, dark, clear, clear};
        strip.normals.assign(4, normal);
        _parts.seen.add(strip, {},
            {.material = bunker_material(_parts.map, "corner"), .shadow = Visual::NONE, .layers = _room.layer()});
    }

    void _wall_with(Vector2 from, Vector2 to, Vector2 middle, const Opening& opening)
    {
        Vector2 half = (to - from) / (to - from).length() * (opening.width / 2);
        _piece(from, middle - half, 0, _room.height);
        _piece(middle + half, to, 0, _room.height);
        _piece(middle - half, middle + half, opening.top, _room.height, false);
        if (opening.bottom > 0)
            _piece(middle - half, middle + half, 0, opening.bottom, false);
    }

    void _outer_walls()
    {
        for (BunkerRoom::Side side : {BunkerRoom::NORTH, BunkerRoom::SOUTH, BunkerRoom::WEST, BunkerRoom::EAST}) {
            const Rect& rect = _room.rect;
            bool is_along_x = side == BunkerRoom::NORTH || side == BunkerRoom::SOUTH;
            Vector2 from = side == BunkerRoom::SOUTH ? Vector2{rect.x, rect.bottom()}
                : side == BunkerRoom::EAST           ? Vector2{rect.right(), rect.y}
                                                     : rect.position();
            // A little inwards: neighbours share this line, and both walls would flicker through each other.
            const Vector2 inwards = BunkerRoom::direction(side) * -0.006;
            from = from + inwards;
            const float wider = side == BunkerRoom::SOUTH || side == BunkerRoom::EAST ? 0.02f : 0; // so would doorways
            Vector2 end = from + (is_along_x ? Vector2{rect.width, 0} : Vector2{0, rect.height});
            for (const BunkerRoom::Door& door : _room.doors) {
                if (door.side != side)
                    continue;
                const Vector2 half = (end - from) / (end - from).length() * ((OUTER_DOOR.width + wider) / 2);
                const Vector2 middle = door.at + inwards;
                _piece(from, middle - half, 0, _room.height);
                _piece(middle - half, middle + half, OUTER_DOOR.top + wider, _room.height, false);
                from = middle + half;
            }
            _piece(from, end, 0, _room.height);
        }
    }

    void _inner_wall(const BunkerPlan::Wall& wall)
    {
        auto [from, to] = BunkerPlan::line_of(_room, wall);
        switch (wall.kind) {
        case BunkerPlan::SOLID: _piece(from, to, 0, _room.height); break;
        case BunkerPlan::COVER: _piece(from, to, 0, COVER_HEIGHT); break;
        case BunkerPlan::DOOR: _wall_with(from, to, (from + to) / 2, DOOR); break;
        case BunkerPlan::WINDOW: _wall_with(from, to, (from + to) / 2, WINDOW); break;
        }
    }

    void _panels()
    {
        constexpr double STEP = 2.4, RASTER = 0.6;
        Random random(static_cast<std::uint64_t>(static_cast<std::uint32_t>(_room.seed + 13)));
        int columns = static_cast<int>((_room.rect.width - RASTER) / STEP);
        int rows = static_cast<int>((_room.rect.height - RASTER) / STEP);
        if (_room.light < 0.3f || _room.is_blacklight)
            return;
        auto first
            = [&](double middle, int count) { return nearest((middle - (count - 1) * STEP / 2) / RASTER) * RASTER; };
        Vector2 start{first(_room.rect.centre().x, columns), first(_room.rect.centre().y, rows) + RASTER / 2};
        const int flickering = random.whole(0, columns * rows - 1);
        for (int column = 0; column < columns; ++column)
            for (int row = 0; row < rows; ++row) {
                bool is_lit = random.whole(0, 99) >= 8;
                Vector3 at{static_cast<float>(start.x + column * STEP), _room.floor() + _room.height - 0.01f,
                    static_cast<float>(start.y + row * STEP)};
                const Vector3 size{1.2f, 0.02f, 0.6f};
                if (is_lit && column * rows + row == flickering) {
                    _parts.map
                        .add<FlickeringPanel>(
                            size, bunker_material(_parts.map, "panel"), bunker_material(_parts.map, "panel_off"))
                        .position
                        = at;
                    continue;
                }
                _parts.seen.add_box(size, Transform::at(at),
                    {.material = bunker_material(_parts.map, is_lit ? "panel" : "panel_off"),
                        .shadow = Visual::NONE,
                        .layers = _room.layer()});
            }
    }

    void _glow_strips(const BunkerPlan& plan)
    {
        Random random(static_cast<std::uint64_t>(static_cast<std::uint32_t>(_room.seed + 29)));
        for (const BunkerPlan::Wall& wall : plan.walls) {
            if (wall.kind != BunkerPlan::SOLID || random.whole(0, 99) >= 45)
                continue;
            auto [from, to] = BunkerPlan::line_of(_room, wall);
            auto height = static_cast<float>(random.real(0.4, 2.2)), length = static_cast<float>(random.real(0.8, 2.5));
            Color color = GLOW_COLORS[random.whole(0, 3)];
            Vector2 middle = (from + to) / 2;
            bool is_along_x = wall.side == 1;
            _parts.seen.add_box({is_along_x ? length : 0.22f, 0.07f, is_along_x ? 0.22f : length},
                Transform::at(lifted(middle, _room.floor() + height)),
                {.material = bunker_material(_parts.map, "neon"),
                    .tint = color,
                    .shadow = Visual::NONE,
                    .layers = _room.layer()});
        }
    }

    const BunkerRoom& _room;
    MapParts& _parts;
    Color _tint;
    const char* _wall;
};

void build_room(const Record& object, MapParts& parts, float)
{
    BunkerRoom room(object);
    RoomBuilder(room, parts).build();
}

void build_neon(const Record& object, MapParts& parts, float lift)
{
    if (!parts.is_seen)
        return;
    Vector2 from = point_of(object), to = end_of(object), way = to - from;
    double length = std::min(way.length(), 200.0);
    if (!(length > 0.01))
        return;
    float height = lift + static_cast<float>(object.number("height", 2.2));
    Color color = color_of(object.text("color"), {0.133, 0.902, 1});
    auto at = [&](double share) {
        Vector2 point = from + way * share;
        return lifted(point, height);
    };
    auto yaw = static_cast<float>(std::atan2(way.x, way.y));
    parts.seen.add_box({0.05f, 0.05f, static_cast<float>(length)}, Transform::of(at(0.5), {0, yaw, 0}, {1, 1, 1}),
        {.material = bunker_material(parts.map, "neon"), .tint = color, .shadow = Visual::NONE});
    int count = std::max(static_cast<int>(std::ceil(length / 5)), 1);
    for (int i = 0; i < count; ++i) {
        PointLight& light = parts.map.add<PointLight>("Neonlicht");
        light.position = at((i + 0.5) / count);
        light.color = color;
        light.layers = BunkerRoom::room_layer((from + to) / 2, clamp(object.whole("stock"), -2, 0)) | 1;
        light.energy = 1.4f;
        light.range = 9;
        light.fade_from = 26;
        light.fade = 6;
    }
}

} // namespace

const std::initializer_list<PropKind> BUNKER_PROPS = {
    {"bunker_neon", build_neon},
    {"bunker_raum", build_room},
};

#include "game/maps/city/facade_styles.h"

#include "base/color_text.h"
#include "base/hash.h"
#include "files/content.h"
#include "files/json.h"
#include "game/core/game_world.h"
#include "game/core/map_object.h"
#include "game/maps/city/facade_materials.h"
#include "game/maps/city/front_doors.h"
#include "game/maps/city/house_extras.h"
#include "game/maps/city/roof_builder.h"
#include "game/maps/city/town_paints.h"
#include "game/maps/town/city_model.h"
#include "game/maps/town/leaf_fall.h"
#include "game/maps/town/map_materials.h"
#include "math/placing.h"
#include "math/squares.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "render/outlook.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <optional>

namespace {

constexpr double CELL = 64;       // walls and roofs of a square this wide are one mesh each
constexpr float LEAST_HEIGHT = 2; // of a building
constexpr float MOST_WIDTH = 150;

// Nobody lives in the school: it has no balconies, and on the wall towards its yard the children have painted.
constexpr std::string_view SCHOOL = "Schule_Haupt";

struct Building {
    const CityMesh* mesh;
    BuildingLook look;
    TurnedRect footprint;
    double seed; // 0 to 1
    int street;  // whose paints it has
    bool is_brick;
    Color wood; // of doors
    const FrontDoor* door;

    bool is_shop() const { return door && door->is_shop; }
    bool is_garage() const { return door && look.style->name == std::string_view("garage"); } // for a car
    const char* walls() const                                                                 // a switch of facade.glsl
    {
        const std::string_view name = look.style->name;
        return name == "garage" || name == "gewerbe" ? "PLAIN" : is_brick ? "BRICK" : "";
    }
    Woodwork woodwork() const
    {
        const FacadeStyle& style = *look.style;
        const double taste = std::fmod(seed * 37, 1); // art/town/gables.py knows it, too
        if (is_garage())
            return GATE;
        if (style.window.x <= 0 || style.has_bands || style.name == std::string_view("gewerbe")
            || mesh->name() == SCHOOL)
            return NO_WOODWORK;
        const bool can_be_timbered = !is_brick && style.boards <= 0 && mesh->box().size().y < 10;
        return taste < 0.38 && can_be_timbered ? BEAMS : taste < 0.8 ? SHUTTERS : NO_WOODWORK;
    }
    float facade() const { return facade_number(int(look.style - all_facade_styles().data()), street); }
};

struct Pieces {
    std::map<std::string, Surface> walls; // by their switches
    Surface roofs;
    std::vector<HidingWalls::Wall> hiding;
};

// Many houses of the north are brick, which the table of styles doesn't know. So are the outbuildings behind them, but
// not their garages. The town's plan knows, too, which ones (art/town/colours.py).
bool is_brick(const BuildingLook& look, const TurnedRect& footprint, double seed, const StreetPaints& street)
{
    constexpr double GARAGE_AREA = 20;
    const std::string_view style = look.style->name;
    const bool is_outbuilding = style == "garage" && 4 * footprint.half.x * footprint.half.y > GARAGE_AREA;
    return (style == "putz" && seed < street.brick_houses) || (style == "rosa" && seed < 0.25)
        || (is_outbuilding && seed < 0.7);
}

// Sheds have a painted one in a long side.
std::optional<Vector2> door_of(const Building& building)
{
    if (building.door)
        return building.door->place;
    if (building.look.style->window.x > 0)
        return {};
    const Outline& outline = building.mesh->outline();
    Vector2 door;
    double longest = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
        if (const double length = (b - a).length(); length > longest + 0.01) {
            longest = length;
            door = a + (b - a) * 0.35;
        }
    }
    return door;
}

// Where a wall meets `place`, in metres from its start; -9 elsewhere.
float place_on(Vector2 a, Vector2 b, Vector2 place)
{
    const Vector2 along = (b - a) / (b - a).length(), way = place - a;
    const double u = dot(way, along), off = way.x * along.y - way.y * along.x;
    return std::abs(off) < 0.3 && u > 0 && u < (b - a).length() ? float(u) : -9;
}

// An outer wall, with the numbers that facade.glsl asks for.
struct OuterWall {
    Vector2 a, b;
    Color color;
    FourFloats numbers, more;

    Vector2 out() const { return Vector2{(b - a).y, -(b - a).x} / (b - a).length(); }
    void add_to(Surface& surface, float low, float high) const
    {
        _add_part_to(surface, a, b, {0, low}, {numbers.x, high});
    }
    // No higher and wider than it needs to be: each of its pixels costs time, seen or not.
    void add_woodwork_to(Surface& wood, Woodwork kind, const FacadeStyle& style, float low) const
    {
        constexpr float BEFORE = 0.025f, EAVES = 0.17f, GATE_WIDE = 2.7f, GATE_HIGH = 2.3f, STOREY = 2.8f, SILL = 0.9f;
        const float length = numbers.x, eaves = numbers.y, top = SILL + float(style.window.y) + 0.085f;
        float from = 0, to = length, high = eaves - (more.z > 0.5f ? 0 : EAVES);
        if (kind == GATE) {
            from = std::max(numbers.z - GATE_WIDE / 2, from);
            to = std::min(numbers.z + GATE_WIDE / 2, to);
            high = GATE_HIGH;
        } else {
            low = std::max(low, SILL - 0.12f);
            if (kind == SHUTTERS)
                high = std::floor((eaves - top) / STOREY) * STOREY + top;
        }
        if (high <= low)
            return;
        OuterWall part = *this;
        part.more.w = float(kind);
        const Vector2 along = (b - a) / (b - a).length(), start = a + out() * BEFORE;
        part._add_part_to(wood, start + along * from, start + along * to, {from, low}, {to, high});
    }
    // The ground before it, where its windows and the lamp above its door shine.
    void add_light_to(Surface& lights) const
    {
        constexpr float REACH = 6, HIGH = GROUND_Y + 0.09f; // above pavements
        const Vector2 far = out() * REACH;
        lights.add_quad(lifted(a + far, HIGH), lifted(b + far, HIGH), lifted(b, HIGH), lifted(a, HIGH));
        _finish(lights, {{0, REACH}, {numbers.x, REACH}, {numbers.x, 0}, {0, 0}});
    }

    void add_shade_to(Surface& shades) const
    {
        constexpr float REACH = 1.8f, HIGH = GROUND_Y + 0.08f;
        const Vector2 far = out() * REACH, aside = (b - a) / (b - a).length() * REACH, from = a - aside, to = b + aside;
        shades.add_quad(lifted(from + far, HIGH), lifted(to + far, HIGH), lifted(to, HIGH), lifted(from, HIGH));
        const float end = numbers.x + REACH;
        _finish(shades, {{-REACH, REACH}, {end, REACH}, {end, 0}, {-REACH, 0}});
    }

private:
    // From `a` to `b`; `low` and `high` are its corners on the wall.
    void _add_part_to(Surface& surface, Vector2 a, Vector2 b, TexturePlace low, TexturePlace high) const
    {
        surface.add_quad(lifted(b, GROUND_Y + low.v), lifted(b, GROUND_Y + high.v), lifted(a, GROUND_Y + high.v),
            lifted(a, GROUND_Y + low.v), color);
        _finish(surface, {{high.u, low.v}, {high.u, high.v}, {low.u, high.v}, low});
    }
    void _finish(Surface& surface, std::initializer_list<TexturePlace> places) const
    {
        std::copy(places.begin(), places.end(), surface.texture_places.end() - 4);
        surface.extra[0].insert(surface.extra[0].end(), 4, numbers);
        surface.extra[1].insert(surface.extra[1].end(), 4, more);
    }
};

void add_walls(const Building& building, const TownRoof* roof, Pieces& pieces)
{
    constexpr float GROUND_FLOOR = 2.8f;
    const std::optional<Vector2> door = door_of(building);
    const Outline& outline = building.mesh->outline();
    const float eaves = building.mesh->box().high.y - GROUND_Y;
    const FacadeStyle& style = *building.look.style;
    const std::vector<Passage>& passages = building.mesh->passages();
    const bool is_shop = building.is_shop() && eaves > GROUND_FLOOR;
    const Woodwork woodwork = building.woodwork();
    Surface walls, shops, wood;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()], along = b - a;
        const auto length = float(along.length());
        const bool is_below_gable
            = roof && roof->shape == FacadeStyle::GABLE && std::abs(dot(along, roof->along)) < 0.5 * length;
        OuterWall wall{a, b, building.look.wall,
            {length, eaves, door ? place_on(a, b, *door) : -9, float(building.seed)},
            {building.facade(), building.is_garage() ? -1.0f : float(style.columns(length)),
                is_below_gable ? 1.0f : 0.0f, is_shop ? 1.0f : 0.0f}};
        if (wall.more.y > 0 && length > 3)
            wall.add_light_to(pieces.walls["LIGHT_BELOW"]);
        wall.add_shade_to(pieces.walls["SHADE_BELOW"]);
        wall.more.w = building.is_brick;
        if (is_shop) {
            wall.add_to(shops, 0, GROUND_FLOOR);
            wall.numbers.z = -9; // no door further up
        }
        wall.add_to(walls, is_shop ? GROUND_FLOOR : 0, eaves);
        if (woodwork == GATE ? wall.numbers.z > 0 : woodwork && wall.more.y > 0)
            wall.add_woodwork_to(wood, woodwork, style, is_shop ? GROUND_FLOOR : 0);
    }
    for (const Passage& passage : passages)
        for (Surface* surface : {&walls, &shops, &wood})
            passage.cut(*surface, building.mesh->box().low.y);
    pieces.walls[building.walls()].add(walls, {});
    if (!wood.places.empty())
        pieces.walls["WOODWORK"].add(wood, {});
    if (is_shop)
        pieces.walls["SHOP"].add(shops, {});
}

void add_flat_roof(const Building& building, Pieces& pieces)
{
    const Outline& outline = building.mesh->outline();
    const float top = building.mesh->box().high.y;
    std::vector<int> corners;
    if (!triangulate(outline, corners))
        return;
    const auto first = std::uint32_t(pieces.roofs.places.size());
    for (Vector2 p : outline) {
        pieces.roofs.places.push_back(lifted(p, top));
        pieces.roofs.normals.push_back(UP);
        pieces.roofs.texture_places.push_back({0.02f, 0.02f});
        pieces.roofs.colors.push_back(building.look.roof.darkened(0.1)); // the picture is light there
    }
    const bool turns = signed_area(outline) < 0;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
        for (int k : {0, turns ? 2 : 1, turns ? 1 : 2})
            pieces.roofs.indices.push_back(first + std::uint32_t(corners[i + k]));
}

void add_mural(const Building& school, const DoorFittings& fittings, StaticBatch& trim)
{
    const Outline& outline = school.mesh->outline();
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()], along = (b - a) / (b - a).length();
        if (along.y > -0.7)
            continue;
        const double length = (b - a).length();
        const int columns = school.look.style->columns(length); // it hides whole windows
        Surface paint = make_plate(float(length / columns * (columns % 2 ? 3 : 4)), 5.4f);
        for (TexturePlace& corner : paint.texture_places)
            corner.v = 0.5f + 0.5f * corner.v;
        paint.material = fittings.signs;
        trim.add(paint,
            upright_facing(
                {float(along.y), 0, -float(along.x)}, lifted((a + b) * 0.5 + Vector2{along.y, -along.x} * 0.03, 2.95f)),
            {.shadow = Visual::NONE, .to = 200, .fade = 20});
    }
}

// Halls and garages have large walls with nothing on them: on some the town's artist has been (art/objects/murals.py).
class WallPictures {
public:
    WallPictures(const Building& building, const Shared<Material>& paint, StaticBatch& trim)
        : _building(building)
        , _paint(paint)
        , _trim(trim)
    {
    }

    template<class IsFree>
    void add(const IsFree& is_free) const
    {
        const Outline& outline = _building.mesh->outline();
        const float eaves = _building.mesh->box().high.y - GROUND_Y;
        const bool is_hall = _building.look.style->window.x > 0;
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()], along = (b - a) / (b - a).length();
            const auto length = float((b - a).length());
            const double chance = std::fmod(_building.seed * 71 + double(i) * 0.387, 1);
            const Vector2 out{along.y, -along.x}, middle = (a + b) * 0.5;
            if (chance > (is_hall ? 0.8 : 0.6) || !is_free(middle + out * 1.5) || !is_free(middle + out * 5.0))
                continue;
            const int number = int(_building.seed * 10007) + int(i) * 3;
            if (is_hall)
                _add_to_hall(a, along, length, eaves, number);
            else if (const float wide = std::min(length - 0.7f, 2 * eaves - 1.75f);
                     wide > 2 && eaves > 2.3f && door_on(a, b) < 0)
                _hang(a + along * (length / 2), out, {wide, wide / 2}, eaves / 2 + 0.06f, number, 120);
        }
    }

private:
    float door_on(Vector2 a, Vector2 b) const
    {
        const std::optional<Vector2> door = door_of(_building);
        return door ? place_on(a, b, *door) : -9;
    }

    // In a row where its wall is widest between windows, and not above doors and gates.
    void _add_to_hall(Vector2 a, Vector2 along, float length, float eaves, int number) const
    {
        constexpr float STOREY = 2.8f, SILL = 0.9f, EDGE = 0.1f, LEAST = 1.3f, MOST = 3, APART = 0.4f, GATE = 3.6f;
        const float window = float(_building.look.style->window.y);
        float from = 0, tall = 0;
        for (float low = SILL + window; low < eaves; low += STOREY) { // above each row of windows
            const bool has_next = low + STOREY + 0.085f < eaves;
            const float bottom = low + EDGE, top = has_next ? low + STOREY - window - EDGE : eaves - 0.3f;
            if ((bottom > STOREY || !_building.is_shop()) && top - bottom > tall + 0.1f) {
                from = bottom;
                tall = std::min(top - bottom, MOST);
            }
        }
        const float wide = 2 * tall, door = door_on(a, a + along * length);
        const int count = std::min(int((length - 1.5f) / (wide + APART)), 4);
        for (int i = 0; i < count && tall > LEAST; ++i) {
            const float at = 0.75f + (float(i) + 0.5f) * (wide + APART);
            if (door < 0 || std::abs(at - door - 2) > wide / 2 + GATE)
                _hang(a + along * at, {along.y, -along.x}, {wide, tall}, from + tall / 2, number + i, 300);
        }
    }

    void _hang(Vector2 place, Vector2 out, Vector2 size, float high, int number, float to) const
    {
        constexpr int ROWS = 4; // of two pictures each
        Surface picture = make_plate(float(size.x), float(size.y));
        for (TexturePlace& corner : picture.texture_places)
            corner = {(corner.u + float(number % 2)) / 2, (corner.v + float(number / 2 % ROWS)) / ROWS};
        picture.material = _paint;
        _trim.add(picture, upright_facing(lifted(out, 0), lifted(place + out * 0.03, GROUND_Y + high)),
            {.shadow = Visual::NONE, .to = to, .fade = 20});
    }

    const Building& _building;
    const Shared<Material>& _paint;
    StaticBatch& _trim;
};

// A low edge round flat roofs.
void add_parapet(const Building& building, StaticBatch& trim)
{
    const Outline& outline = building.mesh->outline();
    const float top = building.mesh->box().high.y;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        Vector2 a = outline[i], b = outline[(i + 1) % outline.size()], along = b - a, middle = (a + b) * 0.5;
        float turn = float(-std::atan2(along.y, along.x));
        trim.add_box({float(along.length()) + 0.06f, 0.2f, 0.06f},
            Transform::of(lifted(middle, top + 0.1f), {0, turn, 0}),
            {.tint = building.look.roof.mixed(WHITE, 0.25), .shadow = Visual::NONE, .to = 240, .fade = 15});
    }
}

// The wing of a house ends inside the roof of the main part.
void run_into_neighbours(std::vector<TownRoof>& roofs, const std::vector<Building>& buildings)
{
    for (TownRoof& roof : roofs) {
        if (roof.shape != FacadeStyle::GABLE || roof.buildings.size() != 1)
            continue;
        for (int end : {-1, 1}) {
            Vector2 tip = roof.centre + roof.along * (end * (roof.length / 2 + 0.2 - ROOF_OVERHANG));
            for (const TownRoof& other : roofs) {
                if (&other == &roof || other.span < roof.span
                    || std::abs(other.centre.x - tip.x) + std::abs(other.centre.y - tip.y) > 40)
                    continue;
                double parallel = other.along.x * roof.along.x + other.along.y * roof.along.y;
                bool is_inside = false;
                for (int number : other.buildings)
                    is_inside = is_inside || contains(buildings[std::size_t(number)].mesh->outline(), tip);
                if (!is_inside || std::abs(parallel) > 0.3)
                    continue;
                double more = other.span / 2 - ROOF_OVERHANG;
                roof.length += more;
                roof.centre = roof.centre + roof.along * (end * more / 2);
                break;
            }
        }
    }
}

// `object` is what the map says about this one, if anything.
RoofWish roof_wish(const Building& building, const Record& object)
{
    const CityMesh& mesh = *building.mesh;
    RoofWish wish{.points = mesh.outline(),
        .footprint = building.footprint,
        .bounds = bounds_of(mesh.outline()),
        .top = mesh.box().high.y,
        .style = building.look.style,
        .color = paint_of(object.text("color"), building.look.roof),
        .shape = building.look.style->roof,
        .height = object.number("height")};
    if (const std::string shape = object.text("shape"); !shape.empty())
        wish.shape = shape == "gable" ? FacadeStyle::GABLE : shape == "hip" ? FacadeStyle::HIP : FacadeStyle::FLAT;
    wish.is_crosswise = object.text("ridge") == "cross";
    wish.may_share = object.flag("share", true) && !wish.is_crosswise;
    return wish;
}

void add_building(
    const Building& building, const TownRoof* roof, Pieces& pieces, StaticBatch& trim, const DoorFittings& fittings)
{
    add_walls(building, roof, pieces);
    const Outline& outline = building.mesh->outline();
    for (std::size_t i = 0; i < outline.size() && building.mesh->passages().empty(); ++i)
        pieces.hiding.push_back({lifted(outline[i], GROUND_Y), lifted(outline[(i + 1) % outline.size()], GROUND_Y),
            building.mesh->box().size().y});
    if (building.mesh->name() == SCHOOL)
        add_mural(building, fittings, trim);
    if (!roof) {
        add_flat_roof(building, pieces);
        add_parapet(building, trim);
    }
    if (building.door && !building.is_garage()) // those have gates
        building.door->add_to(trim, building.seed, building.wood, fittings);
}

void add_roof(
    const TownRoof& roof, const Building& first, const Shared<Material>& opening, Pieces& pieces, StaticBatch& trim)
{
    RoofBuilder builder(roof, first.seed);
    builder.add_tiles(pieces.roofs);
    builder.add_ridge(pieces.roofs);
    const bool has_beams = first.woodwork() == BEAMS && first.mesh->is_there();
    builder.add_gables(pieces.walls["GABLE"], has_beams ? &pieces.walls["WOODWORK"] : nullptr, first.look.wall,
        first.is_brick, first.facade());
    builder.add_edges(trim);
    const bool is_home = first.mesh->box().size().y > 4.5f && first.footprint.half.x * first.footprint.half.y > 11;
    if (!is_home)
        return;
    builder.add_chimneys(trim, int(roof.buildings.size()));
    builder.add_skylights(trim);
    builder.add_dormers(trim, opening);
}

void add_extras(const std::vector<Building>& buildings, const std::vector<Vector2>& signs,
    const Shared<Material>& opening, const Shared<Material>& railing, StaticBatch& trim)
{
    const auto paint = share<Material>();
    paint->name = "Wandbilder";
    paint->picture = Texture::load("textures/wandbilder.jpg");
    paint->roughness = 0.9f;
    paint->hook = &OPEN_AIR;
    ThingsBySquare<const Building*> by_place(CELL);
    for (const Building& building : buildings)
        by_place.add(bounds_of(building.mesh->outline()), &building);
    auto is_free = [&](Vector2 place) {
        const auto& there = by_place.at(place);
        return std::none_of(
            there.begin(), there.end(), [&](const Building* other) { return contains(other->mesh->outline(), place); });
    };
    for (const Building& building : buildings) {
        const FacadeStyle& style = *building.look.style;
        const std::string_view name = style.name;
        if (!building.mesh->is_there() || building.mesh->name() == SCHOOL || style.has_bands)
            continue;
        if (name == "gewerbe" || name == "garage") {
            if (building.mesh->passages().empty()) // else they would hang before a shop's panes
                WallPictures(building, paint, trim).add(is_free);
        } else
            HouseExtras{building.mesh->outline(), building.mesh->box().high.y - GROUND_Y, style, building.seed,
                building.look.wall, opening, railing, is_free, signs}
                .add_to(trim);
    }
}

} // namespace

// Flowers before windows know the season.
void FacadeStyles::ready()
{
    if (!has_display())
        return;
    auto look = [this] {
        const LeafFall* leaves = world_of(*this).part<LeafFall>();
        for (const char* kind : {"", "BRICK", "RAILING"})
            if (leaves)
                facade_material(*this, kind)->set("season", !leaves->is_bare());
    };
    call_at_frame_end(look);
    call_every(0.5, look);
}

// Nothing for ground, huts and halls.
static std::optional<Building> building_of(const CityMesh& mesh, const TownPaints& paints, const FrontDoors& doors)
{
    const Vector3 size = mesh.box().size(), middle = mesh.box().middle();
    Building building{.mesh = &mesh};
    if (mesh.is_ground() || !mesh.has_plot() || size.y < LEAST_HEIGHT || size.x > MOST_WIDTH || size.z > MOST_WIDTH
        || !least_rectangle(mesh.outline(), building.footprint))
        return {};
    building.look = BuildingLook::of({middle.x, middle.z}, building.footprint, size.y);
    building.seed = text_hash(mesh.name()) % 10007 / 10007.0;
    building.street = paints.street_of(mesh.name());
    const StreetPaints& street = paints.street(building.street);
    building.is_brick = is_brick(building.look, building.footprint, building.seed, street);
    building.wood = street.paints[std::fmod(building.seed * 43, 1) >= 0.5]; // as facade.glsl chooses
    building.door = doors.of(mesh.name());
    return building;
}

void FacadeStyles::apply(const CityModel& city, const std::vector<Record>& objects)
{
    if (!has_display())
        return;
    remove_children();
    std::map<std::string, Record> wishes_by_name, houses_by_name;
    std::vector<Vector2> signs;
    for (const Record& object : objects)
        if (object.text("type") == "roof")
            wishes_by_name.insert_or_assign(object.text("mesh"), object);
        else if (object.text("type") == "house")
            houses_by_name.insert_or_assign(object.text("mesh"), object);
        else if (object.text("type") == "shop_sign")
            signs.push_back(point_of(object));
    const Record town = read_json(content_path("data/town.json"));
    const FrontDoors doors(town);
    const TownPaints paints(town);
    const DoorFittings fittings(*this);
    const Shared<Material> opening = facade_material(*this, "OPENING"), railing = facade_material(*this, "RAILING");

    std::vector<Building> buildings;
    std::vector<RoofWish> wishes;
    std::map<Square, Pieces> cells;
    auto pieces_at = [&](Vector2 p) -> Pieces& { return cells[square_at(p, CELL)]; };
    StaticBatch trim(true, 48);
    trim.set_hook(OPEN_AIR);

    for (Node& child : city.children()) {
        const auto& mesh = static_cast<const CityMesh&>(child);
        std::optional<Building> found = building_of(mesh, paints, doors);
        if (!found)
            continue;
        Building& building = *found;
        if (auto house = houses_by_name.find(mesh.name());
            house != houses_by_name.end()) { // its gable, too, is its own
            building.is_brick = false;
            building.look.wall = color_of(house->second.text("color"), building.look.wall);
        }

        RoofWish wish = roof_wish(building, wishes_by_name[mesh.name()]);
        wish.building = int(buildings.size());
        building.look.roof = wish.color;
        if (wish.shape != FacadeStyle::FLAT)
            wishes.push_back(std::move(wish));
        buildings.push_back(std::move(building));
    }

    std::vector<TownRoof> roofs = town_roofs(wishes);
    std::vector<const TownRoof*> roof_of(buildings.size());
    for (const TownRoof& roof : roofs)
        for (int number : roof.buildings)
            roof_of[std::size_t(number)] = &roof;
    for (std::size_t i = 0; i < buildings.size(); ++i) {
        const Building& building = buildings[i];
        if (!building.mesh->is_there())
            continue;
        const Vector3 middle = building.mesh->box().middle();
        add_building(building, roof_of[i], pieces_at({middle.x, middle.z}), trim, fittings);
        if (building.door && building.door->is_shop)
            adopt(building.door->hours(building.seed));
    }
    add_extras(buildings, signs, opening, railing, trim);
    run_into_neighbours(roofs, buildings);
    for (const TownRoof& roof : roofs)
        add_roof(roof, buildings[std::size_t(roof.buildings[0])], opening, pieces_at(roof.centre), trim);

    StaticBatch houses(true, CELL);
    const std::vector<float> street_paints = paints.for_facades();
    for (auto& [place, pieces] : cells) {
        for (auto& [switches, walls] : pieces.walls) {
            walls.material = facade_material(*this, switches);
            walls.material->set("paints", street_paints);
            if (switches == "LIGHT_BELOW" || switches == "SHADE_BELOW")
                city.holes.cut(walls);
            StaticBatch::Look look;
            if (switches == "WOODWORK")
                look = {.shadow = Visual::NONE, .to = 400, .fade = 30};
            if (switches == "LIGHT_BELOW")
                look = {.shadow = Visual::NONE, .to = 120, .fade = 20};
            if (switches == "SHADE_BELOW")
                look = {.shadow = Visual::NONE, .to = 80, .fade = 20};
            houses.add(walls, {}, look);
        }
        pieces.roofs.material = roof_material(*this);
        houses.add(pieces.roofs, {}, {});
        add<HidingWalls>(std::move(pieces.hiding));
    }
    houses.place_in(*this, "Häuser");
    trim.place_in(*this);
}

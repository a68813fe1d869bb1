#include "game/maps/dungeon/dungeon_decor.h"

#include "base/text.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/maps/dungeon/dungeon_zones.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/texture.h"
#include "render/label3d.h"
#include "render/particles.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float HALF = DungeonPath::WIDTH / 2, HEIGHT = DungeonPath::HEIGHT;
constexpr double END = 1575, PANEL = 6, STATION = 9;
constexpr auto SOLID = DungeonKit::SOLID;

constexpr Paint STEEL{{0.1, 0.1, 0.11}, 0.55f, 0.7f}, TRIM{{0.07, 0.07, 0.075}, 0.6f, 0.5f},
    RUSTY{{0.12, 0.1, 0.09}, 0.5f, 0.8f};
constexpr Paint BARRELS[] = {{{0.38, 0.2, 0.1}, 0.55f, 0.45f}, {{0.18, 0.22, 0.14}, 0.55f, 0.45f},
    {{0.28, 0.1, 0.07}, 0.55f, 0.45f}, {{0.3, 0.3, 0.32}, 0.55f, 0.45f}};
constexpr Paint CRATE{{0.3, 0.24, 0.15}, 0.9f};
constexpr const char *SIGNS[] = {"ACHTUNG\nSTROMSCHLAG", "STRAHLUNG\nNUR 20 MIN", "NOTAUSGANG\nVERSCHÜTTET",
    "SCHUTZRAUM\nBELEGT", "BETRETEN\nVERBOTEN"},
                     *SLOGANS[] = {"NICHT ÖFFNEN", "ES GIBT KEIN ZURÜCK", "SEKTOR GESPERRT", "TAG 412",
                         "WIR WAREN HIER", "KEINE ÜBERLEBENDEN", "STROM AUS", "WASSER NICHT TRINKEN"};

constexpr Paint PIPE{{0.55, 0.12, 0.1}, 0.6f, 0.25f}, CABLE{{0.1, 0.1, 0.12}, 0.7f},
    TRAY{{0.5, 0.52, 0.52}, 0.6f, 0.2f}, CONDUIT{{0.18, 0.34, 0.5}, 0.6f, 0.2f}, DUCT{{0.72, 0.74, 0.76}, 0.5f, 0.2f},
    RING{{0.4, 0.42, 0.45}, 0.5f, 0.3f}, RED{{0.78, 0.1, 0.08}, 0.5f}, PALE{{0.9, 0.9, 0.85}, 0.8f},
    CABINET{{0.48, 0.5, 0.5}, 0.6f, 0.2f};

bool is_blocked(double from, double to, float side)
{
    const int wall = int(side);
    return DungeonZones::opening_between(from, to, wall) || DungeonZones::in_keep_free(from, wall)
        || DungeonZones::in_keep_free(to, wall);
}

// Reads from the wall into the corridor.
float yaw_on_wall(float side) { return -side * float(PI) / 2; }

} // namespace

DungeonDecor::DungeonDecor(const DungeonPath& path) : Node3D("Dekor"), _path(path) {}
DungeonDecor::~DungeonDecor() = default;

DungeonKit& DungeonDecor::_kit_at(double arc)
{
    return *_kits[std::min(static_cast<std::size_t>(arc / SECTION), _kits.size() - 1)];
}

Transform DungeonDecor::_frame(double arc, float wall) const
{
    const Vector3 side = _path.side_at(arc);
    return upright_along(side, _path.beside(arc, wall * HALF) - side * (wall * HALF));
}

void DungeonDecor::ready()
{
    for (double arc = 0; arc < _path.length(); arc += SECTION) {
        _sections.push_back(&add<Node3D>("Abschnitt" + std::to_string(_sections.size())));
        _kits.push_back(make<DungeonKit>(*_sections.back()));
    }
    if (has_display())
        _clad_walls();
    _stations();
    if (has_display()) {
        _pipes();
        _fittings();
    }
    for (const Owned<DungeonKit>& kit : _kits)
        kit->place();
    _kits.clear();
}

static Shared<Texture> slanted_stripes()
{
    Pixels stripes(64, 16);
    for (int y = 0; y < stripes.height; ++y)
        for (int x = 0; x < stripes.width; ++x)
            stripes.set(x, y, (x + y) % 16 < 8 ? Color{0.9, 0.7, 0.05} : Color{0.05, 0.05, 0.05});
    return share<Texture>(std::move(stripes));
}

void DungeonDecor::_clad_walls()
{
    const auto plates = share<Material>();
    plates->picture = Texture::load("textures/stahlplatte.jpg");
    plates->normal_map = Texture::load("textures/stahlplatte_n.jpg");
    plates->albedo = {0.75, 0.75, 0.75};
    plates->roughness = 0.7f;
    plates->sides = Material::BOTH;
    const auto yellow_black = share<Material>();
    yellow_black->picture = slanted_stripes();
    yellow_black->roughness = 0.9f;
    yellow_black->sides = Material::BOTH;
    StaticBatch walls(true, 1000);
    constexpr double PIECE = PANEL / 4; // the corridor bends
    std::size_t section = 0;
    for (double start = 0; start < END; start += PANEL) {
        DungeonKit& kit = _kit_at(start);
        if (start >= SECTION * double(section + 1))
            walls.place_in(*_sections[section++], "Stahlplatten");
        for (float side : {1.0f, -1.0f}) {
            if (is_blocked(start, std::min(start + PANEL, END), side))
                continue;
            kit.frame = {};
            for (double arc = start; arc < std::min(start + PANEL, END) - 0.01; arc += PIECE) {
                const double end = std::min(arc + PIECE, END);
                const auto strip = [&](float out, float low, float high) {
                    Surface quad;
                    const Vector3 a = _path.beside(arc, side * out), b = _path.beside(end, side * out);
                    quad.places = {a + UP * low, b + UP * low, b + UP * high, a + UP * high};
                    quad.normals.assign(4, _path.side_at(arc) * -side);
                    quad.indices = {0, 2, 1, 0, 3, 2};
                    if (side < 0)
                        quad.indices = {0, 1, 2, 0, 2, 3};
                    return quad;
                };
                Surface plate = strip(HALF - 0.05f, 0, HEIGHT - 0.15f);
                const auto u = float(arc / 3), next = float((arc + PIECE) / 3);
                plate.texture_places = {{u, 4.85f / 3}, {next, 4.85f / 3}, {next, 0}, {u, 0}};
                walls.add(plate, {}, {.material = plates, .shadow = Visual::NONE});
                walls.add(_stripes(arc, end, side), {}, {.material = yellow_black, .shadow = Visual::NONE});
                kit.add(strip(HALF - 0.12f, 0, 0.18f), TRIM);
                kit.add(strip(HALF - 0.12f, HEIGHT - 0.15f, HEIGHT - 0.01f), TRIM);
            }
        }
    }
    walls.place_in(*_sections[section], "Stahlplatten");
}

// Along the wall's foot, as steep as the floor.
Surface DungeonDecor::_stripes(double from, double to, float side) const
{
    const auto corner = [&](double arc, float out) { return _path.beside(arc, side * (HALF - out)) + UP * 0.02f; };
    const auto u = float(from / 1.2), next = float(to / 1.2);
    Surface strip;
    strip.places = {corner(from, 0.75f), corner(to, 0.75f), corner(to, 0.35f), corner(from, 0.35f)};
    strip.texture_places = {{u, 0}, {next, 0}, {next, 1}, {u, 1}};
    strip.normals.assign(4, UP);
    strip.indices = {0, 1, 2, 0, 2, 3};
    return strip;
}

// Each draws its chances whether there is room or not, so that one change doesn't move all that follows.
void DungeonDecor::_stations()
{
    int number = 1;
    for (double arc = STATION; arc < END - STATION; arc += STATION, ++number) {
        DungeonKit& kit = _kit_at(arc);
        kit.frame = _frame(arc);
        const bool is_free = !DungeonZones::in_keep_free(arc);
        const auto wants = [&](double chance) { return _random.share() < chance && is_free; };
        const auto has_room = [&](float side, double half) { return !is_blocked(arc - half, arc + half, side); };
        const bool has_rib = is_free && number % 2;
        if (has_rib)
            _rib(kit, arc);
        if (wants(0.55)) {
            const auto x = float(_random.real(-3.4, 3.4));
            kit.box({0.35f, 0.12f, 0.9f}, {x, 4.78f, 0}, DungeonKit::glow({1.0, 0.85, 0.55}, 2.2f));
            kit.box({0.5f, 0.05f, 1.05f}, {x, 4.8f, 0}, STEEL);
        }
        if (wants(0.18))
            if (const float side = _side(); has_room(side, 2)) {
                kit.frame = _frame(arc, side);
                kit.box({0.25f, 0.25f, 0.25f}, {side * 4.7f, 3.7f, 0}, DungeonKit::glow({1.0, 0.1, 0.05}, 3));
                kit.box({0.3f, 0.1f, 0.3f}, {side * 4.7f, 3.52f, 0}, STEEL);
            }
        kit.frame = _frame(arc);
        if (wants(0.35))
            _chain(kit);
        if (wants(0.22))
            if (const float side = _side(); has_room(side, 3)) {
                kit.frame = _frame(arc, side);
                _barrels(kit, side);
            }
        if (wants(0.2))
            // Not behind a rib's column.
            if (const double place = has_rib ? arc + STATION / 2 : arc, side = _side();
                !is_blocked(place - 2, place + 2, float(side))) {
                kit.frame = _frame(place, float(side));
                _sign(kit, float(side));
            }
        if (wants(0.06))
            if (const float side = _side(); has_room(side, 2) && has_display())
                _steam(*_sections[static_cast<std::size_t>(arc / SECTION)], _path.beside(arc, side * 4.4f) + UP * 0.9f);
    }
}

void DungeonDecor::_rib(DungeonKit& kit, double arc)
{
    const Transform middle = kit.frame;
    for (float side : {1.0f, -1.0f}) {
        kit.frame = _frame(arc, side);
        kit.box({0.3f, 4.8f, 0.45f}, {side * 4.8f, 2.4f, 0}, STEEL);
        kit.solid_box({0.4f, 4.8f, 0.5f}, {side * 4.75f, 2.4f, 0});
        kit.box({0.6f, 0.3f, 0.8f}, {side * 4.8f, 0.15f, 0}, STEEL);
    }
    kit.frame = middle;
    kit.box({10, 0.4f, 0.45f}, {0, 4.72f, 0}, STEEL);
    kit.box({9, 0.1f, 0.8f}, {0, 4.45f, 0}, STEEL);
}

void DungeonDecor::_chain(DungeonKit& kit)
{
    const auto x = float(_random.real(-3.5, 3.5)), length = float(_random.real(0.8, 2.2));
    kit.cylinder(0.025f, length, {x, HEIGHT - length / 2, 0}, RUSTY, DungeonKit::THIN_AIR, 5);
    if (_random.share() < 0.5)
        kit.box({0.3f, 0.2f, 0.3f}, {x, HEIGHT - length - 0.1f, 0}, RUSTY);
}

void DungeonDecor::_barrels(DungeonKit& kit, float side)
{
    constexpr float RADIUS = 0.3f, TALL = 0.9f;
    constexpr Paint BAND{{0.1, 0.1, 0.1}, 0.5f, 0.6f};
    const Transform frame = kit.frame;
    for (int i = _random.whole(2, 4); i > 0; --i) {
        const Paint& paint = BARRELS[_random.whole(0, 3)];
        const auto x = side * 4 + float(_random.real(-0.6, 0.6)), z = float(_random.real(-1.4, 1.4));
        if (_random.share() < 0.18) { // it lies
            kit.frame = Transform::of(frame * Vector3{x, RADIUS, z}, {float(PI) / 2, float(_random.real(0, PI)), 0});
            kit.cylinder(RADIUS, TALL, {}, paint, DungeonKit::THIN_AIR, 14);
            kit.solid_box({2 * RADIUS, TALL, 2 * RADIUS}, {});
            kit.frame = frame;
            continue;
        }
        kit.cylinder(RADIUS, TALL, {x, TALL / 2, z}, paint, SOLID, 14);
        kit.cylinder(RADIUS + 0.02f, 0.05f, {x, TALL / 2 + 0.2f, z}, BAND, DungeonKit::THIN_AIR, 14);
    }
    if (_random.share() < 0.5) {
        const auto z = float(_random.real(-2, 2));
        kit.box({0.9f, 0.7f, 0.9f}, {side * 4, 0.35f, z}, CRATE, SOLID, float(_random.real(-0.3, 0.3)));
    }
}

void DungeonDecor::_sign(DungeonKit& kit, float side)
{
    const float yaw = yaw_on_wall(side);
    const auto height = float(_random.real(1.6, 2.6));
    const auto at = [&](float off) { return Vector3{side * (4.88f - off), height, 0}; };
    if (_random.share() < 0.5) {
        kit.box({1.3f, 0.8f, 0.04f}, at(0.02f), {{0.95, 0.75, 0.08}, 0.7f}, DungeonKit::THIN_AIR, yaw);
        kit.box({1.18f, 0.68f, 0.02f}, at(0.045f), {{0.06, 0.06, 0.06}, 0.8f}, DungeonKit::THIN_AIR, yaw);
        const char* warning = SIGNS[_random.whole(0, 4)];
        if (Label3D* label = kit.label(warning, at(0.065f), yaw, 0.162f, {1.0, 0.8, 0.1}, false))
            label->outline = 0;
        return;
    }
    const char* slogan = SLOGANS[_random.whole(0, 7)];
    const Color color = _random.share() < 0.65 ? Color{0.75, 0.05, 0.04} : Color{0.85, 0.85, 0.8};
    const auto roll = float(radians(_random.real(-6, 6)));
    if (Label3D* label = kit.label(slogan, at(0.07f), yaw, 0.416f, color, false)) {
        label->outline = 0;
        label->rotation.z = roll;
    }
}

void DungeonDecor::_steam(Node3D& section, Vector3 place)
{
    static const Shared<Material> PUFF = [] {
        auto puff = share<Material>();
        puff->picture = Texture::radial(64, {{0, 0.35f}, {1, 0}});
        puff->blend = Material::ALPHA;
        puff->facing = Material::TO_CAMERA;
        puff->is_unshaded = true;
        return puff;
    }();
    Particles& steam = section.add<Particles>("Dampf", 40, 2.4);
    steam.position = place;
    steam.material = PUFF;
    steam.tint = {0.8, 0.82, 0.85};
    steam.shadow = Visual::NONE;
    steam.pre_run = 2.4;
    steam.speed = {0.7f, 1.4f};
    steam.spread = float(radians(18));
    steam.acceleration = {0, 0.25f, 0};
    steam.plate = {0.9, 0.9};
    steam.size = {0.6f, 1.6f};
    steam.color_over_life = {{{0, WHITE.alpha(0)}, {0.15f, WHITE}, {1, WHITE.alpha(0)}}};
}

constexpr double FIRST_SERVED = 8;
double DungeonDecor::_last_served() const { return _path.length() - 55; }

// Pipes and what hangs on the walls leave room for the gates.
bool DungeonDecor::_is_served(double arc) const
{
    return arc >= FIRST_SERVED && arc <= _last_served()
        && std::none_of(std::begin(DUNGEON_PAIRS), std::end(DUNGEON_PAIRS),
            [&](const DungeonPair& pair) { return std::abs(arc - pair.gate) < 1.8; });
}

static bool is_free_of_rooms(double arc, float side)
{
    return std::none_of(std::begin(DUNGEON_PAIRS), std::end(DUNGEON_PAIRS),
        [&](const DungeonPair& pair) { return pair.side == int(side) && std::abs(arc - pair.arc) < 3.4; });
}

void DungeonDecor::_pipes()
{
    bool was_free[2] = {};
    const int first_served = _path.index_at(FIRST_SERVED);
    const auto path_end = [&](int i) { return _path.arc(i + 1) > _last_served(); };
    for (int i = 0; i + 1 < _path.count(); ++i) {
        const double arc = _path.arc(i), end = _path.arc(i + 1);
        DungeonKit& kit = _kit_at(arc);
        if (!_is_served(arc))
            continue;
        const auto is_free = [arc](float side) { return is_free_of_rooms(arc, side); };
        kit.frame = {};
        const auto pipe = [&](float x, float height, float radius, const Paint& paint) {
            const Vector3 from = _path.beside(arc, x) + UP * height, to = _path.beside(end, x) + UP * height;
            const Vector3 more = (to - from) * 0.02f; // no gaps outside of bends
            kit.pipe(from - more, to + more, radius, paint);
        };
        const auto into_wall = [&](float x, float height, float radius, const Paint& paint) {
            kit.pipe(_path.beside(arc, x) + UP * height, _path.beside(arc, std::copysign(HALF + 0.1f, x)) + UP * height,
                radius, paint);
        };
        if (is_free(1)) {
            pipe(4.68f, 4.3f, 0.1f, PIPE);
            pipe(4.74f, 4.64f, 0.045f, CABLE);
        }
        pipe(2.2f, 4.55f, 0.36f, DUCT);
        if (i == first_served || path_end(i)) { // out of the ceiling, and back into it
            const Vector3 bend = _path.beside(i == first_served ? arc : end, 2.2f) + UP * 4.55f;
            kit.pipe(bend - UP * 0.36f, bend + UP * 0.6f, 0.4f, DUCT);
        }
        if (is_free(-1))
            pipe(-4.72f, 4.02f, 0.05f, CONDUIT);
        // Beside a room they go through the wall.
        if (std::exchange(was_free[0], is_free(1)) != is_free(1)) {
            into_wall(4.58f, 4.3f, 0.1f, PIPE);
            into_wall(4.7f, 4.64f, 0.045f, CABLE);
        }
        if (std::exchange(was_free[1], is_free(-1)) != is_free(-1))
            into_wall(-4.67f, 4.02f, 0.05f, CONDUIT);

        if (is_free(-1)) { // as steep as the floor
            const Vector3 from = _path.beside(arc, -4.62f) + UP * 4.4f, to = _path.beside(end, -4.62f) + UP * 4.4f;
            kit.frame = slope_between(from, to, 0);
            kit.box({0.55f, 0.06f, from.distance(to) * 1.04f}, {}, TRAY);
        }
    }
}

void DungeonDecor::_fittings()
{
    double next_ring = 6, next_rib = 12, next_light = 15, next_extinguisher = 52, next_cabinet = 77, next_sign = 30;
    int section = 1;
    const auto is_due = [](double arc, double& next, double every) {
        if (arc < next)
            return false;
        next += every;
        return true;
    };
    const auto side_by = [](double arc, int every) { return int(arc) / every % 2 ? -1.0f : 1.0f; };
    for (int i = 0; i + 1 < _path.count(); ++i) {
        const double arc = _path.arc(i);
        if (!_is_served(arc))
            continue;
        const auto is_free = [arc](float side) { return is_free_of_rooms(arc, side); };
        DungeonKit& kit = _kit_at(arc);
        kit.frame = _frame(arc);
        if (is_due(arc, next_ring, 6))
            kit.pipe({2.2f, 4.55f, -0.07f}, {2.2f, 4.55f, 0.07f}, 0.42f, RING);
        if (is_due(arc, next_rib, 18))
            kit.box({9.7f, 0.44f, 0.7f}, {0, 4.78f, 0}, DungeonKit::WALL);
        const auto stand_at = [&](float side) { kit.frame = _frame(arc, side); };
        if (const float side = side_by(arc, 27); is_due(arc, next_light, 27) && is_free(side)) {
            stand_at(side);
            kit.box({0.12f, 0.12f, 0.3f}, {side * 4.9f, 3.4f, 0}, DungeonKit::glow({1.0, 0.12, 0.05}, 3));
        }
        const float slope = std::abs(_path.tangent_at(arc).y);
        if (const float side = side_by(arc, 63); is_due(arc, next_extinguisher, 63) && is_free(side) && slope < 0.1f) {
            stand_at(side);
            kit.box({0.22f, 0.6f, 0.3f}, {side * 4.85f, 1.3f, 0}, RED);
            kit.box({0.04f, 0.35f, 0.35f}, {side * 4.88f, 1.95f, 0}, PALE);
        }
        if (const float side = -side_by(arc, 97); is_due(arc, next_cabinet, 97) && is_free(side) && slope < 0.08f) {
            stand_at(side);
            kit.box({0.5f, 2, 0.9f}, {side * 4.72f, 1, 0}, CABINET);
            kit.box({0.52f, 0.12f, 0.92f}, {side * 4.72f, 1.98f, 0}, DungeonKit::YELLOW);
        }
        if (const float side = section % 2 ? -1.0f : 1.0f; is_due(arc, next_sign, 41) && is_free(side)) {
            const double place = arc + 1.3; // beside the warnings
            const double past_rib = std::remainder(place - STATION, 2 * STATION), aside = 1.2 - std::abs(past_rib);
            kit.frame = _frame(aside > 0 ? place + std::copysign(aside, past_rib) : place, side); // and columns
            kit.label(
                format("ABSCHNITT %d\n%d m", section, int(arc)), {side * 4.85f, 2.7f, 0}, yaw_on_wall(side), 0.22f);
            ++section;
        }
    }
}

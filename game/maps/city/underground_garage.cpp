#include "game/maps/city/underground_garage.h"

#include "game/core/environment/street_lamps.h"
#include "game/core/game_world.h"
#include "game/core/open_ground.h"
#include "game/maps/city/garage_works.h"
#include "game/maps/town/city_model.h"
#include "math/placing.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <cmath>

static constexpr Color LAMP_COLOR{0.82, 0.93, 1.0};
static constexpr float TUBE_GLOW = 3, LAMP_SEEN = 60;
static constexpr float HEIGHT = GaragePlan::CEILING_Y - GaragePlan::FLOOR_Y,
                       MIDDLE = (GaragePlan::CEILING_Y + GaragePlan::FLOOR_Y) / 2;

UndergroundGarage* UndergroundGarage::add_to(CityModel& city, GameWorld& world)
{
    GaragePlan plan;
    if (!plan.draw(city))
        return nullptr;
    plan.open_ground(city.holes);
    for (const char* gatehouse : {"TG_Zufahrt_1", "TG_Zufahrt_2"}) // where the ramps are
        if (CityMesh* mesh = city.child<CityMesh>(gatehouse)) {
            mesh->set_replaced(true);
            mesh->has_own_look = true;
        }
    UndergroundGarage& garage = world.adopt(Owned<UndergroundGarage>(new UndergroundGarage(std::move(plan))));
    world.open_ground.enclosed.push_back([&garage](Vector3 point, double) { return garage.contains(point); });
    return &garage;
}

std::vector<HouseFence::Gap> UndergroundGarage::fence_gaps()
{
    std::vector<HouseFence::Gap> gaps;
    for (const GaragePlan::Ramp& ramp : GaragePlan::RAMPS)
        for (double share : {0.0, 0.5, 1.0})
            gaps.push_back({ramp.start + ramp.way * (ramp.open_length * share), ramp.width / 2 + 1.5});
    for (const GaragePlan::Stair& stair : GaragePlan::STAIRS)
        for (double share : {-0.5, 0.0, 0.5})
            gaps.push_back({stair.centre() + stair.along() * (GaragePlan::STAIR_LENGTH * share), 3.5});
    return gaps;
}

UndergroundGarage::UndergroundGarage(GaragePlan plan) : Node3D("UndergroundGarage"), _plan(std::move(plan)) {}

void UndergroundGarage::enter_world()
{
    GarageWorks works(*this);
    _build_floors(works);
    for (const auto& [from, to] : _plan.walls)
        works.wall(from, to, GaragePlan::WALL, GaragePlan::FLOOR_Y, GaragePlan::CEILING_Y, GarageWorks::WALLS);
    constexpr float PILLAR = GaragePlan::PILLAR, SLEEVE = PILLAR + 0.01f, SLEEVE_HEIGHT = 0.6f;
    for (const auto& [at, way] : _plan.pillars) {
        works.box(at, way, {PILLAR, HEIGHT, PILLAR}, MIDDLE, GarageWorks::PILLARS);
        works.box(at, way, {SLEEVE, SLEEVE_HEIGHT, SLEEVE}, GaragePlan::FLOOR_Y + SLEEVE_HEIGHT / 2,
            GarageWorks::HAZARD, StaticBatch::THIN_AIR);
    }
    _park_cars(works);
    for (const GaragePlan::Ramp& ramp : GaragePlan::RAMPS)
        build_garage_ramp(works, ramp);
    for (const GaragePlan::Stair& stair : GaragePlan::STAIRS)
        _build_stair(works, stair);
    if (works.is_seen) {
        _hang_lamps();
        call_at_frame_end([this] { // the street's own come later
            const Rect area = bounds_of(_plan.outline);
            for (StreetLampLight& lamp : all(STREET_LAMPS))
                if (const Vector3 at = lamp.world_position(); area.grown(lamp.range).contains({at.x, at.z}))
                    lamp.layers = ~GarageWorks::BELOW_THE_STREET;
        });
    }
    works.place();
    run_frames(!_flickers.empty());
}

void UndergroundGarage::_build_floors(GarageWorks& works) const
{
    auto lay = [&](const Outline& area, float height, bool faces_up, GarageWorks::Stuff stuff) {
        std::vector<int> corners;
        if (!triangulate(area, corners))
            return;
        Surface sheet;
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            auto corner = [&](std::size_t k) {
                const Vector2 p = area[std::size_t(corners[k])];
                return lifted(p, height);
            };
            Vector3 a = corner(i), b = corner(i + 1), c = corner(i + 2);
            if ((cross(c - a, b - a).y > 0) != faces_up)
                std::swap(b, c);
            sheet.add_triangle(a, b, c);
            works.solid.add_face(a, b, c);
        }
        works.seen.add(sheet, {}, works.look(stuff));
    };
    // In squares, so that what is out of view is left out.
    constexpr double SQUARE = 12;
    const Rect all = bounds_of(_plan.outline);
    std::vector<Outline> ceiling;
    for (const Piece& piece : cut_out({_plan.outline}, _plan.openings))
        if (!piece.is_hole)
            ceiling.push_back(piece.outline);
    for (double x = std::floor(all.x / SQUARE) * SQUARE; x < all.right(); x += SQUARE)
        for (double z = std::floor(all.y / SQUARE) * SQUARE; z < all.bottom(); z += SQUARE) {
            const Outline square = {{x, z}, {x + SQUARE, z}, {x + SQUARE, z + SQUARE}, {x, z + SQUARE}};
            for (const Piece& piece : common_part({_plan.outline}, {square}))
                lay(piece.outline, GaragePlan::FLOOR_Y, true, GarageWorks::FLOOR);
            for (const Piece& piece : common_part(ceiling, {square}))
                lay(piece.outline, GaragePlan::CEILING_Y, false, GarageWorks::CEILING);
        }
}

void UndergroundGarage::_park_cars(GarageWorks& works) const
{
    constexpr double CAR_SHARE = 0.35;
    constexpr Color PAINTS[] = {{0.05, 0.05, 0.06}, {0.7, 0.72, 0.75}, {0.2, 0.22, 0.26}, {0.5, 0.06, 0.05},
        {0.9, 0.9, 0.88}, {0.1, 0.18, 0.35}};
    constexpr const char* MODELS[] = {"pkw_kombi", "pkw_klein", "pkw_stufe"};
    for (const GaragePlan::Bay& bay : _plan.bays) {
        for (const Vector2& end : bay.ends)
            works.box(end, bay.facing, {GaragePlan::SPACE_DEPTH, 0.01f, 0.1f}, GaragePlan::FLOOR_Y + 0.006f,
                GarageWorks::PAINT, StaticBatch::THIN_AIR);
        if (chance_at(bay.middle) >= CAR_SHARE)
            continue;
        const int shade = int(chance_at(bay.middle * 1.7) * 6) % 6;
        const Transform place = Transform::of(
            lifted(bay.middle, GaragePlan::FLOOR_Y), {0, float(std::atan2(-bay.facing.x, -bay.facing.y)), 0});
        works.copies.add(std::string("Fahrzeuge/") + MODELS[shade % 3] + ".glb", place,
            {.tint = PAINTS[shade], .to = works.look(GarageWorks::FLOOR).to});
        works.solid.add_box({1.8f, 1.5f, 4.3f}, place * Transform::at({0, 0.75f, 0}));
    }
}

void UndergroundGarage::_hang_lamps()
{
    auto dull = share<Material>();
    dull->albedo = dull->emission = LAMP_COLOR;
    dull->emission_energy = TUBE_GLOW;
    for (const GaragePlan::Lamp& lamp : _plan.lamps) {
        const bool flickers = lamp.is_lit && chance_at(lamp.place * 3.1) < 0.2;
        const Shared<Material> tube = flickers ? share<Material>(*dull) : dull;
        _add_tube(lamp.place, lamp.along, tube);
        if (!lamp.is_lit)
            continue;
        PointLight& light = add<PointLight>("Licht");
        light.position = lifted(lamp.place, -0.6f);
        light.color = LAMP_COLOR;
        light.energy = 1.3f;
        light.range = 11;
        light.room = {{-11, -3, -11}, {11, 0.4f, 11}}; // the street above stays dark
        light.steepness = 1.2f;
        light.fade_from = LAMP_SEEN;
        if (flickers)
            _flickers.push_back({&light, tube, _random.real(0.5, 3)});
    }
}

void UndergroundGarage::_add_tube(Vector2 at, Vector2 along, const Shared<Material>& glow)
{
    MeshInstance& tube = add<MeshInstance>("Roehre", share<Mesh>(make_box({1.5f, 0.06f, 0.12f})));
    tube.position = lifted(at, -0.34f);
    tube.rotation.y = float(std::atan2(-along.y, along.x));
    tube.material = glow;
    tube.to = LAMP_SEEN;
}

void UndergroundGarage::frame(double seconds)
{
    for (Flicker& lamp : _flickers) {
        lamp.wait -= seconds;
        if (lamp.wait > 0)
            continue;
        if (_random.chance(0.7))
            lamp.light->is_shown = !lamp.light->is_shown;
        lamp.wait = _random.chance(0.8) ? _random.real(0.03, 0.25) : _random.real(1, 4);
        lamp.tube->emission_energy = lamp.light->is_shown ? TUBE_GLOW : 0.1f;
    }
}

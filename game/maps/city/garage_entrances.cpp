// The ramps and stair houses through which one gets into the underground garage.

#include "game/maps/city/garage_works.h"
#include "game/maps/city/underground_garage.h"
#include "math/placing.h"
#include "render/light.h"

#include <algorithm>
#include <cmath>

static constexpr float FLOOR_Y = GaragePlan::FLOOR_Y, CEILING_Y = GaragePlan::CEILING_Y, WALL = GaragePlan::WALL;
static constexpr float PORTAL_TOP = 3, PORTAL_ROOF = 0.4f, LINTEL_BOTTOM = 2.3f;
static constexpr float STAIR_RUN = 4.6f, ENCLOSURE_HEIGHT = 2.4f;
static constexpr int STAIR_STEPS = 16;
static constexpr Color WAY_OUT{0.2, 1, 0.4}, PARKING{0.1, 0.3, 0.8};

void build_garage_ramp(GarageWorks& works, const GaragePlan::Ramp& ramp)
{
    const Vector2 start = ramp.start, way = ramp.way, across{way.y, -way.x};
    const float open = ramp.open_length, length = float(ramp.length()), wide = ramp.width, full = wide + 2 * WALL;
    auto at = [&](double distance) { return start + way * distance; };
    auto box = [&](double middle, Vector3 size, float height, GarageWorks::Stuff stuff, StaticBatch::Body body) {
        works.box(at(middle), way, size, height, stuff, body);
    };
    constexpr auto SOLID = StaticBatch::SOLID, THIN_AIR = StaticBatch::THIN_AIR;

    works.slab(lifted(start, 0), lifted(at(length), FLOOR_Y), wide, 0.3f, GarageWorks::RAMP);
    for (double side : {-1, 1}) {
        const Vector2 aside = across * (side * (wide / 2 + WALL / 2));
        works.wall(start + aside, at(open) + aside, WALL, FLOOR_Y, PORTAL_TOP, GarageWorks::PLASTER);
        works.wall(at(open) + aside, at(length) + aside, WALL, FLOOR_Y, CEILING_Y, GarageWorks::WALLS);
    }
    box((open + length) / 2, {length - open, 0.3f, full}, -0.15f, GarageWorks::CEILING, SOLID);

    // The portal: a roof with grass on it, a lintel at the mouth, a wall behind.
    box(open / 2, {open, PORTAL_ROOF, full}, PORTAL_TOP - PORTAL_ROOF / 2, GarageWorks::PLASTER, SOLID);
    box(open / 2, {open - 0.4f, 0.08f, full - 0.4f}, PORTAL_TOP + 0.04f, GarageWorks::GRASS, THIN_AIR);
    box(0.175, {0.35f, PORTAL_TOP - LINTEL_BOTTOM, full}, (PORTAL_TOP + LINTEL_BOTTOM) / 2, GarageWorks::PLASTER,
        SOLID);
    box(open - 0.15, {0.3f, PORTAL_TOP - CEILING_Y, full}, (PORTAL_TOP + CEILING_Y) / 2, GarageWorks::PLASTER, SOLID);
    box(open - 0.3, {0.5f, 0.45f, wide + 0.4f}, 0.3f, GarageWorks::METAL, THIN_AIR); // the gate, rolled up

    works.keep_enemies_out(at(-0.4), across, full);
    works.sign("P", at(-0.6) + across * (wide / 2 + 0.8), way, PARKING, 2.2f);
    works.label("AUSFAHRT", lifted(at(length - 0.5), -0.55f), way * -1, WAY_OUT);
}

void UndergroundGarage::_build_stair(GarageWorks& works, const GaragePlan::Stair& stair)
{
    constexpr float HALF = GaragePlan::STAIR_LENGTH / 2, WIDE = GaragePlan::STAIR_WIDTH, OUTSIDE = WIDE / 2 + WALL;
    constexpr float DOOR_FROM = -1.9f, DOOR_TO = -3.1f, DOOR_TOP = -0.6f, STEP = -FLOOR_Y / STAIR_STEPS;
    const Vector2 out = stair.out, along = stair.along(), centre = stair.centre();
    auto at = [&](double way, double aside = 0) { return centre + along * way + out * aside; };
    auto wall = [&](Vector2 from, Vector2 to, float bottom, float top) { // daylight and distance are for what is above
        works.wall(from, to, WALL, bottom, std::min(top, 0.f), GarageWorks::WALLS);
        works.wall(from, to, WALL, std::max(bottom, 0.f), top, GarageWorks::WALLS_OUTSIDE);
    };
    constexpr float OUTER = OUTSIDE - WALL / 2, INNER = -OUTER; // middle lines; inwards is the house

    wall(at(HALF + WALL, OUTER), at(-HALF - WALL, OUTER), FLOOR_Y, ENCLOSURE_HEIGHT);
    wall(at(-HALF - WALL / 2, OUTSIDE), at(-HALF - WALL / 2, -OUTSIDE), FLOOR_Y, ENCLOSURE_HEIGHT);
    const Vector2 head[2] = {at(HALF + WALL / 2, OUTSIDE), at(HALF + WALL / 2, -OUTSIDE)};
    wall(head[0], head[1], FLOOR_Y, 0);
    wall(head[0], head[1], 2.1f, ENCLOSURE_HEIGHT); // between them one comes in
    wall(at(HALF, INNER), at(DOOR_FROM, INNER), FLOOR_Y, 0);
    wall(at(DOOR_TO, INNER), at(-HALF, INNER), FLOOR_Y, 0);
    wall(at(DOOR_FROM, INNER), at(DOOR_TO, INNER), DOOR_TOP, 0);
    works.box(centre, along, {2 * (HALF + WALL), 0.15f, 2 * OUTSIDE}, ENCLOSURE_HEIGHT + 0.075f, GarageWorks::ROOF);

    // People walk on a slope; the steps are for the eye.
    constexpr float TREAD = STAIR_RUN / STAIR_STEPS;
    for (int step = 0; step < STAIR_STEPS; ++step) {
        const float top = -STEP * float(step + 1);
        if (top > FLOOR_Y + 0.01f)
            works.box(at(HALF - (step + 0.5) * TREAD), along, {TREAD, top - FLOOR_Y, WIDE}, (top + FLOOR_Y) / 2,
                GarageWorks::STAIRS, StaticBatch::THIN_AIR);
    }
    works.slope(lifted(at(HALF), 0), lifted(at(HALF - STAIR_RUN), FLOOR_Y), WIDE);
    works.box(at(-STAIR_RUN / 2), along, {2 * HALF - STAIR_RUN, 0.02f, WIDE}, FLOOR_Y + 0.01f, GarageWorks::STAIRS,
        StaticBatch::THIN_AIR);

    works.keep_enemies_out(at(HALF + 0.6), out, 2 * OUTSIDE);
    works.label("TIEFGARAGE", lifted(at(HALF + 0.35), 1.95f), along, WAY_OUT);
    // Below the ceiling, and beside the wall
    works.label("NOTAUSGANG", lifted(at(-2.35, INNER - 0.2), -0.45f), out * -1, WAY_OUT);
    if (!works.is_seen)
        return;
    PointLight& light = add<PointLight>("Licht");
    light.position = lifted(centre, -0.8f);
    light.color = {0.82, 0.93, 1.0};
    light.energy = 0.8f;
    light.range = 5;
    light.fade_from = 40;
    light.rotation.y = float(std::atan2(-along.y, along.x));
    light.room = {{-HALF, -4, -WIDE / 2 - 0.1f}, {HALF, ENCLOSURE_HEIGHT + 0.9f, WIDE / 2 + 0.1f}};
}

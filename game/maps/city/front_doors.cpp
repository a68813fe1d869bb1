/*
 * Reads the front doors out of the town's record, looks them up by building, and puts each
 * together from boxes, panes and signs in a static batch. Measures are given in the frame of
 * _wall(), so one set of numbers fits doors facing any way. What varies from door to door is drawn
 * from one seed, so the same seed gives the same door again. The text of a shop's card comes apart
 * from the batch, as a label from hours().
 */
#include "game/maps/city/front_doors.h"

#include "game/core/environment/street_lamps.h"
#include "game/core/map_object.h"
#include "game/maps/city/facade_materials.h"
#include "game/maps/town/map_materials.h"
#include "math/placing.h"
#include "models/shapes.h"
#include "models/texture.h"
#include "render/static_batch.h"
#include "scene/tree.h"

#include <cmath>
#include <iterator>

DoorFittings::DoorFittings(const Node& node)
    : lamp(StreetLamps::glow(node.tree()))
    , signs(share<Material>())
    , pane(facade_material(node, "OPENING"))
{
    signs->name = "Schilder";
    signs->picture = Texture::load("textures/schilder.jpg"); // art/objects/wall_signs.py
    signs->roughness = 0.5f;
    signs->hook = &OPEN_AIR;
}

FrontDoors::FrontDoors(const Record& town)
{
    for (const Value& value : town.array("doors")) { // building, x, z, outward x and z, "laden"
        Array row = value.array();
        // The right side is evaluated before the left one adds its entry, so the first door gets
        // number 1. A second row for the same building replaces the first.
        _doors[row[0].text()] = {{row[1].number(), row[2].number()}, {row[3].number(), row[4].number()},
            int(_doors.size()) + 1, row[5].text() == "laden"};
    }
}

const FrontDoor* FrontDoors::of(const std::string& building) const
{
    // Unlike [], find adds no entry for a building without a door; the caller gets null then.
    // Otherwise the pointer leads into _doors and must not outlive it.
    auto found = _doors.find(building);
    return found == _doors.end() ? nullptr : &found->second;
}

// x along the wall, z away from the building.
Transform FrontDoor::_wall() const { return upright_facing(lifted(out, 0), lifted(place, GROUND_Y)); }

// Shared by the card and its text. x is the middle of the left leaf, a quarter of the shop door's
// 1.5 m, and must follow that width.
static constexpr Vector3 CARD_MIDDLE{-0.375f, 1.62f, 0.1f};

Owned<Label3D> FrontDoor::hours(double seed) const
{
    constexpr const char* TEXTS[] = {"Geöffnet,\nsolange\nLicht brennt", "Komme gleich.\nSeit Dienstag.",
        "Heute Inventur.\nEs fehlt: einer.", "Mittagspause\n11 bis 17 Uhr", "Klingel defekt.\nBitte laut\nhoffen.",
        "Mo bis Sa\n9 bis 18 Uhr\nSo: schlafen", "Geschlossen.\nGestern auch.",
        "Bin im Lager.\nIn welchem,\nsag ich nicht.", "Wegen Enemies\nnur nach\nAbsprache",
        "Wir haben zu,\nund zwar gern.", "Ausverkauft.\nBitte trotzdem\nschauen.",
        "Bitte nicht\nklopfen. Wir\nerschrecken uns."};
    // The seed must not be negative, or the index would be too. A seed of 0.5 gives 5003, and 5003
    // % 12 is 11, the last text.
    auto card = make<Label3D>("Öffnungszeiten", TEXTS[int(seed * 10007) % std::size(TEXTS)]);
    card->metres_per_pixel = 0.0008f;
    card->color = {0.13, 0.12, 0.11};
    card->facing = Label3D::FIXED;
    card->is_lit = true;
    card->to = 9;
    card->fade = 2;
    // The card is 1 cm thick, so its front lies at 0.105; the text floats 7 mm before it.
    card->position = _wall() * (CARD_MIDDLE + Vector3{0, 0, 0.012f});
    // The position carries no turn, so the label is turned here; out.y is the z of the world.
    card->rotation.y = float(std::atan2(out.x, out.y));
    return card;
}

// Number, bell, letter box, and now and then a warning.
void FrontDoor::_add_signs(StaticBatch& details, double seed, const DoorFittings& fittings) const
{
    constexpr float CELL = 1 / 8.0f; // of the picture
    // Column and row count cells of the picture and may be halves; cells is the width of the
    // cut-out.
    auto hang = [&](float size, Vector3 middle, float column, float row, float cells = 1) {
        Surface plate = make_plate(size, size);
        for (TexturePlace& corner : plate.texture_places)
            corner = {(column + corner.u * cells) * CELL, (row + corner.v * cells) * CELL};
        plate.material = fittings.signs;
        details.add(plate, _wall() * Transform::at(middle), {.shadow = Visual::NONE, .to = 35, .fade = 5});
    };
    // House numbers fill the top two rows in half cells, 16 to a line, and repeat after 64. Number
    // 18 gives plate 17, so column 0.5 and row 0.5.
    const int which = int(seed * 10007), plate = (number - 1) % 64;
    const float side = which % 2 ? 0.86f : -0.86f;
    hang(0.2f, {side, 1.95f, 0.02f}, float(plate % 16) / 2, float(plate / 16) / 2, 0.5f);
    hang(0.18f, {side, 1.45f, 0.02f}, float(which % 4), 2);
    details.add_box({0.36f, 0.36f, 0.1f}, _wall() * Transform::at({-side, 1.25f, 0.05f}),
        {.tint = {0.35, 0.35, 0.34}, .shadow = Visual::NONE, .to = 35, .fade = 5});
    // The letter box ends at 0.1, so its picture hangs 4 mm before it, lest the two flicker.
    hang(0.36f, {-side, 1.25f, 0.104f}, float(4 + which % 3), 2);
    // The last digit decides whether a warning hangs there, the digits above it which one, so the
    // two choices don't depend on each other.
    if (which % 10 < 3)
        hang(0.32f, {-side, 1.68f, 0.02f}, float(which / 10 % 8), 3);
}

void FrontDoor::add_to(StaticBatch& details, double seed, Color paint, const DoorFittings& fittings) const
{
    constexpr Color FRAME{0.86, 0.86, 0.84}, STONE{0.56, 0.55, 0.52};
    const Transform wall = _wall();
    auto box = [&](Vector3 size, Vector3 middle, Color color, float to = 110) {
        details.add_box(
            size, wall * Transform::at(middle), {.tint = color, .shadow = Visual::NONE, .to = to, .fade = 12});
    };
    // The fraction after multiplying serves as a fresh draw from the same seed: 0.5 gives 20.5, so
    // 0.5, and the lamp is there.
    if (!is_shop && seed * 41 - std::floor(seed * 41) < 0.93) { // the facades' shader knows, too, whose lamp burns
        details.add_box({0.17f, 0.15f, 0.15f}, wall * Transform::at({0, 2.36f, 0.14f}),
            {.material = fittings.lamp, .shadow = Visual::NONE, .to = 260, .fade = 30});
        box({0.21f, 0.03f, 0.19f}, {0, 2.45f, 0.13f}, {0.12, 0.13, 0.14}, 50);
    }
    const float high = is_shop ? 2.35f : 2.1f, wide = is_shop ? 1.5f : 1.0f;
    box({wide + 0.9f, 0.14f, 1.0f}, {0, 0.07f, 0.45f}, STONE);
    // Frame, door and pane lie in steps outward, with fronts at 0.07, 0.09 and 0.095, so none
    // hides the next. The door's lower edge rests on the step, 0.14 high.
    box({wide + 0.22f, high + 0.2f, 0.10f}, {0, 0.14f + high / 2, 0.02f}, is_shop ? Color{0.12, 0.16, 0.14} : FRAME);
    box({wide, high, 0.06f}, {0, 0.14f + high / 2, 0.06f}, paint, 140);
    auto pane = [&](Vector2 size, Vector3 middle) {
        details.add(facade_window(fittings.pane, size, seed, 20, paint), wall * Transform::at(middle),
            {.shadow = Visual::NONE, .to = 90, .fade = 12});
    };
    if (!is_shop && seed * 31 - int(seed * 31) < 0.7)
        pane({0.62, 0.72}, {0, 0.14f + high * 0.72f, 0.095f});
    if (!is_shop) {
        _add_signs(details, seed, fittings);
        box({0.03f, 0.14f, 0.06f}, {wide * 0.38f, 1.15f, 0.11f}, {0.62, 0.62, 0.60}, 40);
        for (float y : {0.42f, 0.78f}) // panels
            box({0.62f, 0.28f, 0.02f}, {0, 0.14f + y, 0.09f}, paint.darkened(0.22), 30);
        box({0.86f, 0.02f, 0.5f}, {0, 0.15f, 0.62f}, {0.23, 0.19, 0.15}, 30); // a mat
    }
    if (is_shop) { // two leaves with tall panes, and a card that says when it is open
        constexpr Color CARD{0.88, 0.86, 0.78};
        for (float side : {-1.f, 1.f}) {
            pane({wide / 2 - 0.08f, high - 0.5f}, {side * wide / 4, high / 2 + 0.32f, 0.095f});
            box({0.03f, 0.5f, 0.06f}, {side * 0.05f, 1.2f, 0.12f}, {0.62, 0.62, 0.60}, 40);
        }
        box({0.34f, 0.26f, 0.01f}, CARD_MIDDLE, CARD, 40);
        Color cloth = int(seed * 313) % 2 ? Color{0.50, 0.14, 0.12} : Color{0.16, 0.30, 0.26};
        // Must stay odd: the whole-number half, 4, then puts the stripes at -4 to 4 widths around
        // the middle, and both outer ones get the cloth's colour.
        constexpr int STRIPES = 9; // an awning, with its hem; from afar of one colour
        constexpr float STRIPED_TO = 45;
        const float stripe = (wide + 1.1f) / STRIPES;
        // The tilt brings the front edge down to about 2.54 m, 1.10 m out, where the hem hangs
        // from 2.55 to 2.35. Change one and the other must follow.
        const Transform sloping = wall * Transform::of({0, 2.72f, 0.55f}, {0.32f, 0, 0});
        // One box stands in for nine stripes and their hem beyond STRIPED_TO, the distance at
        // which those end.
        details.add_box({stripe * STRIPES, 0.04f, 1.15f}, sloping,
            {.tint = cloth.mixed(WHITE, 0.2), .to = 150, .fade = 12, .from = STRIPED_TO});
        for (int i = 0; i < STRIPES; ++i) {
            const float x = (float(i) - STRIPES / 2) * stripe;
            const StaticBatch::Look look{.tint = i % 2 ? Color{0.86, 0.84, 0.77} : cloth, .to = STRIPED_TO};
            details.add_box({stripe, 0.04f, 1.15f}, sloping * Transform::at({x, 0, 0}), look);
            details.add_box({stripe, 0.2f, 0.03f}, wall * Transform::at({x, 2.45f, 1.08f}), look);
        }
    } else if (seed < 0.8) {
        // House doors with a seed of 0.8 or more go without a canopy; below that, 0.4 parts the
        // two colours.
        details.add_box({wide + 0.8f, 0.07f, 0.95f}, wall * Transform::of({0, high + 0.42f, 0.45f}, {0.10f, 0, 0}),
            {.tint = seed < 0.4 ? Color{0.36, 0.37, 0.38} : Color{0.45, 0.25, 0.19}, .to = 140, .fade = 12});
        for (float x : {-wide / 2 - 0.28f, wide / 2 + 0.28f})
            box({0.05f, 0.05f, 0.8f}, {x, high + 0.30f, 0.40f}, FRAME, 50);
    }
}

#include "game/maps/bunker/bunker_gate.h"

#include "game/maps/bunker/bunker_plan.h"
#include "game/maps/dungeon/dungeon_kit.h"
#include "game/people/npc/readable_sign.h"
#include "render/label3d.h"

namespace {

constexpr auto SOLID = DungeonKit::SOLID;
constexpr Paint STEEL{{0.36, 0.40, 0.38}, 0.5f}, DARK{{0.14, 0.15, 0.16}, 0.8f}, WOOD{{0.42, 0.29, 0.17}, 0.8f},
    PALE{{0.72, 0.72, 0.67}, 0.8f}, RED{{0.5, 0.13, 0.1}, 0.8f}, OLIVE{{0.27, 0.32, 0.18}, 0.8f},
    YELLOW{{0.85, 0.76, 0.4}, 0.9f};
constexpr Paint DAY = DungeonKit::glow({0.72, 0.86, 1.0}), GREEN = DungeonKit::glow({0.1, 0.55, 0.2}),
                LAMP = DungeonKit::glow({1.0, 0.8, 0.45});

void door(DungeonKit& kit)
{
    constexpr float WALL = -15, BACK = -16.5f;
    kit.box({2.2f, 2.5f, 0.02f}, {0.2f, 1.25f, BACK + 0.02f}, DAY);
    kit.light({0.2f, 1.6f, BACK + 0.7f}, {0.72, 0.86, 1.0}, 2.2f, 9);
    for (float side : {-1.0f, 1.0f})
        kit.hazard({side * 1.56f, 1.4f, WALL + 0.06f}, {0.14f, 2.8f, 0.12f});
    kit.hazard({0, 2.86f, WALL + 0.06f}, {3.26f, 0.14f, 0.12f});
    // The leaf stands open against the side of the niche.
    kit.box({0.16f, 2.6f, 1.3f}, {-1.4f, 1.3f, WALL - 0.75f}, STEEL, SOLID);
    for (float height : {0.5f, 2.1f})
        kit.box({0.2f, 0.12f, 1.2f}, {-1.38f, height, WALL - 0.75f}, DARK);
    kit.pipe({-1.3f, 1.3f, WALL - 0.75f}, {-1.22f, 1.3f, WALL - 0.75f}, 0.3f, RED);
    kit.pipe({-1.32f, 1.3f, WALL - 0.75f}, {-1.2f, 1.3f, WALL - 0.75f}, 0.07f, DARK);
}

void line(DungeonKit& kit)
{
    constexpr float HIGH = 0.018f, WIDE = 0.14f, STAIR = -9, TURN = -11.2f, END = -14.6f;
    kit.box({-STAIR, 0.004f, WIDE}, {STAIR / 2, HIGH, TURN}, GREEN);
    kit.box({WIDE, 0.004f, TURN - END}, {0, HIGH, (TURN + END) / 2}, GREEN);
    for (float at : {-6.5f, -3.5f}) // arrows
        for (float side : {-1.0f, 1.0f})
            kit.box({0.5f, 0.004f, WIDE}, {at - 0.17f, HIGH, TURN + side * 0.17f}, GREEN, DungeonKit::THIN_AIR,
                side * 0.785f);
    for (float side : {-1.0f, 1.0f})
        kit.box({0.5f, 0.004f, WIDE}, {side * 0.17f, HIGH, END + 0.17f}, GREEN, DungeonKit::THIN_AIR, side * -0.785f);
}

void warden(DungeonKit& kit)
{
    kit.box({1.8f, 0.06f, 0.7f}, {5.2f, 0.76f, -14.4f}, WOOD, SOLID);
    for (float x : {4.4f, 6.0f})
        kit.box({0.06f, 0.74f, 0.6f}, {x, 0.37f, -14.4f}, STEEL, SOLID);
    kit.box({0.55f, 0.32f, 0.3f}, {5.6f, 0.95f, -14.55f}, OLIVE); // a wireless that answers nobody
    kit.box({0.1f, 0.05f, 0.02f}, {5.45f, 1.02f, -14.39f}, LAMP);
    kit.cylinder(0.05f, 0.11f, {4.75f, 0.85f, -14.3f}, RED, DungeonKit::THIN_AIR, 10);
    kit.box({0.3f, 0.02f, 0.22f}, {5.05f, 0.8f, -14.25f}, PALE);
    kit.box({0.5f, 0.06f, 0.45f}, {5.1f, 0.46f, -13.5f}, WOOD, SOLID); // her chair
    kit.box({0.5f, 0.55f, 0.05f}, {5.1f, 0.75f, -13.28f}, WOOD);
    for (float x : {4.9f, 5.3f})
        kit.box({0.04f, 0.44f, 0.4f}, {x, 0.22f, -13.5f}, DARK);
    kit.box({1.5f, 1.9f, 0.45f}, {7.4f, 0.95f, -14.75f}, STEEL, SOLID);
    for (float x : {6.9f, 7.4f, 7.9f})
        kit.box({0.03f, 1.8f, 0.02f}, {x, 0.95f, -14.51f}, DARK);
    kit.box({0.9f, 0.7f, 0.03f}, {5.2f, 1.75f, -14.96f}, PALE);
    kit.box({0.42f, 0.56f, 0.02f}, {4.35f, 1.62f, -14.97f}, YELLOW); // her list, see below
    for (Label3D* ink : {kit.label("TAG 412", {5.2f, 1.75f, -14.93f}, 0, 0.17f, {0.5, 0.1, 0.08}, false),
             kit.label("DOSEN!", {4.35f, 1.7f, -14.94f}, 0, 0.1f, {0.1, 0.1, 0.3}, false)})
        if (ink) {
            ink->outline = 0;
            ink->is_lit = true;
        }
    kit.box({2.4f, 0.08f, 0.45f}, {-4.6f, 0.46f, -14.6f}, WOOD, SOLID); // for those who wait
    for (float x : {-5.5f, -3.7f})
        kit.box({0.08f, 0.42f, 0.4f}, {x, 0.21f, -14.6f}, DARK, SOLID);
}

// Between the doors round the pit: cover, and something to look at.
void stores(DungeonKit& kit)
{
    constexpr struct {
        float x, z, yaw;
    } PLACES[] = {{-14.2f, -6.5f, 1.57f}, {-14.2f, 5.8f, 1.57f}, {14.2f, -7, -1.57f}, {14.2f, 7.5f, -1.57f},
        {-7, 14.2f, 3.14f}, {8, 14.2f, 3.14f}};
    int kind = 0;
    for (const auto& place : PLACES) {
        kit.frame = Transform::of({place.x, 0, place.z}, {0, place.yaw, 0});
        if (kind++ % 2) {
            for (float x : {-0.9f, -0.2f, 0.5f})
                kit.cylinder(0.3f, 0.9f, {x, 0.45f, 0}, x < 0 ? OLIVE : RED, SOLID, 12);
            kit.box({0.9f, 0.6f, 0.6f}, {1.5f, 0.3f, 0}, WOOD, SOLID);
        } else {
            kit.box({1.2f, 0.8f, 0.8f}, {-0.7f, 0.4f, 0}, OLIVE, SOLID);
            kit.box({1.22f, 0.06f, 0.82f}, {-0.7f, 0.62f, 0}, DARK);
            kit.box({1.0f, 0.7f, 0.7f}, {0.6f, 0.35f, 0.05f}, WOOD, SOLID);
            kit.box({0.8f, 0.5f, 0.6f}, {-0.5f, 1.05f, 0}, WOOD, SOLID, 0.2f);
        }
    }
    kit.frame = {};
}

} // namespace

void add_bunker_gate(Node3D& bunker)
{
    DungeonKit kit(bunker);
    kit.layers = BunkerRoom::shell_layer(0);
    door(kit);
    line(kit);
    warden(kit);
    stores(kit);
    kit.place();

    // The quest book knows only its own map's quests, so what the warden sends people for stands here.
    Owned<ReadableSign> list = make<ReadableSign>("bunker_merkzettel", "Fraukes Merkzettel",
        "Dosen: Küche und Lager. Ist da nichts mehr, eine Ebene tiefer in den Vorräten.\n"
        "Hauptsicherung: Kesselhaus, hier auf Ebene 0, ganz im Osten.\n"
        "Rotes Handrad: Pumpwerk, Ebene –1, ganz im Westen.\n"
        "Was da singt: Ebene –2, Tank 3. Nicht mitsingen.\n\n"
        "Nach draußen: grüne Linie. Sie kommt bei Zorize heraus. Früher kam sie woanders heraus.");
    list->position = {4.35f, 0, -14.2f};
    bunker.adopt(std::move(list));
}

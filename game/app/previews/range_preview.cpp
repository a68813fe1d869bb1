#include "game/app/previews/range_preview.h"

#include "base/letters.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/sky_light.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/looks/clothing/andenken.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/enemies/street_enemy.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/player_supplies.h"
#include "game/play/realm/character_record.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/player_hands.h"
#include "input/input.h"
#include "math/scalar.h"
#include "models/material.h"
#include "net/spawn_root.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/static_batch.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cmath>
#include <cstdio>

namespace {

struct Block {
    Vector3 size, place;
    Color color;
    double tilt = 0; // degrees about x
};
constexpr Color FLOOR{0.44, 0.45, 0.42}, WALL{0.78, 0.74, 0.66}, WOOD{0.55, 0.4, 0.26}, STONE{0.6, 0.6, 0.62};
constexpr Block BLOCKS[] = {
    {{80, 1, 80}, {0, -0.5f, 0}, FLOOR},
    {{0.3f, 4, 40}, {-12, 2, -8}, WALL},
    {{0.3f, 4, 40}, {16, 2, -8}, WALL},
    {{28, 4, 0.3f}, {2, 2, -28}, WALL},
    {{3, 2.2f, 0.25f}, {-6, 1.1f, -10}, WOOD},
    {{1, 1, 1}, {3, 0.5f, -8}, WOOD},
    {{1, 1, 1}, {4.1f, 0.5f, -8.3f}, WOOD},
    {{0.9f, 0.9f, 0.9f}, {3.5f, 1.45f, -8.1f}, WOOD},
    {{4, 0.3f, 4}, {12, 1.35f, -16}, STONE}, // to creep under
    {{3, 0.2f, 8}, {-8, 1.0f, -20}, STONE, 15},
};

void furnish(GameWorld& world)
{
    StaticBatch batch(world.has_display());
    auto material = share<Material>();
    for (const Block& block : BLOCKS)
        batch.add_box(block.size, Transform::of(block.place, {static_cast<float>(radians(block.tilt)), 0, 0}),
            {material, block.color}, StaticBatch::SOLID);
    for (int i = 0; i < 10; ++i) // stairs
        batch.add_box({3, 0.18f, 5}, Transform::at({8, 0.09f + i * 0.18f, -12.5f - i * 0.28f}), {material, STONE},
            StaticBatch::SOLID);
    batch.place_in(world);
    world.add<StaticBody>(Shape(batch.solid()), WORLD, "Raum");
}

// Walks in a circle, and stops now and then.
class Stroller : public PlayerBrain {
public:
    void update(PlayerCharacter& player, double seconds) override
    {
        _time += seconds;
        const bool rests = std::fmod(_time + player.team_slot, 8) > 6;
        player.turn(static_cast<float>(0.5 * seconds), 0);
        player.motion.tool_on = player.motion.active_slot > 0;
        player.movement.update({.way = {0, rests ? 0.0 : -1.0},
                                   .sprints = player.team_slot % 3 == 1,
                                   .crouches = player.team_slot % 4 == 3},
            seconds);
        _fly_drone(player);
    }

private:
    // High over the walls, until it is called home.
    void _fly_drone(PlayerCharacter& player) const
    {
        if (!player.motion.drone_deployed)
            return;
        const double turn = 0.2 * _time + player.team_slot;
        const Vector3 home = player.position + UP * 1.6f;
        Vector3& place = player.motion.drone_position;
        if (!player.state.drone_recall)
            place = Vector3{float(25 * std::sin(turn)), 22.f + player.team_slot, -60 + float(15 * std::cos(turn))}
                * static_cast<float>(player.tree().keep<CommandLine>().number("drones", 60) / 60); // metres away
        else if (place.distance(home) < 1)
            player.motion.drone_deployed = false;
        else
            place += normalized(home - place) * static_cast<float>(Drone::RETURN_SPEED * Tree::STEP);
    }

    double _time = 0;
};

class RangePreview : public GameWorld {
    bool has_map() const override { return tree().keep<CommandLine>().has("map"); }
    bool starts_session() const override { return false; }
    void enter_world() override
    {
        if (!has_map())
            add_daylight(*this);
        GameWorld::enter_world();
        if (!has_map())
            furnish(*this);
    }
    void _people()
    {
        const CommandLine& line = tree().keep<CommandLine>();
        float x = 0, z = 6;
        std::sscanf(line.text("at").c_str(), "%f,%f", &x, &z);
        Vector3 place{x, ground.height_at(x, z), z};
        if (const DungeonWorld* dungeon = part<DungeonWorld>()) {
            place = dungeon->path.arc_point(line.number("arc"));
            dungeon->run->begin();
        }
        const bool has_bag = line.has("items") || line.has("goggles");
        players.spawn({{"t", "player"}, {"id", 1}, {"name", "Ich"}, {"team", 0}, {"p", place}, {"realm", has_bag},
            {"lk", has_bag ? "sex=m helm=0 sicht=0" : ""}, {"pt", line.text("badges")}});
        if (has_bag)
            _equip(*find_player(1));
        for (int i = 0; i < line.whole("people", 6); ++i) {
            PlayerCharacter& stroller = static_cast<PlayerCharacter&>(players.spawn({{"t", "player"}, {"id", -1 - i},
                {"name", "Figur " + std::to_string(i + 1)}, {"team", i % 4}, {"slot", i}, {"uniform", i % 3},
                {"ghost", true}, {"p", Vector3{-6.f + 3 * i, 0, -4.f - 2 * (i % 3)}}}));
            stroller.brain = make<Stroller>();
            stroller.state.protection_left = 0; // its shield would hide it
            stroller.motion.active_slot = line.whole("their-slot");
            stroller.state.has_drone = stroller.motion.drone_deployed = line.has("drones");
        }
    }
    void _equip(PlayerCharacter& player)
    {
        const CommandLine& line = tree().keep<CommandLine>();
        ItemCatalog::of(*this).load(line);
        ItemCatalog::of(*this).context = gear_context("Wendelmoor", false);
        player.state.level = 100;
        PlayerInventory& inventory = *bag_of(player);
        inventory.server_attach(CharacterRecord::normalize(
            {{"level", 100}, {"ausruestung", Record{{"brille", Record{{"i", line.text("goggles")}}}}}},
            Andenken::of(*this)));
        for (const std::string& item : split_list(line.text("items")))
            inventory.server_add(item, 1);
    }
    void _aim()
    {
        PlayerCharacter& player = *find_player(1);
        const auto aims_at = [&](const CapsuleBody& target, bool is_alive) {
            const Vector3 chest = target.position + UP * (target.height * 0.6f), way = chest - player.eye();
            if (!is_alive || way.length() > 30 || physics(*this).ray(player.eye(), chest, WORLD))
                return false;
            player.turn(yaw_of(way) - player.rotation.y, pitch_of(way) - player.head.rotation.x);
            return true;
        };
        for (const StreetEnemy& enemy : all(STREET_ENEMIES))
            if (aims_at(enemy, enemy.is_alive()))
                return;
        for (const PlayerCharacter& other : all(ALL_PLAYERS))
            if (other.team != player.team && aims_at(other, other.is_alive()))
                return;
    }
    void frame(double) override
    {
        if (std::exchange(_is_set_up, true)) {
            if (tree().keep<CommandLine>().has("aim"))
                _aim();
            return;
        }
        _people();
        part<DayCycle>()->freeze_at(tree().keep<CommandLine>().number("hour", 11) * 3600);
        PlayerCharacter* player = find_player(1);
        const CommandLine& line = tree().keep<CommandLine>();
        player->turn(
            static_cast<float>(radians(line.number("yaw"))), static_cast<float>(radians(line.number("pitch"))));
        player->state.mines = player->state.smoke_grenades = 5;
        player->supplies.give_drone();
        player->hands.select_slot(line.whole("slot"));
        // Side by side: --gear=smoke,glowstick,heal_circle,jammer:nacht,pickup:3
        float aside = 2;
        for (const std::string& gear : split_list(line.text("gear"))) {
            const std::string name = gear.substr(0, gear.find(':')), kind = gear.substr(gear.find(':') + 1);
            const Record thing{{"t", name}, {"k", kind}, {"kind", std::atoi(kind.c_str())}, {"amount", 1}, {"by", 1},
                {"tg", -1}, {"team", line.whole("team", 1)}, {"tm", line.whole("team", 1)},
                {"p", player->position + Vector3{aside, 0.1f, -float(line.number("away", 9))}}};
            (name == "pickup" ? pickups : projectiles).spawn(thing);
            aside -= 1.2f;
        }
        for (int i = 0; i < line.whole("enemies"); ++i)
            enemies.spawn({{"t", "enemy"}, {"p", Vector3{5.f - 4 * i, 0, -7.f - 3 * i}}});
        for (const std::string& name : split_list(line.text("hold")))
            if (const Action* action = Action::find(name)) {
                tree().keep<Input>().feed(*action, *this, 1);
                if (const double seconds = line.number("for"); seconds > 0)
                    call_after(seconds, [this, action] { tree().keep<Input>().feed(*action, *this, 0); });
            }
        if (line.text("view") == "outside") {
            Camera& camera = player->add<Camera>("Aussen");
            camera.position = {1.6f, 1.8f, 3.2f};
            camera.rotation = {-0.15f, 0.42f, 0};
            camera.make_current();
        }
    }
    bool _is_set_up = false;
};

} // namespace

Owned<Node> build_range_preview() { return make<RangePreview>(); }

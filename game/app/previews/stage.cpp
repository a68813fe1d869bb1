#include "game/app/previews/stage.h"

#include "files/json.h"
#include "game/core/game_world.h"
#include "game/core/item_kinds.h"
#include "game/core/map_ground.h"
#include "game/core/teams.h"
#include "game/looks/effects/effects.h"
#include "game/looks/effects/fire.h"
#include "game/looks/figures/ghost_figures.h"
#include "math/scalar.h"
#include "models/model.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"
#include "system/command_line.h"

void Stage::open(GameWorld& world, Vector3 eye, Vector3 target)
{
    if (const Record play = read_json(world.tree().keep<CommandLine>().text("stage")); !play.is_empty())
        world.call_at_frame_end([&world, eye, target, play] { world.add<Stage>(world, eye, target, play); });
}

Stage::Stage(GameWorld& world, Vector3 eye, Vector3 target, const Record& play)
    : Node3D("Buehne")
    , _world(world)
    , _eye(eye)
    , _ahead(normalized((target - eye).flat()))
{
    for (const Record& row : play.array("people").records())
        _cast(row);
    for (const Record& row : play.array("things").records())
        if (const Shared<const Model> model = Model::load(row.text("model")))
            _put(adopt(build_model(*model, row.text("model"))), row);
    for (const Record& row : play.array("fires").records())
        _put(add<Fire>(row.number("size", 1)), row);
}

void Stage::_put(Node3D& thing, const Record& row)
{
    const Vector3 place
        = _eye + _ahead * float(row.number("ahead", 5)) + cross(_ahead, UP) * float(row.number("aside"));
    // No higher than the camera: not on the roof above it.
    thing.position = ground_at(_world, place, 0).value_or(place) + UP * float(row.number("up") - GROUND_LIFT);
    thing.rotation.y = yaw_of(_ahead) + float(radians(row.number("turn")));
}

void Stage::_cast(const Record& row)
{
    const std::vector<GhostFigures::Entry>& people = GhostFigures::list();
    const int who = row.whole("who");
    const std::string usual = people.empty() ? "" : people[std::size_t(who) % people.size()].look;
    const Color color = row.has("team") ? Teams::color(row.whole("team")) : CLEAR;
    CharacterFigure& figure
        = adopt(CharacterFigure::make({.look = usual + " " + row.text("look"), .team_color = color, .face = who + 1}));
    _put(figure, row);
    const int hold = row.whole("hold");
    figure.show_item(is_rifle(hold) ? ItemKind::RIFLE
            : is_pistol(hold)       ? ItemKind::PISTOL
            : hold == HOLD_ITEM     ? ItemKind::GRENADE
            : hold == HOLD_TOOL     ? ItemKind::FLASHLIGHT
                                    : ItemKind::NONE);
    _actors.push_back({figure,
        {.speed = row.number("speed"),
            .crouches = row.flag("crouches"),
            .hold = hold,
            .look_pitch = radians(row.number("pitch"))},
        row.flag("shoots") ? color : CLEAR});
}

void Stage::frame(double seconds)
{
    for (const Actor& actor : _actors) {
        if (!actor.figure)
            continue;
        actor.figure->update(seconds, actor.motion);
        if (actor.shots == CLEAR)
            continue;
        const Vector3 from = actor.figure->muzzle();
        const Vector3 way = direction_of(actor.figure->rotation.y, float(actor.motion.look_pitch));
        actor.figure->fire_shot();
        Effects::bb(_world, {.from = from, .to = from + way * 30, .color = actor.shots});
    }
}

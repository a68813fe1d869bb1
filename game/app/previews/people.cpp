#include "game/app/previews/people.h"

#include "game/app/previews/studio.h"
#include "game/core/item_kinds.h"
#include "game/core/teams.h"
#include "game/looks/clothing/andenken.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/ghost_figures.h"
#include "game/looks/figures/look_figure.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/render_settings.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"

#include <algorithm>
#include <cmath>

PeoplePreview::PeoplePreview() : Node3D("Leute") {}

CharacterFigure& PeoplePreview::_add(
    const CharacterFigure::Wish& wish, Vector3 place, double yaw, CharacterFigure::Motion motion)
{
    CharacterFigure& figure = adopt(CharacterFigure::make(wish));
    figure.position = place;
    figure.rotation.y = static_cast<float>(radians(yaw));
    const ItemKind items[] = {ItemKind::NONE, ItemKind::RIFLE, ItemKind::RIFLE, ItemKind::PISTOL, ItemKind::PISTOL,
        ItemKind::GRENADE, ItemKind::FLASHLIGHT, ItemKind::DRONE};
    figure.show_item(items[motion.hold]);
    figure.wear_badges(Andenken::of(*this), tree().keep<CommandLine>().text("badges"), wish.team_color);
    _stands.push_back({figure, motion});
    return figure;
}

void PeoplePreview::_sides(const CharacterFigure::Wish& wish, double z, const CharacterFigure::Motion& motion)
{
    double x = -2.4;
    for (double yaw : {180, 140, 90, 40, 0, -90, -140})
        _add(wish, {float(x += 0.8) - 0.8f, 0, float(z)}, yaw, motion);
}

void PeoplePreview::_poses(const CharacterFigure::Wish& wish, double z)
{
    const CharacterFigure::Motion MOTIONS[] = {
        {},
        {.speed = 1.5},
        {.speed = 3.5, .hold = HOLD_RIFLE},
        {.speed = 6},
        {.hold = HOLD_RIFLE_AIM},
        {.hold = HOLD_PISTOL_AIM, .look_pitch = 0.4},
        {.crouches = true, .hold = HOLD_RIFLE},
        {.speed = 1.2, .crouches = true},
        {.is_down = true},
        {.flies = true},
    };
    double x = -0.95 * (std::size(MOTIONS) - 1) / 2;
    for (const CharacterFigure::Motion& motion : MOTIONS) {
        _add(wish, {float(x), 0, float(z)}, 145, motion);
        x += 0.95;
    }
}

// `half_width`: what must be seen to both sides, however narrow the window is.
void PeoplePreview::_look_at(Vector3 target, double distance, double yaw, double height, double half_width)
{
    constexpr float VIEW = 14; // degrees: from far away people keep their shape
    const CommandLine& line = tree().keep<CommandLine>();
    const Display& display = tree().keep<Display>();
    distance = std::max(distance, half_width / std::tan(radians(VIEW / 2)) * display.height / display.width);
    target = {float(line.number("x", target.x)), float(line.number("y", target.y)), target.z};
    distance = line.number("away", distance);
    Camera& camera = add<Camera>();
    camera.position
        = target + direction_of(float(radians(yaw + 180)), 0) * float(distance) + Vector3{0, float(height), 0};
    camera.look_at(target);
    camera.field_of_view = VIEW;
    camera.make_current();
}

void PeoplePreview::ready()
{
    if (tree().keep<CommandLine>().has("low"))
        tree().keep<RenderSettings>().quality = RenderSettings::LOW;
    add_studio(*this);
    const CommandLine& line = tree().keep<CommandLine>();
    const std::string page = line.text("page", "poses");
    CharacterFigure::Wish wish;
    wish.look = line.text("look");
    wish.figure = line.text("figure", "soldier");
    wish.team_color = Teams::color(line.whole("team"));
    wish.uniform = line.whole("uniform");
    if (page == "street") { // bots, as one meets them
        for (int number = 0; number < 20; ++number) {
            const int row = number / 7, place = number % 7;
            CharacterFigure& bot = adopt(GhostFigures::make(-1 - number, Teams::color(number % Teams::COUNT)));
            bot.position = {float(place - 3) * 0.95f + float(row % 2) * 0.45f, 0, float(-row) * 1.7f};
            bot.rotation.y = float(radians(180 + place * 11 - 33));
            _stands.push_back({bot, {.speed = row == 2 ? 1.4 : 0}});
        }
        _look_at({0, 1.15f, 0}, 11, 0, 1.2, 3.9);
    } else if (page == "faces") {
        int number = 0;
        for (const GhostFigures::Entry& entry : GhostFigures::list()) {
            wish.look = entry.look + " goggles=-1 mask=-1 cap=-1";
            wish.face = ++number;
            _add(wish,
                {float((number - 1) % 10) * 0.5f - 2.25f, float((number - 1) / 10) * -0.42f,
                    float((number - 1) / 10) * 0.8f},
                180, {});
        }
        _look_at({0, 1.42f, 0}, 7.5, 0, 0.5, 2.6);
    } else if (page == "slot") { // everything that the wardrobe has for one place
        const std::string slot = line.text("slot", "cap");
        const int count = int(CharLook::item_names(slot).size());
        for (int i = 0; i < count; ++i) {
            const double x = 0.8 * i - 0.4 * (count - 1);
            wish.look = line.text("look", "goggles=-1") + " " + slot + "=" + std::to_string(i);
            _add(wish, {float(x), 0, 0}, 180 + x * 8, {.speed = line.number("speed")});
        }
        _look_at({0, 0.95f, 0}, 14, 0, 0.5, 0.4 * count + 0.3);
    } else if (page == "sides") {
        _sides(
            wish, 0, {.speed = line.number("speed"), .side_speed = line.number("aside"), .hold = line.whole("hold")});
        _look_at({0, 0.95f, 0}, 9.5, 0, 0.4, 3);
    } else if (page == "talk") { // close by: eyes, lids and head follow the camera; the last one strokes her hair
        for (int i = 0; i < 4; ++i) {
            Owned<LookFigure> figure
                = LookFigure::build(CharLook::decode(GhostFigures::list()[i * 3].look + " goggles=-1"),
                    {.looks_around = true,
                        .moves_eyes = true,
                        .blinks = true,
                        .strokes_hair = i == 3,
                        .is_relaxed = true,
                        .face = i + 1});
            figure->position = {i * 0.55f - 0.82f, 0, 0};
            figure->rotation.y = float(radians(180 + i * 25 - 40));
            LookFigure& person = adopt(std::move(figure));
            if (i == 3)
                person.call_after(1.2, [&person] { person.animator().play_gesture("Haare"); });
            _stands.push_back({person, {}});
        }
        _look_at({0, 1.55f, 0}, 3.4, 0, 0.1);
    } else if (page == "seats") {
        int number = 0;
        for (const char* look : {"sex=w goggles=-1 carrier=-1", "sex=m goggles=-1 carrier=-1 pants=1",
                 "sex=w size=2 goggles=-1 carrier=-1 shirt=2", "sex=m goggles=-1 carrier=-1 shirt=3"}) {
            Owned<LookFigure> figure
                = LookFigure::build(CharLook::decode(look), {.moves_eyes = true, .face = ++number});
            const bool lies = number == 4;
            (lies ? figure->lying().amount : figure->lying().sit) = 1;
            figure->lying().wave = number == 2;
            figure->lying().sleeps = true;
            figure->position = {number * 1.1f - 3, lies ? 0.2f : 0, 0};
            figure->rotation = {0, float(radians(150)), lies ? float(radians(90)) : 0};
            _stands.push_back({adopt(std::move(figure)), {}});
        }
        _look_at({0, 0.8f, 0}, 8, 0, 1);
    } else if (page == "face") {
        _add(wish, {-0.28f, 0, 0}, 180, {});
        _add(wish, {0.28f, 0, 0}, 140, {});
        _look_at({0, 1.6f, 0}, 2.6, 0, 0);
    } else {
        _poses(wish, 0);
        _look_at({0, 0.85f, 0}, 10.5, 0, 1, 4.9);
    }
}

void PeoplePreview::frame(double seconds)
{
    for (const Stand& stand : _stands)
        if (stand.figure)
            stand.figure->update(seconds, stand.motion);
}

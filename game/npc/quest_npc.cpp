#include "game/npc/quest_npc.h"

#include "base/calendar.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/figures/look_figure.h"
#include "game/player/player_character.h"
#include "game/seasonal/christmas_lights.h"
#include "game/seasonal/season_range.h"
#include "game/seasonal/sleigh.h"
#include "math/scalar.h"
#include "net/synchronizer.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <cmath>

// From the height of standing hips to that of a seat.
static constexpr float SIT_DROP = 0.16f;

QuestNpc::QuestNpc(const Record& record)
    : CapsuleBody("NPC_" + record.text("id"), WORLD, 0)
    , definition(NpcDefinition::read(record.text("id"), record.record("datei")))
{
    join(QUEST_NPCS);
    rotation.y = static_cast<float>(record.number("yaw"));
    static const Fields<State> STATE = {{":is_here", &State::is_here}};
    sync(_state, STATE, {}, [this](const State&) { _show(); });
}

Record QuestNpc::spawn_record(const std::string& id, const Record& sections, Vector3 place, float yaw)
{
    return {{"t", "npc"}, {"id", id}, {"datei", sections}, {"p", place}, {"yaw", yaw}};
}

void QuestNpc::ready()
{
    if (is_server()) {
        _look_at_the_calendar();
        call_every(10, [this] { _look_at_the_calendar(); });
    }
    _show();
    if (!has_display())
        return;
    CharacterFigure::Wish wish;
    wish.look = definition.look;
    wish.figure = definition.figure;
    wish.habits = definition.section;
    for (char letter : definition.id) // the same face each time
        wish.face = (wish.face * 31 + letter) & 0xffff;
    if (const std::string object = definition.section.text("objekt"); !object.empty())
        _show_object(object);
    else
        _figure = &adopt(CharacterFigure::make(wish));
    if (definition.pose == "sitzt")
        _seated = dynamic_cast<LookFigure*>(_figure);
    if (_seated)
        _seated->position.y = -SIT_DROP;
    if (definition.has_plate && !definition.is_hidden) {
        Label3D& plate = add<Label3D>("Name", definition.name);
        plate.position.y = 2.1f;
        plate.size = 34;
        plate.outline = 8;
        plate.color = {1, 0.92, 0.55};
        plate.to = 30;
        plate.fade = 6;
    }
    _sign = &add<Label3D>("Zeichen");
    _sign->size = 130;
    _sign->outline = 16;
    _sign->outline_color = {0.25, 0.12, 0};
    _sign->is_bold = true;
    _sign->to = 120;
    set_marker(_marker);
}

void QuestNpc::set_marker(Marker marker)
{
    _marker = marker;
    if (!_sign)
        return;
    _sign->text = marker == NONE || definition.is_hidden ? "" : marker == AVAILABLE || marker == LOCKED ? "!" : "?";
    _sign->color = marker == AVAILABLE || marker == READY ? Color{1, 0.84, 0.1} : Color{0.62, 0.62, 0.62};
}

void QuestNpc::frame(double seconds)
{
    if (!_sign)
        return;
    _bob += seconds;
    _sign->position.y = 2.75f + 0.08f * static_cast<float>(std::sin(_bob * 2.4));
    if (_figure)
        _figure->update(seconds, {.crouches = definition.pose == "kauert"});
    if (_seated)
        _sit(seconds);
}

void QuestNpc::_look_at_the_calendar()
{
    const Record& wishes = definition.section;
    if (wishes.whole("schlitten") > 0) {
        const Sleigh* sleigh = world_of(*this).part<Sleigh>();
        _state.is_here = sleigh && sleigh->is_active();
    } else if (const std::string from = wishes.text("sichtbar_von"), to = wishes.text("sichtbar_bis");
               !from.empty() || !to.empty()) {
        _state.is_here = SeasonRange::active(from, to, local_moment(unix_time()));
    }
}

double QuestNpc::reach() const
{
    const Sleigh* sleigh = world_of(*this).part<Sleigh>();
    const bool talks = !sleigh || sleigh->day_allowed(definition.section.text("ansprechbar"));
    return _state.is_here && talks ? definition.reach : -1;
}

void QuestNpc::_show()
{
    is_shown = _state.is_here;
    layers = _state.is_here ? WORLD : 0;
}

void QuestNpc::_show_object(const std::string& name)
{
    const auto model = Model::load("objects/" + name);
    if (!model)
        return;
    Node3D& object = adopt(build_model(*model, "Objekt"));
    const auto size = static_cast<float>(definition.section.number("objekt_groesse", 1));
    object.scale = {size, size, size};
    if (ChristmasLights::fits(object))
        object.add<ChristmasLights>(ChristmasLights::Habit{
            definition.section.flag("funkeln", true), definition.section.number("funkel_tempo", 1)});
}

// Riders of the sleigh wave to whoever comes near, each with the arm on the outside.
void QuestNpc::_sit(double seconds)
{
    CharLying& pose = _seated->lying();
    pose.sit = 1;
    const int seat = definition.section.whole("schlitten");
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const bool waves = seat > 0 && player && player->position.distance(position) < Sleigh::WAVE_RANGE;
    pose.wave_left = seat == 1;
    pose.wave = move_toward(pose.wave, waves ? 1 : 0, 1.5 * seconds);
    if (definition.section.flag("bart") && !_seated->skeleton().child("Bart"))
        _hang_beard();
}

void QuestNpc::_hang_beard()
{
    Skeleton& skeleton = _seated->skeleton();
    const int head = skeleton.pose.rig().find("Head");
    const auto model = Model::load("objects/Weihnachten/bart.glb");
    if (head < 0 || !model)
        return;
    BoneHolder& holder = skeleton.add<BoneHolder>("Bart", head);
    Node3D& beard = holder.adopt(build_model(*model));
    beard.position = {0, 0, 0.085f};
    beard.rotation.y = float(-PI / 2);
}

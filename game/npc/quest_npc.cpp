#include "game/npc/quest_npc.h"

#include "game/core/layers.h"
#include "game/figures/character_figure.h"
#include "game/player/player_character.h"
#include "math/scalar.h"
#include "render/label3d.h"
#include "scene/tree.h"

#include <cmath>

QuestNpc::QuestNpc(const Record& record)
    : CapsuleBody("NPC_" + record.text("id"), WORLD, 0)
    , definition(NpcDefinition::read(record.text("id"), record.record("datei")))
{
    join(QUEST_NPCS);
    rotation.y = static_cast<float>(record.number("yaw"));
}

Record QuestNpc::spawn_record(const std::string& id, const Record& sections, Vector3 place, float yaw)
{
    return {{"t", "npc"}, {"id", id}, {"datei", sections}, {"p", place}, {"yaw", yaw}};
}

void QuestNpc::ready()
{
    if (!has_display())
        return;
    CharacterFigure::Wish wish;
    wish.look = definition.look;
    wish.figure = definition.figure;
    wish.habits = definition.section;
    for (char letter : definition.id) // the same face each time
        wish.face = (wish.face * 31 + letter) & 0xffff;
    _figure = &adopt(CharacterFigure::make(wish));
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
    if (!_figure)
        return;
    _bob += seconds;
    _sign->position.y = 2.75f + 0.08f * static_cast<float>(std::sin(_bob * 2.4));
    _figure->update(seconds, {.crouches = definition.pose == "kauert"});
}

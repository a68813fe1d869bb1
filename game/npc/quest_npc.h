#pragma once

#include "game/npc/quest_definition.h"
#include "physics/capsule_body.h"

class CharacterFigure;
class Label3D;

// Somebody who stands in the town and has something to say.
class QuestNpc : public CapsuleBody {
public:
    explicit QuestNpc(const Record& record);

    // What a spawn record needs; the file's sections travel with it, so that clients know the quests.
    static Record spawn_record(const std::string& id, const Record& sections, Vector3 place, float yaw);

    const NpcDefinition definition;

    enum Marker { NONE, LOCKED, IN_PROGRESS, AVAILABLE, READY }; // the later one wins
    void set_marker(Marker marker);
    Marker marker() const { return _marker; }

private:
    void ready() override;
    void frame(double seconds) override;

    Marker _marker = NONE;
    CharacterFigure* _figure = nullptr;
    Label3D* _sign = nullptr;
    double _bob = 0;
};

inline const Group<QuestNpc> QUEST_NPCS{"quest_npcs"};

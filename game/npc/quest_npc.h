#pragma once

#include "game/npc/quest_definition.h"
#include "physics/capsule_body.h"

class CharacterFigure;
class Label3D;
class LookFigure;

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

    // Some are here for a season only, some while the sleigh runs that they ride on.
    bool is_here() const { return _state.is_here; }
    double reach() const; // metres within which one may talk to them; below 0 on days when they don't

private:
    void ready() override;
    void frame(double seconds) override;
    void _look_at_the_calendar();
    void _show();
    void _show_object(const std::string& name);
    void _sit(double seconds);
    void _hang_beard();

    struct State {
        bool is_here = true;
    } _state;
    Marker _marker = NONE;
    CharacterFigure* _figure = nullptr;
    LookFigure* _seated = nullptr; // the same one
    Label3D* _sign = nullptr;
    double _bob = 0;
};

inline const Group<QuestNpc> QUEST_NPCS{"quest_npcs"};

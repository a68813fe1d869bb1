#pragma once

#include "game/people/npc/bone_log.h"
#include "scene/node3d.h"

class CharacterFigure;
class ChristmasLights;
class Label3D;
class LookFigure;
class QuestNpc;

// What one sees of an NPC: a person or a thing, its name, and the mark of its quests.
class NpcFigure : public Node3D {
public:
    explicit NpcFigure(const QuestNpc& npc);

    void update(double seconds, double speed, bool lies);

    static constexpr double LYING_LIFT = 0.2; // of adults, from the axis they lie down about

private:
    void ready() override;
    void _come_and_go();
    bool _is_my_turn(float distance) const;
    void _build_person();
    void _build_object(Node3D& parent, const std::string& name, double size);
    void _pose(double seconds, bool lies);
    void _wave(double seconds);
    void _hang_beard();
    void _label(double seconds);
    void _fit_below_ceiling();

    const QuestNpc& _npc;
    const double _sit_drop; // from standing hips to sitting ones
    Node3D& _pivot;         // lies down with all that is the NPC itself
    CharacterFigure* _figure = nullptr;
    LookFigure* _person = nullptr; // the same one, when it can sit and lie
    Label3D *_plate = nullptr, *_health = nullptr, *_sign = nullptr;
    bool _is_person = false; // who is far away has no body
    float _ceiling = 0;      // above the ground it stands on
    double _speed = 0, _lying = 0, _bob = 0;
    BoneLog _bones;
};

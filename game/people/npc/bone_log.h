#pragma once

class LookFigure;
class QuestNpc;

// Finds figures that are torn apart: for developers, a line an NPC every two seconds in "npc_debug.log", and all bones
// of one that looks wrong.
class BoneLog {
public:
    explicit BoneLog(const QuestNpc& npc) : _npc(npc) {}
    void update(LookFigure& figure, double seconds, bool lies, double lying, double speed);

private:
    const QuestNpc& _npc;
    double _until_line = 0, _until_alarm = 0;
};

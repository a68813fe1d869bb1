#pragma once

#include "base/function.h"
#include "game/people/npc/quest_definition.h"
#include "game/play/combat/blast_target.h"
#include "game/play/combat/shot_target.h"
#include "game/play/player/remote_smoothing.h"
#include "net/wire_types.h"
#include "physics/capsule_body.h"

class NpcFigure;

// The vehicle on which some of them ride. Kept by the tree; empty on maps without one.
struct NpcVehicle {
    Function<bool()> runs;                            // else its riders aren't here
    Function<bool(const std::string& days)> talks_on; // today, if these are the days on which somebody may be talked to
    Function<void()> hold;                            // server: somebody talks to a rider
};

// Somebody who lives in the town and has something to say. The server decides whether they are there and moves those
// who stroll about; clients follow.
class QuestNpc : public CapsuleBody, public ShotTarget, public BlastTarget {
public:
    explicit QuestNpc(const Record& record);

    // What a spawn record needs; the file's sections travel with it, so that clients know the quests.
    static Record spawn_record(const std::string& id, const Record& sections, Vector3 place, float yaw);

    const NpcDefinition definition;
    const double size; // 1 for adults
    const int full_health;

    enum Marker { NONE, LOCKED, IN_PROGRESS, AVAILABLE, READY }; // the later one wins
    void set_marker(Marker marker) { _marker = marker; }
    Marker marker() const { return _marker; }

    // Away for this machine's player alone: a quest sent them away, or hasn't called them yet.
    void set_gone(bool is_gone);
    bool is_gone() const { return _is_gone; }

    // Some are here for a season only, some while the sleigh runs that they ride on; some can be killed.
    bool is_here() const { return _state.alive; }
    int health() const { return _state.health; }
    bool is_in_season() const;
    double reach() const; // metres within which one may talk to them; below 0 on days when they don't

    // Server
    void take_damage(int amount, const PlayerCharacter* attacker);
    void server_talk_to(PlayerCharacter& player); // walkers stop for it, and so does the sleigh
    void server_move(Vector3 place, double yaw, double speed, bool lies);

private:
    void ready() override;
    void frame(double seconds) override;
    void _look_at_the_calendar();
    void _revive();
    void _follow();
    void _show();
    void fx_hit_voice();
    void take_shot(const Shot& shot) override;
    void take_beam(int damage, PlayerCharacter& shooter) override { take_damage(damage, &shooter); }
    void take_blast(const Blast& blast) override { take_damage(blast.damage, blast.thrower); }
    Vector3 blast_place() const override { return position; }

    struct State {
        static const Fields<State> FIELDS;
        int health = 1;
        bool alive = true;
    } _state;
    struct Motion {
        static const Fields<Motion> FIELDS;
        Place position;
        Angle yaw;
        float speed = 0;
        bool lies = false;
        Whole<0, RemoteSmoothing::MOMENTS - 1> moment;
    } _motion; // of walkers, as the server has it
    RemoteSmoothing _smoothing;
    bool _was_in_season = true;
    Marker _marker = NONE;
    bool _is_gone = false;
    NpcFigure* _figure = nullptr;
};

inline const Group<QuestNpc> QUEST_NPCS{"quest_npcs"};

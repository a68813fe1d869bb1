#pragma once

#include "game/maps/village/range_scores.h"
#include "game/play/combat/shot_target.h"
#include "net/wire_types.h"
#include "scene/node3d.h"

class Label3D;
class PlayerCharacter;
class ShootingRange;
struct Caller;
struct MapParts;

// A target of the shooting range, with everything that stops a stone.
class RangeTarget : public Node3D, public ShotTarget {
public:
    RangeTarget(ShootingRange& range, const std::string& name, const Transform& place);
    const RangeScores::Target worth;

private:
    void take_shot(const Shot& shot) override;
    ShootingRange& _range;
};

// Where the village of 1862 shoots at rings: the server counts, everybody reads the ring, the board and who has
// cheated.
class ShootingRange : public Node3D {
public:
    ShootingRange();

    bool build(const Record& object, const Transform& place, MapParts& parts); // false: it isn't one of its things

    static constexpr const char* TARGET_MODEL = "objects/zeitreise/Scheibe.glb";
    static constexpr float LINE_X = 69.5f;                 // who shoots from west of it stands before the line
    void hit(const RangeTarget& target, const Shot& shot); // server

private:
    void ready() override;
    void _build_board(const Transform& place, MapParts& parts);
    void _dishonour(PlayerCharacter& player);
    void _forgive(PlayerCharacter& player);
    void _remember(PlayerCharacter& player, bool is_dishonest);
    void _reward(const PlayerCharacter& player, const RangeScores::Shot& shot);
    void _show_ring(Vector3 point, int ring, int bonus, int penalty);

    using Points = Whole<0, 1000>;
    void fx_scheibe(int shooter, Place point, Points ring, Points bonus, Points penalty, Points number, Points points,
        bool is_last, Points result, bool is_dishonest);
    void request_range_board(Caller caller);
    void range_board(std::string board, std::string dishonest);

    RangeScores _scores; // server
    Handle<Label3D> _board, _shame;
    bool _has_board = false;
};

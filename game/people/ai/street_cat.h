#pragma once

#include "game/play/combat/shot_target.h"
#include "game/play/player/remote_smoothing.h"
#include "net/wire_types.h"
#include "physics/capsule_body.h"

class CatFigure;
class PlayerCharacter;
class Record;

// Crosses a street and is gone, or keeps somebody company who has called it. Shooting it is a foul.
class StreetCat : public CapsuleBody, public ShotTarget {
public:
    explicit StreetCat(const Record& record);
    static Record spawn_record(Vector3 from, Vector3 to, bool is_duzide);

    const bool is_duzide; // the white one that comes when called

    // Server
    void follow(PlayerCharacter& player, double seconds);
    bool was_called() const { return _was_called; } // and perhaps runs away by now

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void take_shot(const Shot& shot) override;
    void _circle(double seconds);
    void _flee();
    void _go(Vector3 way, double seconds);
    void _meow(const char* kind, double hearing_distance);

    struct Motion {
        static const Fields<Motion> FIELDS;
        Place position;
        Angle yaw;
        bool runs = false;
        Whole<0, RemoteSmoothing::MOMENTS - 1> moment;
    } _motion;         // as the server has it
    StaticBody& _hide; // as long as it looks, for shots; it walks as a capsule
    Vector3 _destination;
    Handle<PlayerCharacter> _friend;
    double _follow_left = 0, _angle = 0, _stuck_left = 0, _meow_left = 0;
    RemoteSmoothing _smoothing;
    bool _was_called = false;
    Vector3 _last_place;
    CatFigure* _figure = nullptr;
};

inline const Group<StreetCat> STREET_CATS{"cats"};

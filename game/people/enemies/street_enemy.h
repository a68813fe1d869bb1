#pragma once

#include "base/value.h"
#include "game/core/enemy_kinds.h"
#include "game/play/combat/foe.h"
#include "game/play/player/remote_smoothing.h"
#include "net/wire_types.h"

class EnemyFigure;
class HpBar;
class Label3D;
class PlayerCharacter;

// An enemy's will, on the server.
class EnemyBrain {
public:
    virtual ~EnemyBrain() = default;
    virtual void step(double seconds) = 0;
    virtual void was_hit(PlayerCharacter*) {} // also by nobody
};

// A hostile body that roams the streets. The server moves it and decides its health; clients follow and show it.
class StreetEnemy : public Foe {
public:
    explicit StreetEnemy(const Record& record);
    ~StreetEnemy() override;

    const EnemyKind kind;  // of the size that its record may name
    const int target_peer; // of a guard: whom it is after
    const std::string model;

    struct State {
        static const Fields<State> FIELDS;
        bool alive = true;
        int health = 60, max_health = 60;
        bool crouched = false;
        bool operator==(const State&) const = default;
    } state;

    bool is_alive() const override { return state.alive; }
    std::string title() const override; // in the dungeon it stands above the head
    Vector3 middle() const override { return position + UP * kind.size; }

    // Server
    bool take_damage(int amount, PlayerCharacter* attacker = nullptr) override;
    void heal(int amount);
    void slow(double seconds = 2) override { slow_left = seconds; }
    void push(Vector3 direction, double speed, double seconds) override;
    void server_sound(const std::string& id, double hearing_distance = 80);

    double slow_left = 0;
    struct Push {
        Vector3 direction;
        double speed = 0, left = 0;
    } pushed;
    void be_pushed(double seconds); // while any of it is left
    static constexpr double SLOW_FACTOR = 0.25;

    static constexpr float NEAR_DISTANCE = 150, SYNC_DISTANCE = 300;

    enum Tier { NONE, FAR, NEAR };
    Tier tier_for(int peer) const; // how much of it that player gets told

protected:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;

    // For enemies with a body and a will of their own.
    virtual void build_figure();
    virtual void act(double seconds); // server, once a step while it lives
    virtual Owned<EnemyBrain> make_mind();
    virtual int damage_taken(int amount) const { return amount; }
    virtual void was_killed(const std::vector<int>&) {} // server, with the people who have hit it
    virtual void was_hurt() {}                          // server: it lives on
    virtual void end(PlayerCharacter* killer);          // server: its last sound, and when it goes
    virtual bool growls() const { return true; }        // near a player
    void take_shot(const Shot& shot) override;

private:
    void take_blast(const Blast& blast) override;
    Vector3 blast_place() const override { return world_position(); }

    struct Motion {
        static const Fields<Motion> NEAR, FAR;
        Place position;
        Angle yaw;
        Whole<0, RemoteSmoothing::MOMENTS - 1> moment; // step of the server at which it last moved, counted round
    } _motion;                                         // as the server has it
    void _die(PlayerCharacter* attacker);
    void _fit_body();
    void _motion_arrived();
    void _follow();
    void _show_health(double seconds);
    float _crouch() const { return state.crouched ? 0.62f : 1; } // what is left of its height
    bool _is_head_seen() const;

    Owned<EnemyBrain> _mind; // server
    EnemyFigure* _figure = nullptr;
    Handle<HpBar> _bar; // in the dungeon, with a name above it
    Handle<Label3D> _name;
    double _until_look = 0;
    bool _sees_head = false;
    std::vector<int> _hitters; // people who have hit it
    RemoteSmoothing _smoothing;
    bool _is_stale = false;
    double _last_motion = 0; // when it arrived
    double _near_sound_left = 0;
};

inline const Group<StreetEnemy> STREET_ENEMIES{"enemies"};

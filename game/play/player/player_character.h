#pragma once

#include "game/play/combat/past_places.h"
#include "game/play/player/player_records.h"
#include "game/play/player/remote_smoothing.h"
#include "physics/capsule_body.h"
#include "scene/signal.h"

class Drone;
class PlayerBeams;
class PlayerBrain;
class PlayerCharacter;
class PlayerControls;
class PlayerForces;
class PlayerPowers;
class PlayerGuard;
class PlayerHealth;
class PlayerInterceptor;
class PlayerItems;
class PlayerLamps;
class PlayerLook;
class PlayerMovement;
class PlayerRequests;
class PlayerSupplies;
class PlayerZones;
class Record;
class Stance;
class PlayerHands;

inline const Group<PlayerCharacter> ALL_PLAYERS{"player"};
inline const Group<PlayerCharacter> LOCAL_PLAYER{"local_player"}; // at most one: the player of this program

// One player's figure on every machine. Its owner simulates the motion, the server decides everything else; bots are
// the server's own. What it can do lies in its parts.
class PlayerCharacter : public CapsuleBody, public PlayerDress {
public:
    explicit PlayerCharacter(const Record& record);
    ~PlayerCharacter() override;

    // Who it is: from the spawn record, equal everywhere
    const int peer_id; // negative for bots
    const std::string player_name;
    const std::string figure;
    const int color_index;
    const int uniform;
    const int team;
    const int team_slot;
    const bool realm; // has an account and a bag
    const bool battleground;
    const bool ghost; // a bot
    const bool companion;
    const std::string companion_look;
    const int companion_owner;

    PlayerMotionRecord motion;
    PlayerStateRecord state;

    Node3D& head; // at the eyes; turns up and down only
    Stance& stance;
    PlayerMovement& movement;
    PlayerForces& forces;
    PlayerHealth& health;
    PlayerSupplies& supplies;
    PlayerZones& zones;
    PlayerPowers& powers;
    PlayerInterceptor& interceptor;
    PlayerLamps& lamps;
    PlayerHands& hands;
    PlayerRequests& requests;
    PlayerBeams& beams;
    PlayerGuard* guard = nullptr;       // server, human players only
    PlayerControls* controls = nullptr; // this program's own player
    PlayerLook* look = nullptr;         // machines with a display
    Owned<PlayerBrain> brain;           // server, bots only

    bool is_alive() const { return state.state == LifeState::ALIVE; }
    bool is_local() const;
    PlayerItems& items() const { return *_items; }
    void use_items(PlayerItems& items) { _items = &items; }
    int admin_level = 0; // of a game master; each machine's own copy

    double key_held = 0;     // server: seconds for which he has held the interact key
    double last_shot = -1e9; // by the tree's clock: its muzzle's light gives it away

    Vector3 eye() const { return head.world_position(); }
    Vector3 view() const;              // direction
    void turn(float yaw, float pitch); // by these radians; the head stops before it looks straight up

    Signal<> dress_changed; // on all machines
    void note_moment();     // its owner's machine: it stands there now

    void play_sound(const std::string& id); // server: on the owner's machine only
    void notice(const std::string& text, const std::string& sound = "empty_click"); // likewise, for him to read
    void show_damage(Vector3 place, int amount, bool is_critical); // server: a number that only its owner sees
    bool server_trusts_position(); // server: its place is no cheat, as far as one can tell

    Vector3 place_seen(Vector3 from, double ago) const; // server: where those over there saw him stand
    void forget_places() { _past.begin(position); }     // server: there nobody hits him any more
    // Where a ray meets the body, or -1. `seen_ago`: as it stood then, on the server.
    float ray_hit_distance(
        Vector3 origin, Vector3 direction, float reach, float radius = HIT_RADIUS, double seen_ago = 0) const;
    float hit_height() const; // lower while it crouches
    static constexpr float HIT_RADIUS = 0.45f, HIT_HEIGHT = 1.85f;

    Handle<Drone> drone; // the camera drone; it flies beside the player, not below
    bool is_drone_active() const;
    void recall_drone();

private:
    void ready() override;
    void step(double seconds) override;
    void frame(double seconds) override;
    void _server_update(double seconds);
    void _tell_motion();
    void _motion_arrived();
    void _state_changed(const PlayerStateRecord& before);
    bool _sync_wanted(int other, bool near) const;
    void _local_sound(const std::string& id);
    void _damage_number(Place place, int amount, bool is_critical);
    void _notice(const std::string& text, const std::string& sound);

    PlayerItems* _items;
    RemoteSmoothing _smoothing;
    PastPlaces _past, _past_heights; // server
};

// A bot's will. The server asks it once a step.
class PlayerBrain {
public:
    virtual ~PlayerBrain() = default;
    virtual void update(PlayerCharacter& player, double seconds) = 0;
    virtual void was_hit() {}
    virtual bool is_protected() const { return false; }
};

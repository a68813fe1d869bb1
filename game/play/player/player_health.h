#pragma once

#include "game/play/combat/damage.h"
#include "game/play/player/player_part.h"
#include "scene/signal.h"

// Health and life, decided by the server: hit, down, revived by a mate, standing at the spawn point again.
class PlayerHealth : public PlayerPart {
public:
    explicit PlayerHealth(PlayerCharacter& player);

    int max_health() const;

    // Server
    HitResult take_damage(int amount, PlayerCharacter* attacker, const Foe* foe = nullptr);
    void heal(int amount);
    void server_respawn();
    void server_revive_by_circle(int health);
    void end_protection(); // whoever attacks gives it up
    void add_hit(const char* kind = "enemy");

    bool can_request_respawn() const;
    bool is_invulnerable = false; // a game master's wish
    Signal<> was_hit;             // even when it cost nothing

    void update_protection(double seconds);
    void update_regeneration(double seconds);
    void update_down(double seconds);

    static constexpr int MAX_HEALTH = 100, REVIVE_HEALTH = 50;
    static constexpr double RESPAWN_DELAY = 10, REVIVE_TIME = 3; // seconds
    static constexpr float REVIVE_DISTANCE = 2.5f;

private:
    void ready() override;
    void _go_down(PlayerCharacter* attacker, const Foe* foe);
    void _stand_up(int health);
    void _revived_by(PlayerCharacter& mate);
    PlayerCharacter* _find_reviver() const;

    double _since_damage = 0;
    double _regeneration_carry = 0;
    double _bonus_cooldown_left = 0;
    bool _is_awaited = false; // a newcomer's machine
};

// Down, of the own team and within reach of a helping hand.
const PlayerCharacter* nearest_down_mate(const PlayerCharacter& player);

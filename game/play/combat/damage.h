#pragma once

class Foe;
class PlayerCharacter;

// Who may hurt whom. Values in, an answer out.
struct Hit {
    int attacker_team = -1; // -1: none, such as an enemy's
    int victim_team = -1;
    bool forced = false;        // beams and blasts ignore the friendly-fire setting
    bool by_bot = false;        // bots never hurt their own team
    bool by_somebody = true;    // else nobody is left to blame, and zones don't protect
    bool zone_protects = false; // the victim stands in a zone and isn't in PvP mode
};
bool hit_counts(const Hit& hit, bool friendly_fire);

struct Damage {
    int amount;
    PlayerCharacter* attacker = nullptr;
    int attacker_team = -1;
    bool forced = false;
    bool is_announced = true;
    const Foe* foe = nullptr; // the attacker, where it is no player
};

enum class HitResult { NONE, HURT, CRITICAL };

// Server: the one road on which players and their drones are hurt.
HitResult damage_player(PlayerCharacter& victim, const Damage& damage);
void damage_drone(PlayerCharacter* owner, PlayerCharacter* attacker, int attacker_team);

#pragma once

class PlayerCharacter;

// Slower and pusher: what the item in the hand says of its beam. Without a bag all are alike.
struct BeamGun {
    double duration = 20; // seconds from full to empty
    double recharge = 10; // and back
    double reach = 40;    // metres
    double damage_per_second = 5;

    static BeamGun held_by(const PlayerCharacter& player);
};

// Their charge. The owner's machine counts it, and the server again. Once empty it rests until a quarter is back.
struct BeamCharge {
    double unlocks_at = 0.25;
    double level = 1;
    bool is_locked = false;

    bool drain(double seconds, const BeamGun& gun); // false: no beam
    void refill(double seconds, const BeamGun& gun);
};

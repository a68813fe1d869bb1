#pragma once

#include "game/core/bb_numbers.h"
#include "game/play/weapons/hand_item.h"

class PlayerCharacter;

// Rifle and pistol in the owner's hand: magazines, triggers and what is seen and heard at once. The server decides what
// a shot hits.
class HeldBbGuns : public HandItem {
public:
    explicit HeldBbGuns(PlayerCharacter& player);

    void update(const HandWish& wish, double seconds) override;
    void put_away() override; // a rifle's reload starts anew, a pistol's waits
    std::string slot_info(ItemKind kind) const override;

    void refill();
    void change_magazine(); // for one of the size that the player's state names now
    void add_ammo(int amount);
    // One pause for rifle, pistol and sling: nobody shoots faster by changing them. It runs while one of them is held.
    double until_shot = 0;

    struct Magazine {
        int rounds, size;
        double reload_left = 0;
        bool is_reloading() const { return reload_left > 0; }
    };
    const Magazine& rifle() const { return _rifle; }
    const Magazine& pistol() const { return _pistol; }

private:
    void _fire(const BbGun& gun, Magazine& magazine);
    void _start_reload(const BbGun& gun, Magazine& magazine);

    PlayerCharacter& _player;
    Magazine _rifle{RIFLE.magazine, RIFLE.magazine}, _pistol{PISTOL.magazine, PISTOL.magazine};
};

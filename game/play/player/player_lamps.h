#pragma once

#include "game/play/player/player_part.h"

#include <string>

// The lamp in the hand and the one on the helmet. Whoever wears a helmet with a holder puts the hand lamp there.
class PlayerLamps : public PlayerPart {
public:
    explicit PlayerLamps(PlayerCharacter& player);

    static constexpr const char* LEVEL_NAMES[] = {"Hell", "Mittel", "Dunkel"};
    int level() const;            // of both
    bool is_holder_worn() const;  // on a helmet
    bool has_helmet_lamp() const; // on the owner's machine: it can be switched
    bool is_helmet_lamp_on() const;
    bool is_shining() const; // one of the two

    // The owner
    void set_level(int level);
    void next_level();
    void toggle_helmet_lamp();
    void update();

private:
    void ready() override;

    mutable std::string _known_look = "?";
    mutable bool _has_holder = false;
};

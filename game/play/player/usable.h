#pragma once

#include "base/function.h"

#include <string>

class PlayerCharacter;

// What the interact key does here and now: opens a door, reads a board, talks to somebody.
struct Use {
    const char* touch = ""; // on the button for fingers; empty: there is nothing here
    std::string hint{};     // on the screen, beside the key
    Function<void()> act{}; // when the key goes down; empty where it must be held
};

// Who builds something to use offers it here, and one place chooses: tree().keep<Uses>().offers[Uses::DOOR] = ...
struct Uses {
    enum Kind { DOOR, SIGN, PERSON, GATE, KINDS }; // the first one that is there is meant
    Function<Use(const PlayerCharacter& player)> offers[KINDS];

    Use here(const PlayerCharacter& player) const;
};

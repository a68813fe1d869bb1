#pragma once

#include "scene/task.h"

class PlayerCharacter;
class RealmSession;
struct RealmPlayer;

// What a character carries on maps with a bag of their own, and what follows it from map to map: pauses of gear and a
// companion. Servers only.
class RealmBags : public Node {
public:
    explicit RealmBags(RealmSession& realm);

    void prepare(RealmPlayer& player);      // it is about to enter this map
    void attach(PlayerCharacter& figure);   // it stands there
    void new_life(PlayerCharacter& figure); // after a death in the dungeon
    void reset(PlayerCharacter& figure);    // on a battleground, at spawn and at each round

    // Earned, not lent: it stays his wherever he goes. What the player should be told, or nothing.
    std::string give_to_keep(PlayerCharacter& figure, const std::string& item, int amount);

    // Ends of pauses as unix time. They run on wherever the character is.
    void store_pause(int peer, const char* key, double until);
    static constexpr const char *ANTIDRONE = "antidrone_until", *NOTE = "zorize_until", *CLOAK = "tarn_until";

    void store_companion(int peer, double seconds_left, const std::string& look);
    struct Companion {
        double seconds = 0;
        std::string look{};
    };
    Companion take_companion(int peer); // that followed from the last map; none when it took too long

    void leaves(RealmPlayer& player);  // this map, perhaps for home
    bool has_just_come_home(int peer); // from another map; true once

private:
    void _give_pending(PlayerCharacter& figure);

    RealmSession& _realm;
};

#pragma once

#include "base/value.h"
#include "math/vector3.h"
#include "scene/task.h"

#include <string>

class GameWorld;
class PlayerCharacter;

// Plays one of the game's roads by itself, from switches of a client that was started with --developer, and tells what
// it meets. The account needs the rights of a game master. It belongs to the player: when that leaves, it ends.
class Driver : public Node {
public:
    // Waits for the own player and sends those on their way whom the switches ask for.
    static void start(GameWorld& world);

protected:
    Driver(std::string name, PlayerCharacter& player);

    bool is_asked_for(const char* key) const;
    std::string text_of(const char* key) const;
    void ask(const char* command, const Array& arguments = {}); // as a game master
    void accept(const std::string& npc, const std::string& quest);
    void face(Vector3 point);
    void save_picture(const std::string& name); // into the folder of --dungeon-shot-dir=
    void quit();
    std::string bag_text() const;
    std::string bar_text() const;

    static const char* yes(bool is_so) { return is_so ? "true" : "false"; }
    static std::string text(Vector3 place);

    PlayerCharacter& player;
    GameWorld& world;
};

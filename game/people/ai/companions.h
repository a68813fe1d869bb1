#pragma once

#include "math/vector3.h"
#include "scene/node.h"

#include <map>
#include <string>

class PlayerCharacter;
struct ItemType;

// Zorize, for everybody who calls her: at most one each. She follows her friend to other maps.
class Companions : public Node {
public:
    Companions() : Node("Companions") {}

    // Server. Without `seconds` she stays as long as her note says.
    PlayerCharacter* spawn_companion(PlayerCharacter& owner, double seconds = 0, const std::string& look = "");
    void dismiss_companion(int peer, bool shimmers = true);
    bool has_companion(int peer) const { return _of(peer); }
    double companion_left(int peer) const; // seconds that she would stay

    static Vector3 place_behind(const PlayerCharacter& owner, float distance); // where one can stand

private:
    void ready() override;
    void step(double seconds) override;
    bool _call(PlayerCharacter& owner, const ItemType& note);
    void _player_joined(int peer);
    void _player_left(int peer);
    PlayerCharacter* _of(int peer) const;
    std::string _look() const; // hers, when nobody says otherwise

    std::map<int, Handle<PlayerCharacter>> _companions; // by their friends
};

#pragma once

#include "net/wire_types.h"
#include "scene/node.h"

class PlayerCharacter;

// What everybody sees and hears of things that the server decides. Nothing waits for it.
class WorldEffects : public Node {
public:
    WorldEffects();

    // Server
    void server_sound(const std::string& id, Vector3 point, double hearing_distance = 80);
    void server_explosion(Vector3 point, int thrower_team, float flash_radius = 0); // a hologram's flash
    void server_mine_explosion(Vector3 point);
    void server_level_up(const PlayerCharacter& player);
    void server_shimmer(Vector3 point, int team); // somebody appears or vanishes

private:
    void fx_sound(Text<64> id, Place point, float hearing_distance);
    void fx_explosion(Place point, int team, float flash_radius);
    void fx_mine_explosion(Place point);
    void fx_levelup(int peer, int team);
    void fx_shimmer(Place point, int team);
};

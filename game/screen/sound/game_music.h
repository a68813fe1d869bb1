#pragma once

#include "game/screen/sound/music_deck.h"
#include "math/vector3.h"
#include "scene/node3d.h"

// Which tracks a map has; an empty list is a silent deck.
struct MusicChoice {
    std::vector<std::string> calm, fight, shop;

    static MusicChoice of(const std::string& map, bool is_battleground);
};

// The music of the game: calm while nothing happens, another while enemies are in sight, a third in the shop.
class GameMusic : public Node {
public:
    GameMusic();

    // What it follows; the own player and his heartbeat unless somebody else is put in.
    Handle<Node3D> player;              // nobody: silence
    Function<bool()> sees_enemy;        // right now
    Function<bool(Vector3)> is_in_shop; // a place

private:
    void ready() override;
    void frame(double seconds) override;
    void _choose();

    Owned<MusicDeck> _calm, _fight, _shop; // once the player stands here: only the login tells a battleground
    double _fight_left = 0;                // seconds for which fight music is still wanted
};

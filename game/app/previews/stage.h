#pragma once

#include "game/looks/figures/character_figure.h"

#include <vector>

class GameWorld;

// People and things before a camera, for pictures: a JSON file says who stands where and does what, in metres ahead of
// the camera and to its right, turned in degrees from its view (180 looks at it).
//
//     {"people": [{"who": 3, "ahead": 6, "aside": -1, "turn": 160, "team": 1, "hold": 2, "shoots": true}],
//      "things": [{"model": "objects/Blumen/Tulpen.glb", "ahead": 4, "aside": 2}],
//      "fires": [{"ahead": 20, "aside": 3, "size": 2}]}
class Stage : public Node3D {
public:
    static void open(GameWorld& world, Vector3 eye, Vector3 target); // if the command line names one: --stage=FILE

    Stage(GameWorld& world, Vector3 eye, Vector3 target, const Record& play);

private:
    struct Actor {
        Handle<CharacterFigure> figure;
        CharacterFigure::Motion motion;
        Color shots; // clear: doesn't shoot
    };
    void frame(double seconds) override;
    void _put(Node3D& thing, const Record& row);
    void _cast(const Record& row);

    GameWorld& _world;
    const Vector3 _eye, _ahead;
    std::vector<Actor> _actors;
};

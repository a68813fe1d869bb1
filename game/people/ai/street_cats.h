#pragma once

#include "base/random.h"
#include "scene/node.h"

#include <map>
#include <optional>
#include <string>

class PlayerCharacter;
struct Vector3;

// Lets a cat cross the street before somebody now and then, a black one or the white Duzide, who also comes when she is
// called. Server only.
class StreetCats : public Node {
public:
    StreetCats() : Node("StreetCats") {}

    bool spawn_cat(bool is_duzide);
    void server_call_duzide(PlayerCharacter& player);

private:
    void ready() override;
    void frame(double seconds) override;
    double _pause();
    bool _is_clear(Vector3 from, Vector3 to) const;

    double _min_interval = 600, _random_extra = 300; // seconds
    double _left[2] = {};                            // until the next black one and the next Duzide
    std::map<std::string, double> _may_call_from;    // by the caller's name, in seconds of this program
    Random _random;
};

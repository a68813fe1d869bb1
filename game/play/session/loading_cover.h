#pragma once

#include "game/play/session/look_round.h"
#include "scene/node.h"

#include <string>

// Hides the window while a map is built, and between two maps until the player stands in the new one. It outlives the
// change of scenes that it makes itself, as soon as it is seen.
class LoadingCover : public Node {
public:
    static constexpr double LONGEST = 45; // seconds; then one sees what hangs

    LoadingCover(Tree& tree, std::string text, bool until_play);
    static void drop(Tree& tree); // before its time: the player is asked something

private:
    void ready() override;
    void frame(double seconds) override;

    const std::string _text;
    const bool _until_play;
    LookRound _look_round;
    int _frames = 0;
    double _age = 0;
};

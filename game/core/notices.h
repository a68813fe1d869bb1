#pragma once

#include "base/function.h"

#include <string>

class Tree;

// The line at the top of the local player's heads-up display: a later text takes an earlier one's place, an empty one
// takes it away. Without seconds it stays until then. Without a player in the world nobody sees it.
void show_notice(Tree& tree, const std::string& text, double seconds = 20);

// Set by the heads-up display.
struct NoticeLine {
    Function<void(const std::string& text, double seconds)> show;
    double bottom = 0; // pixels from the top to where it ends; 0 without a text
    double next = 70;  // where one more line has room
};

#pragma once

#include "base/function.h"

#include <string>

class Tree;

// The line at the top of the local player's heads-up display. Without a player in the world nobody sees it.
// Several in a moment wait for each other.
void show_notice(Tree& tree, const std::string& text, double seconds = 20);
// The answer to what the player has just done: it waits for nothing. What it interrupts comes back.
void show_answer(Tree& tree, const std::string& text, double seconds = 3);
// A count that goes on: it takes the place of what it said before.
void show_count(Tree& tree, const std::string& text, double seconds);
// Of what is no longer true: it goes, or never comes.
void withdraw_notice(Tree& tree, const std::string& text);

// Set by the heads-up display.
struct NoticeLine {
    Function<void(const std::string&text, double seconds)> show, show_answer, show_count;
    Function<void(const std::string&text)> withdraw;
};

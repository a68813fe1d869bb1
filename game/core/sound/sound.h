#pragma once

#include "math/vector3.h"

#include <string>
#include <vector>

class Node;

// Every sound that is played once goes this way. Louder or quieter by `level` decibels.
void play(const Node& near, const std::string& id);
void play_at(const Node& near, const std::string& id, Vector3 point, double hearing_distance, double level = 0);

// What was asked for, so that tests can tell what would have been heard.
struct SoundLog {
    bool is_kept = false;
    std::vector<std::string> played;
};

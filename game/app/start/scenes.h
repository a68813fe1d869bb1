#pragma once

#include "base/owned.h"

#include <string_view>

class Node;
class Tree;

// What `--scene NAME` can show. One row each, in alphabetical order, in scenes.cpp.
struct SceneEntry {
    const char* name;
    const char* about;
    Owned<Node> (*build)();
};

const SceneEntry* find_scene(std::string_view name);
void print_scenes();

#pragma once

#include "base/owned.h"

#include <string_view>

class CommandLine;
class Node;
class Tree;

// What `--scene NAME` can show. One row each, in alphabetical order, in scenes.cpp.
struct SceneEntry {
    const char* name;
    const char* about;
    Owned<Node> (*build)();
    void (*read)(CommandLine&) = nullptr; // words of its own, before it is known whether there is a display
};

const SceneEntry* find_scene(std::string_view name);
void print_scenes();

#pragma once

class Tree;

class PerformanceTest {
public:
    static bool can_run(Tree& tree);
    static bool start(Tree& tree); // refuses once a player is in the world
};

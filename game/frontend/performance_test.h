#pragma once

class Tree;

class PerformanceTest {
public:
    static bool start(Tree& tree); // refuses once a player is in the world
};

#pragma once

// Whoever is hit and stays on his feet jerks back. It sees the hit by itself, in the health that all machines know.
class Flinch {
public:
    float lean(int health, double seconds); // radians, backwards

private:
    int _health = 0;
    double _left = 0; // 1 to 0
};

#pragma once

class Node3D;

// Whoever is hit and stays on his feet jerks back and aside. It sees the hit by itself, in the health that all machines
// know.
class Flinch {
public:
    void shake(Node3D& figure, int health, double seconds);

private:
    int _health = 0;
    double _left = 0; // 1 to 0
    float _side = 1;
};

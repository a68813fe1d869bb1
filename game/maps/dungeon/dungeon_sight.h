#pragma once

#include "scene/handle.h"

#include <string>
#include <vector>

class DungeonPath;
class Node3D;

// The corridor bends, and most of what lies ahead is hidden by its own walls: pieces that nobody can see from here
// aren't drawn.
class DungeonSight {
public:
    explicit DungeonSight(const DungeonPath& path);

    void add(Node3D& piece, double from, double to); // arcs
    // Pieces that begin every CHUNK metres and whose names end with their number.
    void add_chunks(Node3D& parent, const std::string& name);
    static constexpr double CHUNK = 12;
    void look_from(double arc);
    bool reaches(double from, double to) const { return to >= _from && from <= _to; }

private:
    struct Piece {
        Handle<Node3D> node;
        double from, to;
    };
    struct Span {
        double from, to;
    };
    std::vector<Span> _spans; // what is seen from each stretch
    std::vector<Piece> _pieces;
    double _from = -1e9, _to = 1e9;
    int _stretch = -1;
};

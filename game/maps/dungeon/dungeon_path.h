#pragma once

#include "math/vector3.h"

#include <vector>

// The corridor's centre line, from the start room to the arena. An "arc" is metres along it. Made from constants by
// plain arithmetic, so that every machine has the same.
//
// Side +1 lies to the left of who walks towards the arena. The corridor passes over itself, so questions about points
// take a height near which to look.
class DungeonPath {
public:
    static constexpr float WIDTH = 10, HEIGHT = 5, STEP = 1.5f; // from sample to sample

    DungeonPath();

    const std::vector<Vector3>& samples() const { return _samples; }
    double arc(int sample) const { return _arcs[static_cast<std::size_t>(sample)]; }
    int count() const { return static_cast<int>(_samples.size()); }
    double length() const { return _arcs.back(); }

    int index_at(double arc) const; // the first sample at or beyond it
    Vector3 arc_point(double arc) const;
    Vector3 tangent_at(double arc) const { return _tangents[static_cast<std::size_t>(index_at(arc))]; }
    Vector3 side_at(double arc) const { return _sides[static_cast<std::size_t>(index_at(arc))]; }
    Vector3 side(int sample) const { return _sides[static_cast<std::size_t>(sample)]; }
    // On the floor, so many metres to the left of the middle. At 5 stands the wall; in tight bends the inner one stands
    // nearer, and everything before it moves up with it.
    Vector3 beside(int sample, float left) const;
    Vector3 beside(double arc, float left) const;
    float slope_at(int sample) const;
    double nearest_arc(Vector3 point, float height) const; // -1: off the corridor
    float floor_y_at(Vector3 point, float height) const;   // infinite: off the corridor

private:
    std::vector<Vector3> _edge(float side) const;

    std::vector<Vector3> _samples, _tangents, _sides;
    std::vector<Vector3> _left, _right; // where floor and walls meet
    std::vector<double> _arcs;
};

float yaw_facing(Vector3 direction); // for a node that shall look there

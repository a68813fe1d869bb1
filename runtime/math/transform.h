#pragma once

#include "math/vector3.h"

// Where something stands, how it is turned and stretched: three rows of four numbers, the last being the place.
// Bodies, bones, instances and shaders all take it in this form.
struct Transform {
    float rows[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};

    static Transform at(Vector3 place);
    // Turned by yaw (y), then pitch (x), then roll (z), in radians; it looks along -z.
    static Transform of(Vector3 place, Vector3 rotation, Vector3 scale = {1, 1, 1});
    static Transform from_axes(Vector3 x, Vector3 y, Vector3 z, Vector3 place);
    static Transform looking(Vector3 from, Vector3 to, Vector3 up = UP);

    Vector3 place() const { return {rows[0][3], rows[1][3], rows[2][3]}; }
    void set_place(Vector3 place);
    Vector3 axis(int number) const { return {rows[0][number], rows[1][number], rows[2][number]}; }
    Vector3 forward() const { return -axis(2); }
    Vector3 rotation() const; // as `of` takes it; the scale is left out
    Vector3 scale() const;

    Vector3 operator*(Vector3 point) const;
    Vector3 turned(Vector3 direction) const; // without the place
    Transform operator*(const Transform& inner) const;
    Transform inverse() const;
    bool operator==(const Transform&) const = default;
};

// For looking directions: yaw 0 is -z, positive turns left; pitch up is positive.
float yaw_of(Vector3 direction);
float pitch_of(Vector3 direction);
Vector3 direction_of(float yaw, float pitch = 0);

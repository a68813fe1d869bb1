#pragma once

// Metres: +x east, +y up, +z south. Light on purpose: <cmath> costs a file more than this whole library.
struct Vector3 {
    float x = 0, y = 0, z = 0;

    float length_squared() const { return x * x + y * y + z * z; }
    float length() const { return __builtin_sqrtf(length_squared()); }
    float distance(const Vector3& to) const { return Vector3{to.x - x, to.y - y, to.z - z}.length(); }
    float flat_distance(const Vector3& to) const { return Vector3{to.x - x, 0, to.z - z}.length(); }
    Vector3 flat() const { return {x, 0, z}; }
    bool is_finite() const { return __builtin_isfinite(x) && __builtin_isfinite(y) && __builtin_isfinite(z); }

    float& operator[](int axis) { return (&x)[axis]; }
    float operator[](int axis) const { return (&x)[axis]; }
    bool operator==(const Vector3&) const = default;
};

inline constexpr Vector3 UP{0, 1, 0};

inline Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vector3 operator-(Vector3 v) { return {-v.x, -v.y, -v.z}; }
inline Vector3 operator*(Vector3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }
inline Vector3 operator*(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
inline Vector3 operator/(Vector3 a, float s) { return {a.x / s, a.y / s, a.z / s}; }
inline Vector3& operator+=(Vector3& a, Vector3 b) { return a = a + b; }
inline Vector3& operator-=(Vector3& a, Vector3 b) { return a = a - b; }
inline Vector3& operator*=(Vector3& a, float s) { return a = a * s; }

inline float dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vector3 cross(Vector3 a, Vector3 b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline Vector3 lowest(Vector3 a, Vector3 b)
{
    return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y, a.z < b.z ? a.z : b.z};
}
inline Vector3 highest(Vector3 a, Vector3 b)
{
    return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y, a.z > b.z ? a.z : b.z};
}
inline Vector3 mix(Vector3 a, Vector3 b, float share) { return a + (b - a) * share; }

// A zero vector stays zero.
inline Vector3 normalized(Vector3 v)
{
    float length = v.length();
    return length > 0 ? v * (1 / length) : Vector3{};
}

// Outward normal of a face whose corners run clockwise when seen from the front, as all of ours do.
inline Vector3 face_normal(Vector3 a, Vector3 b, Vector3 c) { return normalized(cross(c - a, b - a)); }

/*
 * Small value types for geometry and colors. The binary operators take their operands by value and
 * return a new result, while += and -= change the left operand in place. Equality compares floats
 * exactly, without a tolerance. Calculations use the float channels of Color; ToColor and
 * ToColor32 convert from and to the byte channels of Color32.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Engine {

struct Vector2 {
    float x = 0, y = 0;

    friend bool operator==(Vector2, Vector2) = default;
    friend Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
    friend Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
    friend Vector2 operator/(Vector2 a, Vector2 b) { return {a.x / b.x, a.y / b.y}; }
    friend Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
    friend Vector2 operator*(float f, Vector2 a) { return a * f; }
    friend Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
    Vector2& operator+=(Vector2 b) { return *this = *this + b; }
    Vector2& operator-=(Vector2 b) { return *this = *this - b; }
    float Length() const { return std::hypot(x, y); }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    Vector3() = default;
    Vector3(float newX, float newY, float newZ = 0) : x(newX), y(newY), z(newZ) {}
    // Not explicit, so a Vector2 can be passed where a Vector3 is expected and gets a z of 0.
    Vector3(Vector2 flat, float newZ = 0) : x(flat.x), y(flat.y), z(newZ) {}
    Vector2 Flat() const { return {x, y}; }

    friend bool operator==(Vector3, Vector3) = default;
    friend Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vector3 operator*(Vector3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;

    friend bool operator==(Vector4, Vector4) = default;
};

struct Quaternion {
    // The default is the identity rotation.
    float x = 0, y = 0, z = 0, w = 1;

    friend bool operator==(Quaternion, Quaternion) = default;
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    friend bool operator==(Color, Color) = default;
    friend Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

struct Color32 {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    friend bool operator==(Color32, Color32) = default;
};

inline Color ToColor(Color32 c) {
    return {c.r / 255.0f, c.g / 255.0f, c.b / 255.0f, c.a / 255.0f};
}

// Clamps before scaling, because the result must fit into a byte: 1.2 becomes 255 and -0.1 becomes
// 0. In between it rounds, so 0.5 gives 127.5 and then 128.
inline Color32 ToColor32(Color c) {
    auto channel = [](float part) {
        return static_cast<std::uint8_t>(std::nearbyint(std::clamp(part, 0.0f, 1.0f) * 255));
    };
    return {channel(c.r), channel(c.g), channel(c.b), channel(c.a)};
}

// A rectangle by its lower-left corner and size.
struct Area {
    float x = 0, y = 0, width = 0, height = 0;

    friend bool operator==(Area, Area) = default;
    Vector2 Min() const { return {x, y}; }
    Vector2 Max() const { return {x + width, y + height}; }
    Vector2 Size() const { return {width, height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    // The left and lower edges belong to the area, the right and upper ones do not. With x = 0 and
    // width = 10, 0 is inside but 10 is not.
    bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
};

// `t` is not limited: from 10 to 20, 0.25 gives 12.5 and 1.5 gives 25.
template <class T>
T Lerp(T from, T to, float t) {
    return from + (to - from) * t;
}

} // namespace Engine

// Vectors, colours, rectangles and transforms. x points right, y up, z away from the viewer. Colours aren't
// premultiplied by their alpha.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <string_view>

struct Vec2 {
    float x = 0, y = 0;
    float& operator[](int axis) { return axis == 0 ? x : y; }
    float operator[](int axis) const { return axis == 0 ? x : y; }
    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
    friend Vec2 operator*(Vec2 a, double k) { return {static_cast<float>(a.x * k), static_cast<float>(a.y * k)}; }
    friend bool operator==(Vec2, Vec2) = default;
    float Length() const { return std::hypot(x, y); }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;
    Vec3() = default;
    constexpr Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    constexpr Vec3(Vec2 v) : x(v.x), y(v.y) {}
    Vec2 Flat() const { return {x, y}; }
    friend Vec3 operator+(const Vec3& a, const Vec3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vec3 operator-(const Vec3& a, const Vec3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vec3 operator*(const Vec3& a, double k) {
        const auto f = static_cast<float>(k);
        return {a.x * f, a.y * f, a.z * f};
    }
    friend bool operator==(const Vec3&, const Vec3&) = default;
};

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    Color Faded(float alpha) const { return {r, g, b, a * alpha}; }
    friend Color operator+(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
    friend Color operator-(Color a, Color b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }
    friend Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
    friend Color operator*(Color a, double k) {
        const auto f = static_cast<float>(k);
        return {a.r * f, a.g * f, a.b * f, a.a * f};
    }
    friend bool operator==(Color, Color) = default;
    static std::optional<Color> From(std::string_view text);  // "#RRGGBB", "#RRGGBBAA" or a name such as "red".
};

struct Rect {
    float left = 0, bottom = 0, right = 0, top = 0;
    static Rect Of(Vec2 low, Vec2 high) { return {low.x, low.y, high.x, high.y}; }
    Vec2 Low() const { return {left, bottom}; }
    Vec2 High() const { return {right, top}; }
    Vec2 Size() const { return High() - Low(); }
    Vec2 At(Vec2 part) const { return Low() + Size() * part; }  // (0, 0): lower left, (1, 1): upper right.
    bool Has(Vec2 p) const { return p.x >= left && p.x < right && p.y >= bottom && p.y < top; }
    bool Overlaps(const Rect& o) const { return left < o.right && o.left < right && bottom < o.top && o.bottom < top; }
    bool Holds(const Rect& o) const { return left <= o.left && bottom <= o.bottom && right >= o.right && top >= o.top; }
    Rect With(Vec2 p) const {  // Extended to include the point.
        return {std::min(left, p.x), std::min(bottom, p.y), std::max(right, p.x), std::max(top, p.y)};
    }
    Rect Grown(float x, float y) const { return {left - x, bottom - y, right + x, top + y}; }
    Rect Intersection(const Rect& o) const {  // The overlap. Its width or height is 0 if there is no overlap.
        const float l = std::max(left, o.left), b = std::max(bottom, o.bottom);
        return {l, b, std::max(l, std::min(right, o.right)), std::max(b, std::min(top, o.top))};
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

// An affine transform, stored as the transformed axes (`x`, `y`, `z`) and the transformed origin (`at`).
struct Affine {
    Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, at;

    // Along() transforms a direction, operator* a point.
    Vec3 Along(const Vec3& v) const { return x * v.x + y * v.y + z * v.z; }
    Vec3 operator*(const Vec3& p) const { return Along(p) + at; }
    Affine operator*(const Affine& o) const { return {Along(o.x), Along(o.y), Along(o.z), *this * o.at}; }
    Vec3 Back(const Vec3& p) const;      // The point `q` with *this * q == p. (0, 0, 0) if not invertible.
    Affine Back(const Affine& o) const;  // The transform `t` with *this * t == o. `o` if not invertible.
    // The point of the local xy plane that the viewer sees at `p`. Null if this plane has no visible area.
    std::optional<Vec2> LocalPoint(Vec2 p) const;

    static Affine Of(const Vec3& at, const Vec3& degrees, const Vec3& scale);  // Rotates about z, then x, then y.
    // The `scale` and `degrees` for which Of() gives this transform; scale.x is negative if mirrored. Approximate if
    // the axes aren't at right angles.
    Vec3 Scale() const;
    Vec3 Turn() const;
};

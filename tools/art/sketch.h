// Collects shapes as SVG text. Lengths are in reference pixels. The origin is the foot of the picture, and y points
// down. Iso() converts positions on the board, in cells: i runs to the lower right, j to the lower left, z upwards.
#pragma once
#include "picture.h"

#include <functional>
#include <string_view>

struct Point {
    double x = 0, y = 0;
    Point operator+(Point o) const { return {x + o.x, y + o.y}; }
};

inline Point Iso(double i, double j, double z = 0) { return {(i - j) * 70, (i + j) * 42 - z * 79.2}; }

namespace svg {
void Append(std::string& text, std::string_view part);
void Append(std::string& text, double number);
}  // namespace svg

// Joins words and numbers to SVG text, with spaces where needed: Svg("M", x, y, "L", 3, 4).
template <class... Parts>
std::string Svg(const Parts&... parts) {
    std::string text;
    (svg::Append(text, parts), ...);
    return text;
}

class Sketch {
public:
    void SetInk(double width) { ink_ = line_ = width; }
    // Width of the outline of the next shapes, as a fraction of the width from SetInk(). 0: no outline.
    void Pen(double share) { line_ = ink_ * share; }

    const std::string& Text() const { return text_; }
    bool Empty() const { return text_.empty(); }
    void Add(const std::string& svg) { text_ += svg; }
    void Clear() { text_.clear(); }

    // `fill`: "#RRGGBB", "none" or the result of a gradient function below.
    void Path(const std::string& path, const std::string& fill);
    void Polygon(const std::vector<Point>& points, const std::string& fill);
    void Ellipse(Point centre, double rx, double ry, const std::string& fill);
    void Line(Point from, Point to, double width, const std::string& color);  // No outline, round ends.
    void Bar(Point from, Point to, double width, const Hue& color);           // A beam with an outline.
    void Glow(const std::string& path, const std::string& color, double width, double alpha);  // A transparent line.

    std::string Down(const Hue& top, const Hue& bottom);
    std::string Across(const Hue& left, const Hue& right);
    std::string Round(const Hue& color);  // For round things, lit from the left.

    void Group(const std::string& transform, const std::function<void()>& draw);

private:
    std::string text_;
    double ink_ = 2.2, line_ = 2.2;
    int gradients_ = 0;
    std::string Gradient(const Hue& from, const Hue& middle, const Hue& to, bool down);
};

// Collects shapes as SVG text. Measures are reference pixels; the origin is the foot of the picture, y points down.
// `Iso` places points of the board: i runs to the lower right, j to the lower left, both in cells, z upwards.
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

// Joins words and numbers of SVG text, with blanks where they need them: Svg("M", x, y, "L", 3, 4).
template <class... Parts>
std::string Svg(const Parts&... parts) {
    std::string text;
    (svg::Append(text, parts), ...);
    return text;
}

class Sketch {
public:
    void SetInk(double width) { ink_ = line_ = width; }
    void Pen(double share) { line_ = ink_ * share; }  // the ink around the shapes that follow: 1 as set, 0 none

    const std::string& Text() const { return text_; }
    bool Empty() const { return text_.empty(); }
    void Add(const std::string& svg) { text_ += svg; }
    void Clear() { text_.clear(); }

    // A fill is "#RRGGBB", "none" or what the gradients below answer.
    void Path(const std::string& path, const std::string& fill);
    void Polygon(const std::vector<Point>& points, const std::string& fill);
    void Ellipse(Point centre, double rx, double ry, const std::string& fill);
    void Line(Point from, Point to, double width, const std::string& color);  // without ink, round ends
    void Bar(Point from, Point to, double width, const Hue& color);           // a beam with ink around it
    void Glow(const std::string& path, const std::string& color, double width, double alpha);  // a line of light

    std::string Down(const Hue& top, const Hue& bottom);
    std::string Across(const Hue& left, const Hue& right);
    std::string Round(const Hue& color);  // the side of something round, lit from the left

    void Group(const std::string& transform, const std::function<void()>& draw);

private:
    std::string text_;
    double ink_ = 2.2, line_ = 2.2;
    int gradients_ = 0;
    std::string Gradient(const Hue& from, const Hue& middle, const Hue& to, bool down);
};

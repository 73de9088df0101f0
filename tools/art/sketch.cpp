#include "sketch.h"

void svg::Append(std::string& text, std::string_view part) {
    const auto numeric = [](char c) { return (c >= '0' && c <= '9') || c == '.' || c == '-'; };
    if (!text.empty() && !part.empty() && numeric(text.back()) && numeric(part.front())) text += ' ';
    text += part;
}

void svg::Append(std::string& text, double number) {
    char digits[32];
    Append(text, std::string_view(digits, size_t(std::snprintf(digits, sizeof digits, "%.2f", number))));
}

void Sketch::Path(const std::string& path, const std::string& fill) {
    text_ += "<path d='" + path + "' fill='" + fill + "'";
    if (line_ > 0)
        text_ +=
            Svg(" stroke='", kInk.Hex(), "' stroke-width='", line_, "' stroke-linejoin='round' stroke-linecap='round'");
    text_ += "/>";
}

void Sketch::Polygon(const std::vector<Point>& points, const std::string& fill) {
    std::string path;
    for (const Point& p : points) path += Svg((path.empty() ? "M" : "L"), p.x, p.y);
    Path(path + "Z", fill);
}

void Sketch::Ellipse(Point c, double rx, double ry, const std::string& fill) {
    const std::string radii = Svg(rx, ry, "0 0 0");
    Path(Svg("M", c.x - rx, c.y, "A", radii, c.x + rx, c.y, "A", radii, c.x - rx, c.y, "Z"), fill);
}

void Sketch::Line(Point a, Point b, double width, const std::string& color) {
    text_ += Svg("<path d='M", a.x, a.y, "L", b.x, b.y, "' stroke='", color, "' stroke-width='", width,
                 "' stroke-linecap='round' fill='none'/>");
}

void Sketch::Bar(Point a, Point b, double width, const Hue& color) {
    Line(a, b, width + 2 * line_, kInk.Hex());
    Line(a, b, width, color.Hex());
    Line(a + Point{-width * 0.2, -width * 0.12}, b + Point{-width * 0.2, -width * 0.12}, width * 0.3,
         color.Light(0.45).Hex());
}

void Sketch::Glow(const std::string& path, const std::string& color, double width, double alpha) {
    text_ += Svg("<path d='", path, "' fill='none' stroke='", color, "' stroke-width='", width, "' stroke-opacity='",
                 alpha, "' stroke-linecap='round' stroke-linejoin='round'/>");
}

std::string Sketch::Gradient(const Hue& from, const Hue& middle, const Hue& to, bool down) {
    const std::string name = "g" + std::to_string(++gradients_);
    text_ += "<linearGradient id='" + name + "'" + (down ? " x2='0' y2='1'" : "") + "><stop offset='0' stop-color='" +
             from.Hex() + "'/><stop offset='.45' stop-color='" + middle.Hex() + "'/><stop offset='1' stop-color='" +
             to.Hex() + "'/></linearGradient>";
    return "url(#" + name + ")";
}

std::string Sketch::Down(const Hue& top, const Hue& bottom) {
    return Gradient(top, top.Mix(bottom, 0.45), bottom, true);
}
std::string Sketch::Across(const Hue& left, const Hue& right) {
    return Gradient(left, left.Mix(right, 0.45), right, false);
}
std::string Sketch::Round(const Hue& color) { return Gradient(color.Light(0.35), color, color.Dark(0.4), false); }

void Sketch::Group(const std::string& transform, const std::function<void()>& draw) {
    text_ += "<g transform='" + transform + "'>";
    draw();
    text_ += "</g>";
}

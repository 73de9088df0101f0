// Parts around the pieces: fog, building sites, stones and leaves in the sea, grass on the lawn.

#include "parts.h"

#include <cmath>

namespace {

// A cloud at the edge of the fog: round shapes of many sizes, drawn several times, each time smaller, lighter and
// further to the upper left.
void Fog(Sketch& s, const Wishes& w) {
    const int shape = int(NumberOf(w, "shape", 1));
    const std::vector<std::string> colors =
        w.value("colors", std::vector<std::string>{"#A9BEEA", "#CBD8F6", "#E6EDFD", "#FFFFFF"});
    struct Blob {
        double x, y, rx, ry;
    };
    static const std::vector<Blob> kShapes[] = {{{0, -4, 58, 36},
                                                 {-52, 6, 30, 22},
                                                 {-30, -26, 34, 27},
                                                 {10, -36, 42, 33},
                                                 {46, -14, 32, 26},
                                                 {66, 8, 17, 13},
                                                 {-8, 18, 40, 22},
                                                 {34, 16, 30, 20},
                                                 {-74, 14, 13, 10}},
                                                {{0, 0, 54, 34},
                                                 {-40, -8, 40, 31},
                                                 {2, -26, 30, 24},
                                                 {34, -10, 38, 30},
                                                 {62, 10, 20, 16},
                                                 {-18, 20, 36, 20},
                                                 {20, 20, 34, 20},
                                                 {-70, 12, 18, 14}},
                                                {{-4, 0, 52, 32},
                                                 {-48, 2, 26, 21},
                                                 {-26, -18, 27, 21},
                                                 {14, -22, 46, 36},
                                                 {56, 2, 26, 21},
                                                 {4, 19, 42, 21},
                                                 {-36, 16, 26, 17},
                                                 {40, 17, 22, 15},
                                                 {76, 13, 10, 8}}};
    s.Pen(0);
    for (size_t step = 0; step < colors.size(); ++step)
        for (const Blob& b : kShapes[std::clamp(shape, 1, 3) - 1]) {
            const double in = 3.4 * double(step);
            if (b.rx - in > 3 && b.ry - in > 3)
                s.Ellipse({b.x - 0.5 * in, b.y - 0.75 * in}, b.rx - in, b.ry - in * 0.9, colors[step]);
        }
    s.Pen(1);
}

// The upper side of a wide cloud inside the fog: a pale arc in front of other clouds.
void Bank(Sketch& s, const Wishes& w) {
    const int shape = int(NumberOf(w, "shape", 1));
    struct Blob {
        double x, y, rx, ry;
    };
    static const std::vector<Blob> kShapes[] = {{{-56, 16, 62, 34}, {6, 0, 74, 52}, {70, 20, 48, 30}},
                                                {{-40, 4, 70, 48}, {44, 12, 66, 40}},
                                                {{-72, 22, 40, 24}, {-20, 6, 60, 44}, {48, 10, 62, 42}}};
    const std::vector<Blob>& blobs = kShapes[std::clamp(shape, 1, 3) - 1];
    s.Pen(0);
    for (const Blob& b : blobs) s.Ellipse({b.x, b.y}, b.rx, b.ry, "#D9E4FA");
    for (const Blob& b : blobs) s.Ellipse({b.x + 4, b.y + 7}, b.rx - 2, b.ry - 3, "#EBF1FD");
    s.Pen(1);
}

void Veil(Sketch& s, const Wishes& w) {  // A square of one colour, without an outline.
    s.Pen(0);
    s.Polygon({{-24, -24}, {24, -24}, {24, 24}, {-24, 24}}, w.value("c", std::string("#FFFFFF")));
    s.Pen(1);
}

// The frame of a building site around a cell (or two by two): posts and braces behind, a low rail in front.
void Site(Sketch& s, const Wishes& w) {
    const double half = NumberOf(w, "w", 0.9) / 2, h = NumberOf(w, "h", 1.1);
    const Hue c = Material("#DDA55E"), rail = Material("#FFC73C");
    if (w.value("side", std::string("front")) == "back") {
        for (const auto& [i, j] : {std::pair{-half, half}, {half, -half}}) {
            s.Bar(Iso(-half, -half, h * 0.9), Iso(i, j, h * 0.36), 4, c.Dark(0.12));
            s.Bar(Iso(-half, -half, h), Iso(i, j, h), 5, c.Light(0.1));
            s.Bar(Iso(-half, -half, h * 0.4), Iso(i, j, h * 0.4), 4, c.Dark(0.06));
        }
        for (const auto& [i, j] : {std::pair{-half, -half}, {-half, half}, {half, -half}})
            s.Bar(Iso(i, j, 0), Iso(i, j, h + 0.08), 6, c);
        return;
    }
    for (const double z : {0.14, 0.3})
        s.Bar(Iso(-half, half, z), Iso(half, half, z), 4.4, rail),
            s.Bar(Iso(half, half, z), Iso(half, -half, z), 4.4, rail.Dark(0.1));
    for (const auto& [i, j] : {std::pair{-half, half}, {0.0, half}, {half, half}, {half, 0.0}, {half, -half}})
        s.Bar(Iso(i, j, 0), Iso(i, j, 0.38), 6, c);
}

void Boulder(Sketch& s, const Wishes& w) {  // A rock in the sea with foam around it. "dry": no foam.
    const Hue c = ColorOf(w, "c", "#9FA3AC");
    if (!w.value("dry", false))
        s.Pen(0), s.Ellipse({0, 2}, 40, 15, "#F4FFFA"), s.Ellipse({0, 1}, 34, 11, "#93E5DC"), s.Pen(1);
    s.Path("M-28 2L-24 -20L-8 -36L10 -32L25 -14L29 3Q0 12 -28 2Z", s.Across(c.Light(0.35), c.Dark(0.35)));
    s.Pen(0), s.Path("M-23 -19L-8 -35L9 -31L-2 -16Z", c.Light(0.65).Hex()), s.Pen(1);
}

void Pad(Sketch& s, const Wishes& w) {  // A lily pad.
    const Hue c = ColorOf(w, "c", "#6FBF4A");
    s.Pen(0), s.Ellipse({2, 3}, 23, 12, "#2F87A8"), s.Pen(0.7);
    s.Path("M3 -1L22 -6A22 11.5 0 1 1 12 -10Z", s.Down(c.Light(0.3), c.Dark(0.1))), s.Pen(1);
}

void Ripple(Sketch& s, const Wishes&) { s.Glow("M-46 4Q-30 -5 -10 0T28 -2M-14 11Q4 5 22 9T44 6", "#DFF8FF", 2.6, 0.5); }

void Tuft(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#6FA836");
    const char* blades = "M-2 1Q-7 -4 -10 -9M-1 1Q-3 -7 -2 -14M1 1Q3 -6 7 -11M2 1Q6 -2 11 -5";
    s.Glow(blades, c.Dark(0.2).Hex(), 3.6, 0.9), s.Glow(blades, c.Light(0.12).Hex(), 1.8, 1);
}

void Blossom(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#FFFFFF");
    s.Pen(0.5);
    for (int k = 0; k < 5; ++k)
        s.Ellipse({5 * std::cos(k * 1.2566 - 1.57), 3.6 * std::sin(k * 1.2566 - 1.57)}, 3.6, 3, c.Hex());
    s.Ellipse({0, 0}, 2.6, 2.1, "#FFC73C"), s.Pen(1);
}

void Pebbles(Sketch& s, const Wishes&) {
    s.Pen(0.55);
    s.Ellipse({-7, 0}, 6, 4, "#CFC8BC"), s.Ellipse({4, 3}, 4.4, 3, "#B9B2A8"), s.Ellipse({5, -5}, 3, 2.2, "#DDD6CA"),
        s.Pen(1);
}

}  // namespace

const std::map<std::string, Part>& SceneryParts() {
    static const std::map<std::string, Part> kParts = {
        {"fog", Fog}, {"bank", Bank},     {"veil", Veil}, {"site", Site},       {"boulder", Boulder},
        {"pad", Pad}, {"ripple", Ripple}, {"tuft", Tuft}, {"blossom", Blossom}, {"pebbles", Pebbles}};
    return kParts;
}

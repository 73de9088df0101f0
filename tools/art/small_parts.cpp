// Small parts, and parts without an outline: sparks, threads, light.

#include "parts.h"

#include <cmath>

namespace {

void Tail(Sketch& s, const Wishes& w) {  // The tail of a shooting star, towards the upper right.
    const Hue c = ColorOf(w, "c", "#FFC73C");
    s.Path("M-18 -30C6 -48 30 -78 62 -124C54 -80 46 -50 18 -6Z", s.Down(Material("#FFF6C2"), c));
    s.Glow("M2 -34C22 -54 36 -74 50 -100", "#FFFFFF", 4, 0.8);
    s.Pen(0.8);
    s.Path("M-22 -58C-8 -72 8 -92 20 -116C18 -92 8 -68 -8 -48Z", "#8FD8F2");
    s.Pen(1);
}

void Halo(Sketch& s, const Wishes& w) {  // Soft light without an outline.
    const double r = NumberOf(w, "r", 60);
    const std::string c = ColorOf(w, "c", "#FFE680").Hex();
    s.Add(Svg("<radialGradient id='halo'><stop offset='.2' stop-color='", c,
              "' stop-opacity='.85'/><stop offset='1' stop-color='", c,
              "' stop-opacity='0'/></radialGradient><circle r='", r, "' fill='url(#halo)'/>"));
}

void Spark(Sketch& s, const Wishes& w) {
    const double r = NumberOf(w, "r", 11), q = r * 0.2;
    s.Path(Svg("M0", -r, "Q", q, -q, r, "0Q", q, q, "0", r, "Q", -q, q, -r, "0Q", -q, -q, "0", -r, "Z"), "#FFF0A0");
    s.Pen(1);
}

void Paper(Sketch& s, const Wishes& w) {  // A torn page.
    const Hue c = ColorOf(w, "c", "cream");
    s.Path("M-26 -2L-21 -52L-8 -47L2 -54L12 -48L24 -51L27 -3L14 3L4 -3L-8 4L-17 -2Z",
           s.Down(c.Light(0.3), c.Dark(0.07)));
    s.Glow("M-15 -38L16 -39M-16 -28L17 -29M-17 -18L8 -18", "#B58A5E", 2.2, 0.9);
}

void Thread(Sketch& s, const Wishes& w) {  // The loose end of a string, ribbon or wick.
    const Hue c = ColorOf(w, "c", "#E8503A");
    const char* path = "M-30 4C-10 14 8 2 -6 -8C-22 -18 -20 -34 2 -30C24 -26 16 -8 32 -14";
    s.Glow(path, kInk.Hex(), 10, 1), s.Glow(path, c.Hex(), 5.8, 1),
        s.Glow("M-26 2C-10 10 2 2 -8 -7M-14 -24C-8 -30 4 -30 11 -25", c.Light(0.6).Hex(), 1.8, 0.8);
}

void Crumbs(Sketch& s, const Wishes& w) {  // Crumbs or splinters.
    const Hue c = ColorOf(w, "c", "#C98648");
    struct Bit {
        double x, y, size;
    };
    for (const Bit& b : {Bit{-17, -5, 1.1}, {15, -9, 0.9}, {1, 6, 1.4}, {-30, 8, 0.6}, {29, 6, 0.7}, {-2, -16, 0.6}}) {
        s.Group(Svg("translate(", b.x, b.y, ") rotate(", b.x * 7, ") scale(", b.size, ")"),
                [&] { s.Path("M-10 4L-11 -4L-3 -10L7 -8L11 1L4 9Z", s.Down(c.Light(0.35), c.Dark(0.12))); });
    }
}

void Button(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#E8503A");
    const double r = NumberOf(w, "r", 26);
    s.Ellipse({0, -r + 3}, r, r, c.Dark(0.4).Hex()), s.Ellipse({0, -r}, r, r, s.Down(c.Light(0.3), c.Dark(0.12)));
    s.Glow(
        Svg("M", -r * 0.7, -r, "a", r * 0.7, r * 0.7, "0 1 0", r * 1.4, "0a", r * 0.7, r * 0.7, "0 1 0", -r * 1.4, "0"),
        c.Dark(0.3).Hex(), 2.4, 0.8);
    for (const double x : {-0.24, 0.24})
        for (const double y : {-0.24, 0.24}) s.Ellipse({x * r, -r + y * r}, r * 0.13, r * 0.13, "#4A2A1A");
}

void Spring(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "gold");
    for (int k = 0; k < 5; ++k) {
        const double y = -4 - k * 10.0;
        const std::string path =
            Svg("M-18", y, "C-18", y + 10, "18", y + 8, "18", y - 3, "C18", y - 10, "-18", y - 10, "-18", y - 10);
        s.Glow(path, kInk.Hex(), 9.4, 1), s.Glow(path, c.Hex(), 5, 1), s.Glow(path, c.Light(0.8).Hex(), 1.4, 0.9);
    }
}

void Peg(Sketch& s, const Wishes& w) {  // The tuning peg of a fiddle.
    const Hue c = ColorOf(w, "c", "#7A4428");
    s.Group("rotate(38)", [&] {
        s.Path("M-5 -30L-3.4 8Q0 11 3.4 8L5 -30Z", s.Round(c.Light(0.25)));
        s.Path("M-5 -30C-20 -34 -22 -56 0 -58C22 -56 20 -34 5 -30Q0 -27 -5 -30Z", s.Round(c));
        s.Ellipse({0, -45}, 4.4, 4.4, Material("gold").Hex());
    });
}

void PaperBoat(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#FFFFFF");
    s.Polygon({{0, -66}, {-26, -18}, {26, -18}}, c.Dark(0.08).Hex());
    s.Polygon({{0, -66}, {0, -18}, {26, -18}}, c.Dark(0.2).Hex());
    s.Polygon({{-58, -32}, {0, -18}, {58, -32}, {36, 4}, {-36, 4}}, s.Down(c, c.Dark(0.14)));
    s.Glow("M-58 -32L0 -8L58 -32", c.Dark(0.4).Hex(), 2, 0.7);
}

void Nutshell(Sketch& s, const Wishes&) {
    s.Ellipse({0, -20}, 40, 15, "#8A5230");
    s.Path("M-40 -20C-38 8 -16 14 0 14C16 14 38 8 40 -20Q0 4 -40 -20Z",
           s.Down(Material("#D9A25A"), Material("#A9662E")));
    s.Glow("M-26 -6q6 8 14 10M2 6q10 0 16 -8M24 0q4 -4 6 -10", "#7A4420", 2.4, 0.8);
    s.Bar({0, -14}, {0, -64}, 4, Material("wood"));
    s.Path("M2 -62Q30 -52 26 -26Q12 -30 2 -28Z", s.Down(Material("#9BD04C"), Material("#5E9A32")));
}

void Cloud(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#FFFFFF");
    s.Path(
        "M-54 8C-72 6 -70 -20 -50 -20C-48 -38 -22 -40 -14 -28C-4 -42 24 -40 28 -24C46 -32 66 -18 58 -4C62 8 50 12 40 "
        "9C28 16 8 14 0 9C-14 16 -40 16 -54 8Z",
        s.Down(c, c.Mix(Material("#C2D1F3"), 0.7)));
    s.Glow("M-44 -10q6 -6 14 -3M6 -20q8 -6 15 0", "#FFFFFF", 4, 0.9);
}

void Comet(Sketch& s, const Wishes& w) {  // A sleeping comet, with its tail curled upwards.
    const Hue c = ColorOf(w, "c", "#6FA8F0");
    s.Path("M-30 -52C-10 -84 22 -100 58 -118C54 -96 48 -86 60 -80C44 -72 40 -62 48 -48C36 -48 32 -38 28 -22Z",
           s.Across(Material("#FFE27A"), Material("#FFF8DC")));
    s.Ellipse({0, -34}, 36, 36, s.Down(c.Light(0.45), c.Dark(0.12)));
    s.Ellipse({-17, -48}, 6, 5, c.Dark(0.18).Hex()), s.Ellipse({20, -18}, 5, 4, c.Dark(0.22).Hex());
    s.Glow("M-17 -34q5 6 11 0M7 -34q5 6 11 0M-5 -21q5 5 10 0", kInk.Hex(), 3, 1);
    s.Glow("M-20 -26h1M20 -26h1", "#F58CA6", 7, 0.8);
}

void GlassBall(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#BFE9F7"), foot = ColorOf(w, "foot", "#C4573A");
    if (w.value("side", std::string("front")) == "back") {
        s.Ellipse({0, -66}, 50, 50, s.Down(c.Light(0.55), c));
        s.Pen(0);
        s.Path("M-44 -44A50 50 0 0 0 44 -44Q0 -62 -44 -44Z", "#FFFFFF");
        return;
    }
    s.Ellipse({0, -66}, 50, 50, "none");
    for (const auto& [x, y] : {std::pair{-28, -84}, {-8, -104}, {22, -96}, {34, -66}, {-36, -62}, {8, -80}})
        s.Ellipse({double(x), double(y)}, 1.4, 1.4, "#FFFFFF");
    s.Glow("M-38 -78Q-32 -100 -12 -106", "#FFFFFF", 6, 0.85);
    s.Path("M-34 -26Q0 -14 34 -26L42 -4Q0 12 -42 -4Z", s.Round(foot)), s.Glow("M-38 -12Q0 2 38 -12", "#FFD83A", 3, 1);
}

void Sparkler(Sketch& s, const Wishes&) {
    s.Bar({-22, 0}, {6, -70}, 4, Material("#8A8AA0"));
    for (int k = 0; k < 12; ++k) {
        const double a = k * M_PI / 6, r = k % 2 ? 44 : 30;
        const Point from = {10 + 10 * std::cos(a), -80 + 10 * std::sin(a)},
                    to = {10 + r * std::cos(a), -80 + r * std::sin(a)};
        s.Line(from, to, 7.4, kInk.Hex());
    }
    for (int k = 0; k < 12; ++k) {
        const double a = k * M_PI / 6, r = k % 2 ? 44 : 30;
        s.Line({10 + 8 * std::cos(a), -80 + 8 * std::sin(a)}, {10 + r * std::cos(a), -80 + r * std::sin(a)}, 3.6,
               k % 2 ? "#FFD83A" : "#FF9A4A");
    }
    s.Ellipse({10, -80}, 11, 11, "#FFF6C2");
}

void Hoofprint(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "silver");
    s.Path("M-24 8C-44 -8 -32 -44 0 -44C32 -44 44 -8 24 8L12 2C22 -8 18 -28 0 -28C-18 -28 -22 -8 -12 2Z",
           s.Down(c.Light(0.6), c.Dark(0.1)));
    for (const auto& [x, y] : {std::pair{-28.0, -16.0}, {-16.0, -34.0}, {16.0, -34.0}, {28.0, -16.0}})
        s.Ellipse({x, y}, 2.6, 2.6, "#6E8196");
}

}  // namespace

const std::map<std::string, Part>& SmallParts() {
    static const std::map<std::string, Part> kParts = {
        {"tail", Tail},     {"halo", Halo},           {"spark", Spark},       {"paper", Paper},
        {"thread", Thread}, {"crumbs", Crumbs},       {"button", Button},     {"spring", Spring},
        {"peg", Peg},       {"paperboat", PaperBoat}, {"nutshell", Nutshell}, {"cloud", Cloud},
        {"comet", Comet},   {"glassball", GlassBall}, {"sparkler", Sparkler}, {"hoofprint", Hoofprint}};
    return kParts;
}

#include "parts.h"

#include <cmath>
#include <stdexcept>

Hue Material(const std::string& name) {
    static const std::map<std::string, const char*> kMaterials = {
        {"wood", "#C98E55"},   {"clay", "#C9714A"},  {"stone", "#C9C3BC"}, {"silver", "#CFDDE8"}, {"gold", "#FFC73C"},
        {"bright", "#FFD95A"}, {"grass", "#9BD04C"}, {"earth", "#8E5E3E"}, {"iron", "#9AA4B5"},   {"water", "#62CBDD"},
        {"dark", "#6E4227"},   {"cream", "#FFF1D2"}, {"royal", "#8F5AD0"}, {"ice", "#BFE9F7"}};
    if (!name.empty() && name[0] == '#') return Hue::Parse(name);
    const auto found = kMaterials.find(name);
    if (found == kMaterials.end()) throw std::runtime_error("no material " + name);
    return Hue::Parse(found->second);
}

Hue ColorOf(const Wishes& wishes, const char* key, const char* otherwise) {
    return Material(wishes.value(key, std::string(otherwise)));
}

double NumberOf(const Wishes& wishes, const char* key, double otherwise) { return wishes.value(key, otherwise); }

void DrawBlock(Sketch& s, const Block& b, const Hue& c) {
    s.Polygon({Iso(b.i0, b.j1, b.z1), Iso(b.i1, b.j1, b.z1), Iso(b.i1, b.j1, b.z0), Iso(b.i0, b.j1, b.z0)},
              c.Light(0.12).Hex());
    s.Polygon({Iso(b.i1, b.j1, b.z1), Iso(b.i1, b.j0, b.z1), Iso(b.i1, b.j0, b.z0), Iso(b.i1, b.j1, b.z0)},
              c.Dark(0.28).Hex());
    s.Polygon({Iso(b.i0, b.j0, b.z1), Iso(b.i1, b.j0, b.z1), Iso(b.i1, b.j1, b.z1), Iso(b.i0, b.j1, b.z1)},
              c.Light(0.38).Hex());
}

void DrawSlab(Sketch& s, Point at, double r, double h, const Hue& c) {
    const double flat = 0.6 * r;
    const std::string radii = Svg(r, flat);
    s.Path(Svg("M", at.x - r, at.y - h, "V", at.y, "A", radii, "0 0 0", at.x + r, at.y, "V", at.y - h, "Z"),
           s.Round(c));
    s.Ellipse({at.x, at.y - h}, r, flat, s.Down(c.Light(0.25), c.Light(0.5)));
}

namespace {

void Ring(Sketch& s, Point at, double r, const Hue& c, double width, double alpha) {
    s.Glow(Svg("M", at.x - r, at.y, "A", r, r * 0.6, "0 1 0", at.x + r, at.y, "A", r, r * 0.6, "0 1 0", at.x - r, at.y),
           c.Hex(), width, alpha);
}

void Blades(Sketch& s, Point at, double size, const Hue& c) {
    s.Pen(0.55);
    s.Group(Svg("translate(", at.x, at.y, ") scale(", size, ")"),
            [&] { s.Path("M-6 1Q-9 -5 -10 -9Q-5 -6 -4 -2Q-4 -9 -1 -14Q2 -8 2 -2Q5 -6 9 -8Q7 -2 5 1Z", c.Hex()); });
    s.Pen(1);
}

void Slab(Sketch& s, const Wishes& w) {
    const std::string name = w.value("mat", std::string("wood"));
    const Hue c = Material(name);
    const double r = NumberOf(w, "r", 52), h = NumberOf(w, "h", 12);
    DrawSlab(s, {0, 0}, r, h, c);
    if (name == "wood") {
        for (const double ring : {0.78, 0.5, 0.24}) Ring(s, {0, -h}, r * ring, c.Dark(0.25), 1.6, 0.7);
    } else if (name == "grass") {
        for (const double x : {-0.92, -0.55, 0.5, 0.9})
            Blades(s, {r * x, 0.6 * r * std::sqrt(1 - x * x) - 1}, 0.9, c.Dark(0.22));
        Ring(s, {0, -h}, r - 6, c.Light(0.7), 2, 0.6);
    } else {
        Ring(s, {0, -h}, r - 7, c.Light(0.85), 2.4, 0.85);
        if (name == "gold" || name == "bright") {
            for (double x = -0.8; x <= 0.81; x += 0.4) {
                const double y = 0.6 * r * std::sqrt(1 - x * x) - h * 0.5;
                s.Ellipse({r * x, y}, 2.6, 2.6, "#FFF6C9");
            }
        }
    }
}

void Bed(Sketch& s, const Wishes& w) {
    const double r = NumberOf(w, "r", 54);
    const bool dry = w.value("dry", false);
    const Hue soil = Material(dry ? "#B79A78" : "#8E5E3E"), green = Material(dry ? "#B6A45C" : "#6FA836");
    for (double angle = 0.15; angle < 6.4; angle += 0.52)
        Blades(s, {r * 0.97 * std::cos(angle), r * 0.56 * std::sin(angle) + 2}, 0.95, green);
    s.Ellipse({0, 0}, r, r * 0.56, s.Down(soil.Light(0.16), soil.Dark(0.14)));
    for (const double y : {-0.28, 0.02, 0.3}) {
        const double x = r * 0.72 * std::sqrt(1 - y * y * 2.4);
        s.Glow(Svg("M", -x, r * y, "Q0", r * y - 9, x, r * y), soil.Dark(0.35).Hex(), 2.6, 0.75);
        s.Glow(Svg("M", -x, r * y + 3, "Q0", r * y - 6, x, r * y + 3), soil.Light(0.3).Hex(), 1.6, 0.5);
    }
    if (dry) s.Glow("M-30 4L-18 -3L-8 5L2 -2M12 10L22 2L33 6", soil.Dark(0.5).Hex(), 2, 0.8);
}

// A wooden box with earth inside, as high as wished.
void Planter(Sketch& s, const Wishes& w) {
    const double half = NumberOf(w, "w", 0.72) / 2, h = NumberOf(w, "h", 0.2);
    const Hue c = ColorOf(w, "c", "wood");
    DrawBlock(s, {-half, -half, half, half, 0, h}, c);
    for (double z = h - 0.14; z > 0.03; z -= 0.14) {
        s.Glow(Svg("M", Iso(-half, half, z).x, Iso(-half, half, z).y, "L", Iso(half, half, z).x, Iso(half, half, z).y,
                   "L", Iso(half, -half, z).x, Iso(half, -half, z).y),
               c.Dark(0.55).Hex(), 1.7, 0.85);
    }
    const double in = half - 0.07;
    s.Polygon({Iso(-in, -in, h), Iso(in, -in, h), Iso(in, in, h), Iso(-in, in, h)},
              w.value("empty", false) ? c.Dark(0.45).Hex() : "#7A4D33");
}

void Basket(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#D9A25A");
    if (w.value("side", std::string("front")) == "back") {
        s.Pen(0);
        s.Glow("M-33 -34C-30 -92 30 -92 33 -34", kInk.Hex(), 10.5, 1);
        s.Glow("M-33 -34C-30 -92 30 -92 33 -34", c.Hex(), 6, 1);
        s.Glow("M-32 -37C-28 -88 22 -90 30 -50", c.Light(0.5).Hex(), 1.8, 0.9);
        s.Pen(1);
        s.Ellipse({0, -34}, 37, 14, c.Dark(0.55).Hex());
        return;
    }
    s.Path("M-37 -34Q-34 -12 -28 4Q0 18 28 4Q34 -12 37 -34Q0 -8 -37 -34Z", s.Round(c));
    for (int row = 0; row < 4; ++row) {
        const double y = -20 + row * 8, x = 34 - row * 2;
        for (int k = -4; k <= 4; ++k) {
            if ((k + row) % 2) continue;
            const double cx = k * x / 4.4, cy = y + 8.5 * (1 - (cx / x) * (cx / x));
            s.Glow(Svg("M", cx - 4, cy, "q4 3 8 0"), c.Dark(0.45).Hex(), 2, 0.8);
        }
    }
    s.Path("M-39 -35Q0 -6 39 -35L39 -29Q0 1 -39 -29Z", c.Light(0.35).Hex());
}

void Pot(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#D0764A");
    s.Path("M-21 -30L-15 4Q0 12 15 4L21 -30Z", s.Round(c));
    s.Path("M-26 -38Q0 -28 26 -38L25 -27Q0 -17 -25 -27Z", s.Round(c.Light(0.1)));
    s.Ellipse({0, -38}, 26, 9, c.Light(0.3).Hex());
    s.Ellipse({0, -37.5}, 20, 6, "#6E4630");
}

void Sack(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#E6C794"), tie = ColorOf(w, "tie", "#D8483A");
    s.Path(
        "M-21 4C-35 -4 -31 -32 -15 -41L-19 -59Q-10 -53 -5 -57Q0 -52 5 -57Q10 -53 19 -59L15 -41C31 -32 35 -4 21 4Q0 12 "
        "-21 4Z",
        s.Round(c));
    s.Glow("M-22 -8Q-24 -24 -13 -32", "#FFFFFF", 3.4, 0.5);
    s.Path("M-16 -44Q0 -37 16 -44L16 -37Q0 -30 -16 -37Z", tie.Hex());
    s.Glow("M-8 -51L-7 -46M7 -51L6 -46", c.Dark(0.45).Hex(), 1.7, 0.8);
}

void Fence(Sketch& s, const Wishes& w) {
    const double half = NumberOf(w, "w", 0.78) / 2, h = 0.25;
    const Hue c = ColorOf(w, "c", "#E0A763");
    const bool back = w.value("side", std::string("front")) == "back";
    const Point corner = back ? Point{-half, -half} : Point{half, half};
    auto rail = [&](double z) {
        s.Bar(Iso(-half, half, z), Iso(corner.x, corner.y, z), 3.4, c);
        s.Bar(Iso(corner.x, corner.y, z), Iso(half, -half, z), 3.4, c.Dark(0.12));
    };
    rail(h * 0.36), rail(h * 0.76);
    for (double t = 0; t <= 1.001; t += 0.5) {
        const double i = -half + (corner.x + half) * t, j = half + (corner.y - half) * t;
        const double i2 = corner.x + (half - corner.x) * t, j2 = corner.y + (-half - corner.y) * t;
        s.Bar(Iso(i, j, -0.03), Iso(i, j, h), 5, c);
        if (t > 0) s.Bar(Iso(i2, j2, -0.03), Iso(i2, j2, h), 5, c);
    }
}

void Heap(Sketch& s, const Wishes& w) {  // hay, earth, ash, fluff: a soft pile
    const Hue c = ColorOf(w, "c", "#EFC24E");
    const double r = NumberOf(w, "r", 46), h = NumberOf(w, "h", 18);
    s.Path(Svg("M", -r, "4C", -r * 1.06, -h * 0.5, -r * 0.6, -h * 0.8, -r * 0.42, -h * 0.85, "Q", -r * 0.1, -h * 1.35,
               r * 0.34, -h * 0.9, "C", r * 0.7, -h * 0.8, r * 1.06, -h * 0.4, r, "4Q", r * 0.6, r * 0.42, "0",
               r * 0.42, "Q", -r * 0.6, r * 0.42, -r, "4Z"),
           s.Down(c.Light(0.3), c.Dark(0.16)));
    for (int k = 0; k < 7; ++k) {
        const double x = r * (-0.72 + 0.24 * k), y = 2 + 8 * std::sin(k * 2.3);
        s.Glow(Svg("M", x, y, "l", k % 2 ? 9 : -8, "-6"), c.Dark(0.4).Hex(), 1.8, 0.6);
    }
}

void Fluff(Sketch& s, const Wishes& w) {  // a ball of wool or fur
    const Hue c = ColorOf(w, "c", "#FFFFFF");
    const double r = NumberOf(w, "r", 24);
    std::string path;
    for (int k = 0; k <= 9; ++k) {
        const double a = k * 2 * M_PI / 9, x = r * std::cos(a), y = -r * 0.9 + r * 0.82 * std::sin(a);
        path += k ? Svg("A", r * 0.42, r * 0.42, "0 0 1") : "M";
        path += Svg(x, y);
    }
    s.Path(path + "Z", s.Down(c, c.Dark(0.2)));
    s.Glow(Svg("M", -r * 0.5, -r * 1.1, "q", r * 0.3, -r * 0.4, r * 0.6, "0M", -r * 0.1, -r * 0.5, "q", r * 0.3,
               -r * 0.35, r * 0.6, "0"),
           c.Dark(0.35).Hex(), 2, 0.7);
}

void Arch(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#D9A25A"), leaf = ColorOf(w, "leaf", "#6FB23C");
    const std::string path = "M-42 8V-66C-42 -120 42 -120 42 -66V8";
    s.Glow(path, kInk.Hex(), 12, 1), s.Glow(path, c.Hex(), 7.4, 1),
        s.Glow("M-43.5 4V-66C-43 -112 20 -121 36 -88", c.Light(0.55).Hex(), 2, 0.9);
    if (w.value("bare", false)) return;
    s.Pen(0.7);
    for (int k = 0; k <= 12; ++k) {
        const double a = M_PI * (1.06 - 1.12 * k / 12);
        const double x = 42 * std::cos(a), y = -68 - 39 * std::sin(a);
        s.Group(Svg("translate(", x, y, ") rotate(", k * 47, ")"),
                [&] { s.Path("M0 0Q-7 -6 0 -14Q7 -6 0 0Z", leaf.Light(k % 3 * 0.12).Hex()); });
    }
    s.Pen(1);
}

void Fountain(Sketch& s, const Wishes& w) {
    const Hue stone = ColorOf(w, "c", "stone"), water = Material("water");
    DrawSlab(s, {0, 2}, 52, 16, stone);
    s.Ellipse({0, -14}, 43, 25, s.Down(water.Dark(0.08), water.Light(0.35)));
    s.Glow("M-26 -10q8 -5 16 0M8 -4q9 -5 18 0", "#FFFFFF", 2.4, 0.8);
    s.Path("M-7 -14L-5 -50H5L7 -14Q0 -9 -7 -14Z", s.Round(stone));
    s.Path("M-27 -56Q-22 -42 0 -41Q22 -42 27 -56Z", s.Round(stone));
    s.Ellipse({0, -56}, 27, 9, water.Light(0.3).Hex());
    for (const int side : {-1, 1}) {
        const std::string x = Svg(side * 24), far = Svg(side * 36);
        s.Glow("M" + x + " -55Q" + far + " -52 " + far + " -16", "#DFF8FF", 4.6, 0.95);
        s.Glow("M" + x + " -55Q" + far + " -52 " + far + " -16", water.Hex(), 1.8, 0.9);
    }
}

void Swing(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#D9A25A");
    if (w.value("side", std::string("back")) == "back") {
        s.Bar({-38, 2}, {-28, -98}, 6, c), s.Bar({44, 2}, {28, -98}, 6, c), s.Bar({-50, -6}, {-28, -98}, 6, c),
            s.Bar({32, 10}, {28, -98}, 6, c);
        s.Bar({-38, -98}, {38, -98}, 7, c.Light(0.1));
        s.Line({-20, -96}, {-22, -24}, 2.6, "#8A5230"), s.Line({20, -96}, {22, -24}, 2.6, "#8A5230");
        return;
    }
    s.Path("M-30 -26H26L32 -18H-26Z", c.Light(0.3).Hex());
    s.Path("M-26 -18H32V-13H-26Z", c.Dark(0.15).Hex());
}

void Post(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#C98E55");
    Heap(s, {{"c", "grass"}, {"r", 30}, {"h", 9}});
    s.Bar({-16, 2}, {-16, -108}, 8, c);
    s.Bar({-18, -98}, {26, -98}, 6, c.Light(0.1));
    s.Line({-14, -80}, {2, -97}, 4, kInk.Hex()), s.Line({-14, -80}, {2, -97}, 2, c.Hex());
    s.Line({18, -96}, {18, -84}, 2.4, "#6E4227");
    s.Ellipse({-16, -111}, 6, 6, s.Round(Material("gold")));
}

void Table(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood"), cloth = ColorOf(w, "cloth", "#E8503A");
    const double a = 0.36, b = 0.3, z = 0.42;
    for (const auto& [i, j] :
         {std::pair{-a + 0.05, -b + 0.05}, {a - 0.05, -b + 0.05}, {-a + 0.05, b - 0.05}, {a - 0.05, b - 0.05}})
        s.Bar(Iso(i, j, 0), Iso(i, j, z), 5.4, c.Dark(0.1));
    DrawBlock(s, {-a, -b, a, b, z, z + 0.08}, c);
    const double y = z + 0.08;
    s.Polygon({Iso(-0.13, -b, y), Iso(0.13, -b, y), Iso(0.13, b, y), Iso(-0.13, b, y)}, cloth.Hex());
    s.Polygon({Iso(-0.13, b, y), Iso(0.13, b, y), Iso(0.13, b, y - 0.2), Iso(0, b, y - 0.28), Iso(-0.13, b, y - 0.2)},
              cloth.Dark(0.1).Hex());
}

void Cart(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood"), wheel = ColorOf(w, "wheel", "#8A5230");
    if (w.value("side", std::string("front")) == "back") {
        s.Bar(Iso(0.3, -0.12, 0.28), Iso(0.78, -0.12, 0.2), 5, c);
        DrawBlock(s, {-0.36, -0.26, 0.34, 0.26, 0.17, 0.46}, c);
        s.Polygon({Iso(-0.31, -0.21, 0.46), Iso(0.29, -0.21, 0.46), Iso(0.29, 0.21, 0.46), Iso(-0.31, 0.21, 0.46)},
                  c.Dark(0.5).Hex());
        return;
    }
    s.Polygon({Iso(-0.36, 0.26, 0.46), Iso(0.34, 0.26, 0.46), Iso(0.34, 0.26, 0.17), Iso(-0.36, 0.26, 0.17)},
              c.Light(0.12).Hex());
    s.Polygon({Iso(0.34, 0.26, 0.46), Iso(0.34, -0.26, 0.46), Iso(0.34, -0.26, 0.17), Iso(0.34, 0.26, 0.17)},
              c.Dark(0.28).Hex());
    s.Glow(Svg("M", Iso(-0.36, 0.26, 0.32).x, Iso(-0.36, 0.26, 0.32).y, "L", Iso(0.34, 0.26, 0.32).x,
               Iso(0.34, 0.26, 0.32).y, "L", Iso(0.34, -0.26, 0.32).x, Iso(0.34, -0.26, 0.32).y),
           c.Dark(0.55).Hex(), 1.8, 0.85);
    s.Bar(Iso(0.3, 0.16, 0.28), Iso(0.8, 0.16, 0.2), 5, c);
    const Point hub = Iso(-0.06, 0.32, 0.16);
    s.Group(Svg("translate(", hub.x, hub.y, ") matrix(.86 .42 0 1 0 0)"), [&] {
        s.Ellipse({0, 0}, 19, 19, wheel.Hex()), s.Ellipse({0, 0}, 13, 13, c.Light(0.35).Hex());
        for (int k = 0; k < 4; ++k)
            s.Line({13 * std::cos(k * M_PI / 4), 13 * std::sin(k * M_PI / 4)},
                   {-13 * std::cos(k * M_PI / 4), -13 * std::sin(k * M_PI / 4)}, 3, wheel.Hex());
        s.Ellipse({0, 0}, 4.6, 4.6, Material("gold").Hex());
    });
}

void Awning(Sketch& s, Point left, Point right, double top, double depth,
            const Hue& c) {  // striped, seen from the front
    constexpr int kStripes = 6;
    const double width = (right.x - left.x) / kStripes;
    for (int k = 0; k < kStripes; ++k) {
        const double x0 = left.x + k * width, x1 = x0 + width, in0 = x0 * 0.8, in1 = x1 * 0.8;
        const Hue stripe = k % 2 ? Hue{1, 0.98, 0.93} : c;
        s.Path(Svg("M", in0, top, "H", in1, "L", x1, left.y, "V", left.y + depth, "A", width / 2, width / 2, "0 0 1",
                   x0, left.y + depth, "V", left.y, "Z"),
               s.Down(stripe.Light(0.2), stripe.Dark(0.1)));
    }
}

void Stall(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood"), cloth = ColorOf(w, "cloth", "#E8503A");
    if (w.value("side", std::string("front")) == "back") {
        s.Bar({-42, -4}, {-42, -92}, 5.4, c.Dark(0.1)), s.Bar({42, -4}, {42, -92}, 5.4, c.Dark(0.1));
        s.Path("M-46 -40H46L42 -28H-42Z", c.Light(0.38).Hex());
        s.Path("M-42 -28H42V12Q0 20 -42 12Z", s.Round(c));
        s.Glow("M-40 -10Q0 -3 40 -10M-14 -26V15M14 -26V15", c.Dark(0.5).Hex(), 1.8, 0.8);
        return;
    }
    Awning(s, {-54, -90}, {54, -90}, -118, 6, cloth);
}

void Canopy(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#D9A25A");
    if (w.value("side", std::string("front")) == "back") {
        s.Bar({-44, 4}, {-44, -102}, 5, c), s.Bar({44, 4}, {44, -102}, 5, c);
        return;
    }
    Awning(s, {-54, -104}, {54, -104}, -126, 7, ColorOf(w, "cloth", "#7A5BD0"));
}

void Pavilion(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "cream"), roof = ColorOf(w, "roof", "#E8503A");
    if (w.value("side", std::string("front")) == "back") {
        DrawSlab(s, {0, 2}, 53, 9, Material("stone"));
        s.Bar({-30, -24}, {-30, -88}, 5, c.Dark(0.12)), s.Bar({30, -24}, {30, -88}, 5, c.Dark(0.12));
        return;
    }
    s.Bar({-45, -4}, {-45, -84}, 6, c), s.Bar({45, -4}, {45, -84}, 6, c);
    s.Path("M-56 -80C-44 -96 -18 -108 0 -132C18 -108 44 -96 56 -80Q28 -68 0 -67Q-28 -68 -56 -80Z", s.Round(roof));
    s.Glow("M0 -128C-4 -104 -16 -88 -22 -71M0 -128C4 -104 16 -88 22 -71", roof.Dark(0.4).Hex(), 2, 0.8);
    s.Glow("M-42 -84C-30 -94 -16 -104 -6 -116", "#FFFFFF", 3, 0.45);
    s.Ellipse({0, -134}, 5.6, 5.6, s.Round(Material("gold")));
}

void Porch(Sketch& s, const Wishes& w) {  // posts and floor behind what stands in it, the roof in front
    const Hue c = ColorOf(w, "c", "wood"), roof = ColorOf(w, "roof", "#C4573A");
    const double a = 0.37, z = 0.9, o = 0.46, top = z + 0.42;
    if (w.value("side", std::string("front")) == "back") {
        DrawBlock(s, {-0.43, -0.43, 0.43, 0.43, 0, 0.08}, c);
        for (const auto& [i, j] : {std::pair{-a, -a}, {-a, a}, {a, -a}}) s.Bar(Iso(i, j, 0.08), Iso(i, j, z), 6, c);
        s.Polygon({Iso(-a, a, 0.08), Iso(-a, -a, 0.08), Iso(-a, -a, z), Iso(-a, a, z)}, c.Dark(0.3).Hex());
        s.Polygon({Iso(-a, -a, 0.08), Iso(a, -a, 0.08), Iso(a, -a, z), Iso(-a, -a, z)}, c.Dark(0.42).Hex());
        return;
    }
    s.Polygon({Iso(o, o, z), Iso(o, -o, z), Iso(o, 0, top)}, c.Light(0.25).Hex());
    s.Polygon({Iso(-o, 0, top), Iso(o, 0, top), Iso(o, o, z), Iso(-o, o, z)}, s.Down(roof.Light(0.22), roof));
    for (const double t : {0.34, 0.67}) {
        const Point l = Iso(-o, o * t, top + (z - top) * t), r = Iso(o, o * t, top + (z - top) * t);
        s.Glow(Svg("M", l.x, l.y, "L", r.x, r.y), roof.Dark(0.45).Hex(), 2, 0.8);
    }
    s.Bar(Iso(o, o, z), Iso(o, 0, top), 4, c.Light(0.3)), s.Bar(Iso(o, 0, top), Iso(o, -o, z), 4, c);
}

void Steps(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "cream");
    DrawSlab(s, {0, 4}, 56, 9, c.Dark(0.1)), DrawSlab(s, {0, -7}, 44, 10, c),
        DrawSlab(s, {0, -18}, 31, 11, c.Light(0.2));
}

void Shell(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#F7A8B8");
    DrawSlab(s, {0, 2}, 54, 9, Material("wood"));
    constexpr int kRibs = 7;
    for (int k = 0; k < kRibs; ++k) {
        const double a0 = M_PI * (1 - double(k) / kRibs), a1 = M_PI * (1 - double(k + 1) / kRibs);
        const Hue rib = k % 2 ? c.Light(0.55) : c;
        s.Path(Svg("M0 -16L", 53 * std::cos(a0), -16 - 96 * std::sin(a0), "A14 14 0 0 1", 53 * std::cos(a1),
                   -16 - 96 * std::sin(a1), "Z"),
               rib.Dark(0.05 * k).Hex());
    }
}

void Tower(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "cream"), roof = ColorOf(w, "roof", "#7A5BD0");
    const double r = NumberOf(w, "r", 30), h = NumberOf(w, "h", 78), rise = NumberOf(w, "rise", 46);
    const std::string flat = Svg(r * 0.42, "0 0");
    s.Path(Svg("M", -r, -h, "V0A", r, flat, "0", r, "0V", -h, "Z"), s.Round(c));
    for (int k = 0; k < 5; ++k) {
        const double x = r * (k * 37 % 100 / 60.0 - 0.8), y = -h * (0.1 + 0.18 * k);
        s.Glow(Svg("M", x, y, "h", r * 0.26), c.Dark(0.4).Hex(), 2, 0.5);
    }
    const double eave = r + 8;
    s.Path(Svg("M", -eave, -h + 2, "L-1.5", -h - rise, "Q0", -h - rise - 2, "1.5", -h - rise, "L", eave, -h + 2, "A",
               eave, eave * 0.36, "0 0 1", -eave, -h + 2, "Z"),
           s.Round(roof));
    for (const double t : {0.42, 0.7}) {
        const double x = eave * t, y = -h - rise + (rise + 2) * t;
        s.Glow(Svg("M", -x, y, "Q0", y + x * 0.5, x, y), roof.Dark(0.4).Hex(), 2, 0.7);
    }
    if (!w.contains("flag")) {
        s.Ellipse({0, -h - rise - 2}, 4.4, 4.4, s.Round(Material("gold")));
        return;
    }
    const Hue flag = ColorOf(w, "flag", "gold");
    s.Line({0, -h - rise}, {0, -h - rise - 20}, 3, kInk.Hex());
    s.Pen(0.8);
    s.Path(Svg("M1", -h - rise - 20, "Q9", -h - rise - 24, "19", -h - rise - 17, "L15", -h - rise - 13, "L18",
               -h - rise - 7, "Q9", -h - rise - 12, "1", -h - rise - 8, "Z"),
           flag.Hex());
    s.Pen(1);
}

void Water(Sketch& s, const Wishes& w) {  // a round pool with foam
    const double r = NumberOf(w, "r", 54);
    const Hue c = Material("water");
    s.Ellipse({0, 0}, r, r * 0.58, "#F4FFFA");
    s.Pen(0);
    s.Ellipse({0, 0}, r - 5, (r - 5) * 0.58, s.Down(c.Light(0.12), c.Mix(Material("#2F9FC4"), 0.7)));
    s.Pen(1);
    s.Glow(Svg("M", -r * 0.7, "4q8 -7 16 0q8 -7 16 0M", r * 0.1, "17q8 -7 16 0q8 -7 16 0M", r * 0.24, "-12q8 -6 16 0"),
           "#FFFFFF", 2.6, 0.85);
}

void Jetty(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood");
    Water(s, {{"r", 56}});
    for (const auto& [i, j] : {std::pair{-0.3, 0.04}, {0.34, 0.04}, {0.34, -0.34}})
        s.Bar(Iso(i, j, -0.04), Iso(i, j, 0.34), 6, c.Dark(0.2));
    DrawBlock(s, {-0.42, -0.4, 0.4, -0.02, 0.13, 0.2}, c);
    for (double i = -0.28; i < 0.4; i += 0.14) s.Line(Iso(i, -0.4, 0.2), Iso(i, -0.02, 0.2), 1.6, c.Dark(0.4).Hex());
}

void Bunting(Sketch& s, const Wishes& w) {  // a pole with little flags
    const Hue c = ColorOf(w, "c", "#E8503A");
    s.Bar({0, 0}, {0, -52}, 3.6, Material("wood"));
    s.Pen(0.8);
    s.Path("M2 -52Q14 -58 30 -48L23 -42L30 -33Q14 -42 2 -36Z", s.Across(c.Light(0.2), c));
    s.Pen(1);
    s.Ellipse({0, -54}, 4, 4, s.Round(Material("gold")));
}

void Jar(Sketch& s, const Wishes& w) {
    const char* shape =
        "M-22 -82V-76C-40 -68 -42 -56 -42 -44V-8Q-42 8 -26 10H26Q42 8 42 -8V-44C42 -56 40 -68 22 -76V-82Z";
    if (w.value("side", std::string("front")) == "back") {
        s.Add("<g opacity='.62'>"), s.Path(shape, s.Down(Material("#E9FBFF"), Material("#A9DCEC"))), s.Add("</g>");
        return;
    }
    s.Path(shape, "none");
    s.Glow("M-33 -42V-14M-32 -4v1", "#FFFFFF", 5.4, 0.85), s.Glow("M33 -40V-22", "#FFFFFF", 3, 0.5);
    s.Path("M-26 -98H26V-82H-26Z", s.Round(ColorOf(w, "c", "#C98E55")));
    s.Path("M-30 -84Q0 -78 30 -84V-78Q0 -71 -30 -78Z", ColorOf(w, "tie", "#E8503A").Hex());
}

void Lamp(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#7A5C86");
    if (w.value("side", std::string("front")) == "back") {
        s.Path("M-32 -78L-38 -4H38L32 -78Z", s.Down(Material("#FFF6C2"), Material("#FFD45C")));
        return;
    }
    s.Glow("M-13 -76L-15 -6M13 -76L15 -6", kInk.Hex(), 5.4, 1), s.Glow("M-13 -76L-15 -6M13 -76L15 -6", c.Hex(), 2.4, 1);
    s.Path("M-44 -6H44L40 8Q0 16 -40 8Z", s.Round(c));
    s.Path("M-42 -76C-34 -92 -12 -94 -7 -104H7C12 -94 34 -92 42 -76Q0 -68 -42 -76Z", s.Round(c));
    s.Glow("M-9 -106a10 10 0 1 1 18 0", kInk.Hex(), 6.4, 1), s.Glow("M-9 -106a10 10 0 1 1 18 0", "#FFC73C", 3, 1);
}

void Tail(Sketch& s, const Wishes& w) {  // of a shooting star, towards the upper right
    const Hue c = ColorOf(w, "c", "#FFC73C");
    s.Path("M-18 -30C6 -48 30 -78 62 -124C54 -80 46 -50 18 -6Z", s.Down(Material("#FFF6C2"), c));
    s.Glow("M2 -34C22 -54 36 -74 50 -100", "#FFFFFF", 4, 0.8);
    s.Pen(0.8);
    s.Path("M-22 -58C-8 -72 8 -92 20 -116C18 -92 8 -68 -8 -48Z", "#8FD8F2");
    s.Pen(1);
}

void Halo(Sketch& s, const Wishes& w) {  // soft light, no ink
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

void Shard(Sketch& s, Point foot, double width, double height, double lean, const Hue& c) {
    const double h = width / 2, cap = width * 0.72;
    s.Group(Svg("translate(", foot.x, foot.y, ") rotate(", lean, ")"), [&] {
        s.Polygon({{-h, -width * 0.16},
                   {-h, -height + cap},
                   {-h * 0.16, -height},
                   {h, -height + cap * 0.8},
                   {h, -width * 0.1},
                   {h * 0.1, width * 0.2}},
                  c.Hex());
        s.Pen(0);
        s.Polygon({{-h + 1, -width * 0.16},
                   {-h + 1, -height + cap},
                   {-h * 0.1, -height + cap * 1.25},
                   {h * 0.1, width * 0.14}},
                  c.Light(0.25).Hex());
        s.Polygon({{h - 1, -width * 0.1},
                   {h - 1, -height + cap * 0.8},
                   {-h * 0.1, -height + cap * 1.25},
                   {h * 0.1, width * 0.14}},
                  c.Dark(0.3).Hex());
        s.Polygon({{-h + 1, -height + cap},
                   {-h * 0.16, -height + 1.4},
                   {h - 1, -height + cap * 0.8},
                   {-h * 0.1, -height + cap * 1.25}},
                  c.Light(0.75).Hex());
        s.Pen(1);
        s.Glow(Svg("M", -h * 0.62, -height + cap * 1.3, "V", -height * 0.3), "#FFFFFF", 2, 0.6);
    });
}

void Gems(Sketch& s, const Wishes& w) {
    const int count = int(NumberOf(w, "n", 1));
    const Hue c = ColorOf(w, "c", "#4AB8F0");
    struct Place {
        double x, y, width, height, lean;
    };
    static const std::map<int, std::vector<Place>> kGroups = {
        {1, {{0, 4, 24, 46, 0}}},
        {2, {{-13, 0, 24, 52, -8}, {14, 6, 20, 38, 12}}},
        {3, {{0, -4, 26, 66, 0}, {-22, 4, 20, 42, -14}, {21, 5, 19, 38, 15}}},
        {4, {{4, -8, 28, 82, 2}, {-21, -2, 23, 58, -12}, {27, 0, 22, 50, 14}, {-3, 9, 18, 32, -4}}},
        {5,
         {{0, -10, 30, 94, 0},
          {-24, -5, 25, 68, -12},
          {25, -5, 24, 62, 13},
          {-16, 9, 19, 36, -14},
          {15, 10, 18, 32, 10}}},
        {9,
         {{0, -14, 34, 122, 0},
          {-25, -10, 27, 92, -9},
          {25, -10, 27, 84, 10},
          {-43, -2, 22, 58, -17},
          {43, -2, 21, 52, 18},
          {-25, 8, 20, 42, -10},
          {0, 12, 22, 50, 0},
          {24, 9, 19, 38, 11},
          {-9, 17, 13, 22, -6}}}};
    auto found = kGroups.upper_bound(count);
    for (const Place& p : (--found)->second) Shard(s, {p.x, p.y}, p.width, p.height, p.lean, c);
}

void Coins(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#FFC02E");
    struct Stack {
        double x, y;
        int count;
    };
    static const std::vector<Stack> kGroups[] = {{{0, 4, 1}},
                                                 {{-16, 0, 2}, {16, 5, 1}, {-2, 14, 1}},
                                                 {{2, -10, 6}, {-20, 2, 4}, {20, 5, 3}},
                                                 {{0, -18, 10}, {-26, -7, 7}, {26, -6, 8}, {-13, 8, 5}, {16, 10, 4}}};
    for (const Stack& stack : kGroups[std::clamp(int(NumberOf(w, "n", 1)), 1, 4) - 1]) {
        for (int k = 0; k < stack.count; ++k) {
            const Point at = {stack.x + (k * 7 % 3 - 1) * 1.2, stack.y - k * 7.0};
            DrawSlab(s, at, 19, 6, c);
            if (k + 1 < stack.count) continue;
            s.Glow(Svg("M", at.x - 12, at.y - 6, "a12 7 0 1 0 24 0a12 7 0 1 0 -24 0"), c.Dark(0.25).Hex(), 1.8, 0.8);
            s.Pen(0.55);
            s.Group(Svg("translate(", at.x, at.y - 6, ") scale(1 .6)"), [&] {
                s.Path("M0 -8L2.3 -2.6L8 -2.4L3.6 1.3L5 7L0 3.8L-5 7L-3.6 1.3L-8 -2.4L-2.3 -2.6Z", "#FFF0A0");
            });
            s.Pen(1);
        }
    }
}

void Rocks(Sketch& s, const Wishes& w) {  // a low ring or heap of stones
    const Hue c = ColorOf(w, "c", "#A9A19B");
    const double r = NumberOf(w, "r", 46);
    const int count = int(NumberOf(w, "n", 9));
    const bool front = w.value("side", std::string("front")) == "front";
    for (int k = 0; k < count; ++k) {
        const double a = front ? M_PI * (k + 0.5) / count : M_PI * (1 + (k + 0.5) / count);
        const double size = 8.5 + k * 5 % 4;
        const Point at = {r * std::cos(a), r * 0.6 * std::sin(a)};
        s.Group(Svg("translate(", at.x, at.y, ") scale(", size / 10, ")"), [&] {
            s.Path("M-11 3Q-12 -6 -4 -10Q5 -12 10 -5Q13 2 9 5Q0 8 -11 3Z", s.Down(c.Light(0.3), c.Dark(0.25)));
        });
    }
}

void Roots(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#8A5A38");
    for (const int side : {-1, 1}) {
        s.Group(Svg("scale(", side, "1)"), [&] {
            s.Path("M4 -10C18 -8 30 -4 46 8Q38 10 33 6Q34 14 24 18Q24 10 14 6Q10 14 2 14Z",
                   s.Down(c.Light(0.15), c.Dark(0.2)));
        });
    }
}

void Lights(Sketch& s, const Wishes& w) {  // a string of lamps between two poles
    s.Bar({-50, 8}, {-50, -46}, 4, Material("wood")), s.Bar({50, 8}, {50, -46}, 4, Material("wood"));
    s.Glow("M-50 -44Q0 -10 50 -44", "#5A3216", 2.2, 1);
    const char* colors[] = {"#FFD83A", "#FF8A6B", "#8FE06A", "#7AD3F7", "#FFD83A"};
    for (int k = 0; k < 5; ++k) {
        const double t = (k + 0.5) / 5, x = -50 + 100 * t, y = -44 + 4 * 17 * t * (1 - t);
        s.Ellipse({x, y + 6}, 5, 6.2, w.value("gold", false) ? "#FFE56A" : colors[k]);
    }
}

void Stakes(Sketch& s, const Wishes&) {
    const Hue c = Material("#B98E62");
    for (const double x : {-42.0, 42.0}) s.Bar({x, 6}, {x, -32}, 5, c);
    s.Glow("M-42 -24Q0 4 42 -24M-42 -12Q0 16 42 -12", "#8A6A4A", 2.4, 0.95);
}

void Plate(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#FFFFFF"), rim = ColorOf(w, "rim", "#7AC3EA");
    const double r = NumberOf(w, "r", 48);
    DrawSlab(s, {0, 3}, r, 5, c.Dark(0.08));
    Ring(s, {0, -2}, r - 5, rim, 4, 1);
    s.Pen(0);
    s.Ellipse({0, 0}, r * 0.66, r * 0.38, c.Dark(0.06).Hex());
    s.Pen(1);
}

void Board(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood");
    DrawBlock(s, {-0.4, -0.34, 0.4, 0.34, 0, 0.07}, c);
    for (const double j : {-0.12, 0.12}) s.Line(Iso(-0.38, j, 0.07), Iso(0.38, j, 0.07), 1.5, c.Dark(0.2).Hex());
}

void Steam(Sketch& s, const Wishes&) {
    for (const double x : {-13.0, 1.0, 15.0}) {
        const std::string path = Svg("M", x, "0c-8 -9 8 -14 0 -24c-5 -6 2 -9 2 -13");
        s.Glow(path, "#C9B9A6", 6.4, 0.75), s.Glow(path, "#FFFFFF", 4, 1);
    }
}

void Strap(Sketch& s, const Wishes& w) {  // a leather belt, lying in a loop
    const Hue c = ColorOf(w, "c", "#B5693A");
    const char* loop = "M20 2C-8 12 -40 4 -40 -14C-40 -32 -6 -38 18 -30C40 -22 36 -4 16 0C-2 4 -4 14 -30 18";
    s.Glow(loop, kInk.Hex(), 14, 1), s.Glow(loop, c.Hex(), 9.4, 1), s.Glow(loop, c.Light(0.6).Hex(), 1.6, 0.9);
    s.Path("M10 -12L34 -16L37 3L13 7Z", Material("gold").Hex()),
        s.Path("M17 -8L29 -10L31 -1L19 1Z", c.Dark(0.45).Hex());
}

void Rope(Sketch& s, const Wishes& w) {  // tied around something about 80 wide
    const Hue c = ColorOf(w, "c", "#E8C887");
    const double r = NumberOf(w, "r", 42), y = NumberOf(w, "y", -34);
    const std::string path = Svg("M", -r, y, "Q0", y + 16, r, y);
    s.Glow(path, kInk.Hex(), 10, 1), s.Glow(path, c.Hex(), 5.6, 1);
    s.Group(Svg("translate(0", y + 8, ")"), [&] {
        s.Path("M0 0C-8 -14 -22 -12 -20 -3C-18 5 -6 5 0 0C6 5 18 5 20 -3C22 -12 8 -14 0 0Z", c.Hex());
        s.Ellipse({0, 0}, 5, 5, c.Light(0.3).Hex());
    });
}

// A friendly little figure under a portrait glyph: the coat of a peg doll.
void Coat(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#5B8FD6"), trim = ColorOf(w, "trim", "gold");
    s.Path("M-11 -2q-10 0 -11 8q8 5 20 1zM11 -2q10 0 11 8q-8 5 -20 1z", Material("dark").Hex());
    s.Path("M-15 -62C-26 -46 -33 -22 -35 -2Q0 12 35 -2C33 -22 26 -46 15 -62Z", s.Round(c));
    s.Path("M-35 -9Q0 5 35 -9L35.5 -1Q0 13 -35.5 -1Z", trim.Hex());
    s.Path("M-18 -58C-34 -50 -39 -36 -36 -27Q-29 -23 -25 -29Q-24 -40 -15 -48Z", s.Down(c.Light(0.2), c.Dark(0.1)));
    s.Path("M18 -58C34 -50 39 -36 36 -27Q29 -23 25 -29Q24 -40 15 -48Z", s.Down(c, c.Dark(0.25)));
    for (const double y : {-40.0, -28.0, -16.0}) s.Ellipse({0, y}, 2.6, 2.6, trim.Light(0.3).Hex());
}

void Hood(Sketch& s, const Wishes& w) {  // behind a face
    const Hue c = ColorOf(w, "c", "#E0392E");
    s.Path("M0 -88C46 -84 52 -34 36 0Q20 14 0 14Q-20 14 -36 0C-52 -34 -46 -84 0 -88Z", s.Round(c));
}

void Paper(Sketch& s, const Wishes& w) {  // a torn page
    const Hue c = ColorOf(w, "c", "cream");
    s.Path("M-26 -2L-21 -52L-8 -47L2 -54L12 -48L24 -51L27 -3L14 3L4 -3L-8 4L-17 -2Z",
           s.Down(c.Light(0.3), c.Dark(0.07)));
    s.Glow("M-15 -38L16 -39M-16 -28L17 -29M-17 -18L8 -18", "#B58A5E", 2.2, 0.9);
}

void Thread(Sketch& s, const Wishes& w) {  // a loose end: string, ribbon, wick
    const Hue c = ColorOf(w, "c", "#E8503A");
    const char* path = "M-30 4C-10 14 8 2 -6 -8C-22 -18 -20 -34 2 -30C24 -26 16 -8 32 -14";
    s.Glow(path, kInk.Hex(), 10, 1), s.Glow(path, c.Hex(), 5.8, 1),
        s.Glow("M-26 2C-10 10 2 2 -8 -7M-14 -24C-8 -30 4 -30 11 -25", c.Light(0.6).Hex(), 1.8, 0.8);
}

void Crumbs(Sketch& s, const Wishes& w) {  // bits and pieces of something
    const Hue c = ColorOf(w, "c", "#C98648");
    struct Bit {
        double x, y, size;
    };
    for (const Bit& b : {Bit{-17, -5, 1.1}, {15, -9, 0.9}, {1, 6, 1.4}, {-30, 8, 0.6}, {29, 6, 0.7}, {-2, -16, 0.6}}) {
        s.Group(Svg("translate(", b.x, b.y, ") rotate(", b.x * 7, ") scale(", b.size, ")"),
                [&] { s.Path("M-10 4L-11 -4L-3 -10L7 -8L11 1L4 9Z", s.Down(c.Light(0.35), c.Dark(0.12))); });
    }
}

void Chain(Sketch& s, const Wishes& w) {  // iron links from one side to the other
    const double x = NumberOf(w, "w", 120) / 2, drop = NumberOf(w, "drop", 14);
    const Hue c = Material("iron");
    for (const bool flat : {true, false}) {
        for (double t = flat ? 0 : 0.5; t <= 10; ++t) {
            const double u = t / 5 - 1, y = drop * (1 - u * u);
            const double turn = std::atan2(-2 * drop * u, x) * 180 / M_PI;
            s.Group(Svg("translate(", u * x, y, ") rotate(", turn, ")"), [&] {
                const char* link = flat ? "M-7 0a7 5.4 0 1 0 14 0a7 5.4 0 1 0 -14 0" : "M-6 0H6";
                s.Glow(link, kInk.Hex(), 7.6, 1), s.Glow(link, c.Light(0.25).Hex(), 3.6, 1);
            });
        }
    }
}

void Sign(Sketch& s, const Wishes&) {  // says what grows here
    s.Bar({0, 0}, {0, -26}, 4.4, Material("wood"));
    s.Path("M-17 -52H17Q20 -52 20 -49V-25Q20 -22 17 -22H-17Q-20 -22 -20 -25V-49Q-20 -52 -17 -52Z",
           s.Down(Material("cream"), Material("#EBCB95")));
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

void Peg(Sketch& s, const Wishes& w) {  // of a fiddle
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

void Comet(Sketch& s, const Wishes& w) {  // asleep, its tail curled upwards
    const Hue c = ColorOf(w, "c", "#6FA8F0");
    s.Path("M-30 -52C-10 -84 22 -100 58 -118C54 -96 48 -86 60 -80C44 -72 40 -62 48 -48C36 -48 32 -38 28 -22Z",
           s.Across(Material("#FFE27A"), Material("#FFF8DC")));
    s.Ellipse({0, -34}, 36, 36, s.Down(c.Light(0.45), c.Dark(0.12)));
    s.Ellipse({-17, -48}, 6, 5, c.Dark(0.18).Hex()), s.Ellipse({20, -18}, 5, 4, c.Dark(0.22).Hex());
    s.Glow("M-17 -34q5 6 11 0M7 -34q5 6 11 0M-5 -21q5 5 10 0", kInk.Hex(), 3, 1);
    s.Glow("M-20 -26h1M20 -26h1", "#F58CA6", 7, 0.8);
}

// A puff of fog over one cell: the same round shapes four times, each time smaller, lighter and nearer to the light.
void Fog(Sketch& s, const Wishes& w) {
    const int shape = int(NumberOf(w, "shape", 1));
    const std::vector<std::string> colors =
        w.value("colors", std::vector<std::string>{"#8EA6DA", "#C2D1F3", "#E4ECFC", "#FFFFFF"});
    struct Blob {
        double x, y, rx, ry;
    };
    static const std::vector<Blob> kShapes[] = {{{0, 4, 44, 30},
                                                 {-46, 8, 34, 26},
                                                 {-20, 24, 36, 26},
                                                 {16, 26, 38, 26},
                                                 {48, 8, 33, 26},
                                                 {-28, -14, 38, 30},
                                                 {8, -24, 40, 32},
                                                 {38, -12, 34, 28}},
                                                {{0, 4, 44, 30},
                                                 {-50, 4, 30, 25},
                                                 {-26, 22, 33, 25},
                                                 {8, 29, 37, 25},
                                                 {44, 16, 35, 26},
                                                 {-32, -18, 34, 28},
                                                 {0, -20, 42, 34},
                                                 {36, -16, 36, 29}},
                                                {{0, 4, 44, 30},
                                                 {-44, 12, 36, 26},
                                                 {-10, 27, 35, 25},
                                                 {24, 24, 34, 26},
                                                 {52, 4, 29, 24},
                                                 {-36, -10, 33, 28},
                                                 {-4, -26, 38, 31},
                                                 {32, -18, 38, 31}}};
    s.Pen(0);
    for (size_t step = 0; step < colors.size(); ++step) {
        const double size = 1 - 0.085 * double(step), shift = -2.6 * double(step);
        for (const Blob& b : kShapes[std::clamp(shape, 1, 3) - 1])
            s.Ellipse({b.x + shift, b.y + shift * 1.7}, b.rx * size, b.ry * size, colors[step]);
    }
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

void Boulder(Sketch& s, const Wishes& w) {  // a rock in the sea, with foam around it
    const Hue c = ColorOf(w, "c", "#9FA3AC");
    s.Pen(0), s.Ellipse({0, 2}, 40, 15, "#F4FFFA"), s.Ellipse({0, 1}, 34, 11, "#93E5DC"), s.Pen(1);
    s.Path("M-28 2L-24 -20L-8 -36L10 -32L25 -14L29 3Q0 12 -28 2Z", s.Across(c.Light(0.35), c.Dark(0.35)));
    s.Pen(0), s.Path("M-23 -19L-8 -35L9 -31L-2 -16Z", c.Light(0.65).Hex()), s.Pen(1);
}

void Pad(Sketch& s, const Wishes& w) {  // a lily pad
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
        {"slab", Slab},           {"bed", Bed},           {"planter", Planter},
        {"basket", Basket},       {"pot", Pot},           {"sack", Sack},
        {"fence", Fence},         {"heap", Heap},         {"fluff", Fluff},
        {"arch", Arch},           {"fountain", Fountain}, {"swing", Swing},
        {"post", Post},           {"table", Table},       {"cart", Cart},
        {"stall", Stall},         {"canopy", Canopy},     {"pavilion", Pavilion},
        {"porch", Porch},         {"steps", Steps},       {"shell", Shell},
        {"tower", Tower},         {"water", Water},       {"jetty", Jetty},
        {"bunting", Bunting},     {"jar", Jar},           {"lamp", Lamp},
        {"tail", Tail},           {"halo", Halo},         {"spark", Spark},
        {"gems", Gems},           {"coins", Coins},       {"rocks", Rocks},
        {"roots", Roots},         {"lights", Lights},     {"stakes", Stakes},
        {"plate", Plate},         {"board", Board},       {"steam", Steam},
        {"strap", Strap},         {"rope", Rope},         {"coat", Coat},
        {"paper", Paper},         {"thread", Thread},     {"crumbs", Crumbs},
        {"chain", Chain},         {"fog", Fog},           {"site", Site},
        {"boulder", Boulder},     {"pad", Pad},           {"ripple", Ripple},
        {"tuft", Tuft},           {"blossom", Blossom},   {"pebbles", Pebbles},
        {"hood", Hood},           {"sign", Sign},         {"button", Button},
        {"spring", Spring},       {"peg", Peg},           {"paperboat", PaperBoat},
        {"nutshell", Nutshell},   {"cloud", Cloud},       {"comet", Comet},
        {"glassball", GlassBall}, {"sparkler", Sparkler}, {"hoofprint", Hoofprint}};
    return kParts;
}

void DrawPart(Sketch& sketch, const Wishes& layer, double zoom) {
    const std::string name = layer.at("p");
    for (const auto* parts : {&SmallParts(), &Buildings()}) {
        if (const auto found = parts->find(name); found != parts->end()) {
            sketch.SetInk(2.2 / NumberOf(layer, "scale", 1) / zoom);
            found->second(sketch, layer);
            return;
        }
    }
    throw std::runtime_error("no part " + name);
}

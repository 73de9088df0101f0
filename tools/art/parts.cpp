#include "parts.h"

#include <cmath>
#include <stdexcept>

Hue Material(const std::string& name) {
    static const std::map<std::string, const char*> kMaterials = {
        {"wood", "#C98E55"},   {"clay", "#C9714A"},  {"stone", "#C9C3BC"}, {"silver", "#CFDDE8"}, {"gold", "#FFC73C"},
        {"bright", "#FFD95A"}, {"grass", "#9BD04C"}, {"earth", "#8E5E3E"}, {"iron", "#9AA4B5"},   {"water", "#62CBDD"},
        {"dark", "#6E4227"},   {"cream", "#FFF1D2"}, {"royal", "#8F5AD0"}};
    if (!name.empty() && name[0] == '#') return Hue::Parse(name);
    const auto found = kMaterials.find(name);
    if (found == kMaterials.end()) throw std::runtime_error("unknown material: " + name);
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

void DrawRing(Sketch& s, Point at, double r, const Hue& c, double width, double alpha) {
    s.Glow(Svg("M", at.x - r, at.y, "A", r, r * 0.6, "0 1 0", at.x + r, at.y, "A", r, r * 0.6, "0 1 0", at.x - r, at.y),
           c.Hex(), width, alpha);
}

void DrawBlades(Sketch& s, Point at, double size, const Hue& c) {
    s.Pen(0.55);
    s.Group(Svg("translate(", at.x, at.y, ") scale(", size, ")"),
            [&] { s.Path("M-6 1Q-9 -5 -10 -9Q-5 -6 -4 -2Q-4 -9 -1 -14Q2 -8 2 -2Q5 -6 9 -8Q7 -2 5 1Z", c.Hex()); });
    s.Pen(1);
}

void DrawHeap(Sketch& s, double r, double h, const Hue& c) {
    s.Path(Svg("M", -r, "4C", -r * 1.06, -h * 0.5, -r * 0.6, -h * 0.8, -r * 0.42, -h * 0.85, "Q", -r * 0.1, -h * 1.35,
               r * 0.34, -h * 0.9, "C", r * 0.7, -h * 0.8, r * 1.06, -h * 0.4, r, "4Q", r * 0.6, r * 0.42, "0",
               r * 0.42, "Q", -r * 0.6, r * 0.42, -r, "4Z"),
           s.Down(c.Light(0.3), c.Dark(0.16)));
    for (int k = 0; k < 7; ++k) {
        const double x = r * (-0.72 + 0.24 * k), y = 2 + 8 * std::sin(k * 2.3);
        s.Glow(Svg("M", x, y, "l", k % 2 ? 9 : -8, "-6"), c.Dark(0.4).Hex(), 1.8, 0.6);
    }
}

void DrawPool(Sketch& s, double r) {
    const Hue c = Material("water");
    s.Ellipse({0, 0}, r, r * 0.58, "#F4FFFA");
    s.Pen(0);
    s.Ellipse({0, 0}, r - 5, (r - 5) * 0.58, s.Down(c.Light(0.12), c.Mix(Material("#2F9FC4"), 0.7)));
    s.Pen(1);
    s.Glow(Svg("M", -r * 0.7, "4q8 -7 16 0q8 -7 16 0M", r * 0.1, "17q8 -7 16 0q8 -7 16 0M", r * 0.24, "-12q8 -6 16 0"),
           "#FFFFFF", 2.6, 0.85);
}

void DrawPart(Sketch& sketch, const Wishes& layer, double zoom) {
    const std::string name = layer.at("p");
    for (const auto* parts : {&GardenParts(), &CraftParts(), &SmallParts(), &SceneryParts(), &Buildings()}) {
        if (const auto found = parts->find(name); found != parts->end()) {
            sketch.SetInk(2.2 / NumberOf(layer, "scale", 1) / zoom);
            found->second(sketch, layer);
            return;
        }
    }
    throw std::runtime_error("unknown part: " + name);
}

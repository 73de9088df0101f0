// Parts for gardens: beds, baskets, fences, fountains, the roots of trees.

#include "parts.h"

#include <cmath>

namespace {

// Like the parts below, this one draws around the origin, and y runs down, so what stands higher
// has a smaller y. The value after a wish's name is the default.
void Heap(Sketch& s, const Wishes& w) {
    DrawHeap(s, NumberOf(w, "r", 46), NumberOf(w, "h", 18), ColorOf(w, "c", "#EFC24E"));
}

void Water(Sketch& s, const Wishes& w) { DrawPool(s, NumberOf(w, "r", 54)); }

// "mat" chooses both the colour and the decoration: growth rings for wood, blades for grass, and a
// light ring for every other material. The decorations of the upper face are centred at y = -h,
// since the slab rises by h from the origin.
void Slab(Sketch& s, const Wishes& w) {
    const std::string name = w.value("mat", std::string("wood"));
    const Hue c = Material(name);
    const double r = NumberOf(w, "r", 52), h = NumberOf(w, "h", 12);
    DrawSlab(s, {0, 0}, r, h, c);
    if (name == "wood") {
        for (const double ring : {0.78, 0.5, 0.24}) DrawRing(s, {0, -h}, r * ring, c.Dark(0.25), 1.6, 0.7);
    } else if (name == "grass") {
        // Each x is a share of the radius, and the root finds the matching y on the front half of
        // an ellipse 0.6 times as high as it is wide. With r = 52, x = 0.5 gives the point (26,
        // 26).
        for (const double x : {-0.92, -0.55, 0.5, 0.9})
            DrawBlades(s, {r * x, 0.6 * r * std::sqrt(1 - x * x) - 1}, 0.9, c.Dark(0.22));
        DrawRing(s, {0, -h}, r - 6, c.Light(0.7), 2, 0.6);
    } else {
        DrawRing(s, {0, -h}, r - 7, c.Light(0.85), 2.4, 0.85);
        if (name == "gold" || name == "bright") {
            // Draws five studs, at -0.8, -0.4, 0, 0.4 and 0.8 of the radius. The limit is 0.81
            // because repeated adding of 0.4 may end slightly above 0.8, which would drop the last
            // stud. Subtracting half of h puts them halfway up the slab's side.
            for (double x = -0.8; x <= 0.81; x += 0.4) {
                const double y = 0.6 * r * std::sqrt(1 - x * x) - h * 0.5;
                s.Ellipse({r * x, y}, 2.6, 2.6, "#FFF6C9");
            }
        }
    }
}

// The blades come first, so that the ellipse of soil covers their inner ends and they seem to grow
// around its edge. A dry bed has other colours and, at the end, cracks over the furrows.
void Bed(Sketch& s, const Wishes& w) {
    const double r = NumberOf(w, "r", 54);
    const bool dry = w.value("dry", false);
    const Hue soil = Material(dry ? "#B79A78" : "#8E5E3E"), green = Material(dry ? "#B6A45C" : "#6FA836");
    for (double angle = 0.15; angle < 6.4; angle += 0.52)
        DrawBlades(s, {r * 0.97 * std::cos(angle), r * 0.56 * std::sin(angle) + 2}, 0.95, green);
    s.Ellipse({0, 0}, r, r * 0.56, s.Down(soil.Light(0.16), soil.Dark(0.14)));
    for (const double y : {-0.28, 0.02, 0.3}) {
        // Shortens the furrows towards the front and back, where the ellipse is narrower. With r =
        // 54 the furrow at y = 0.3 ends at x = 34.4, the middle one near 38.9. The value under the
        // root stays positive only while y is below about 0.64.
        const double x = r * 0.72 * std::sqrt(1 - y * y * 2.4);
        // A dark line and a lighter one 3 lower make one furrow. The control point lies 9 above
        // the ends, so the middle of the curve rises by 4.5.
        s.Glow(Svg("M", -x, r * y, "Q0", r * y - 9, x, r * y), soil.Dark(0.35).Hex(), 2.6, 0.75);
        s.Glow(Svg("M", -x, r * y + 3, "Q0", r * y - 6, x, r * y + 3), soil.Light(0.3).Hex(), 1.6, 0.5);
    }
    if (dry) s.Glow("M-30 4L-18 -3L-8 5L2 -2M12 10L22 2L33 6", soil.Dark(0.5).Hex(), 2, 0.8);
}

// A wooden box with earth inside. "h" is its height.
void Planter(Sketch& s, const Wishes& w) {
    // These sizes are in the units of Iso, not in those of the sketch like the radii above. "w" is
    // the full width, hence the division.
    const double half = NumberOf(w, "w", 0.72) / 2, h = NumberOf(w, "h", 0.2);
    const Hue c = ColorOf(w, "c", "wood");
    DrawBlock(s, {-half, -half, half, half, 0, h}, c);
    // Draws the joints between planks, 0.14 apart from the top down, and stops above 0.03 so that
    // none falls on the lower edge. The default height of 0.2 gives one joint at 0.06; a height of
    // 0.5 gives three, at 0.36, 0.22 and 0.08.
    for (double z = h - 0.14; z > 0.03; z -= 0.14) {
        // One line runs over both visible sides and bends at their common edge, the corner (half,
        // half).
        s.Glow(Svg("M", Iso(-half, half, z).x, Iso(-half, half, z).y, "L", Iso(half, half, z).x, Iso(half, half, z).y,
                   "L", Iso(half, -half, z).x, Iso(half, -half, z).y),
               c.Dark(0.55).Hex(), 1.7, 0.85);
    }
    // Leaves a rim 0.07 wide around the earth. The width must be more than 0.14, or no opening
    // remains.
    const double in = half - 0.07;
    s.Polygon({Iso(-in, -in, h), Iso(in, -in, h), Iso(in, in, h), Iso(-in, in, h)},
              w.value("empty", false) ? c.Dark(0.45).Hex() : "#7A4D33");
}

// Made for two calls: "back" draws the handle and the dark inside, "front" the woven wall and the
// rim. What is drawn between the two calls seems to lie in the basket.
void Basket(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#D9A25A");
    if (w.value("side", std::string("front")) == "back") {
        s.Pen(0);
        // The same curve is drawn twice. The ink is 4.5 wider than the colour, so 2.25 of it shows
        // on each side as an outline.
        s.Glow("M-33 -34C-30 -92 30 -92 33 -34", kInk.Hex(), 10.5, 1);
        s.Glow("M-33 -34C-30 -92 30 -92 33 -34", c.Hex(), 6, 1);
        s.Glow("M-32 -37C-28 -88 22 -90 30 -50", c.Light(0.5).Hex(), 1.8, 0.9);
        // The pen is a state of the sketch, so it has to be set back before the next shape and
        // before other parts draw.
        s.Pen(1);
        s.Ellipse({0, -34}, 37, 14, c.Dark(0.55).Hex());
        return;
    }
    s.Path("M-37 -34Q-34 -12 -28 4Q0 18 28 4Q34 -12 37 -34Q0 -8 -37 -34Z", s.Round(c));
    for (int row = 0; row < 4; ++row) {
        const double y = -20 + row * 8, x = 34 - row * 2;
        for (int k = -4; k <= 4; ++k) {
            // Leaves out every second stitch, shifted by one from row to row, which gives the
            // woven pattern: five stitches in the first row, four in the next.
            if ((k + row) % 2) continue;
            // Bends each row around the belly: stitches hang 8.5 lower in the middle than they
            // would at the rim. In the first row k = 0 lies at y = -11.5 and k = 4 at -18.5.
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
    // The earth is smaller than the ellipse before it by 6 at the sides, and what remains visible
    // of that ellipse is the pot's rim.
    s.Ellipse({0, -37.5}, 20, 6, "#6E4630");
}

void Sack(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#E6C794"), tie = ColorOf(w, "tie", "#D8483A");
    s.Path(
        "M-21 4C-35 -4 -31 -32 -15 -41L-19 -59Q-10 -53 -5 -57Q0 -52 5 -57Q10 -53 19 -59L15 -41C31 -32 35 -4 21 4Q0 12 "
        "-21 4Z",
        s.Round(c));
    s.Glow("M-22 -8Q-24 -24 -13 -32", "#FFFFFF", 3.4, 0.5);
    // The ribbon must follow the body, since it covers the neck where the belly and the frill
    // above it meet.
    s.Path("M-16 -44Q0 -37 16 -44L16 -37Q0 -30 -16 -37Z", tie.Hex());
    s.Glow("M-8 -51L-7 -46M7 -51L6 -46", c.Dark(0.45).Hex(), 1.7, 0.8);
}

// Draws two sides of a square, from (-half, half) over a corner to (half, -half). "back" takes the
// far corner and "front" the near one, so two calls enclose whatever is drawn between them.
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
    // Sets posts at the start, middle and end of both sides, after the rails so that they cover
    // them. The second side starts where the first one ends, so its post at t = 0 is left out:
    // five posts, not six.
    for (double t = 0; t <= 1.001; t += 0.5) {
        const double i = -half + (corner.x + half) * t, j = half + (corner.y - half) * t;
        const double i2 = corner.x + (half - corner.x) * t, j2 = corner.y + (-half - corner.y) * t;
        s.Bar(Iso(i, j, -0.03), Iso(i, j, h), 5, c);
        if (t > 0) s.Bar(Iso(i2, j2, -0.03), Iso(i2, j2, h), 5, c);
    }
}

void Fluff(Sketch& s, const Wishes& w) {  // A ball of wool or fur.
    const Hue c = ColorOf(w, "c", "#FFFFFF");
    const double r = NumberOf(w, "r", 24);
    std::string path;
    // Nine arcs, 40 degrees apart, form the bumpy outline; the tenth point closes it at the first.
    // The arcs' radius of 0.42 r is more than half the widest gap between points, 0.34 r, so the
    // arcs can span it.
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
    // Spreads 13 leaves slightly beyond a half circle, from 1.06 to -0.06 times pi. For k = 6 the
    // angle is a right one and the leaf lies at (0, -107), on the top of the arch. The turns of 47
    // degrees and the three shades hide the repetition.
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
    // The slab stands at y = 2 and is 16 high, so its upper face is at -14, where the water is
    // drawn next. The parts follow from bottom to top, each covering the foot of the one above
    // only where it should not show.
    DrawSlab(s, {0, 2}, 52, 16, stone);
    s.Ellipse({0, -14}, 43, 25, s.Down(water.Dark(0.08), water.Light(0.35)));
    s.Glow("M-26 -10q8 -5 16 0M8 -4q9 -5 18 0", "#FFFFFF", 2.4, 0.8);
    s.Path("M-7 -14L-5 -50H5L7 -14Q0 -9 -7 -14Z", s.Round(stone));
    s.Path("M-27 -56Q-22 -42 0 -41Q22 -42 27 -56Z", s.Round(stone));
    s.Ellipse({0, -56}, 27, 9, water.Light(0.3).Hex());
    for (const int side : {-1, 1}) {
        // The numbers become text once, with the sign of the side, so the same path serves for
        // both jets. They fall from the bowl's edge at 24 to the pool at 36.
        const std::string x = Svg(side * 24), far = Svg(side * 36);
        s.Glow("M" + x + " -55Q" + far + " -52 " + far + " -16", "#DFF8FF", 4.6, 0.95);
        s.Glow("M" + x + " -55Q" + far + " -52 " + far + " -16", water.Hex(), 1.8, 0.9);
    }
}

void Swing(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#D9A25A");
    // Here the default is "back", unlike in the other parts with two sides. It draws the frame and
    // ropes; any other value draws the seat, which covers the ropes' ends at y = -24.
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

// "back" draws the floor and rear posts, "front" the front posts and the roof. All posts end
// behind the roof, above its lower edge, so the roof has to come after them.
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

void Rocks(Sketch& s, const Wishes& w) {  // A low ring or heap of stones.
    const Hue c = ColorOf(w, "c", "#A9A19B");
    const double r = NumberOf(w, "r", 46);
    const int count = int(NumberOf(w, "n", 9));
    const bool front = w.value("side", std::string("front")) == "front";
    for (int k = 0; k < count; ++k) {
        // The front half takes the angles from 0 to pi, the back half the rest. Adding 0.5 keeps
        // stones off the seam: with nine stones the front starts at 10 degrees and the back at
        // 190, so both together make an even ring.
        const double a = front ? M_PI * (k + 0.5) / count : M_PI * (1 + (k + 0.5) / count);
        // The remainder is taken before the sum, so the sizes repeat as 8.5, 9.5, 10.5 and 11.5,
        // which scales the stones by 0.85 to 1.15.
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
        // A scale of -1 mirrors the drawing, so one path serves for both roots.
        s.Group(Svg("scale(", side, "1)"), [&] {
            s.Path("M4 -10C18 -8 30 -4 46 8Q38 10 33 6Q34 14 24 18Q24 10 14 6Q10 14 2 14Z",
                   s.Down(c.Light(0.15), c.Dark(0.2)));
        });
    }
}

void Lights(Sketch& s, const Wishes& w) {  // A string of lamps between two poles.
    s.Bar({-50, 8}, {-50, -46}, 4, Material("wood")), s.Bar({50, 8}, {50, -46}, 4, Material("wood"));
    s.Glow("M-50 -44Q0 -10 50 -44", "#5A3216", 2.2, 1);
    const char* colors[] = {"#FFD83A", "#FF8A6B", "#8FE06A", "#7AD3F7", "#FFD83A"};
    for (int k = 0; k < 5; ++k) {
        // This is the same curve as the wire's. Its control point is 34 below the ends, so the
        // wire sags by half of that, 17, in the middle. The third lamp has t = 0.5 and hangs from
        // (0, -27).
        const double t = (k + 0.5) / 5, x = -50 + 100 * t, y = -44 + 4 * 17 * t * (1 - t);
        s.Ellipse({x, y + 6}, 5, 6.2, w.value("gold", false) ? "#FFE56A" : colors[k]);
    }
}

void Stakes(Sketch& s, const Wishes&) {
    const Hue c = Material("#B98E62");
    for (const double x : {-42.0, 42.0}) s.Bar({x, 6}, {x, -32}, 5, c);
    s.Glow("M-42 -24Q0 4 42 -24M-42 -12Q0 16 42 -12", "#8A6A4A", 2.4, 0.95);
}

void Sign(Sketch& s, const Wishes&) {  // An empty sign: the next layer shows the plant.
    s.Bar({0, 0}, {0, -26}, 4.4, Material("wood"));
    // The board is drawn after its post and hides the post's top.
    s.Path("M-17 -52H17Q20 -52 20 -49V-25Q20 -22 17 -22H-17Q-20 -22 -20 -25V-49Q-20 -52 -17 -52Z",
           s.Down(Material("cream"), Material("#EBCB95")));
}

}  // namespace

// The functions above are visible only in this file, so a new part can be reached only through an
// entry here. The map is built at the first call and lives until the program ends, so the
// reference stays valid.
const std::map<std::string, Part>& GardenParts() {
    static const std::map<std::string, Part> kParts = {
        {"slab", Slab},         {"bed", Bed},     {"planter", Planter},   {"basket", Basket}, {"pot", Pot},
        {"sack", Sack},         {"fence", Fence}, {"heap", Heap},         {"fluff", Fluff},   {"arch", Arch},
        {"fountain", Fountain}, {"swing", Swing}, {"pavilion", Pavilion}, {"sign", Sign},     {"stakes", Stakes},
        {"rocks", Rocks},       {"roots", Roots}, {"lights", Lights},     {"water", Water}};
    return kParts;
}

// Parts with walls: houses, chests, mines and parts of wonders.

#include "parts.h"

#include <cmath>

namespace {

std::string Wall(Point corner, bool left) {
    return Svg("matrix(.7", left ? 0.42 : -0.42, "0 .792", corner.x, corner.y, ")");
}

// Draws doors and windows: ["door", x, y, w, h], in hundredths of a cell from the wall's upper left corner.
void Openings(Sketch& s, const Wishes& list, Point corner, bool left, const Hue& trim) {
    s.Group(Wall(corner, left), [&] {
        for (const Wishes& o : list) {
            const std::string kind = o.at(0);
            // x and y are required. An entry without a size gets 16 by 20.
            const double x = o.at(1), y = o.at(2), w = o.size() > 3 ? o.at(3).get<double>() : 16,
                         h = o.size() > 4 ? o.at(4).get<double>() : 20;
            // The sides end 0.45 of the width below y, and a half circle of radius w / 2 closes
            // the top. With y = 10 and the default size, the sides end at 17.2 and the arch peaks
            // at 9.2, slightly above y.
            const std::string arch =
                Svg("M", x, y + h, "V", y + w * 0.45, "A", w / 2, w / 2, "0 0 1", x + w, y + w * 0.45, "V", y + h, "Z");
            // The broad line comes first: the filled arch then covers its inner half, and the
            // outer half remains as a frame.
            s.Glow(arch, trim.Hex(), 8, 1);
            // Any kind other than "door" is drawn as a window.
            if (kind == "door") {
                s.Path(arch, "#9A5A30");
                s.Glow(Svg("M", x + w / 2, y + 4, "V", y + h), "#6E3C1E", 1.8, 0.9);
                s.Ellipse({x + w * 0.78, y + h * 0.6}, 1.8, 1.8, "#FFD83A");
            } else {
                s.Path(arch, s.Down(Material("#DFF6FF"), Material("#FFE08A")));
                s.Glow(Svg("M", x + w / 2, y, "V", y + h, "M", x, y + h * 0.55, "H", x + w), trim.Dark(0.35).Hex(), 1.8,
                       1);
            }
        }
    });
}

// Draws a gable roof whose ridge runs along i, in the middle of j. The slope towards the viewer
// and the gable at i1 are drawn. The heights inside the block are not read: z is the top of the
// wall and "rise" the height of the ridge above it.
void Roof(Sketch& s, const Block& b, double z, double rise, const Hue& roof, const Hue& wall, bool icing) {
    const double over = 0.07, middle = (b.j0 + b.j1) / 2, top = z + rise, slope = rise / ((b.j1 - b.j0) / 2);
    // The slope continues past the wall, so the eave lies lower than z. A house with the default
    // depth of 0.6 and rise of 0.42 has a slope of 1.4, which puts its eave 0.098 below z.
    const double eave = b.j1 + over, low = z - slope * over;
    s.Polygon({Iso(b.i1, b.j1, z), Iso(b.i1, b.j0, z), Iso(b.i1, middle, top)}, wall.Dark(0.24).Hex());
    const Point ridge = Iso(b.i0 - over, middle, top), end = Iso(b.i1 + over, middle, top),
                corner = Iso(b.i1 + over, eave, low), start = Iso(b.i0 - over, eave, low);
    s.Polygon({ridge, end, corner, start}, s.Down(roof.Light(0.2), roof.Dark(0.08)));
    // Finds a point on the slope: u runs along the ridge from 0 to 1, v from the ridge at 0 down
    // to the eave at 1.
    auto between = [&](double u, double v) {
        return Point{ridge.x + (end.x - ridge.x) * u + (start.x - ridge.x) * v,
                     ridge.y + (end.y - ridge.y) * u + (start.y - ridge.y) * v};
    };
    // Row lines start at 1 because row 0 would be the ridge itself. A rise of 0.42 gives 3 rows
    // and thus 2 lines; the minimum of 2 leaves at least one line on a low roof.
    const int rows = std::max(2, int(std::lround(rise / 0.14)));
    const int tiles = std::max(3, int(std::lround((b.i1 - b.i0) / 0.13)));
    for (int row = 1; row < rows; ++row) {
        std::string path;
        for (int k = 0; k < tiles; ++k) {
            // Odd rows are moved by 0.3 of a tile, so that the joints of neighbouring rows don't
            // line up. The last tile of such a row is cut at the end of the roof.
            const double v = double(row) / rows, shift = row % 2 * 0.5;
            const Point a = between((k + shift * 0.6) / tiles, v),
                        m = between((k + 0.5 + shift * 0.6) / tiles, v + 0.12),
                        e = between(std::min(1.0, (k + 1 + shift * 0.6) / tiles), v);
            path += Svg("M", a.x, a.y, "Q", m.x, m.y, e.x, e.y);
        }
        s.Glow(path, roof.Dark(0.42).Hex(), 1.6, 0.75);
    }
    // A nearly flat roof ends here, without edge bars, and without icing even if it was asked for.
    if (rise < 0.1) return;
    const Point back = Iso(b.i1 + over, b.j0 - over, low);
    s.Bar(corner, end, 4, icing ? Material("#FFFFFF") : roof.Light(0.42));
    s.Bar(end, back, 4, icing ? Material("#FFFFFF") : roof.Light(0.3));
    if (!icing) return;
    std::string drip;  // Sugar icing that runs over the edge of the roof.
    constexpr int kDrops = 6;
    for (int k = 0; k < kDrops; ++k) {
        const Point a = between(double(k) / kDrops, 0.93), m = between((k + 0.5) / kDrops, 1.0),
                    e = between((k + 1.0) / kDrops, 0.93);
        // Varies the drops without chance, so each run gives the same picture: the six lengths are
        // 5, 7.2, 9.4, 11.6, 5 and 7.2.
        const double length = 5 + k * 5 % 4 * 2.2;
        // Just the first drop moves the pen. Another "M" would start a new outline, and the icing
        // could not be filled as one shape.
        drip += Svg((k ? "" : Svg("M", a.x, a.y)), "C", a.x + 1, a.y + length + 6, e.x - 1, m.y + length + 6, e.x, e.y);
    }
    // Closes the drops upwards into a band that starts at 0.82 of the slope.
    const Point a = between(0, 0.93), e = between(1, 0.82), f = between(0, 0.82);
    s.Path(Svg(drip, "L", e.x, e.y, "L", f.x, f.y, "L", a.x, a.y, "Z"), "#FFFFFF");
}

// {"p":"house","x":0,"y":0,"w":0.7,"d":0.6,"h":0.5,"rise":0.4,"c":wall,"roof":roof,"L":[...],"R":[...],"icing":true,"chimney":true}
void House(Sketch& s, const Wishes& w) {
    // x and y are the middle of the house; a and b are half its width and depth, so that the block
    // reaches equally far to both sides.
    const double x = NumberOf(w, "x", 0), y = NumberOf(w, "y", 0), a = NumberOf(w, "w", 0.66) / 2,
                 b = NumberOf(w, "d", 0.6) / 2;
    const double z0 = NumberOf(w, "z", 0), z = z0 + NumberOf(w, "h", 0.46);
    const Hue c = ColorOf(w, "c", "cream"), roof = ColorOf(w, "roof", "#D8553E"), trim = ColorOf(w, "trim", "cream");
    const Block block = {x - a, y - b, x + a, y + b, z0, z};
    s.Polygon({Iso(block.i0, block.j1, z), Iso(block.i1, block.j1, z), Iso(block.i1, block.j1, z0),
               Iso(block.i0, block.j1, z0)},
              c.Light(0.12).Hex());
    s.Polygon({Iso(block.i1, block.j1, z), Iso(block.i1, block.j0, z), Iso(block.i1, block.j0, z0),
               Iso(block.i1, block.j1, z0)},
              c.Dark(0.22).Hex());
    // Each list is measured from the upper left corner of its wall as seen by the viewer. For the
    // right wall that is the front corner, where both walls meet.
    if (w.contains("L")) Openings(s, w["L"], Iso(block.i0, block.j1, z), true, trim);
    if (w.contains("R")) Openings(s, w["R"], Iso(block.i1, block.j1, z), false, trim);
    const double rise = NumberOf(w, "rise", 0.42);
    // The chimney stands behind the ridge, between y - 0.14 and y - 0.03. It must be drawn before
    // the roof, whose front slope then hides its lower part.
    if (w.value("chimney", false)) {
        const double i = block.i0 + (block.i1 - block.i0) * 0.72;
        DrawBlock(s, {i, y - 0.14, i + 0.12, y - 0.03, z + rise * 0.4, z + rise + 0.2}, Material("#B98A74"));
    }
    Roof(s, block, z, rise, roof, c, w.value("icing", false));
}

// A strip of a round lid, from the front edge over the top, as far as visible.
void LidStrip(Sketch& s, double i0, double i1, double j, double z, double depth, double lift, const Hue& c) {
    constexpr int kSteps = 8;
    for (int k = 0; k < kSteps; ++k) {
        // The angle runs from 0 at the front edge over the top to half a turn at the back.
        const double a0 = M_PI * k / kSteps, a1 = M_PI * (k + 1) / kSteps;
        const auto at = [&](double i, double a) { return Iso(i, j + depth * std::cos(a), z + lift * std::sin(a)); };
        // Screen y grows downwards, so a strip whose far edge lies lower than its near edge is
        // turned away and is skipped. Testing at i = 0 is enough, as the lid has the same curve
        // along its whole length.
        if (at(0, a1).y > at(0, a0).y) continue;
        // The light is strongest at an angle of 1.1, a bit before the top. The first strip gets
        // cos(-1.1), about 0.45, and is lightened by about 0.15; strips with a negative value are
        // darkened.
        const double light = std::cos(a0 - 1.1);
        const Hue shade = light > 0 ? c.Light(light * 0.34) : c.Dark(-light * 0.3);
        // A thin pen keeps the seams between strips faint. It has to be set back to 1 for whatever
        // is drawn next.
        s.Pen(0.25);
        s.Polygon({at(i0, a0), at(i1, a0), at(i1, a1), at(i0, a1)}, shade.Hex());
        s.Pen(1);
    }
}

// {"p":"chest","build":"wood"|"iron"|"royal","c":lid,"open":true}
void Chest(Sketch& s, const Wishes& w) {
    const std::string build = w.value("build", std::string("wood"));
    // "c" colours the body and the lid of a royal chest, but just the lid of the others. An
    // unknown build gets the wooden body with the bands of a royal one.
    const Hue wood = build == "royal" ? ColorOf(w, "c", "royal") : Material(build == "iron" ? "#A86B3C" : "#B8743C");
    const Hue band = Material(build == "wood" ? "#8A5230" : build == "iron" ? "#B9C3D2" : "#FFC73C");
    const Hue lid = ColorOf(w, "c", build == "royal" ? "royal" : "#C98648");
    // Half the width, half the depth, the height of the box, and how far the lid rises above it.
    const double a = 0.38, b = 0.25, z = 0.34, lift = 0.24;
    DrawBlock(s, {-a, -b, a, b, 0, z}, wood);
    for (const double h : {0.12, 0.23}) {
        const Point l = Iso(-a, b, h), m = Iso(a, b, h), r = Iso(a, -b, h);
        s.Glow(Svg("M", l.x, l.y, "L", m.x, m.y, "L", r.x, r.y), wood.Dark(0.45).Hex(), 1.5, 0.8);
    }
    // Draws two upright bands on the front, from -0.34 to -0.25 and from 0.25 to 0.34, so both
    // keep 0.04 from the edge.
    auto bands = [&](double z0, double z1) {
        for (const double i : {-a + 0.04, a - 0.13})
            s.Polygon({Iso(i, b, z1), Iso(i + 0.09, b, z1), Iso(i + 0.09, b, z0), Iso(i, b, z0)},
                      band.Light(0.2).Hex());
    };
    bands(0, z);
    s.Polygon({Iso(a, b, z), Iso(a, -b, z), Iso(a, -b, z - 0.06), Iso(a, b, z - 0.06)}, band.Dark(0.2).Hex());
    s.Polygon({Iso(-a, b, z), Iso(a, b, z), Iso(a, b, z - 0.06), Iso(-a, b, z - 0.06)}, band.Light(0.3).Hex());
    // An open chest shows its dark inside and the lid leaning backwards behind it. It ends here,
    // without the round lid and the lock.
    if (w.value("open", false)) {
        s.Polygon({Iso(-a + 0.05, -b + 0.05, z), Iso(a - 0.05, -b + 0.05, z), Iso(a - 0.05, b - 0.05, z),
                   Iso(-a + 0.05, b - 0.05, z)},
                  wood.Dark(0.6).Hex());
        s.Polygon({Iso(-a, -b, z), Iso(a, -b, z), Iso(a, -b - 0.16, z + 0.44), Iso(-a, -b - 0.16, z + 0.44)},
                  lid.Dark(0.12).Hex());
        const Point l = Iso(-a, -b - 0.16, z + 0.44), r = Iso(a, -b - 0.16, z + 0.44);
        s.Bar(l, r, 4.4, band);
        return;
    }
    // Draws the lid in strips, then its round end, then an outline around both.
    std::vector<Point> end, outline;
    // Thirteen points of the lid's right end, from the front edge over the top to the back edge.
    for (int k = 0; k <= 12; ++k)
        end.push_back(Iso(a, b * std::cos(M_PI * k / 12), z + lift * std::sin(M_PI * k / 12)));
    // Finds the point that is highest on the screen. Beyond it the lid falls away from the viewer.
    // The margin of 0.01 keeps the earlier point when two are almost level.
    int peak = 0;
    for (int k = 0; k <= 12; ++k)
        if (end[k].y <= end[peak].y - 0.01) peak = k;
    LidStrip(s, -a, a, 0, z, b, lift, lid);
    // The bands use the same strips, raised by 0.012 to lie on top of the lid, and the same places
    // along i as the bands on the box.
    for (const double i : {-a + 0.04, a - 0.13}) LidStrip(s, i, i + 0.09, 0, z, b, lift + 0.012, band);
    s.Polygon(end, lid.Dark(0.26).Hex());
    // The step on the screen from the right end of the lid to the left one. The outline goes up
    // the right end to the peak, then back down the left end from its own peak to the front.
    const double shift = Iso(-a, 0).x - Iso(a, 0).x, drop = Iso(-a, 0).y - Iso(a, 0).y;
    for (int k = 0; k <= peak; ++k) outline.push_back(end[k]);
    for (int k = peak; k >= 0; --k) outline.push_back(end[k] + Point{shift, drop});
    s.Polygon(outline, "none");
    const Point lock = Iso(0, b, z);
    // The matrix slants the lock downwards to the right, so that it lies on the front of the
    // chest.
    s.Group(Svg("translate(", lock.x, lock.y, ") matrix(.86 .42 0 1 0 0)"), [&] {
        s.Path("M-8 -7H8V7Q0 13 -8 7Z", Material(build == "wood" ? "#D9DDE2" : "#FFD03A").Hex());
        s.Ellipse({0, 1}, 2, 2, "#5A3216");
    });
}

// A 2 x 2 hill of rock with a door. "level" 0 is a closed mine; levels 1 to 3 add props, a cart and gold.
void Mine(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#A59C96"), tint = ColorOf(w, "tint", "#8FC45A");
    const int level = int(NumberOf(w, "level", 1));
    // The whole hill comes first, with its outline. The facets are laid over it without a pen, so
    // their shared edges stay soft, and a few creases are added afterwards.
    s.Path(
        "M-118 14C-122 -20 -104 -46 -92 -74C-84 -98 -66 -118 -44 -138C-30 -162 -8 -172 12 -170C36 -172 52 -150 60 "
        "-130C82 -118 96 -92 100 -66C116 -44 "
        "124 -14 116 14C96 44 44 62 0 64C-48 62 -98 42 -118 14Z",
        s.Across(c.Light(0.35), c.Dark(0.32)));
    s.Pen(0);
    s.Path("M-92 -74C-84 -98 -66 -118 -44 -138C-30 -162 -8 -172 12 -170L-14 -118L-58 -88Z", c.Light(0.55).Hex());
    s.Path("M12 -170C36 -172 52 -150 60 -130L40 -92L-14 -118Z", c.Light(0.3).Hex());
    s.Path("M60 -130C82 -118 96 -92 100 -66L76 -34L40 -92Z", c.Dark(0.12).Hex());
    s.Path("M100 -66C116 -44 124 -14 116 14C104 32 84 44 62 53L76 -34Z", c.Dark(0.4).Hex());
    s.Path("M-118 14C-122 -20 -104 -46 -92 -74L-58 -88L-68 -20L-92 36Q-110 26 -118 14Z", c.Light(0.12).Hex());
    s.Pen(1);
    s.Glow("M-14 -118L-58 -88L-68 -20M40 -92L76 -34M-14 -118L40 -92", c.Dark(0.45).Hex(), 2, 0.55);
    for (const auto& [x, y, size] :
         {std::tuple{-78.0, -84.0, 1.0}, {-16.0, -158.0, 1.3}, {48.0, -138.0, 0.9}, {88.0, -72.0, 1.0}}) {  // Moss.
        s.Group(Svg("translate(", x, y, ") scale(", size, ")"), [&] {
            s.Path("M-24 6C-28 -8 -12 -16 -2 -13C8 -18 26 -10 24 4C16 12 8 2 2 8C-6 12 -14 4 -24 6Z",
                   s.Down(tint.Light(0.25), tint.Dark(0.1)));
        });
    }
    // The door stands towards the viewer, a little to the left.
    s.Path("M-46 58V-16C-46 -62 34 -62 34 -16V62Q-8 66 -46 58Z",
           level ? s.Down(Material("#2B1A2E"), Material("#5A3B4E")) : "#4A3550");
    // A closed mine keeps its plain, dark door and gets no beams.
    if (level == 0) return;
    const Hue beam = Material(level == 3 ? "gold" : "wood");
    s.Bar({-48, 58}, {-48, -34}, 10, beam), s.Bar({36, 62}, {36, -34}, 10, beam),
        s.Bar({-58, -38}, {46, -38}, 11, beam.Light(0.1));
    // Braces and rails start at level 2; level 3 differs from it by its gold beams. The rails come
    // closer together, from 48 apart in front to 8 at the far end, which gives the tunnel depth.
    if (level > 1) s.Bar({-48, -8}, {-24, -36}, 6, beam), s.Bar({36, -8}, {12, -36}, 6, beam);
    if (level > 1) s.Glow("M-26 62L-4 20M22 64L4 20M-20 50H18M-14 38H12M-9 28H8", "#B9C3D2", 3, 0.9);
}

void Rubble(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#A59C96");
    struct Stone {
        double x, y, size, turn;
    };
    // Later stones cover earlier ones, so the big ones of the heap come first and the small ones
    // in front last.
    for (const Stone& r : {Stone{-44, -34, 3.6, 10},
                           {44, -36, 3.3, -18},
                           {2, -62, 3.4, 4},
                           {0, -26, 3.4, 30},
                           {-78, 2, 2.6, -10},
                           {80, 0, 2.7, 24},
                           {-30, 14, 3, 12},
                           {36, 18, 2.8, -20},
                           {2, 38, 2.3, 0},
                           {-64, 26, 1.5, 40},
                           {72, 30, 1.5, 10}}) {
        s.Group(Svg("translate(", r.x, r.y, ") rotate(", r.turn, ") scale(", r.size, ")"), [&] {
            // The group enlarges lines as well. Dividing by the size evens that out: for size 3.6
            // the pen is 0.28, which is drawn as 1 again.
            s.Pen(1 / r.size);
            s.Polygon({{-11, 4}, {-9, -6}, {-1, -10}, {8, -7}, {11, 2}, {5, 8}, {-5, 8}},
                      s.Down(c.Light(0.4), c.Dark(0.3)));
            s.Pen(0);
            s.Polygon({{-9, -5}, {-1, -9}, {7, -6}, {0, -2}}, c.Light(0.55).Hex());
            s.Pen(1);
        });
    }
    s.Bar({-70, 20}, {-14, -48}, 9, Material("wood")), s.Bar({66, 26}, {24, -30}, 9, Material("wood"));
}

// The ground of a 2 x 2 building: paving with a light edge.
void Lot(Sketch& s, const Wishes& w) {
    // The width is in cells: the default of 1.8 leaves 0.1 free on each side of a 2 x 2 place.
    const double a = NumberOf(w, "w", 1.8) / 2;
    const Hue c = ColorOf(w, "c", "#E9D3A4");
    DrawBlock(s, {-a, -a, a, a, -0.04, 0.05}, c);
    std::string joints;
    // With the default width, t takes the values -0.6, -0.3, 0, 0.3 and 0.6, which gives five
    // joints in each direction. All go into one path, so that the half-transparent lines don't get
    // darker where they cross.
    for (double t = -a + 0.3; t < a - 0.1; t += 0.3) {
        const Point l0 = Iso(t, -a + 0.04, 0.05), l1 = Iso(t, a - 0.04, 0.05), r0 = Iso(-a + 0.04, t, 0.05),
                    r1 = Iso(a - 0.04, t, 0.05);
        joints += Svg("M", l0.x, l0.y, "L", l1.x, l1.y, "M", r0.x, r0.y, "L", r1.x, r1.y);
    }
    s.Glow(joints, c.Dark(0.25).Hex(), 1.6, 0.55);
}

void Dome(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "gold");
    const double r = NumberOf(w, "r", 50), lift = NumberOf(w, "h", r);
    // The curve reaches three quarters of the height of its control points: 1.3 * 0.75 is 0.975 of
    // the lift. With a lift of 50 the dome is thus 48.75 high, and the ribs end close to its top.
    s.Path(Svg("M", -r, "0C", -r, -lift * 1.3, r, -lift * 1.3, r, "0A", r, r * 0.36, "0 0 1", -r, "0Z"), s.Round(c));
    // Each rib starts on the curved front edge. For t = 0.5 and r = 50 that is 25 to the side and
    // 14.7 down, against 17 in the middle.
    for (const double t : {-0.5, 0.0, 0.5})
        s.Glow(Svg("M", t * r, r * 0.34 * std::sqrt(1 - t * t), "Q", t * r * 1.1, -lift * 0.7, "0", -lift * 0.97),
               c.Dark(0.35).Hex(), 2, 0.6);
    s.Glow(Svg("M", -r * 0.72, -lift * 0.2, "Q", -r * 0.66, -lift * 0.66, -r * 0.28, -lift * 0.86), "#FFFFFF", 5, 0.5);
    if (w.value("slit", false)) {  // For an observatory.
        s.Path(Svg("M", r * 0.1, -lift * 0.96, "L", r * 0.44, -lift * 0.86, "Q", r * 0.68, -lift * 0.4, r * 0.6, "2L",
                   r * 0.2, "6Q", r * 0.34, -lift * 0.5, r * 0.1, -lift * 0.96, "Z"),
               "#3B2B5E");
    }
}

void Drum(Sketch& s, const Wishes& w) {  // A round wall with windows.
    const Hue c = ColorOf(w, "c", "cream");
    const double r = NumberOf(w, "r", 50), h = NumberOf(w, "h", 50), flat = r * 0.42;
    // Both arcs bulge downwards, so this is the front of the wall without a top. A dome or roof
    // that is drawn later has to cover the upper edge.
    s.Path(Svg("M", -r, -h, "V0A", r, flat, "0 0 0", r, "0V", -h, "A", r, flat, "0 0 1", -r, -h, "Z"), s.Round(c));
    const int windows = int(NumberOf(w, "windows", 3));
    for (int k = 0; k < windows; ++k) {
        // Spreads the windows from -0.62 to 0.62 of the radius; a single one stands in the middle,
        // which also avoids a division by zero. Windows at the sides are narrower and sit higher,
        // as the wall turns away there: with three, half the width is 6.7, 8.5 and 6.7.
        const double t = windows > 1 ? -0.62 + 1.24 * k / (windows - 1) : 0, x = t * r,
                     y = flat * std::sqrt(1 - t * t) - h * 0.3, half = 8.5 * std::sqrt(1 - t * t);
        s.Path(Svg("M", x - half, y, "V", y - 17, "Q", x, y - 31, x + half, y - 17, "V", y, "Z"),
               s.Down(Material("#DFF6FF"), Material("#FFE08A")));
    }
    // Drawn after the windows, because it may overlap the middle one.
    if (w.value("door", false))
        s.Path(Svg("M-13", flat, "V", flat - 30, "Q0", flat - 50, "13", flat - 30, "V", flat, "Z"), "#9A5A30");
}

void Columns(Sketch& s, const Wishes& w) {  // The front of a temple, with columns on two sides.
    const Hue c = ColorOf(w, "c", "cream"), roof = ColorOf(w, "roof", "#7AC3EA");
    const double a = NumberOf(w, "w", 1.36) / 2, h = NumberOf(w, "h", 1.0);
    DrawBlock(s, {-a - 0.1, -a - 0.1, a + 0.1, a + 0.1, 0.05, 0.16}, c);
    // The dark room inside must come before the columns, which stand in front of it.
    DrawBlock(s, {-a + 0.16, -a + 0.16, a - 0.16, a - 0.16, 0.16, h}, roof.Dark(0.3));
    for (int k = 0; k < 4; ++k) {
        const double t = -a + 2 * a * k / 3;
        // Both rows meet in the front corner. The right row skips it at k = 0, and the front row
        // draws it at k = 3, so there are seven columns and none is drawn twice.
        if (k) s.Bar(Iso(a, -t, 0.16), Iso(a, -t, h), 9, c.Dark(0.12));
        s.Bar(Iso(t, a, 0.16), Iso(t, a, h), 9, c);
    }
    DrawBlock(s, {-a - 0.1, -a - 0.1, a + 0.1, a + 0.1, h, h + 0.14}, c);
    // The block's own heights stay 0 because Roof takes its height separately.
    Roof(s, {-a - 0.04, -a - 0.04, a + 0.04, a + 0.04, 0, 0}, h + 0.14, NumberOf(w, "rise", 0.5), roof, c, false);
}

void Sails(Sketch& s, const Wishes& w) {  // The sails of a windmill.
    const Hue c = ColorOf(w, "c", "#FFFFFF");
    for (int k = 0; k < 4; ++k) {
        // All four sails share one drawing that is turned around the hub at the origin, to 22,
        // 112, 202 and 292 degrees.
        s.Group(Svg("rotate(", 22 + 90 * k, ")"), [&] {
            s.Path("M4 -12H24L27 -84H4Z", s.Down(c, c.Dark(0.12)));
            s.Glow("M5 -30H25M5 -48H26M5 -66H26M15 -13V-83", "#B98A5A", 1.8, 0.8);
            s.Bar({0, 0}, {0, -88}, 5.4, Material("wood"));
        });
    }
    // The hub comes last and hides the place where the four beams meet.
    s.Ellipse({0, 0}, 9, 9, s.Round(Material("gold")));
}

void Cap(Sketch& s, const Wishes& w) {  // A roof like a toadstool's cap.
    const Hue c = ColorOf(w, "c", "#E8503A");
    const double r = NumberOf(w, "r", 90);
    // The cap is drawn for a radius of 90 and scaled as a whole, so that its spots keep their
    // places: r = 45 halves everything.
    s.Group(Svg("scale(", r / 90, ")"), [&] {
        s.Path("M-90 0C-90 -60 -46 -104 0 -104C46 -104 90 -60 90 0C70 24 36 32 0 32C-36 32 -70 24 -90 0Z", s.Round(c));
        for (const auto& [x, y, size] : {std::tuple{-44.0, -42.0, 15.0},
                                         {2.0, -72.0, 13.0},
                                         {12.0, -14.0, 18.0},
                                         {56.0, -36.0, 12.0},
                                         {-66.0, -2.0, 10.0},
                                         {66.0, 2.0, 9.0},
                                         {-24.0, 10.0, 9.0}})
            s.Ellipse({x, y}, size, size * 0.82, "#FFF8E6");
        s.Glow("M-76 -22C-70 -56 -44 -82 -22 -90", "#FFFFFF", 6, 0.45);
    });
}

void Clock(Sketch& s, const Wishes& w) {
    const double r = NumberOf(w, "r", 22);
    s.Ellipse({0, 0}, r, r, s.Round(Material("gold"))), s.Ellipse({0, 0}, r * 0.78, r * 0.78, "#FFFBEA");
    // The long hand points straight up, the short one about 21 degrees to the left of it.
    s.Line({0, 0}, {0, -r * 0.6}, 3.4, "#5A3216"), s.Line({0, 0}, {-r * 0.16, -r * 0.42}, 3.4, "#C9401F");
    s.Ellipse({0, 0}, 2.2, 2.2, "#5A3216");
}

// The place of a future wonder: a large plinth in the middle, and four for the pieces that build the wonder.
void Plinths(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "stone");
    // Drawn from back to front: three corners, the golden middle, then the front corner, which may
    // cover part of the middle.
    for (const auto& [i, j] : {std::pair{-0.55, -0.55}, {0.55, -0.55}, {-0.55, 0.55}})
        DrawSlab(s, Iso(i, j, 0.05), 34, 14, c);
    DrawSlab(s, {0, -2}, 46, 26, Material("gold"));
    s.Glow("M-34 -28a34 20 0 1 0 68 0a34 20 0 1 0 -68 0", "#FFF6C9", 3, 0.9);
    DrawSlab(s, Iso(0.55, 0.55, 0.05), 34, 14, c);
}

}  // namespace

// The table is built on the first call and kept until the program ends, so callers may hold on to
// the reference. The keys are the names that a drawing gives as "p"; a new part has to be entered
// here to be found.
const std::map<std::string, Part>& Buildings() {
    static const std::map<std::string, Part> kParts = {{"house", House},   {"chest", Chest},     {"mine", Mine},
                                                       {"rubble", Rubble}, {"lot", Lot},         {"dome", Dome},
                                                       {"drum", Drum},     {"columns", Columns}, {"sails", Sails},
                                                       {"cap", Cap},       {"clock", Clock},     {"plinths", Plinths}};
    return kParts;
}

// Parts that people make and use: tables, stalls, carts, jars, treasure.

#include "parts.h"

#include <cmath>

namespace {

// A post with an arm, standing in a small heap of grass. A short cord hangs from the arm and ends
// at 18, -84, where something can be hung.
void Post(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#C98E55");
    DrawHeap(s, 30, 9, Material("grass"));
    s.Bar({-16, 2}, {-16, -108}, 8, c);
    s.Bar({-18, -98}, {26, -98}, 6, c.Light(0.1));
    // The same line twice: a dark one of width 4 under one of width 2 leaves an edge of 1 on each
    // side.
    s.Line({-14, -80}, {2, -97}, 4, kInk.Hex()), s.Line({-14, -80}, {2, -97}, 2, c.Hex());
    s.Line({18, -96}, {18, -84}, 2.4, "#6E4227");
    s.Ellipse({-16, -111}, 6, 6, s.Round(Material("gold")));
}

void Table(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood"), cloth = ColorOf(w, "cloth", "#E8503A");
    const double a = 0.36, b = 0.3, z = 0.42;
    // The legs come first, so that the table top covers their upper ends.
    for (const auto& [i, j] :
         {std::pair{-a + 0.05, -b + 0.05}, {a - 0.05, -b + 0.05}, {-a + 0.05, b - 0.05}, {a - 0.05, b - 0.05}})
        s.Bar(Iso(i, j, 0), Iso(i, j, z), 5.4, c.Dark(0.1));
    DrawBlock(s, {-a, -b, a, b, z, z + 0.08}, c);
    const double y = z + 0.08;
    s.Polygon({Iso(-0.13, -b, y), Iso(0.13, -b, y), Iso(0.13, b, y), Iso(-0.13, b, y)}, cloth.Hex());
    // The cloth hangs over the front edge and ends in a point. The top is at 0.5, so its sides end
    // at 0.3 and its tip at 0.22 above the ground.
    s.Polygon({Iso(-0.13, b, y), Iso(0.13, b, y), Iso(0.13, b, y - 0.2), Iso(0, b, y - 0.28), Iso(-0.13, b, y - 0.2)},
              cloth.Dark(0.1).Hex());
}

void Cart(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood"), wheel = ColorOf(w, "wheel", "#8A5230");
    // The cart comes in two layers, so that a load can be drawn between them: "back" gives the box
    // with its dark inside and the far shaft, "front" the near walls, the near shaft and the
    // wheel. Without "side" just the front is drawn. Both layers repeat the measures of the box,
    // so they must be changed together.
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
    // The hub lies at 0.32, a little outside the wall at 0.26, so that the wheel stands in front
    // of the cart.
    const Point hub = Iso(-0.06, 0.32, 0.16);
    // Slants the round wheel to lie along the side of the cart.
    s.Group(Svg("translate(", hub.x, hub.y, ") matrix(.86 .42 0 1 0 0)"), [&] {
        s.Ellipse({0, 0}, 19, 19, wheel.Hex()), s.Ellipse({0, 0}, 13, 13, c.Light(0.35).Hex());
        // Four lines through the hub, 45 degrees apart, make eight spokes. They end at 13, the
        // radius of the inner disc.
        for (int k = 0; k < 4; ++k)
            s.Line({13 * std::cos(k * M_PI / 4), 13 * std::sin(k * M_PI / 4)},
                   {-13 * std::cos(k * M_PI / 4), -13 * std::sin(k * M_PI / 4)}, 3, wheel.Hex());
        s.Ellipse({0, 0}, 4.6, 4.6, Material("gold").Hex());
    });
}

// A striped awning, seen from the front.
void Awning(Sketch& s, Point left, Point right, double top, double depth, const Hue& c) {
    constexpr int kStripes = 6;
    // The width of one stripe: from -54 to 54 it is 18.
    const double width = (right.x - left.x) / kStripes;
    for (int k = 0; k < kStripes; ++k) {
        // The upper edge is narrower, at 0.8 of each x. This shrinks towards x = 0, so the awning
        // must be centred there to look even.
        const double x0 = left.x + k * width, x1 = x0 + width, in0 = x0 * 0.8, in1 = x1 * 0.8;
        const Hue stripe = k % 2 ? Hue{1, 0.98, 0.93} : c;
        // Each stripe ends in a half circle below "depth". With a lower edge at -90, a depth of 6
        // and stripes of 18, the lowest point is at -90 + 6 + 9 = -75. Both ends must be equally
        // high, since the height is read from "left" alone.
        s.Path(Svg("M", in0, top, "H", in1, "L", x1, left.y, "V", left.y + depth, "A", width / 2, width / 2, "0 0 1",
                   x0, left.y + depth, "V", left.y, "Z"),
               s.Down(stripe.Light(0.2), stripe.Dark(0.1)));
    }
}

void Stall(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood"), cloth = ColorOf(w, "cloth", "#E8503A");
    // The back layer holds the posts and the counter, the front layer just the awning. Goods drawn
    // between the two stand on the counter and below the cloth.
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
    // Split like the stall, but the back layer has nothing except the two posts.
    if (w.value("side", std::string("front")) == "back") {
        s.Bar({-44, 4}, {-44, -102}, 5, c), s.Bar({44, 4}, {44, -102}, 5, c);
        return;
    }
    Awning(s, {-54, -104}, {54, -104}, -126, 7, ColorOf(w, "cloth", "#7A5BD0"));
}

// A roof on posts. "side":"back" draws the posts and the floor, "front" the roof: other layers can stand in between.
void Porch(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood"), roof = ColorOf(w, "roof", "#C4573A");
    // The roof reaches to 0.46, past the posts at 0.37, and its ridge lies at 1.32.
    const double a = 0.37, z = 0.9, o = 0.46, top = z + 0.42;
    if (w.value("side", std::string("front")) == "back") {
        DrawBlock(s, {-0.43, -0.43, 0.43, 0.43, 0, 0.08}, c);
        // Three posts are drawn. The one in the front corner is left out, so it doesn't stand
        // before whatever is placed inside.
        for (const auto& [i, j] : {std::pair{-a, -a}, {-a, a}, {a, -a}}) s.Bar(Iso(i, j, 0.08), Iso(i, j, z), 6, c);
        // The two far sides are closed with dark walls, the ones towards the viewer stay open.
        s.Polygon({Iso(-a, a, 0.08), Iso(-a, -a, 0.08), Iso(-a, -a, z), Iso(-a, a, z)}, c.Dark(0.3).Hex());
        s.Polygon({Iso(-a, -a, 0.08), Iso(a, -a, 0.08), Iso(a, -a, z), Iso(-a, -a, z)}, c.Dark(0.42).Hex());
        return;
    }
    s.Polygon({Iso(o, o, z), Iso(o, -o, z), Iso(o, 0, top)}, c.Light(0.25).Hex());
    s.Polygon({Iso(-o, 0, top), Iso(o, 0, top), Iso(o, o, z), Iso(-o, o, z)}, s.Down(roof.Light(0.22), roof));
    // Two lines across the roof, where t runs from the ridge at 0 to the eave at 1. For t = 0.34
    // the height is 1.32 - 0.42 * 0.34, about 1.18.
    for (const double t : {0.34, 0.67}) {
        const Point l = Iso(-o, o * t, top + (z - top) * t), r = Iso(o, o * t, top + (z - top) * t);
        s.Glow(Svg("M", l.x, l.y, "L", r.x, r.y), roof.Dark(0.45).Hex(), 2, 0.8);
    }
    s.Bar(Iso(o, o, z), Iso(o, 0, top), 4, c.Light(0.3)), s.Bar(Iso(o, 0, top), Iso(o, -o, z), 4, c);
}

void Steps(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "cream");
    // From the lowest and widest step to the highest and smallest, because each one covers part of
    // the step below it.
    DrawSlab(s, {0, 4}, 56, 9, c.Dark(0.1)), DrawSlab(s, {0, -7}, 44, 10, c),
        DrawSlab(s, {0, -18}, 31, 11, c.Light(0.2));
}

void Shell(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#F7A8B8");
    DrawSlab(s, {0, 2}, 54, 9, Material("wood"));
    constexpr int kRibs = 7;
    // Seven ribs fan out from one point, from left to right, each about 26 degrees wide. They grow
    // darker to the right, from 0 to 0.3.
    for (int k = 0; k < kRibs; ++k) {
        const double a0 = M_PI * (1 - double(k) / kRibs), a1 = M_PI * (1 - double(k + 1) / kRibs);
        const Hue rib = k % 2 ? c.Light(0.55) : c;
        // The arc's radius of 14 is a lower limit: SVG enlarges it when the two ends are more than
        // 28 apart. On the outermost ribs they are about 42 apart, so the arc becomes a half
        // circle of radius 21.
        s.Path(Svg("M0 -16L", 53 * std::cos(a0), -16 - 96 * std::sin(a0), "A14 14 0 0 1", 53 * std::cos(a1),
                   -16 - 96 * std::sin(a1), "Z"),
               rib.Dark(0.05 * k).Hex());
    }
}

void Tower(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "cream"), roof = ColorOf(w, "roof", "#7A5BD0");
    const double r = NumberOf(w, "r", 30), h = NumberOf(w, "h", 78), rise = NumberOf(w, "rise", 46);
    // The middle of an arc command: the flat radius, the rotation and the first flag. The path
    // adds the second flag, 0, which makes the foot of the tower bulge downwards.
    const std::string flat = Svg(r * 0.42, "0 0");
    s.Path(Svg("M", -r, -h, "V0A", r, flat, "0", r, "0V", -h, "Z"), s.Round(c));
    for (int k = 0; k < 5; ++k) {
        // Scatters five short marks in a fixed pattern. For r = 30, x is -24, -5.5, 13, -18.5 and
        // 0, while y climbs evenly from 0.1 to 0.82 of the height.
        const double x = r * (k * 37 % 100 / 60.0 - 0.8), y = -h * (0.1 + 0.18 * k);
        s.Glow(Svg("M", x, y, "h", r * 0.26), c.Dark(0.4).Hex(), 2, 0.5);
    }
    const double eave = r + 8;
    // The roof starts 2 below the top of the wall and is 8 wider on each side, which hides the
    // wall's straight upper edge.
    s.Path(Svg("M", -eave, -h + 2, "L-1.5", -h - rise, "Q0", -h - rise - 2, "1.5", -h - rise, "L", eave, -h + 2, "A",
               eave, eave * 0.36, "0 0 1", -eave, -h + 2, "Z"),
           s.Round(roof));
    for (const double t : {0.42, 0.7}) {
        // Follows the side of the roof: t = 0 is the peak and t = 1 the eave at -h + 2.
        const double x = eave * t, y = -h - rise + (rise + 2) * t;
        s.Glow(Svg("M", -x, y, "Q0", y + x * 0.5, x, y), roof.Dark(0.4).Hex(), 2, 0.7);
    }
    // Without a "flag" the tower ends in a golden knob. With one, the key also gives the flag's
    // colour.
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

void Jetty(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood");
    // The water comes first, then the posts that stand in it, then the deck.
    DrawPool(s, 56);
    for (const auto& [i, j] : {std::pair{-0.3, 0.04}, {0.34, 0.04}, {0.34, -0.34}})
        s.Bar(Iso(i, j, -0.04), Iso(i, j, 0.34), 6, c.Dark(0.2));
    DrawBlock(s, {-0.42, -0.4, 0.4, -0.02, 0.13, 0.2}, c);
    // Five joints, at i = -0.28, -0.14, 0, 0.14 and 0.28, drawn at 0.2, the height of the deck's
    // upper side.
    for (double i = -0.28; i < 0.4; i += 0.14) s.Line(Iso(i, -0.4, 0.2), Iso(i, -0.02, 0.2), 1.6, c.Dark(0.4).Hex());
}

void Bunting(Sketch& s, const Wishes& w) {  // A pole with small flags.
    const Hue c = ColorOf(w, "c", "#E8503A");
    s.Bar({0, 0}, {0, -52}, 3.6, Material("wood"));
    // A thinner pen suits the small flag. It must be set back before the knob is drawn.
    s.Pen(0.8);
    s.Path("M2 -52Q14 -58 30 -48L23 -42L30 -33Q14 -42 2 -36Z", s.Across(c.Light(0.2), c));
    s.Pen(1);
    s.Ellipse({0, -54}, 4, 4, s.Round(Material("gold")));
}

void Jar(Sketch& s, const Wishes& w) {
    // Both layers use this one shape, so that the outline in front fits exactly around the glass
    // behind.
    const char* shape =
        "M-22 -82V-76C-40 -68 -42 -56 -42 -44V-8Q-42 8 -26 10H26Q42 8 42 -8V-44C42 -56 40 -68 22 -76V-82Z";
    if (w.value("side", std::string("front")) == "back") {
        // Makes the glass see-through. The opening and the closing tag must stay in pairs, or
        // everything drawn later would end up in this group.
        s.Add("<g opacity='.62'>"), s.Path(shape, s.Down(Material("#E9FBFF"), Material("#A9DCEC"))), s.Add("</g>");
        return;
    }
    // The front has no fill, so the contents drawn between the layers stay visible. Shine, lid and
    // tie lie over them.
    s.Path(shape, "none");
    s.Glow("M-33 -42V-14M-32 -4v1", "#FFFFFF", 5.4, 0.85), s.Glow("M33 -40V-22", "#FFFFFF", 3, 0.5);
    s.Path("M-26 -98H26V-82H-26Z", s.Round(ColorOf(w, "c", "#C98E55")));
    s.Path("M-30 -84Q0 -78 30 -84V-78Q0 -71 -30 -78Z", ColorOf(w, "tie", "#E8503A").Hex());
}

void Lamp(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#7A5C86");
    // The back layer is the lit glass. The frame follows in front, so a light or a creature can be
    // drawn between them.
    if (w.value("side", std::string("front")) == "back") {
        s.Path("M-32 -78L-38 -4H38L32 -78Z", s.Down(Material("#FFF6C2"), Material("#FFD45C")));
        return;
    }
    // Each bar is drawn twice, dark at 5.4 and coloured at 2.4, which leaves a dark edge of 1.5 on
    // both sides. The handle below is made in the same way.
    s.Glow("M-13 -76L-15 -6M13 -76L15 -6", kInk.Hex(), 5.4, 1), s.Glow("M-13 -76L-15 -6M13 -76L15 -6", c.Hex(), 2.4, 1);
    s.Path("M-44 -6H44L40 8Q0 16 -40 8Z", s.Round(c));
    s.Path("M-42 -76C-34 -92 -12 -94 -7 -104H7C12 -94 34 -92 42 -76Q0 -68 -42 -76Z", s.Round(c));
    s.Glow("M-9 -106a10 10 0 1 1 18 0", kInk.Hex(), 6.4, 1), s.Glow("M-9 -106a10 10 0 1 1 18 0", "#FFC73C", 3, 1);
}

// Draws one crystal that stands on "foot" and is turned around it by "lean" degrees. The body with
// its outline comes first; a light left side, a dark right side and a bright top are laid over it.
void Shard(Sketch& s, Point foot, double width, double height, double lean, const Hue& c) {
    // "cap" is the height of the slanted top. For a width of 24 and a height of 46 it is 17.28, so
    // the left shoulder is at -28.72, the tip at -46 and the right shoulder at about -32.2.
    const double h = width / 2, cap = width * 0.72;
    s.Group(Svg("translate(", foot.x, foot.y, ") rotate(", lean, ")"), [&] {
        s.Polygon({{-h, -width * 0.16},
                   {-h, -height + cap},
                   {-h * 0.16, -height},
                   {h, -height + cap * 0.8},
                   {h, -width * 0.1},
                   {h * 0.1, width * 0.2}},
                  c.Hex());
        // The facets have no pen and stay 1 inside the body at the sides, so they don't cover its
        // outline. All three meet in one inner point and must share its formula, or gaps would
        // show between them.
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
    // Listed roughly from back to front, since later crystals cover earlier ones. The key is the
    // number of crystals in the group.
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
    // Takes the largest group that is not larger than the wanted count: 7 gives the group of 5,
    // and 12 the group of 9. The count must be at least 1, because no group comes before the
    // first.
    auto found = kGroups.upper_bound(count);
    for (const Place& p : (--found)->second) Shard(s, {p.x, p.y}, p.width, p.height, p.lean, c);
}

void Coins(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#FFC02E");
    // The foot of a stack and the number of coins in it.
    struct Stack {
        double x, y;
        int count;
    };
    // Four sizes of treasure. In each, the stacks go from back to front, so that nearer ones cover
    // those behind.
    static const std::vector<Stack> kGroups[] = {{{0, 4, 1}},
                                                 {{-16, 0, 2}, {16, 5, 1}, {-2, 14, 1}},
                                                 {{2, -10, 6}, {-20, 2, 4}, {20, 5, 3}},
                                                 {{0, -18, 10}, {-26, -7, 7}, {26, -6, 8}, {-13, 8, 5}, {16, 10, 4}}};
    // "n" chooses a size, not a number of coins. It is held between 1 and 4: 0 gives the smallest
    // treasure, 9 the largest.
    for (const Stack& stack : kGroups[std::clamp(int(NumberOf(w, "n", 1)), 1, 4) - 1]) {
        for (int k = 0; k < stack.count; ++k) {
            // Each coin lies 7 higher than the one below. The sideways shift repeats as -1.2, 0,
            // 1.2, which makes the stack a little uneven but the same in each run.
            const Point at = {stack.x + (k * 7 % 3 - 1) * 1.2, stack.y - k * 7.0};
            DrawSlab(s, at, 19, 6, c);
            // The rim and the star are for the top coin; on the others they would be covered
            // anyway.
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

void Plate(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "#FFFFFF"), rim = ColorOf(w, "rim", "#7AC3EA");
    const double r = NumberOf(w, "r", 48);
    DrawSlab(s, {0, 3}, r, 5, c.Dark(0.08));
    DrawRing(s, {0, -2}, r - 5, rim, 4, 1);
    // The hollow of the plate is a shade without an outline. With the default radius it is about
    // 31.7 by 18.2.
    s.Pen(0);
    s.Ellipse({0, 0}, r * 0.66, r * 0.38, c.Dark(0.06).Hex());
    s.Pen(1);
}

void Board(Sketch& s, const Wishes& w) {
    const Hue c = ColorOf(w, "c", "wood");
    DrawBlock(s, {-0.4, -0.34, 0.4, 0.34, 0, 0.07}, c);
    // Two joints divide the depth of 0.68 into three planks of 0.22, 0.24 and 0.22.
    for (const double j : {-0.12, 0.12}) s.Line(Iso(-0.38, j, 0.07), Iso(0.38, j, 0.07), 1.5, c.Dark(0.2).Hex());
}

void Steam(Sketch& s, const Wishes&) {
    for (const double x : {-13.0, 1.0, 15.0}) {
        const std::string path = Svg("M", x, "0c-8 -9 8 -14 0 -24c-5 -6 2 -9 2 -13");
        // The tinted line is broader by 1.2 on each side, so the white steam still shows on a
        // light ground.
        s.Glow(path, "#C9B9A6", 6.4, 0.75), s.Glow(path, "#FFFFFF", 4, 1);
    }
}

void Strap(Sketch& s, const Wishes& w) {  // A leather belt that lies in a loop.
    const Hue c = ColorOf(w, "c", "#B5693A");
    const char* loop = "M20 2C-8 12 -40 4 -40 -14C-40 -32 -6 -38 18 -30C40 -22 36 -4 16 0C-2 4 -4 14 -30 18";
    // The same curve three times, from broad to narrow: dark edge, leather and a light seam along
    // the middle. Another order would bury the narrow ones.
    s.Glow(loop, kInk.Hex(), 14, 1), s.Glow(loop, c.Hex(), 9.4, 1), s.Glow(loop, c.Light(0.6).Hex(), 1.6, 0.9);
    s.Path("M10 -12L34 -16L37 3L13 7Z", Material("gold").Hex()),
        s.Path("M17 -8L29 -10L31 -1L19 1Z", c.Dark(0.45).Hex());
}

void Rope(Sketch& s, const Wishes& w) {  // A rope that is tied around something about 80 pixels wide.
    const Hue c = ColorOf(w, "c", "#E8C887");
    const double r = NumberOf(w, "r", 42), y = NumberOf(w, "y", -34);
    // The curve sinks half as far as its control point. 16 thus gives 8 in the middle, which is
    // where the knot is placed: at -26 for the default y of -34.
    const std::string path = Svg("M", -r, y, "Q0", y + 16, r, y);
    s.Glow(path, kInk.Hex(), 10, 1), s.Glow(path, c.Hex(), 5.6, 1);
    s.Group(Svg("translate(0", y + 8, ")"), [&] {
        s.Path("M0 0C-8 -14 -22 -12 -20 -3C-18 5 -6 5 0 0C6 5 18 5 20 -3C22 -12 8 -14 0 0Z", c.Hex());
        s.Ellipse({0, 0}, 5, 5, c.Light(0.3).Hex());
    });
}

void Planks(Sketch& s, const Wishes& w) {  // Planks that are nailed across an opening.
    const double x = NumberOf(w, "w", 100) / 2;
    const Hue c = ColorOf(w, "c", "wood");
    constexpr double kHalf = 9;
    // The heights and tilts of two planks. The upper one falls 16 from left to right, the lower
    // one rises 14, so they look nailed up in haste.
    for (const auto& [y, tilt] : {std::pair{-44.0, 8.0}, {-16.0, -7.0}}) {
        s.Path(Svg("M", -x, y - tilt - kHalf, "L", x, y + tilt - kHalf, "L", x + 3, y + tilt + kHalf, "L", -x + 2,
                   y - tilt + kHalf, "Z"),
               c.Hex());
        s.Line({-x + 14, y - tilt * 0.7}, {x - 18, y + tilt * 0.6}, 1.5, c.Dark(0.2).Hex());
        s.Pen(0);
        // One nail near each end. With the default width, 42 of 50 is 0.84, so this share of the
        // tilt puts the nails on the middle line of the plank.
        for (const double side : {-1.0, 1.0})
            s.Ellipse({side * (x - 8), y + side * tilt * 0.84}, 2.6, 2.6, Material("iron").Dark(0.3).Hex());
        s.Pen(1);
    }
}

void Chain(Sketch& s, const Wishes& w) {  // Iron links from one side to the other.
    const double x = NumberOf(w, "w", 120) / 2, drop = NumberOf(w, "drop", 14);
    const Hue c = Material("iron");
    // Links seen from the front come first, at t = 0 to 10. Links seen from the edge follow at 0.5
    // to 9.5 and cover the gaps, so that the eleven and the ten look joined.
    for (const bool flat : {true, false}) {
        for (double t = flat ? 0 : 0.5; t <= 10; ++t) {
            // u runs from -1 to 1 across the chain. The curve is 0 at both ends and reaches "drop"
            // in the middle.
            const double u = t / 5 - 1, y = drop * (1 - u * u);
            // Turns each link along the slope of the curve. With the default sizes the first one
            // is turned by atan(28 / 60), about 25 degrees, and the middle one not at all.
            const double turn = std::atan2(-2 * drop * u, x) * 180 / M_PI;
            s.Group(Svg("translate(", u * x, y, ") rotate(", turn, ")"), [&] {
                const char* link = flat ? "M-7 0a7 5.4 0 1 0 14 0a7 5.4 0 1 0 -14 0" : "M-6 0H6";
                s.Glow(link, kInk.Hex(), 7.6, 1), s.Glow(link, c.Light(0.25).Hex(), 3.6, 1);
            });
        }
    }
}

}  // namespace

// Built once, on the first call, and then shared, so the reference stays valid. A part can be
// found by its name here and nowhere else in these functions, so each new one needs an entry.
const std::map<std::string, Part>& CraftParts() {
    static const std::map<std::string, Part> kParts = {
        {"post", Post},   {"table", Table}, {"cart", Cart},   {"stall", Stall},  {"canopy", Canopy},   {"porch", Porch},
        {"steps", Steps}, {"shell", Shell}, {"tower", Tower}, {"jetty", Jetty},  {"bunting", Bunting}, {"jar", Jar},
        {"lamp", Lamp},   {"plate", Plate}, {"board", Board}, {"steam", Steam},  {"strap", Strap},     {"rope", Rope},
        {"chain", Chain}, {"coins", Coins}, {"gems", Gems},   {"planks", Planks}};
    return kParts;
}

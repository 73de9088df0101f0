/*
 * Paints the ground of every field: lawn tiles with their edge pieces and, where a field names a
 * land, the sea, the cliffs and the places of scenery. PaintGround drives it all. For each land it
 * builds a Shore, whose constructor gets the sea first, because the coast pieces take their water
 * colours from it. Colours at the coast follow from Land's distance to the lawn. Chance and Noise
 * depend only on place, so equal input gives equal pictures. The painted items are returned, while
 * templates that name them are written to disk.
 */
#include "ground.h"

#include "recipes.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>
#include <thread>

namespace {

constexpr int kSide = 128;       // Pixels per side of a tile. The mesh rotates and tilts tiles.
constexpr double kShore = 0.17;  // Width of the lawn outside its cells, in cells.
// Half the width and height of a cell on the screen, in reference pixels, as in the game's grid.
constexpr double kHalf = 70, kTilt = 40.65;

const Hue kWhite = {1, 1, 1};

// Packs a colour as alpha, red, green and blue from the highest byte down. The colour is already
// multiplied by alpha: white at 0.5 becomes 128 in all four bytes.
uint32_t Opaque(const Hue& c, double alpha = 1) {
    const auto byte = [&](double v) { return uint32_t(std::lround(std::clamp(v, 0.0, 1.0) * 255 * alpha)); };
    return uint32_t(std::lround(alpha * 255)) << 24 | byte(c.r) << 16 | byte(c.g) << 8 | byte(c.b);
}

// Goes from 0 at `from` to 1 at `to`, level at both ends. `from` may be the larger one, and then
// the result falls as x grows: Smooth(0.035, 0.012, x) is 1 up to 0.012 and 0 from 0.035 on. The
// two must differ, since their difference is a divisor.
double Smooth(double from, double to, double x) {
    const double t = std::clamp((x - from) / (to - from), 0.0, 1.0);
    return t * t * (3 - 2 * t);
}

// A random number from 0 to 1, always the same for the same place.
double Chance(int x, int y) {
    // Unsigned arithmetic wraps around, so negative places work too.
    uint32_t h = uint32_t(x) * 374761393U + uint32_t(y) * 668265263U;
    h = (h ^ h >> 13) * 1274126177U;
    // Keeps 24 bits and divides by 2 to the power of 24, so the result never reaches 1. Scatter
    // needs this: int(Chance * 3) is at most 2.
    return double((h ^ h >> 16) & 0xFFFFFF) / 0x1000000;
}

// Blends the chance values of the four whole-numbered points around the place, which gives soft
// spots about one unit wide. Rounding down with floor, not by a cast, keeps the pattern continuous
// below zero.
double Noise(double x, double y) {
    const int ix = int(std::floor(x)), iy = int(std::floor(y));
    const double fx = Smooth(0, 1, x - ix), fy = Smooth(0, 1, y - iy);
    const double top = Chance(ix, iy) * (1 - fx) + Chance(ix + 1, iy) * fx,
                 low = Chance(ix, iy + 1) * (1 - fx) + Chance(ix + 1, iy + 1) * fx;
    return top * (1 - fy) + low * fy;
}

// The smaller distance. Where both are nearly equal, the result is even smaller, which rounds the coast's inner
// corners.
double Nearer(double a, double b) {
    constexpr double kRound = 0.08;
    // h is 1 for equal distances and 0 once they differ by 0.08 or more. Two distances of 0.5 thus
    // give 0.48, while 0.5 and 0.6 give plain 0.5.
    const double h = std::max(kRound - std::abs(a - b), 0.0) / kRound;
    return std::min(a, b) - h * h * kRound / 4;
}

// --- tiles ---

// Returns the colour of a point in a tile. x runs to the lower right of the screen, y to the upper right, both from 0
// to 1.
Hue Tile(const std::string& kind, const Hue& color, double x, double y, int seed) {
    const double edge = std::min({x, y, 1 - x, 1 - y});
    // cx and cy are above 0 only within 0.13 of an edge, so both are positive only in a corner,
    // where the distance is measured to a circle. At the very corner it is 0.13 - 0.184, below 0,
    // and the groove has its full strength.
    const double round = 0.13, cx = std::max(round - std::min(x, 1 - x), 0.0),
                 cy = std::max(round - std::min(y, 1 - y), 0.0);
    // Distance to the tile's edge, whose corners are rounded.
    const double inside = cx > 0 && cy > 0 ? round - std::hypot(cx, cy) : edge;
    Hue c = color.Mix(kWhite, (Noise(x * 5 + seed, y * 5) - 0.5) * 0.08 + 0.02);
    // Divides the tile into 40 by 40 squares and darkens about 3.5 percent of them as grains.
    if (kind == "sand" && Chance(int(x * 40) + seed, int(y * 40)) > 0.965) c = c.Dark(0.13);
    if (kind == "clay") c = c.Dark(0.1 * Smooth(0.62, 0.7, Noise(x * 9 + seed, y * 4)));
    // Adds blades of grass or leaves, lighter than the lawn.
    if (kind == "foliage" || kind == "grass") {
        const double size = kind == "grass" ? 7 : 5;
        // Each square of a 7 by 7 or 5 by 5 grid may hold one blade. Its middle is moved by chance
        // between a quarter and three quarters of the square, so that no rows show.
        const int gx = int(x * size), gy = int(y * size);
        const double px = x * size - gx - 0.25 - 0.5 * Chance(gx + seed, gy),
                     py = y * size - gy - 0.25 - 0.5 * Chance(gx, gy + seed);
        // The value is 0 in the blade's middle and grows outwards; the blade ends at 0.2. It then
        // reaches at most 0.25 from its middle along x or y, so it stays in its own square. Longer
        // blades would be cut off there, because the next square has its own chance values.
        const double blade = kind == "grass" ? std::abs(px - py) + std::max(0.0, std::abs(px + py) - 0.3) * 2
                                             : std::hypot((px - py) * 1.7, px + py) * 0.62;
        // Only about 45 percent of the squares get a blade.
        if (Chance(gx + 7 + seed, gy) > 0.55) c = c.Mix(color.Light(0.6), 0.5 * Smooth(0.2, 0.08, blade));
    }
    const double groove = Smooth(0.035, 0.012, inside);
    // A line of light along the two upper edges.
    const double light = Smooth(0.1, 0.06, std::min(x, 1 - y)) * Smooth(0.035, 0.055, inside);
    return c.Light(light * 0.42)
        .Mix(color.Dark(0.16).Mix(Hue::Parse("#8FBF45"), kind == "grass" ? 0.3 : 0), groove * 0.62);
}

// Returns the colour at `distance` cells outside the tiles: lawn, then a light edge, then transparent.
uint32_t Outline(const Hue& color, double distance) {
    // From the cell outwards come the other half of the groove, up to 0.035, then lawn, and from
    // 0.135 the full light rim. The groove uses the same limits as in Tile, so the two halves
    // match at the cell's border. The edge fades between 0.162 and 0.178.
    const double rim = Smooth(kShore - 0.055, kShore - 0.035, distance), groove = Smooth(0.035, 0.012, distance);
    const Hue c = color.Mix(color.Dark(0.16), groove * 0.62).Light(rim * 0.68);
    return Opaque(c, Smooth(kShore + 0.008, kShore - 0.008, distance));
}

// A piece of the lawn's edge, outside the cells.
struct Side {
    const char* name;
    double x, y, width, height;                      // Place in the mesh, in cells from the lower left of a cell.
    std::function<double(double, double)> distance;  // Distance to the cell with the lawn.
};

// Distance beyond a corner. Negative parts count as 0, so beside a straight edge only the other
// part matters: (0.1, -0.05) gives 0.1, while (0.03, 0.04) gives 0.05.
double Corner(double x, double y) { return std::hypot(std::max(x, 0.0), std::max(y, 0.0)); }

const std::vector<Side>& Sides() {
    // Pieces are 0.25 cells deep, enough for the outline, which ends at 0.178. Each outer corner
    // has two pieces, shifted by 0.125. The area that neither covers starts 0.177 from the corner,
    // where almost nothing is visible.
    constexpr double q = 0.25, e = 0.125;
    static const std::vector<Side> kSides = {
        {"bar_up", 0, 1, 1, q, [](double, double y) { return y - 1; }},
        {"bar_down", 0, -q, 1, q, [](double, double y) { return -y; }},
        {"bar_left", -q, 0, q, 1, [](double x, double) { return -x; }},
        {"bar_right", 1, 0, q, 1, [](double x, double) { return x - 1; }},
        {"out_left_up_upper", -e, 1, q, q, [](double x, double y) { return Corner(-x, y - 1); }},
        {"out_right_up_upper", 1 - e, 1, q, q, [](double x, double y) { return Corner(x - 1, y - 1); }},
        {"out_left_down_lower", -e, -q, q, q, [](double x, double y) { return Corner(-x, -y); }},
        {"out_right_down_lower", 1 - e, -q, q, q, [](double x, double y) { return Corner(x - 1, -y); }},
        {"out_left_up_lower", -q, 1 - e, q, q, [](double x, double y) { return Corner(-x, y - 1); }},
        {"out_right_up_lower", 1, 1 - e, q, q, [](double x, double y) { return Corner(x - 1, y - 1); }},
        {"out_left_down_upper", -q, -e, q, q, [](double x, double y) { return Corner(-x, -y); }},
        {"out_right_down_upper", 1, -e, q, q, [](double x, double y) { return Corner(x - 1, -y); }},
        // An inner corner lies in a corner of a water cell, and is named after this corner.
        {"in_left_down_lower", 0, 1, q, q, [](double x, double y) { return Nearer(y - 1, x); }},
        {"in_right_down_lower", 1 - q, 1, q, q, [](double x, double y) { return Nearer(y - 1, 1 - x); }},
        {"in_left_up_upper", 0, -q, q, q, [](double x, double y) { return Nearer(-y, x); }},
        {"in_right_up_upper", 1 - q, -q, q, q, [](double x, double y) { return Nearer(-y, 1 - x); }},
        {"in_right_up_lower", -q, 1 - q, q, q, [](double x, double y) { return Nearer(-x, 1 - y); }},
        {"in_left_up_lower", 1, 1 - q, q, q, [](double x, double y) { return Nearer(x - 1, 1 - y); }},
        {"in_right_down_upper", -q, 0, q, q, [](double x, double y) { return Nearer(-x, y); }},
        {"in_left_down_upper", 1, 0, q, q, [](double x, double y) { return Nearer(x - 1, y); }}};
    return kSides;
}

// Calls `color` for the middle of each pixel, with coordinates in cells from the lower left of the
// piece. Rows of a picture run down, so y is subtracted from the height.
Item Square(const std::string& name, double width, double height,
            const std::function<uint32_t(double, double)>& color) {
    Picture picture(int(std::lround(width * kSide)), int(std::lround(height * kSide)));
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) picture.At(x, y) = color((x + 0.5) / kSide, height - (y + 0.5) / kSide);
    return {.places = {{name}}, .painted = {picture, picture.width / 2.0, picture.height / 2.0}, .seamless = true};
}

// --- coast ---

class Land {
public:
    explicit Land(const std::string& file) {
        std::istringstream lines(ReadFile(file));
        // Skips everything up to and including the line that starts with "[tiles]". If there is
        // none, the next loop reads nothing and the error below follows.
        for (std::string line; std::getline(lines, line) && line.rfind("[tiles]", 0);) {}
        // Reads up to the first empty line. Each row is put in front of the earlier ones, so the
        // last line of the map becomes y = 0.
        for (std::string line; std::getline(lines, line) && !line.empty();) rows_.insert(rows_.begin(), line);
        if (rows_.empty()) throw std::runtime_error(file + " has no [tiles]");
    }
    // Taken from the row y = 0 alone. Kind checks x against it for every row, so no row may be
    // shorter.
    int Width() const { return int(rows_[0].size()); }
    int Height() const { return int(rows_.size()); }
    // Shore uses this text in its keys for the shelf, so a changed map gets new pictures.
    std::string Text() const {
        std::string text;
        for (const auto& row : rows_) text += row + "\n";
        return text;
    }
    // Places outside the map count as water, so callers may ask for any cell.
    char Kind(int x, int y) const {
        return x >= 0 && y >= 0 && x < Width() && y < Height() ? rows_[size_t(y)][size_t(x)] : '~';
    }
    bool Has(int x, int y) const { return Kind(x, y) != '~' && Kind(x, y) != ':'; }

    // Distance to the edge of the lawn, in cells: positive in the water, negative on land. `far`: the highest distance
    // that is measured.
    double Distance(double x, double y, int far) const {
        const int cx = int(std::floor(x)), cy = int(std::floor(y));
        const double fx = x - cx, fy = y - cy;
        // On land only the sides that border on water count; the others are set to 1. With water
        // to the left and fx = 0.2 the result is -0.37, and a cell surrounded by land gives -1.17.
        if (Has(cx, cy))
            return -kShore - std::min({Has(cx - 1, cy) ? 1 : fx, Has(cx + 1, cy) ? 1 : 1 - fx, Has(cx, cy - 1) ? 1 : fy,
                                       Has(cx, cy + 1) ? 1 : 1 - fy});
        const double side = std::min(Has(cx - 1, cy) ? fx : far, Has(cx + 1, cy) ? 1 - fx : far);
        const double level = std::min(Has(cx, cy - 1) ? fy : far, Has(cx, cy + 1) ? 1 - fy : far);
        // Rounds the inner corner between two neighbouring cells of land, as the tiles' inner
        // corners do.
        double nearest = Nearer(side, level);
        for (int j = cy - far; j <= cy + far; ++j) {
            for (int i = cx - far; i <= cx + far; ++i) {
                // The point's own cell is water, and its four direct neighbours are already
                // measured above. Counting them again with a plain minimum would do no harm but is
                // wasted work; diagonal cells do count.
                if (!Has(i, j) || (std::abs(i - cx) + std::abs(j - cy) < 2)) continue;
                // Distance from the point to the square of the cell; along each axis it is 0 while
                // the point lies within the cell's span.
                nearest =
                    std::min(nearest, std::hypot(std::max({i - x, x - i - 1, 0.0}), std::max({j - y, y - j - 1, 0.0})));
            }
        }
        // The lawn reaches kShore beyond its cells, so this is subtracted last. A point 0.3 from a
        // cell gives 0.13, and the highest result is far - 0.17.
        return std::min(nearest, double(far)) - kShore;
    }

private:
    std::vector<std::string> rows_;  // The first row is y = 0.
};

// Converts a point of the screen to cells. The point is in reference pixels from the field's first corner, y down.
Point CellAt(Point p) { return {p.x / (2 * kHalf) + p.y / (2 * kTilt), p.x / (2 * kHalf) - p.y / (2 * kTilt)}; }

constexpr int kCliff = 34;            // Height of the cliff, in reference pixels.
constexpr int kFar = 4;               // Distance from the coast at which the sea is deep, in cells.
constexpr double kSeaDetail = 0.125;  // Pixels per reference pixel. Few, since the sea has no edges.
constexpr int kMargin = 900;          // Width of the sea around the field: as far as the camera can see.

Hue Water(double distance, double x, double y) {
    static const Hue shallow = Hue::Parse("#93E5DC"), mid = Hue::Parse("#4CC0D6"), deep = Hue::Parse("#2F9FC4");
    // The noise moves the borders between the colours by up to 0.15 cells. The sea is fully deep
    // from 3.4, below the highest distance of 3.83 that Distance gives for kFar, so that limit
    // leaves no visible line.
    const double d = std::max(distance, 0.0) + (Noise(x * 0.8, y * 0.8) - 0.5) * 0.3;
    return d < 0.95 ? shallow.Mix(mid, Smooth(0, 0.95, d)) : mid.Mix(deep, Smooth(0.95, 3.4, d));
}

// Runs work(0) to work(count - 1), each once and in no fixed order. The threads join when
// `workers` is destroyed, so everything is done on return. `work` runs on several threads at once
// and may write only to places that belong to its number. It must not throw, since an exception
// that leaves a thread ends the program.
void OnAllCores(int count, const std::function<void(int)>& work) {
    std::atomic<int> next = 0;
    std::vector<std::jthread> workers;
    // hardware_concurrency may return 0 if the number is unknown.
    for (unsigned k = 0; k < std::max(1U, std::thread::hardware_concurrency()); ++k)
        workers.emplace_back([&] {
            for (int n; (n = next++) < count;) work(n);
        });
}

class Shore {
public:
    // Keeps references to the land and the shelf, so both must outlive the Shore. The key must be
    // complete before the sea is requested, and the sea must exist before Part is called, because
    // SeaAt reads it. "earth" needs at least four colours.
    Shore(const Land& land, const Wishes& colors, Shelf& shelf) : land_(land), shelf_(shelf), made_of_(land.Text()) {
        for (size_t k = 0; k < earth_.size(); ++k) earth_[k] = Hue::Parse(colors.at("earth").at(k));
        made_of_ += colors.at("earth").dump();
        sea_ = shelf.Get("sea " + made_of_, [this] { return PaintSea(); }).picture;
    }

    double Width() const { return (land_.Width() + land_.Height()) * kHalf; }
    double Height() const { return (land_.Width() + land_.Height()) * kTilt; }
    // The anchor and the margin are in reference pixels and are scaled down to the small picture.
    Painted Sea() const { return {sea_, kMargin * kSeaDetail, (kMargin + Height() / 2) * kSeaDetail, kSeaDetail}; }

    // Returns a square piece of the coast. Empty if no cliff, foam or ripples are visible there.
    Painted Part(int left, int top, int side) const {
        const auto text = "coast " + std::to_string(left) + " " + std::to_string(top) + " " + made_of_;
        // PaintGround calls this on several threads, so the shelf has to allow requests at the
        // same time.
        return shelf_.Get(text, [&] { return Painted{PaintPart(left, top, side), double(-left), double(-top), 1}; });
    }

private:
    const Land& land_;
    Shelf& shelf_;
    std::string made_of_;
    std::array<Hue, 4> earth_;
    Picture sea_;

    Painted PaintSea() const {
        Picture sea(int((Width() + 2 * kMargin) * kSeaDetail), int((Height() + 2 * kMargin) * kSeaDetail));
        OnAllCores(sea.height, [&](int y) {
            for (int x = 0; x < sea.width; ++x) {
                const Point p = {(x + 0.5) / kSeaDetail - kMargin, (y + 0.5) / kSeaDetail - kMargin - Height() / 2},
                            cell = CellAt(p);
                // The lawn lies kCliff above the sea, so the waterline appears 34 pixels below the
                // lawn's edge. Looking that much higher gives the distance from the waterline.
                const Point above = CellAt({p.x, p.y - kCliff});
                sea.At(x, y) = Opaque(Water(land_.Distance(above.x, above.y, kFar), cell.x, cell.y));
            }
        });
        return {sea};
    }
    Picture PaintPart(int left, int top, int side) const;

    // The sea's colour as the game shows it, with the small picture stretched.
    Hue SeaAt(double x, double y) const {
        // Subtracting 0.5 moves from pixel edges to pixel centres. The limit of 1.001 below the
        // size leaves room for the right and lower neighbours: in a width of 100, sx ends at
        // 98.999 and reads the columns 98 and 99.
        const double sx = std::clamp((x + kMargin) * kSeaDetail - 0.5, 0.0, sea_.width - 1.001),
                     sy = std::clamp((y + kMargin + Height() / 2) * kSeaDetail - 0.5, 0.0, sea_.height - 1.001);
        const int ix = int(sx), iy = int(sy);
        const auto at = [&](int i, int j) {
            const uint32_t pixel = sea_.At(ix + i, iy + j);
            return Hue{(pixel >> 16 & 255) / 255.0, (pixel >> 8 & 255) / 255.0, (pixel & 255) / 255.0};
        };
        return at(0, 0).Mix(at(1, 0), sx - ix).Mix(at(0, 1).Mix(at(1, 1), sx - ix), sy - iy);
    }
};

Picture Shore::PaintPart(int left, int top, int side) const {
    constexpr int kFine = 2, kReach = 2;  // Painted at double size and then halved, for smooth edges.
    // The extra rows lie above the piece, because a lawn edge up to 34 pixels higher still sends
    // its cliff down into it. For a side of 128 there are 324 rows, of which the first 68 are not
    // painted.
    const int width = side * kFine, rows = (side + kCliff) * kFine;
    const auto measure = [&](double x, double y) {
        const Point cell = CellAt({left + x, top - kCliff + y});
        return land_.Distance(cell.x, cell.y, kReach);
    };
    // A coarse grid decides first whether the piece is worth painting. The start values lie
    // outside what measure returns, so the first point replaces both.
    double nearest = kReach, deepest = -2;
    for (int y = 0; y <= side + kCliff; y += 18)
        for (int x = 0; x <= side; x += 16)
            nearest = std::min(nearest, measure(x, y)), deepest = std::max(deepest, measure(x, y));
    // Above 1.3 there is only open sea, since ripples end at 1.2. Below -0.22 everything is
    // covered by cells of lawn. Such pieces stay empty and get no sprite.
    if (nearest > 1.3 || deepest < -kShore - 0.05) return {};

    std::vector<float> distance(size_t(width) * rows);
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < width; ++x)
            distance[size_t(y) * width + x] = float(measure((x + 0.5) / kFine, (y + 0.5) / kFine));

    Picture picture(width, side * kFine);
    for (int x = 0; x < width; ++x) {
        // Until lawn is found in the column, the start value makes `below` far larger than the
        // cliff, so these pixels become sea. With 324 rows the first painted pixel gets 196.
        int shore = -rows;  // Last row of lawn above the current pixel.
        for (int y = 0; y < rows; ++y) {
            const double d = distance[size_t(y) * width + x];
            if (d <= 0) shore = y;
            // The rows above the piece only serve to find the shore.
            if (y < kCliff * kFine) continue;
            const double wx = left + double(x) / kFine, wy = top + double(y) / kFine - kCliff,
                         below = double(y - shore) / kFine;
            Hue color;
            if (d <= 0) {
                color = earth_[0].Light(0.3);
            } else if (below <= kCliff) {
                // Compares the distance 8 pixels to the left and right of the shore's last lawn
                // pixel; at the borders of the piece the nearer column is used.
                const size_t row = size_t(shore) * width;
                // Above 0 if the cliff faces right.
                const double slope =
                    distance[row + size_t(std::min(x + 8, width - 1))] - distance[row + size_t(std::max(x - 8, 0))];
                // The wobble depends only on x, so the turf ends in one wavy line. The deeper
                // borders also vary with the height, by up to 2.5 pixels.
                const double wobble = (Noise(wx / 9, 3) - 0.5) * 7, depth = below + (Noise(wx / 26, wy / 40) - 0.5) * 5;
                // Four layers from the top down, with borders near 9, 18 and 27 of the 34 pixels.
                color = below < 9 + wobble ? earth_[0] : depth < 18 ? earth_[1] : depth < 27 ? earth_[2] : earth_[3];
                if (below >= 9 + wobble && below < 11.5 + wobble) color = color.Dark(0.25);
                if (Noise(wx / 7, wy / 4) > 0.86 && below > 14) color = color.Light(0.25);
                const double right = Smooth(-0.03, 0.03, slope);
                color = color.Mix(color.Dark(0.34), right).Light((1 - right) * 0.07);
            } else {
                // Reads the distance 34 pixels higher, as PaintSea does, so foam begins at the
                // foot of the cliff and not behind it. A second, broken line of foam follows at
                // about 0.3 cells.
                const double out = distance[size_t(y - kCliff * kFine) * width + x], broken = Noise(wx / 30, wy / 18);
                const double foam = Smooth(0.15, 0.1, out + (broken - 0.5) * 0.06),
                             line = Smooth(0.028, 0.012, std::abs(out - 0.3 - (broken - 0.5) * 0.1)) *
                                    Smooth(0.4, 0.55, broken);
                // Ripples are bands along x, bent by the inner sine and shown only where the noise
                // is high. They fade between 0.6 and 1.2 cells from the coast.
                const double wave = std::sin(wy / 5.5 + 2.2 * std::sin(wx / 47 + wy / 90)) *
                                    Smooth(0.52, 0.75, Noise(wx / 70, wy / 16));
                color = SeaAt(wx, wy)
                            .Mix(kWhite, 0.22 * Smooth(0.72, 0.96, wave) * Smooth(1.2, 0.6, out))
                            .Mix(Hue::Parse("#F4FFFA"), std::max(foam * 0.95, line * 0.7));
            }
            picture.At(x, y - kCliff * kFine) = Opaque(color);
        }
    }
    return picture.Half();
}

// Chooses places for grass and flowers on the lawn, and for rocks, lilies and ripples in the sea. The same in every
// build.
std::map<std::string, std::vector<Point>> Scatter(const Land& land) {
    std::map<std::string, std::vector<Point>> places;
    for (int y = -6; y < land.Height() + 6; ++y) {
        for (int x = -6; x < land.Width() + 6; ++x) {
            // Each cell holds at most one thing, placed between 0.2 and 0.8 of the cell in both
            // directions, so neighbours keep at least 0.4 cells apart.
            const double px = x + 0.2 + 0.6 * Chance(x + 31, y), py = y + 0.2 + 0.6 * Chance(x, y + 57),
                         chance = Chance(x * 3 + 11, y * 5 + 7);
            // Here y runs up, against the direction in CellAt: the cell position (1, 0) becomes
            // (70, -40.65).
            const Point at = {(px + py) * kHalf, (py - px) * kTilt};
            const std::string number = std::to_string(1 + int(Chance(x + 5, y + 9) * 3));
            if (land.Has(x, y)) {
                const bool green = land.Kind(x, y) == 'g' || land.Kind(x, y) == 'f';
                // On green cells 26 percent get a tuft and the next 6 percent a blossom. Pebbles
                // take the top 5 percent on any land.
                if (green && chance < 0.26) places["tuft" + number].push_back(at);
                else if (green && chance < 0.32) places["blossom" + number].push_back(at);
                else if (chance > 0.95) places["pebbles"].push_back(at);
                continue;
            }
            const double out = land.Distance(px, py, kFar);
            // The order matters, as a low chance fits both boulders and lilies. Where both
            // distances fit, boulders take the lowest 3.5 percent and lilies the rest up to 10.
            if (out > 1.1 && out < 3.2 && chance < 0.035) places["boulder" + number].push_back(at);
            else if (out > 0.9 && out < 3 && chance < 0.1) places["lily" + number].push_back(at);
            else if (out > 1.2 && chance > 0.92) places["ripple" + number].push_back(at);
        }
    }
    return places;
}

using Sprites = std::vector<std::pair<std::string, int>>;  // Names of pictures, and their render queues.

void WriteTemplate(const std::string& file, const Sprites& sprites) {
    Wishes children = Wishes::object();
    // Sprites are keys of an object, so each name may occur only once in a template.
    for (const auto& [sprite, queue] : sprites)
        children[sprite] = {{"SpriteRenderer", {{"sprite", sprite}, {"queue", queue}}}};
    std::filesystem::create_directories(std::filesystem::path(file).parent_path());
    // The stream is a temporary, so the new file is written and closed before TakePlace runs.
    std::ofstream(file + ".new") << Wishes{{"children", children}}.dump();
    TakePlace(file);
}

void PaintTiles(const std::string& field, const Wishes& colors, std::vector<Item>& items) {
    int seed = 0;
    for (const std::string kind : {"grass", "sand", "clay", "foliage"}) {
        const std::string name = field + "_tile_" + kind + "_";
        const Hue a = Hue::Parse(colors.at(kind).at(0)), b = Hue::Parse(colors.at(kind).at(1));
        for (const auto& [number, color] : {std::pair{"1", a}, {"2", b}}) {
            // Counts over all kinds, so each of a field's eight tiles has its own pattern.
            ++seed;
            items.push_back(Square(name + number, 1, 1, [&, color = color](double x, double y) {
                return Opaque(Tile(kind, color, x, y, seed * 13));
            }));
        }
        // Both variants of a tile share one set of 20 edge pieces, so these take the colour
        // halfway between the two.
        for (const Side& side : Sides())
            items.push_back(Square(name + "1_" + side.name, side.width, side.height, [&](double x, double y) {
                return Outline(a.Mix(b, 0.5), side.distance(side.x + x, side.y + y));
            }));
    }
}

}  // namespace

Ground PaintGround(const std::string& art, const std::string& resources, Shelf& shelf) {
    // The mesh of tiles is drawn between coast and scenery.
    constexpr int kSeaQueue = 2000, kCoastQueue = 2001, kSceneryQueue = 2003;
    Ground ground;
    const Wishes fields = ReadJson(art + "/fields.json");
    for (const auto& [field, colors] : fields.items()) {
        PaintTiles(field, colors, ground.items);
        // A field without a land gets only its tiles.
        if (!colors.contains("land")) continue;
        const Land land(art + "/../" + colors["land"].get<std::string>());
        const Shore shore(land, colors, shelf);
        ground.items.push_back({.places = {{field + "_sea"}}, .painted = shore.Sea()});
        WriteTemplate(resources + "/templates/" + field + "_BackgroundWater.json", {{field + "_sea", kSeaQueue}});

        constexpr int kPart = 128;
        std::vector<std::pair<int, int>> corners;
        // Covers the field and one more piece on each side, where cliffs and foam may still show.
        for (int top = -int(shore.Height()) / 2 - kPart; top < shore.Height() / 2 + kPart; top += kPart)
            for (int left = -kPart; left < shore.Width() + kPart; left += kPart) corners.emplace_back(left, top);
        std::vector<Painted> parts(corners.size());
        // Each call fills only its own element, so no lock is needed. The parts keep the order of
        // the corners, and the numbering below does not depend on which thread ends first.
        OnAllCores(int(corners.size()), [&](int k) {
            parts[size_t(k)] = shore.Part(corners[size_t(k)].first, corners[size_t(k)].second, kPart);
        });
        Sprites sprites;
        for (Painted& part : parts) {
            if (part.picture.pixels.empty()) continue;
            sprites.emplace_back(field + "_coast_" + std::to_string(sprites.size()), kCoastQueue);
            ground.items.push_back({.places = {{sprites.back().first}}, .painted = std::move(part), .seamless = true});
        }
        for (const auto& [picture, places] : Scatter(land)) {
            for (const Point& at : places) {
                // The numbers continue after those of the coast, as both share the list: after 40
                // coast pieces the first scenery is number 40. The same name goes into the
                // template and into the scenery, which ties the picture to its place.
                sprites.emplace_back(field + "_scenery_" + std::to_string(sprites.size()), kSceneryQueue);
                ground.scenery[picture].push_back({sprites.back().first, at.x, at.y});
            }
        }
        WriteTemplate(resources + "/templates/" + field + "_FieldBackground.json", sprites);
    }
    return ground;
}

#include "engine/text/glyph_atlas.h"
#include <ft2build.h>
#include <cstdlib>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

GlyphAtlas& Glyphs() {
    static GlyphAtlas atlas;
    return atlas;
}

namespace {
// Calculates the signed distance field of one glyph. This takes 0.15 ms, because each line of the outline updates only
// the pixels near it. FreeType's own renderer takes 8 ms.
class Distances {
public:
    Distances(int w, int h, Vec2 low)
        : w_(w),
          h_(h),
          low_(low),
          squared_distances_(static_cast<std::size_t>(w) * h, kFar * kFar),
          winding_(static_cast<std::size_t>(w + 1) * h) {}

    void Line(Vec2 a, Vec2 b) {
        a = a - low_;
        b = b - low_;
        const Vec2 d = b - a;
        const float length2 = d.x * d.x + d.y * d.y;
        if (length2 == 0) return;
        const int x0 = std::max(0, static_cast<int>(std::min(a.x, b.x) - kFar));
        const int x1 = std::min(w_, static_cast<int>(std::max(a.x, b.x) + kFar) + 1);
        const int y0 = std::max(0, static_cast<int>(std::min(a.y, b.y) - kFar));
        const int y1 = std::min(h_, static_cast<int>(std::max(a.y, b.y) + kFar) + 1);
        for (int y = y0; y < y1; ++y) {
            float* row = &squared_distances_[static_cast<std::size_t>(y) * w_];
            const float py = static_cast<float>(y) + 0.5F - a.y;
            for (int x = x0; x < x1; ++x) {
                const float px = static_cast<float>(x) + 0.5F - a.x;
                const float t = std::clamp((px * d.x + py * d.y) / length2, 0.0F, 1.0F);
                const float ex = px - d.x * t, ey = py - d.y * t;
                row[x] = std::min(row[x], ex * ex + ey * ey);
            }
            // If the line crosses the middle of this row, the winding numbers to the right of this point change.
            if ((py >= 0) != (py >= d.y)) {
                const int at = std::clamp(static_cast<int>(std::ceil(a.x + d.x * py / d.y - 0.5F)), 0, w_);
                Winding(at, y) = static_cast<std::int8_t>(Winding(at, y) + (d.y > 0 ? 1 : -1));
            }
        }
    }

    void Write(std::uint8_t* to, int pitch) {  // Writes the distance field to `to`, top row first.
        bool overlaps = false;
        for (int y = 0; y < h_; ++y)
            for (int x = 1; x <= w_; ++x) {
                Winding(x, y) = static_cast<std::int8_t>(Winding(x, y) + Winding(x - 1, y));
                overlaps |= std::abs(Winding(x, y)) > 1;
            }
        for (int y = 0; y < h_; ++y)
            for (int x = 0; x < w_; ++x) {
                float d = std::sqrt(squared_distances_[static_cast<std::size_t>(y) * w_ + x]);
                if (Winding(x, y) == 0) d = -d;
                else if (overlaps && d < 2) d = Depth(x, y, d);
                to[(h_ - 1 - y) * pitch + x] =
                    static_cast<std::uint8_t>(std::clamp(128.5F + d * 128 / kFar, 0.0F, 255.0F));
            }
    }

private:
    std::int8_t& Winding(int x, int y) { return winding_[static_cast<std::size_t>(y) * (w_ + 1) + x]; }

    // Corrects the distance of a pixel where strokes of a letter overlap, as in K, X and + of many fonts: the edge of a
    // stroke doesn't count inside another stroke. Measures the distance to pixels outside the letter, up to 3 pixels
    // away, and subtracts their own distance to the edge.
    float Depth(int x, int y, float found) {
        float depth = 2;
        for (int j = std::max(0, y - 3); j <= std::min(h_ - 1, y + 3); ++j)
            for (int i = std::max(0, x - 3); i <= std::min(w_ - 1, x + 3); ++i)
                if (Winding(i, j) == 0) {
                    const float beyond = std::sqrt(squared_distances_[static_cast<std::size_t>(j) * w_ + i]);
                    depth = std::min(depth, std::hypot(static_cast<float>(i - x), static_cast<float>(j - y)) - beyond);
                }
        return depth > found + 0.3F ? depth : found;
    }

    static constexpr float kFar = GlyphAtlas::kReach;
    int w_, h_;
    Vec2 low_;
    std::vector<float> squared_distances_;
    // Winding number of each pixel: 0 outside the glyph. Until Write() adds them up, each entry is only the difference
    // from the pixel to the left.
    std::vector<std::int8_t> winding_;
};

// Splits an outline into straight lines.
class Walk {
public:
    explicit Walk(Distances& out) : out_(out) {}
    void Along(FT_Outline& outline) {
        const FT_Outline_Funcs steps{MoveTo, LineTo, ConicTo, CubicTo, 0, 0};
        FT_Outline_Decompose(&outline, &steps, this);
    }

private:
    static Vec2 Point(const FT_Vector* v) { return {static_cast<float>(v->x) / 64, static_cast<float>(v->y) / 64}; }
    void Step(Vec2 to) {
        out_.Line(at_, to);
        at_ = to;
    }
    template <class F>
    void Curve(Vec2 end, float bend, F point) {
        const int n = std::clamp(static_cast<int>(std::sqrt(bend) * 3), 2, 16);
        for (int i = 1; i < n; ++i) Step(point(static_cast<float>(i) / static_cast<float>(n)));
        Step(end);
    }
    static int MoveTo(const FT_Vector* to, void* self) {
        static_cast<Walk*>(self)->at_ = Point(to);
        return 0;
    }
    static int LineTo(const FT_Vector* to, void* self) {
        static_cast<Walk*>(self)->Step(Point(to));
        return 0;
    }
    static int ConicTo(const FT_Vector* control, const FT_Vector* to, void* self) {
        auto& walk = *static_cast<Walk*>(self);
        const Vec2 a = walk.at_, b = Point(control), c = Point(to);
        walk.Curve(c, (a + c - b * 2).Length(), [=](float t) {
            const float s = 1 - t;
            return a * (s * s) + b * (2 * t * s) + c * (t * t);
        });
        return 0;
    }
    static int CubicTo(const FT_Vector* from, const FT_Vector* into, const FT_Vector* to, void* self) {
        auto& walk = *static_cast<Walk*>(self);
        const Vec2 a = walk.at_, b = Point(from), c = Point(into), d = Point(to);
        walk.Curve(d, (a - b * 2 + c).Length() + (b - c * 2 + d).Length(), [=](float t) {
            const float s = 1 - t;
            return a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t);
        });
        return 0;
    }

    Distances& out_;
    Vec2 at_;
};
}  // namespace

GlyphCell GlyphAtlas::Add(FT_Face face, std::uint32_t glyph) {
    GlyphCell cell;
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return cell;
    if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return cell;
    FT_Outline& outline = face->glyph->outline;
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    if (box.xMin >= box.xMax || box.yMin >= box.yMax) return cell;
    const int left = static_cast<int>(box.xMin >> 6) - kReach, low = static_cast<int>(box.yMin >> 6) - kReach;
    const int w = static_cast<int>((box.xMax + 63) >> 6) + kReach - left;
    const int h = static_cast<int>((box.yMax + 63) >> 6) + kReach - low;
    if (w > kSheet || h > kSheet) return cell;

    if (x_ + w > kSheet) {
        x_ = 0;
        y_ += row_ + 1;
        row_ = 0;
    }
    if (sheets.empty() || y_ + h > kSheet) {
        sheets.push_back({std::vector<std::uint8_t>(kSheet * kSheet)});
        x_ = y_ = row_ = 0;
    }
    Sheet& sheet = sheets.back();
    const Vec2 corner{static_cast<float>(left), static_cast<float>(low)};
    cell = {static_cast<std::int16_t>(sheets.size() - 1),
            static_cast<std::uint16_t>(x_),
            static_cast<std::uint16_t>(y_),
            static_cast<std::uint16_t>(w),
            static_cast<std::uint16_t>(h),
            corner * (1.0 / kEm)};

    Distances distances(w, h, corner);
    Walk(distances).Along(outline);
    distances.Write(&sheet.texels[static_cast<std::size_t>(y_) * kSheet + x_], kSheet);

    if (sheet.top == sheet.bottom) sheet.top = y_;
    sheet.top = std::min(sheet.top, y_);
    sheet.bottom = std::max(sheet.bottom, y_ + h);
    x_ += w + 1;
    row_ = std::max(row_, h);
    return cell;
}

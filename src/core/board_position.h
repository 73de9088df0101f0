// A cell of the board: X grows to the right, Y upwards, Z is the layer. Two layers of one cell are different positions.
// Functions like Left() and GetRect() keep the layer. Callers rely on the order of the returned lists.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/base/geometry.h"

struct BoardPosition {
    int X = 0, Y = 0, Z = 0;

    static const BoardPosition Default;  // Means "no position".
    static const BoardPosition Zero;

    template <class Members>
    void Describe(Members& m) {
        m("X", X)("Y", Y)("Z", Z);
    }

    constexpr bool IsValid() const { return X >= 0 && Y >= 0; }
    constexpr bool IsValidFor(int w, int h) const { return IsValid() && X < w && Y < h; }

    [[nodiscard]] constexpr BoardPosition SetX(int x) const { return {x, Y, Z}; }
    [[nodiscard]] constexpr BoardPosition SetY(int y) const { return {X, y, Z}; }
    [[nodiscard]] constexpr BoardPosition SetZ(int z) const { return {X, Y, z}; }
    constexpr BoardPosition Shifted(int dx, int dy) const { return {X + dx, Y + dy, Z}; }

    constexpr BoardPosition LeftAtDistance(int d) const { return Shifted(-d, 0); }
    constexpr BoardPosition RightAtDistance(int d) const { return Shifted(d, 0); }
    constexpr BoardPosition UpAtDistance(int d) const { return Shifted(0, d); }
    constexpr BoardPosition DownAtDistance(int d) const { return Shifted(0, -d); }
    constexpr BoardPosition TopLeftAtDistance(int d) const { return Shifted(-d, d); }
    constexpr BoardPosition TopRightAtDistance(int d) const { return Shifted(d, d); }
    constexpr BoardPosition BottomLeftAtDistance(int d) const { return Shifted(-d, -d); }
    constexpr BoardPosition BottomRightAtDistance(int d) const { return Shifted(d, -d); }
    constexpr BoardPosition Left() const { return LeftAtDistance(1); }
    constexpr BoardPosition Right() const { return RightAtDistance(1); }
    constexpr BoardPosition Up() const { return UpAtDistance(1); }
    constexpr BoardPosition Down() const { return DownAtDistance(1); }
    constexpr BoardPosition TopLeft() const { return TopLeftAtDistance(1); }
    constexpr BoardPosition TopRight() const { return TopRightAtDistance(1); }
    constexpr BoardPosition BottomLeft() const { return BottomLeftAtDistance(1); }
    constexpr BoardPosition BottomRight() const { return BottomRightAtDistance(1); }

    std::vector<BoardPosition> Neighbors() const;  // Order: left, up, right, down.
    // Order: left, up, right, down, top left, bottom left, top right, bottom right.
    std::vector<BoardPosition> NeighborsWithDiagonal() const;
    // Only neighbors on a board of w x h cells. Order: left, down, right, up.
    std::vector<BoardPosition> NeighborsFor(int w, int h) const;

    // True if `other` is directly left, right, above or below. Ignores the layer.
    bool IsNeighbor(BoardPosition other) const;
    // True for all eight cells around this one, and for the same cell on another layer.
    bool IsDiagonalNeighbor(BoardPosition other) const;
    static BoardPosition Direction(BoardPosition from, BoardPosition to);  // Each coordinate is -1, 0 or 1.
    BoardPosition NextTo(BoardPosition to) const { return *this + Direction(*this, to); }
    static float SqrMagnitude(BoardPosition from, BoardPosition to);  // Squared distance in cells. Ignores the layer.

    // The cells of an area, column by column, each column from bottom to top. `dot` is the lower left cell; for
    // GetLineInCenter, the middle one. Lengths below 1 count as 1.
    static std::vector<BoardPosition> GetLine(BoardPosition dot, int length);  // The cells from `dot` upwards.
    static std::vector<BoardPosition> GetLineInCenter(BoardPosition dot, int length);
    static std::vector<BoardPosition> GetRect(BoardPosition dot, int width, int height);
    static std::vector<BoardPosition> GetRectInCenter(BoardPosition center, int width, int height,
                                                      bool includeCenter = true);
    static std::vector<BoardPosition> GetRectInCenterForArea(BoardPosition center, int width, int height, int areaW,
                                                             int areaH, bool includeCenter);

    // The average position, rounded. Default if there are no positions.
    static BoardPosition GetCenter(const std::vector<BoardPosition>& positions);
    struct AABB;  // The corners of the smallest rectangle that contains all positions.
    static AABB GetAABB(const std::vector<BoardPosition>& positions);
    // Returns the nearest of the positions whose squared distance is at most `distance`.
    // If several are equally near, returns the last of them. If there is none, returns this position itself.
    BoardPosition GetImmediate(const std::vector<BoardPosition>& positions, float distance,
                               const std::vector<BoardPosition>& ignore = {}) const;
    // The `amount` nearest positions, nearest first.
    std::vector<BoardPosition> GetImmediate(std::vector<BoardPosition> positions,
                                            const std::vector<BoardPosition>& ignore, std::size_t amount) const;
    // Each coordinate is at least that of `from` and less than that of `to`. The same seed always gives the same
    // position.
    static BoardPosition GetRandomPosition(BoardPosition from, BoardPosition to, int seed);

    std::string ToString() const;      // For logs: "[1,2,3]".
    std::string ToSaveString() const;  // For saves: "1,2,3".
    // Reads "1,2,3". An invalid coordinate and all after it are 0.
    static BoardPosition Parse(std::string_view value);

    // For saves: each coordinate becomes one 16-bit character. Negative coordinates can't be read back.
    void SerializeTo2Chars(std::u16string& record) const;  // Appends X and Y.
    void SerializeTo3Chars(std::u16string& record) const;
    // Reads `count` coordinates (1 to 3) and moves `sourceOffset` behind them. `z`: the layer if `count` is below 3.
    // Throws std::out_of_range if the text is too short.
    static BoardPosition Parse(std::u16string_view source, std::size_t& sourceOffset, int count, int z = 0);

    friend constexpr BoardPosition operator+(BoardPosition a, BoardPosition b) {
        return {a.X + b.X, a.Y + b.Y, a.Z + b.Z};
    }
    friend constexpr BoardPosition operator-(BoardPosition a, BoardPosition b) {
        return {a.X - b.X, a.Y - b.Y, a.Z - b.Z};
    }
    friend constexpr BoardPosition operator*(BoardPosition a, int k) { return {a.X * k, a.Y * k, a.Z * k}; }
    friend constexpr bool operator==(BoardPosition, BoardPosition) = default;
};
struct BoardPosition::AABB {
    BoardPosition TopLeft, TopRight, BottomRight, BottomLeft;
};

using Cells = std::vector<BoardPosition>;

inline constexpr BoardPosition BoardPosition::Default{-1, -1, 0};
inline constexpr BoardPosition BoardPosition::Zero{0, 0, 0};

template <>
struct std::hash<BoardPosition> {
    std::size_t operator()(BoardPosition p) const noexcept {
        return (static_cast<std::size_t>(static_cast<std::uint32_t>(p.X)) * 2048 + static_cast<std::uint32_t>(p.Y)) *
                   8 +
               static_cast<std::uint32_t>(p.Z);
    }
};

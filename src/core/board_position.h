// A cell of the board: X grows to the right, Y upwards, Z is the layer. Positions that differ only in Z are not equal.
// Whatever moves a position keeps its layer, and lists of cells come in the order that is told.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/base/geometry.h"

struct BoardPosition {
    int X = 0, Y = 0, Z = 0;

    static const BoardPosition Default;  // stands for no position at all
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

    std::vector<BoardPosition> Neighbors() const;                 // left, up, right, down
    std::vector<BoardPosition> NeighborsWithDiagonal() const;     // then top left, bottom left, top right, bottom right
    std::vector<BoardPosition> NeighborsFor(int w, int h) const;  // left, down, right, up, on a board of that size

    bool IsNeighbor(BoardPosition other) const;          // one step left, up, right or down
    bool IsDiagonalNeighbor(BoardPosition other) const;  // one step in any direction, or the same cell of another layer
    static BoardPosition Direction(BoardPosition from, BoardPosition to);  // -1 to 1 in each coordinate
    BoardPosition NextTo(BoardPosition to) const { return *this + Direction(*this, to); }
    static float SqrMagnitude(BoardPosition from, BoardPosition to);  // squared distance, whatever the layers

    // Areas. Rectangles come column by column, each from below; a length under 1 counts as 1.
    static std::vector<BoardPosition> GetLine(BoardPosition dot, int length);  // upwards
    static std::vector<BoardPosition> GetLineInCenter(BoardPosition dot, int length);
    static std::vector<BoardPosition> GetRect(BoardPosition dot, int width, int height);
    static std::vector<BoardPosition> GetRectInCenter(BoardPosition center, int width, int height,
                                                      bool includeCenter = true);
    static std::vector<BoardPosition> GetRectInCenterForArea(BoardPosition center, int width, int height, int areaW,
                                                             int areaH, bool includeCenter);

    // Of several positions.
    static BoardPosition GetCenter(const std::vector<BoardPosition>& positions);
    struct AABB;  // the corners of the smallest rectangle around them
    static AABB GetAABB(const std::vector<BoardPosition>& positions);
    // The nearest one whose squared distance is at most `distance`, the last of equals; itself when there is none.
    BoardPosition GetImmediate(const std::vector<BoardPosition>& positions, float distance,
                               const std::vector<BoardPosition>& ignore = {}) const;
    // The `amount` nearest ones, nearest first.
    std::vector<BoardPosition> GetImmediate(std::vector<BoardPosition> positions,
                                            const std::vector<BoardPosition>& ignore, std::size_t amount) const;
    // Each coordinate from `from` up to, but not including, `to`; the same seed gives the same position.
    static BoardPosition GetRandomPosition(BoardPosition from, BoardPosition to, int seed);

    std::string ToString() const;                        // [1,2,3], for logs
    std::string ToSaveString() const;                    // 1,2,3
    static BoardPosition Parse(std::string_view value);  // what can't be read is 0

    // Saved records: one 16-bit unit a coordinate, read back as 0 to 65535.
    void SerializeTo2Chars(std::u16string& record) const;  // X and Y, at its end
    void SerializeTo3Chars(std::u16string& record) const;
    // Reads `count` coordinates, 1 to 3; `z` where it isn't among them. Throws when the record is too short.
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

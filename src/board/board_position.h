// A cell of the board: X grows to the right, Y upwards, Z is the layer. Positions that differ only in Z are not equal.
#pragma once
#include <compare>

struct BoardPosition {
    int X = 0, Y = 0, Z = 0;

    static const BoardPosition Default;  // stands for no position at all
    static const BoardPosition Zero;

    constexpr bool IsValid() const { return X >= 0 && Y >= 0; }
    constexpr BoardPosition SetZ(int z) const { return {X, Y, z}; }

    friend constexpr BoardPosition operator+(BoardPosition a, BoardPosition b) {
        return {a.X + b.X, a.Y + b.Y, a.Z + b.Z};
    }
    friend constexpr bool operator==(BoardPosition, BoardPosition) = default;
};
inline constexpr BoardPosition BoardPosition::Default{-1, -1, 0};
inline constexpr BoardPosition BoardPosition::Zero{0, 0, 0};

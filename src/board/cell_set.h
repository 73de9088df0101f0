// Cells of the piece layer as a set: constant time to add, remove and ask, and an order that never changes (column by
// column, each from below). Positions off the board are never in it.
#pragma once
#include <vector>
#include "core/board_position.h"

class CellSet {
public:
    CellSet() = default;
    CellSet(int width, int height) : width_(width), height_(height), has_(width * height) {}

    bool Covers(BoardPosition p) const { return p.IsValidFor(width_, height_); }  // may be in it
    bool Has(BoardPosition p) const { return Covers(p) && has_[Index(p)]; }
    bool Add(BoardPosition p);     // whether it is new
    bool Remove(BoardPosition p);  // whether it was there
    void Clear();
    std::size_t Count() const { return count_; }
    bool Empty() const { return count_ == 0; }
    std::vector<BoardPosition> List() const;

private:
    std::size_t Index(BoardPosition p) const { return static_cast<std::size_t>(p.X * height_ + p.Y); }
    int width_ = 0, height_ = 0;
    std::vector<char> has_;
    std::size_t count_ = 0;
};

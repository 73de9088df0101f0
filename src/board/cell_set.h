// A set of cells on the piece layer. Add, Remove and Has take constant time. List() returns the cells column by column,
// each column from the lowest Y up. Cells off the board are ignored.
#pragma once
#include <vector>
#include "core/board_position.h"

class CellSet {
public:
    CellSet() = default;
    CellSet(int width, int height) : width_(width), height_(height), has_(width * height) {}

    bool Covers(BoardPosition p) const { return p.IsValidFor(width_, height_); }  // True if the cell is on the board.
    bool Has(BoardPosition p) const { return Covers(p) && has_[Index(p)]; }
    bool Add(BoardPosition p);     // True if the cell is new.
    bool Remove(BoardPosition p);  // True if the cell was in the set.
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

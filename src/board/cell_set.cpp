#include "board/cell_set.h"
#include "board/board_definition.h"

bool CellSet::Add(BoardPosition p) {
    if (!Covers(p) || std::exchange(has_[Index(p)], 1)) return false;
    ++count_;
    return true;
}

bool CellSet::Remove(BoardPosition p) {
    if (!Has(p)) return false;
    has_[Index(p)] = 0;
    --count_;
    return true;
}

void CellSet::Clear() { *this = CellSet(width_, height_); }

std::vector<BoardPosition> CellSet::List() const {
    std::vector<BoardPosition> cells;
    cells.reserve(count_);
    for (int x = 0; x < width_; ++x)
        for (int y = 0; y < height_; ++y)
            if (const BoardPosition p{x, y, BoardLayer::Piece}; has_[Index(p)]) cells.push_back(p);
    return cells;
}

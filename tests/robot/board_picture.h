// A board as text, for the messages of failed tests: one word for each cell, the top row first.
//     .     free             ~   water or scenery       <   more of the piece beside or below
//     A3    a piece          A3* its cell is locked     A3? no path leads to it
// The constructor copies the cells, so the text shows the board as it was at that time.
#pragma once
#include <fmt/format.h>
#include <algorithm>
#include <string>
#include <vector>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/piece_type.h"

class BoardPicture {
public:
    explicit BoardPicture(const BoardController& board)
        : width_(board.BoardLogic()->Width()), height_(board.BoardLogic()->Height()) {
        const auto& logic = *board.BoardLogic();
        const auto& paths = *board.PathfindLocker();
        for (const auto& at : BoardPosition::GetRect({0, 0, BoardLayer::Piece}, width_, height_)) {
            const auto* piece = logic.PieceAt(at);
            cells_.push_back({piece ? piece->PieceType() : PieceType::None, logic.IsLockedCell(at),
                              piece && !paths.HasPath(*piece), piece && piece->CachedPosition() != at});
        }
    }

    // Leaves out the water around the island.
    std::string Text() const {
        int left = width_, right = 0, low = height_, high = 0;
        std::size_t wide = 2;
        for (int x = 0; x < width_; ++x)
            for (int y = 0; y < height_; ++y) {
                const auto word = Word(x, y);
                if (word == "~") continue;
                left = std::min(left, x), right = std::max(right, x), low = std::min(low, y), high = std::max(high, y);
                wide = std::max(wide, word.size());
            }
        std::string text;
        for (int y = high; y >= low; --y) {
            text += fmt::format("{:3}", y);
            for (int x = left; x <= right; ++x) text += fmt::format(" {:>{}}", Word(x, y), wide);
            text += '\n';
        }
        text += "   ";
        for (int x = left; x <= right; ++x) text += fmt::format(" {:>{}}", x, wide);
        return text + '\n';
    }

private:
    struct Cell {
        int type;
        bool locked, closed, covered;
    };
    std::string Word(int x, int y) const {
        const auto& cell = cells_[static_cast<std::size_t>(x * height_ + y)];
        if (cell.type == PieceType::Empty) return "~";
        const auto& name = PieceType::Parse(cell.type);
        std::string word = cell.type == PieceType::None ? "."
                           : cell.covered               ? "<"
                           : name.empty()               ? std::to_string(cell.type)
                                                        : name;
        if (cell.locked) word += '*';
        if (cell.closed) word += '?';
        return word;
    }
    int width_, height_;
    std::vector<Cell> cells_;
};

// Could a piece walk from its cell to the ground that the player reaches? Answers whether, and who stands in its way;
// nobody ever follows a route. A step goes to a side neighbour, over one cell of scenery if need be.
#pragma once
#include <typeindex>
#include "board/cell_set.h"
#include "core/entity.h"

class BoardController;
class Piece;

class PathfinderComponent : public Component<PathfinderComponent> {
public:
    struct Path {
        bool Found = false;
        std::vector<BoardPosition> Blockers;  // the pieces that refused, by their anchors
    };
    Path HasPath(BoardPosition from, const CellSet& to, const Piece& piece) const;

    // Whether the piece may enter a cell. Ordinary pieces pass all but fogs and obstacles that can't be moved,
    // fogs pass all but fogs; locked cells stop both, unless those who lock them let others pass.
    bool Check(const Piece& piece, BoardPosition position) const;

    // Classes that lock cells and close no way: those that soon give them back, as drops, merges, what jumps out of
    // others, and lessons; and whoever keeps the cells around him for himself.
    std::vector<std::type_index> LetPass;

    void OnRegisterEntity(ECSEntity& board) override;

private:
    Handle<BoardController> board_;
    mutable std::vector<std::uint32_t> seen_;  // cells, by the last search that met them
    mutable std::uint32_t search_ = 0;
};

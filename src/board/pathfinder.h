// Finds out whether a path leads from a piece to the reachable ground, and which pieces block it. The path itself isn't
// stored, since pieces never walk. A path goes left, up, right or down, and can cross one cell of scenery at a time.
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
        std::vector<BoardPosition> Blockers;  // Anchors of the pieces that block the way.
    };
    Path HasPath(BoardPosition from, const CellSet& to, const Piece& piece) const;

    // True if a path of `piece` can cross this cell. What blocks a path:
    // A fog blocks all paths.
    // An obstacle that can't be moved blocks all paths except those of fogs.
    // A locked cell blocks all paths, unless only classes in IgnoredLockers have locked it. For the path of a fog, such
    // a cell must also be empty.
    bool Check(const Piece& piece, BoardPosition position) const;

    // Classes whose locks don't block paths. Most of them unlock their cells soon: drops, merges, thrown pieces and the
    // tutorial. The Bandit Raccoon locks the cells around it only to keep pieces away.
    std::vector<std::type_index> IgnoredLockers;

    void OnRegisterEntity(ECSEntity& board) override;

private:
    Handle<BoardController> board_;
    mutable std::vector<std::uint32_t> seen_;  // For each cell, the number of the last search that visited it.
    mutable std::uint32_t search_ = 0;
};

// Finds free cells for new pieces. A cell becomes free when a piece leaves it. Cells that the player can't reach are
// never free, since they hold pieces of the type LockedEmpty. Locked cells are skipped. Cells that are hidden by taller
// pieces or panels count as farther away, since the player might not notice a piece there.
#pragma once
#include <functional>
#include <optional>
#include "board/cell_set.h"
#include "core/entity.h"
#include "engine/base/ordered_map.h"

class BoardLogicComponent;

class EmptyCellsFinderComponent : public Component<EmptyCellsFinderComponent> {
public:
    // True if other pieces or panels would hide a small piece in this cell. Set in app/board_assembly.cpp.
    std::function<bool(BoardPosition)> IsHidden = [](BoardPosition) { return false; };

    std::size_t EmptyCount() const { return empty_.Count(); }
    void AddEmpty(BoardPosition point);  // No effect if the cell has a piece.
    void RemoveEmpty(BoardPosition point) { empty_.Remove(point); }

    Cells FindNear(BoardPosition point, std::size_t amount) const;  // Nearest first.
    // A random choice of `amount` cells from the (1 + extraSpace) * `amount` nearest ones.
    Cells FindRandomNear(BoardPosition point, std::size_t amount, float extraSpace) const;
    // If `amount` is 1 and the cell in front of `point` is free and visible, returns that cell.
    // Otherwise, returns random cells nearby. If enough of these are in front of `point`, returns only such cells.
    Cells CheckInFrontOrFindRandomNear(BoardPosition point, std::size_t amount) const;
    // True if the board has room for all `amount` pieces.
    bool CheckFreeSpaceNearPositionHard(BoardPosition position, int amount) const;
    // True if the board has room for at least one piece.
    bool CheckFreeSpaceNearPositionSoft(BoardPosition position, int amount) const;

    // Returns `targetPoint` and all cells connected to it that satisfy the condition. Returns an empty list if
    // `targetPoint` itself doesn't satisfy it.
    Cells FindAreaByPoint(BoardPosition targetPoint, const std::function<bool(BoardPosition)>& condition) const;
    Cells FindEmptyAreaByPoint(BoardPosition targetPoint) const;
    // The nearest free block of 2 x 2 cells, beginning with the cell of the lowest X and Y. Empty if there is none.
    std::optional<Cells> Find2x2Area(BoardPosition startAt) const;

    // Cells for new pieces: next to a piece of the same type if a free cell is visible there, otherwise near `point`.
    // Returns fewer cells if there isn't room for all. `pieces`: the number of pieces of each type. `chance`: how many
    // in 100 are placed next to their type; 0 returns no cells.
    Cells FindRandomNearestSimilar(BoardPosition point, const OrderedMap<int, int>& pieces, int chance = 100) const;

    // The results of the next functions depend on which part of the board is on the screen.
    BoardPosition VectorToBoardPosition(Vec2 screen) const;
    BoardPosition ScreenCenter() const;
    // The squared distance, in cells, from the centre of the screen to a point near its upper right corner.
    float ScreenDistance() const;
    std::optional<BoardPosition> FindFreePointNearScreenCenter() const;
    // As FindFreePointNearScreenCenter, but empty if there isn't room for `amount` pieces.
    std::optional<BoardPosition> CheckFreeSpaceReward(int amount) const;
    // Sorts cells by distance to `target`. Cells that the player doesn't see at the moment come last, or are left out
    // if `ignoreInvisible` is true.
    Cells SortPositionByDistanceAndScreen(BoardPosition target, const Cells& positions, bool ignoreInvisible) const;

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    Cells Unlocked() const;
    Cells Nearest(BoardPosition point, const Cells& cells, std::size_t amount) const;
    Handle<BoardLogicComponent> context_;
    CellSet empty_;
};

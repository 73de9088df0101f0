// Where can new pieces go? Keeps the free cells that the player reaches, and searches them.
// A cell gets in when a piece leaves it; locked cells stay in and are left out of every answer. Where a taller
// neighbour stands in front, the player would look in vain for what is put there: such a cell counts as farther away.
#pragma once
#include <functional>
#include <optional>
#include "board/cell_set.h"
#include "core/entity.h"
#include "engine/base/ordered_map.h"

class BoardLogicComponent;

class EmptyCellsFinderComponent : public Component<EmptyCellsFinderComponent> {
public:
    std::function<bool(BoardPosition)> IsHidden = [](BoardPosition) { return false; };  // who draws the board knows

    std::size_t EmptyCount() const { return empty_.Count(); }
    void AddEmpty(BoardPosition point);  // when it is free
    void RemoveEmpty(BoardPosition point) { empty_.Remove(point); }

    Cells FindNear(BoardPosition point, std::size_t amount) const;  // nearest first
    // `amount` of the (1 + extraSpace) * amount nearest, drawn at random.
    Cells FindRandomNear(BoardPosition point, std::size_t amount, float extraSpace) const;
    // The cell in front of the point for a single piece; else random near ones, those in front if they suffice.
    Cells CheckInFrontOrFindRandomNear(BoardPosition point, std::size_t amount) const;
    bool CheckFreeSpaceNearPositionHard(BoardPosition position, int amount) const;  // for all of them
    bool CheckFreeSpaceNearPositionSoft(BoardPosition position, int amount) const;  // for one at least

    // The connected cells around a point that satisfy the condition, which must answer for cells off the board too.
    Cells FindAreaByPoint(BoardPosition targetPoint, const std::function<bool(BoardPosition)>& condition) const;
    Cells FindEmptyAreaByPoint(BoardPosition targetPoint) const;
    // The nearest free block: its cell, the one above, the one to the right, and both. None when there is none.
    std::optional<Cells> Find2x2Area(BoardPosition startAt) const;

    // Cells for new pieces, next to pieces of their type as far as such cells are in sight. Empty when there is no
    // room. `chance` in 100 prefers a like neighbour; 0 finds nothing.
    Cells FindRandomNearestSimilar(BoardPosition point, const OrderedMap<int, int>& pieces, int chance = 100) const;

    // By what the player sees.
    BoardPosition VectorToBoardPosition(Vec2 screen) const;
    BoardPosition ScreenCenter() const;
    float ScreenDistance() const;  // squared, from the centre to the upper right corner
    std::optional<BoardPosition> FindFreePointNearScreenCenter() const;
    std::optional<BoardPosition> CheckFreeSpaceReward(int amount) const;  // there, when all of them have room
    // Visible ones first, each part from near to far.
    Cells SortPositionByDistanceAndScreen(BoardPosition target, const Cells& positions, bool ignoreInvisible) const;

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    Cells Unlocked() const;
    Cells Nearest(BoardPosition point, const Cells& cells, std::size_t amount) const;
    Handle<BoardLogicComponent> context_;
    CellSet empty_;
};

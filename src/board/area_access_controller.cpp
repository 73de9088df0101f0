#include "board/area_access_controller.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_type.h"

void AreaAccessControllerComponent::OnRegisterEntity(ECSEntity& board) {
    board_ = dynamic_cast<BoardController*>(&board);
}

// Returns the cells from which the reachable area grows: the largest group of connected cells without fogs, trees and
// locked cells, and all cells in `Anchors`. A group that contains an anchor isn't used, however large it is. Of groups
// with the same size, the one with the lowest X is used.
std::vector<BoardPosition> AreaAccessControllerComponent::DetectBasePoints() const {
    const auto& logic = *board_->BoardLogic();
    CellSet seen(logic.Width(), logic.Height());
    std::vector<BoardPosition> largest;
    const auto visit = [&](std::vector<BoardPosition>& group, BoardPosition p) {
        if (!seen.Add(p) || logic.IsLockedCell(p)) return;
        const auto* piece = logic.PieceAt(p);
        if (piece && (piece->PieceType() == PieceType::Fog || PieceType::Is(piece->PieceType(), PieceTypeFilter::Tree)))
            return;
        group.push_back(p);
    };
    for (const auto& start : BoardPosition::GetRect({0, 0, BoardLayer::Piece}, logic.Width(), logic.Height())) {
        std::vector<BoardPosition> group;
        visit(group, start);
        for (std::size_t i = 0; i < group.size(); ++i) {
            const auto at = group[i];
            for (const auto next : {at.Left(), at.Up(), at.Right(), at.Down()}) visit(group, next);
        }
        const bool anchored = std::ranges::find_first_of(group, Anchors) != group.end();
        if (!anchored && group.size() > largest.size()) largest = std::move(group);
    }
    largest.insert(largest.end(), Anchors.begin(), Anchors.end());
    return largest;
}

void AreaAccessControllerComponent::FullRecalculate() {
    const auto& logic = *board_->BoardLogic();
    if (base_points_.empty()) base_points_ = DetectBasePoints();
    available_ = CellSet(logic.Width(), logic.Height());
    for (const auto& p : base_points_) available_.Add(p);
    for (const auto& p : base_points_) Grow(p);
}

void AreaAccessControllerComponent::LocalRecalculate(BoardPosition changedPosition) {
    if (!board_->BoardLogic()->IsEmpty(changedPosition) || !available_.Add(changedPosition)) return;
    Grow(changedPosition);
}

// Makes all free cells reachable that are connected to `from`.
void AreaAccessControllerComponent::Grow(BoardPosition from) {
    const auto& logic = *board_->BoardLogic();
    if (!logic.IsEmpty(from)) return;
    std::vector<BoardPosition> open{from};
    while (!open.empty()) {
        const auto at = open.back();
        open.pop_back();
        for (const auto next : {at.Left(), at.Up(), at.Right(), at.Down()})
            if (logic.IsEmpty(next) && available_.Add(next)) open.push_back(next);
    }
}

void AreaRecalculateObserver::OnRemoveFromBoard(BoardPosition, Piece& context) {
    if (auto area = context.Board()->AreaAccessController()) area->LocalRecalculate(context.CachedPosition());
}

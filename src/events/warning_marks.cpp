#include "events/warning_marks.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "views/view_definition.h"
#include "world/neighbours/islands_for_sale.h"

void WarningMarks::OnRegisterEntity(ECSEntity&) {
    auto& events = FirstBoard()->Events();
    const auto look = [this](const auto& piece) {
        if (types_.contains(piece.PieceType)) Show(piece.PieceType, true);
    };
    events.On<PieceAdded>().Connect(this, look);
    events.On<PieceReached>().Connect(this, look);
    events.On<RegionsChanged>().Connect(this, [this](const RegionsChanged&) { Refresh(); });
}
void WarningMarks::OnUnRegisterEntity(ECSEntity&) { Set({}); }

void WarningMarks::Set(const std::vector<int>& types, bool bright) {
    const auto before = std::exchange(types_, {types.begin(), types.end()});
    bright_ = bright;
    for (const int type : before)
        if (!types_.contains(type)) Show(type, false);
    Refresh();
}
void WarningMarks::Refresh() {
    for (const int type : types_) Show(type, true);
}

void WarningMarks::Show(int type, bool shown) {
    const auto board = FirstBoard();
    if (!board) return;
    const auto& logic = *board->BoardLogic();
    const auto islands = board->GetComponent<IslandsForSale>();
    for (const auto& cell : logic.PositionsCache()->GetPiecePositionsByType(type))
        if (const auto piece = logic.GetPieceAt(cell)) {
            const bool is_reachable =
                board->PathfindLocker()->HasPath(*piece) && (!islands || !islands->IsForSale(cell));
            // If the cell is locked, the piece is still moving: leave its star as it is for now.
            if (shown && is_reachable && logic.IsLockedCell(cell)) continue;
            Show(*piece, shown && is_reachable && (!Accepts || Accepts(*piece)));
        }
}
void WarningMarks::Show(Piece& piece, bool shown) const {
    constexpr int kPinned = -1;  // Negative priority: other panels above the piece don't hide the star.
    auto& views = ViewDefinitionComponent::Of(piece);
    const auto view = shown ? views.AddView(view_) : views.GetView<UIBoardView>(view_);
    if (!view) return;
    view->SetPriority(shown ? kPinned : view->DefaultPriority());
    // Don't change the look of a star that disappears.
    if (shown) dynamic_cast<WarningBaseView&>(*view).SetIsMain(bright_);
    view->Change(shown);
}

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
    events.On<PieceBuilt>().Connect(this, look);  // or within reach by now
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
            const bool hers = board->PathfindLocker()->HasPath(*piece) && (!islands || !islands->IsForSale(cell));
            if (shown && hers && logic.IsLockedCell(cell)) continue;  // it is on its way
            Show(*piece, shown && hers && (!Accepts || Accepts(*piece)));
        }
}
void WarningMarks::Show(Piece& piece, bool shown) const {
    constexpr int kPinned = -1;  // it stays while bubbles come and go
    auto& views = ViewDefinitionComponent::Of(piece);
    const auto view = shown ? views.AddView(view_) : views.GetView<UIBoardView>(view_);
    if (!view) return;
    view->SetPriority(shown ? kPinned : view->DefaultPriority());
    if (shown) dynamic_cast<WarningBaseView&>(*view).SetIsMain(bright_);  // or it goes as it was
    view->Change(shown);
}

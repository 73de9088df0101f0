#include "pieces/building_site.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "pieces/match_action_builder.h"

namespace {
class FinishBuildingAction : public IBoardAction {
public:
    explicit FinishBuildingAction(Handle<Piece> site) : site_(site) {}
    bool PerformAction(BoardController& board) override {
        const auto& logic = *board.BoardLogic();
        if (!site_ || !site_->IsValidPieceAt(site_->CachedPosition())) return false;
        const auto at = site_->CachedPosition();
        if (logic.IsLockedCell(at)) {  // it is still appearing, or on its way to another cell
            board.ActionExecutor()->AddAction(Share(this));
            return false;
        }
        const auto finish =
            logic.GetComponent<MatchActionBuilderComponent>()->GetMatchAction({at}, site_->PieceType(), at);
        return finish && board.ActionExecutor()->PerformAction(finish);
    }

private:
    Handle<Piece> site_;
};
}  // namespace

void BuildingSiteComponent::OnAddToBoard(BoardPosition, Piece& site) {
    site.Board()->ActionExecutor()->AddAction(New<FinishBuildingAction>(&site));
}
std::shared_ptr<Piece> BuildingPieceBuilder::Build(int type, BoardController& board) const {
    auto piece = SimplePieceBuilder::Build(type, board);
    AddObserver(*piece, New<BuildingSiteComponent>());
    return piece;
}

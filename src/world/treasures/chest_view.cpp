// The view of chests. The top chest of each chain sparkles.
#include "board/board_controller.h"
#include "board/board_events.h"
#include "core/game_data.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "render/piece_board_element_view.h"
#include "views/state_effect.h"

namespace {
class ChestPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<ChestPieceView>&) {}
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        PieceBoardElementView::Init(renderer, piece);
        dropped_ = piece.Board()->Events().On<RewardsDropped>().Connect(this, &ChestPieceView::ShowSparkles);
        ShowSparkles();
    }

protected:
    void ResetViewOnDestroy() override {
        dropped_ = {};
        effect_.Show(*this, "");
        PieceBoardElementView::ResetViewOnDestroy();
    }

private:
    void ShowSparkles() {
        const auto piece = ShownPiece();
        if (!piece) return;  // After a merge, the view exists a little longer than its piece.
        const auto chains = GameData<MatchDefinitionComponent>();
        const auto chest = piece->GetComponent<MatchablePieceComponent>();
        const int type = piece->PieceType();
        const bool sparkles = chest && !chest->IsMatchable() && chains && chains->GetLast(type) == type;
        effect_.Show(*this, sparkles ? "SparklingChests" : "");
    }
    StateEffect effect_;
    Connection dropped_;
};
const InTemplates<ChestPieceView, PieceBoardElementView> registered("ChestPieceView");
}  // namespace

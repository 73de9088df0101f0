#include "fields/fogs_on_board.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/piece_ids.h"
#include "core/currency.h"
#include "core/localization.h"
#include "fields/fogs_data_manager.h"
#include "fields/mists_data_manager.h"
#include "pieces/pieces_data_manager.h"
#include "render/board_renderer.h"
#include "ui/hint_line.h"
#include "views/hint_arrow.h"

void FogsOnBoard::OnSetUp(SetUpStage stage, BoardController& board, bool) {
    const auto fogs = GameData<FogsDataManager>();
    const auto& logic = *board.BoardLogic();
    switch (stage) {
        case SetUpStage::Placed:
            for (const auto& [center, fog] : fogs->VisibleFogPositions()) {
                const auto piece = board.CreatePieceFromType(PieceType::Fog);
                if (board.BoardLogic()->AddPieceToBoard(center.X, center.Y, piece))
                    board.GetComponent<BoardRenderer>()->CreatePieceAt(*piece, piece->CachedPosition());
            }
            break;
        case SetUpStage::Reached:
            for (const auto& [center, fog] : fogs->VisibleFogPositions())
                if (const auto piece = logic.GetPieceAt(center.SetZ(BoardLayer::Piece)))
                    board.PathfindLocker()->RecalcCacheOnPieceAdded(*piece);
            break;
        case SetUpStage::Covered:
            break;
        case SetUpStage::Free:
            fogs->UpdateObservers();
            break;
        case SetUpStage::Ready:
            fogs->UpdateUnlockedStates();
            fogs->Focus(true);
            if (const auto mists = GameData<MistsDataManager>()) mists->UpdateAll();
            break;
    }
}

void FogsOnBoard::OnDropOnFog(Piece& dragged) {
    const auto* def = GetPieceDef(dragged.PieceType());
    if (!def || !def->SpawnResources || def->SpawnResources->Currency != Currency::Mana) return;
    HintLine::AddError("message.error.manaDrag");
    HintArrowView::Over(dragged, {.focus = true, .delay = 0.2});
}

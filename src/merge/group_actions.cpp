#include "merge/group_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/piece_flyer.h"
#include "render/board_renderer.h"
#include "views/animations/spawn_animations.h"

bool CreateGroupPieces::PerformAction(BoardController& board) {
    auto& logic = *board.BoardLogic();
    auto& flyer = *logic.PieceFlyer();
    Group placed;
    std::vector<BoardPosition> locked;
    flyer.Locker.Lock(*this);
    for (const auto& [at, type] : Pieces) {
        const auto piece = board.CreatePieceFromType(type);
        if (!piece || !logic.AddPieceToBoard(at.X, at.Y, piece)) continue;
        placed.emplace(at, piece);
        locked.push_back(at);
    }
    flyer.Locker.Unlock(*this);
    if (LogicCallback) LogicCallback(placed);
    for (const auto& [at, piece] : placed) {
        flyer.UpdateQuestsAboutPieces(*piece);
        flyer.FlyToCodex(*piece, at.X, at.Y, "Codex");
    }
    if (placed.empty()) {
        if (OnSuccessEvent) OnSuccessEvent();
        return true;
    }
    logic.LockCells(locked, *this);
    const auto to_come = std::make_shared<std::size_t>(placed.size());
    for (const auto& [at, piece] : placed) {
        const auto spawn = New<SpawnPieceAtAnimation>(piece, at);
        spawn->OnComplete.Connect(Always{[self = Share(this), locked, to_come, board = Handle(&board)] {
            if (--*to_come > 0) return;
            if (board) board->BoardLogic()->UnlockCells(locked, *self);
            if (self->OnSuccessEvent) self->OnSuccessEvent();
        }});
        board.GetComponent<BoardRenderer>()->AddAnimationToQueue(spawn);
    }
    return true;
}

std::vector<BoardPosition> CollapsePieceToAction::GetPositionsIncludeMask(const BoardController& board) const {
    std::vector<BoardPosition> cells;
    for (const auto& p : Positions) {
        const auto piece = board.BoardLogic()->GetPieceAt(p.SetZ(BoardLayer::Piece));
        const auto covered = piece ? piece->Footprint() : std::vector{p};
        cells.insert(cells.end(), covered.begin(), covered.end());
    }
    return cells;
}

bool CollapsePieceToAction::PerformAction(BoardController& board) {
    if (Positions.empty()) return false;
    const auto locked = GetPositionsIncludeMask(board);
    const auto collapse = New<CollapsePieceToAnimation>();
    for (const auto& at : Positions)
        if (auto* piece = board.BoardLogic()->PieceAt(at)) collapse->Pieces.push_back(Share(piece));
    board.BoardLogic()->LockCells(locked, *this);
    board.BoardLogic()->RemovePiecesAt(Positions);
    collapse->To = To;
    collapse->Positions = Positions;
    collapse->AnimationResourceSearch = AnimationResourceSearch;
    collapse->OnComplete.Connect(Always{[self = Share(this), locked, board = Handle(&board)] {
        if (board) board->BoardLogic()->UnlockCells(locked, *self);
        if (board && self->OnCompleteAction) board->ActionExecutor()->AddAction(self->OnCompleteAction);
        if (self->OnComplete) self->OnComplete();
    }});
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(collapse);
    return true;
}

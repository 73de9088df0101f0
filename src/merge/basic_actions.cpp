#include "merge/basic_actions.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/layer_piece_component.h"
#include "engine/scene/tween.h"
#include "pieces/field_finder.h"
#include "pieces/match_action_builder.h"
#include "render/board_renderer.h"
#include "views/animations/move_animations.h"
#include "views/animations/spawn_animations.h"

namespace {
// Puts a new piece on `at` and sets the layer of `at`. Null if the cell is occupied, locked or off the board.
std::shared_ptr<Piece> Place(BoardController& board, int type, BoardPosition& at) {
    const auto piece = board.CreatePieceFromType(type);
    if (!piece) return nullptr;
    at = at.SetZ(piece->Layer()->Index);
    auto& logic = *board.BoardLogic();
    return at.IsValid() && !logic.IsLockedCell(at) && logic.AddPieceToBoard(at.X, at.Y, piece) ? piece : nullptr;
}

// Shows the animation, keeps the cells locked until it ends, then calls `then`.
void LockWhile(BoardController& board, const std::shared_ptr<BoardAnimation>& animation, IBoardAction& action,
               std::vector<BoardPosition> cells, std::function<void(BoardController&)> then) {
    board.BoardLogic()->LockCells(cells, action);
    animation->OnComplete.Connect(Always{[self = Share(&action), cells, then, board = Handle(&board)] {
        if (!board) return;
        board->BoardLogic()->UnlockCells(cells, *self);
        if (then) then(*board);
    }});
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(animation);
}
}  // namespace

void CallbackAction::CancelAction() {
    canceled_ = true;
    Tween::Kill(this);
}
bool CallbackAction::PerformAction(BoardController& board) {
    if (canceled_) return true;
    if (const double delay = std::exchange(Delay, -1); delay > 0) {
        // The timer belongs to the board and ends with it. The callback keeps this action alive.
        Tween(&board).Tagged(this).Wait(delay).Call([self = Share(this), board = Handle(&board)] {
            if (board) self->Callback(*board);
        });
        return true;
    }
    Callback(board);
    return true;
}

bool CheckMatchAction::PerformAction(BoardController& board) {
    std::vector<BoardPosition> field;
    const int type = board.BoardLogic()->GetComponent<FieldFinderComponent>()->Find(At, field);
    const auto action =
        type == -1 ? nullptr
                   : board.BoardLogic()->GetComponent<MatchActionBuilderComponent>()->GetMatchAction(field, type, At);
    if (!action) return false;
    board.ActionExecutor()->PerformAction(action);
    return true;
}

bool MovePieceFromToAction::PerformAction(BoardController& board) {
    To = To.SetZ(From.Z);
    auto& logic = *board.BoardLogic();
    if (logic.IsLockedCell(To) || !logic.IsEmpty(To) || !logic.MovePieceFromTo(From, To)) {
        board.GetComponent<BoardRenderer>()->AddAnimationToQueue(New<ResetPiecePositionAnimation>(From));
        return false;
    }
    LockWhile(board, New<MovePieceFromToAnimation>(From, To), *this, {From, To},
              [to = To](BoardController& b) { b.ActionExecutor()->AddAction(New<CheckMatchAction>(to)); });
    return true;
}

bool CreatePieceAtAction::PerformAction(BoardController& board) {
    const auto piece = Place(board, PieceTypeId, At);
    if (!piece) {
        if (OnFailedAction) OnFailedAction();
        return false;
    }
    const auto spawn = New<SpawnPieceAtAnimation>(piece, At);
    spawn->AnimationResource = SpawnResource;
    spawn->Delay = Delay;
    // `this` is safe: LockWhile keeps the action alive.
    LockWhile(board, spawn, *this, {At}, [this, piece](BoardController& b) {
        if (IsCheckMatch) b.ActionExecutor()->AddAction(New<CheckMatchAction>(At));
        if (OnSuccessEvent) OnSuccessEvent(piece->TopPosition());
        if (OnComplete) OnComplete();
    });
    return true;
}

bool FillBoardAction::PerformAction(BoardController& board) {
    const auto left = std::make_shared<std::size_t>(Positions.size());
    const auto one_more = [left, self = Share(this), board = Handle(&board)] {
        if (--*left == 0 && self->OnComplete && board) self->OnComplete(*board);
    };
    for (const auto& at : Positions) {
        const auto piece = board.CreatePieceFromType(PieceTypeId);
        if (!piece || !board.BoardLogic()->AddPieceToBoard(at.X, at.Y, piece)) {
            LogBook::Warning("[FillBoardAction] => PerformAction: can't put piece " + std::to_string(PieceTypeId) +
                             " at " + at.ToString());
            Refused.push_back(at);
            one_more();
            continue;
        }
        const auto spawn = New<SpawnPieceAtAnimation>(piece, at.SetZ(piece->Layer()->Index));
        spawn->OnComplete.Connect(Always{one_more});
        board.GetComponent<BoardRenderer>()->AddAnimationToQueue(spawn);
    }
    return true;
}

bool SpawnPiecesAction::PerformAction(BoardController& board) {
    std::sort(Pieces.begin(), Pieces.end());
    auto free = board.BoardLogic()->EmptyCellsFinder()->FindRandomNear(At, Pieces.size(), 0);
    if (free.empty()) return false;
    const auto at = std::find(free.begin(), free.end(), At);
    free.erase(at == free.end() ? free.begin() : at);
    free.push_back(At);
    // If there are too few free cells, only the highest types are placed.
    const auto first = Pieces.end() - static_cast<std::ptrdiff_t>(std::min(free.size(), Pieces.size()));
    for (std::size_t i = 0; i < free.size(); ++i) {
        const auto spawn = New<SpawnPieceAtAction>(first[static_cast<std::ptrdiff_t>(i)], free[i]);
        spawn->IsCheckMatch = IsCheckMatch;
        if (i + 1 == free.size())
            spawn->OnSuccessEvent = [done = OnSuccessEvent, free](BoardPosition) {
                if (done) done(free);
            };
        board.ActionExecutor()->AddAction(spawn);
    }
    return true;
}

bool SpawnPiceAndJumpAction::PerformAction(BoardController& board) {
    const auto piece = Place(board, PieceTypeId, To);
    if (!piece) return false;
    LockWhile(board, New<SpawnPiceAndJumpAnimation>(piece, From, To), *this, {To}, {});
    return true;
}

#include "merge/new_piece.h"
#include <algorithm>
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "core/haptic_feedback.h"
#include "merge/basic_actions.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"

bool NewPieceComponent::Take(int finger, int pieceType) {
    if (!TakeBy(finger)) return false;
    type_ = pieceType;
    return true;
}

Handle<BoardElementView> NewPieceComponent::MakeView() {
    auto& renderer = *Board().GetComponent<BoardRenderer>();
    shown_ = Board().CreatePieceFromType(type_);
    const auto view = renderer.CreateBoardElementAt<PieceBoardElementView>(renderer.GetResourceNameForType(type_),
                                                                           Board().BoardDef()->MaxPoit());
    if (view && shown_) view->Init(renderer, *shown_);
    return view.Get();
}
void NewPieceComponent::ShowUsable(BoardElementView& view, bool fits) {
    static_cast<PieceBoardElementView&>(view).ToggleSelection(true, fits);
}
bool NewPieceComponent::Fits(BoardPosition cell) const {
    return shown_ && std::ranges::all_of(shown_->FootprintAt(cell),
                                         [this](auto covered) { return Board().BoardLogic()->IsEmpty(covered); });
}
bool NewPieceComponent::Use(BoardPosition cell) {
    if (!Fits(cell)) return false;
    Board().ActionExecutor()->AddAction(New<CreatePieceAtAction>(type_, cell));
    HapticFeedback::AddPiece();
    return false;
}
void NewPieceComponent::OnPut() {
    if (const auto piece = std::exchange(shown_, nullptr)) ECSEntity::UnregisterRecursive(*piece, nullptr);
}

#include "devtools/cell_labels.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "engine/ui/label.h"
#include "fields/fogs_data_manager.h"
#include "fields/mists_data_manager.h"
#include "render/board_renderer.h"

std::string CellLabels::Place(BoardController&, BoardPosition cell) {
    return Format("<size=65%>{0}:{1}</size>", cell.X, cell.Y);
}
std::string CellLabels::Lock(BoardController& board, BoardPosition cell) {
    return board.BoardLogic()->IsLockedCell(cell) ? "lock" : "";
}
std::string CellLabels::Name(BoardController& board, BoardPosition cell) {
    const auto* piece = board.BoardLogic()->PieceAt(cell);
    if (!piece || piece->CachedPosition() != cell) return "";
    if (piece->PieceType() == PieceType::Empty || piece->PieceType() == PieceType::LockedEmpty) return "";
    if (piece->PieceType() == PieceType::Fog)
        if (const auto fog = GameData<FogsDataManager>()->GetDef(cell.SetZ(0))) return fog->Uid;
    if (piece->PieceType() == PieceType::Mist)
        if (const auto* mist = GameData<MistsDataManager>()->GetDef(cell.SetZ(0))) return mist->Uid;
    return PieceType::Parse(piece->PieceType());
}

Handle<CellLabels> CellLabels::Find(Text text) {
    for (auto* labels : Scene::Root().AllBelow<CellLabels>())
        if (labels->text_ == text) return labels;
    return nullptr;
}
void CellLabels::Show(Text text, bool on) {
    const auto shown = Find(text);
    if (shown && !on) shown->Owner()->Destroy();
    if (!shown && on) Scene::Add("CellLabels")->Add<CellLabels>(text);
}

void CellLabels::Update() {
    const auto board = FirstBoard();
    if (!board) return;
    auto& renderer = *board->GetComponent<BoardRenderer>();
    const auto& size = *board->BoardDef();
    for (int x = 0; x < size.Width; ++x)
        for (int y = 0; y < size.Height; ++y) {
            auto text = text_(*board, {x, y, BoardLayer::Piece});
            auto& label = labels_[{x, y}];
            if (label.text == text) continue;
            label.text = std::move(text);
            if (!label.view)
                label.view = renderer.CreateBoardElementAt<BoardElementView>("DebugCell", {x, y, BoardLayer::MAX});
            auto* shown = label.view->Owner()->GetBelow<::Label>();
            shown->SetText(label.text);
            shown->SetAlpha(text_ == Place ? 0.5F : 1);  // Coordinates are on every cell: make them pale.
        }
}
void CellLabels::OnDestroyed() {
    const auto board = FirstBoard();
    for (const auto& [cell, label] : labels_)
        if (board && label.view) board->GetComponent<BoardRenderer>()->DestroyElement(*label.view);
}

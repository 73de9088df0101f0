#include "merge/finger_tool.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "engine/ui/touch.h"
#include "render/board_renderer.h"

void FingerTool::OnRegisterEntity(ECSEntity& board) {
    board_ = dynamic_cast<BoardController*>(&board);
    Touch::OnHeld.Connect(this, &FingerTool::Follow);
    Touch::OnUp.Connect(this, &FingerTool::Lift);
}
void FingerTool::OnUnRegisterEntity(ECSEntity&) {
    Put();
    Touch::OnHeld.Disconnect(this);
    Touch::OnUp.Disconnect(this);
}

bool FingerTool::TakeBy(int finger) {
    if (is_out_ || finger_) return false;
    finger_ = finger;
    return true;
}

BoardPosition FingerTool::CellUnder(const Finger& finger) const {
    const auto definition = board_->BoardDef();
    return definition->GetSectorPosition(definition->ViewCamera->ToWorld(finger.at)).SetZ(BoardLayer::Piece);
}

void FingerTool::Follow(const Finger& finger) {
    if (finger_ != finger.id) return;
    if (!is_out_) {
        if (!finger.dragging) return;
        is_out_ = true;
        view_ = MakeView();
        OnTaken();
        OnBegin();
    }
    // If the finger is outside the window, the tool stays where it is, and shows that it can't be used.
    if (!finger.IsOnScreen()) {
        if (std::exchange(cell_, std::nullopt) && view_) ShowUsable(*view_, false);
        return;
    }
    const auto cell = CellUnder(finger);
    if (std::exchange(cell_, cell) == cell || !view_) return;
    const auto definition = board_->BoardDef();
    view_->SyncRendererLayers(definition->MaxPoit());
    view_->Owner()->SetPosition(definition->GetPiecePosition(cell.X, cell.Y).Flat());
    ShowUsable(*view_, Fits(cell));
}

void FingerTool::Lift(const Finger& finger) {
    if (finger_ != finger.id) return;
    const bool drops = !finger.lost && finger.IsOnScreen();
    if (drops) Follow(finger);  // A quick finger may move and lift between two frames: move the tool there first.
    finger_.reset();
    if (is_out_ && (!drops || !Use(CellUnder(finger)))) Put();
}

void FingerTool::Put() {
    finger_.reset();
    cell_.reset();
    if (!std::exchange(is_out_, false)) return;
    if (const auto view = std::exchange(view_, nullptr)) board_->GetComponent<BoardRenderer>()->DestroyElement(*view);
    OnPut();
    OnEnd();
}

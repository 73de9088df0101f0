#include "tutorial/finger.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "engine/draw/renderers.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "tutorial/fade.h"
#include "views/view_type.h"

static const InTemplates<TutorialMergeFinger, BoardElementView> registered("TutorialMergeFinger");

void TutorialMergeFinger::Describe(Fields<TutorialMergeFinger>& f) {
    f.Bind("anchor", &TutorialMergeFinger::anchor_).Bind("shine", &TutorialMergeFinger::shine_);
    f.Bind("finger", &TutorialMergeFinger::finger_);
}

Handle<TutorialMergeFinger> TutorialMergeFinger::Show(BoardRenderer& on, BoardPosition from, BoardPosition to) {
    const auto piece = on.Board()->BoardLogic()->GetPieceAt(from);
    if (!piece) return nullptr;
    const auto view = on.CreateBoardElementAt<TutorialMergeFinger>(
        on.GetResourceNameForType(static_cast<int>(ViewType::TutorialMergeFinger)), from);
    if (!view) return nullptr;
    const auto& definition = *on.Board()->BoardDef();
    const auto at = [&](BoardPosition cell) { return definition.GetPiecePosition(cell.X, cell.Y).Flat(); };
    view->From = from;
    view->To = to;
    view->piece_ = piece;
    view->start_ = at(from.Down());
    view->from_ = at(from);
    view->to_ = at(to);
    auto* copy = view->anchor_->Get<SpriteRenderer>();
    const std::string picture = PieceType::Parse(piece->PieceType()) + "_Tutor";
    copy->SetSprite(Sprites::Has(picture) ? picture : PieceType::Parse(piece->PieceType()));
    copy->SetHalo(Material::Named("PiecesHaloMaterial"), 0.09F);
    view->Owner()->SetLayer(TutorialFade::kLit);
    view->SyncRendererLayers({to.X, to.Y, BoardLayer::UIUP1});
    view->Start();
    return view;
}

void TutorialMergeFinger::Reset() {
    finger_->SetAlpha(0);
    anchor_->SetActive(false);
    shine_->SetActive(false);
    shine_->SetScale({1, 1, 1});
    Owner()->SetPosition({start_.x, start_.y, Owner()->Position().z});
}

void TutorialMergeFinger::Start() {
    const auto go = [this](Vec2 to) { return MoveTo(Owner(), {to.x, to.y, Owner()->Position().z}, 0.5); };
    Tween::Kill(this);
    Reset();
    Tween(this)
        .Insert(0, FadeTo(&*finger_, 1, 0.2))
        .Insert(0, go(from_))
        .CallAt(0.5, [this] { anchor_->SetActive(true), shine_->SetActive(true); })
        .Append(ScaleTo(&*shine_, 2, 0.2))
        .Append(ScaleTo(&*shine_, 0, 0.1))
        .Append(go(to_))
        .Wait(0.5)
        .Call([this] { anchor_->SetActive(false), shine_->SetActive(false); })
        .Append(FadeTo(&*finger_, 0, 0.2))
        .Call([this] { Reset(); })
        .Wait(0.5)
        .Loop();
}

void TutorialMergeFinger::SetShown(bool on) {
    Owner()->SetActive(on);
    on ? Start() : Tween::Kill(this);
}

void TutorialMergeFinger::LateUpdate() {
    const auto board = GetBoardRenderer() ? GetBoardRenderer()->Board() : nullptr;
    const auto logic = board ? board->BoardLogic() : nullptr;  // Null if the board is gone.
    if (!piece_ || !logic || logic->GetPieceAt(From) != piece_) SetShown(false);
}

void TutorialMergeFinger::ResetViewOnDestroy() {
    BoardElementView::ResetViewOnDestroy();
    Tween::Kill(this);
    Owner()->SetActive(true);
}

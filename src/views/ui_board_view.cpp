#include "views/ui_board_view.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "render/board_renderer.h"
#include "views/view_definition.h"

namespace {
const InTemplates<UIBoardView, BoardElementView> in_templates("UIBoardView");
const InTemplates<WarningBaseView, UIBoardView> warning("WarningBaseView");
}  // namespace

void UIBoardView::Describe(Fields<UIBoardView>& f) { f.Bind("#panel", &UIBoardView::panel_); }

void UIBoardView::Init(Piece& piece) {
    Context = &piece;
    ResetAnimation();
    UpdateVisibility(false);  // gone again soon, unless somebody shows it
    controller_ = piece.GetComponent<ViewDefinitionComponent>();
}

void UIBoardView::Change(bool isShow) {
    UpdateView();
    if (std::exchange(is_show_, isShow) == isShow || !controller_) return;
    if (isShow) {
        UpdateVisibility(controller_->ShowView(Priority()));
        return;
    }
    is_show_ = Priority() < 0;
    Tween::Kill(Where());
    UpdateVisibility(false);
}

bool UIBoardView::UpdateVisibility(bool isVisible) {
    if (isVisible && !Context->Board()->PathfindLocker()->HasPath(*Context)) return UpdateVisibility(false);
    Tween::Kill(panel_);
    Tween sequence(this);
    sequence.Tagged(panel_);
    if (isVisible || Priority() < 0) {
        AddShowAnimation(sequence);
        sequence.CallAt(0.25, [this] {
            OnShow.Once();
            if (controller_) controller_->OnViewToggle(*this, true);
        });
        return true;
    }
    AddHideAnimation(sequence, 0.2);
    sequence.CallAt(0.15, [this] { Gone(); });
    return false;
}

// The view is back in its pool before its listener hears of it, who may want it anew.
void UIBoardView::Gone() {
    const auto controller = controller_;
    const auto hidden = std::exchange(OnHide, {});
    if (controller) controller->OnViewToggle(*this, false);
    if (controller && ViewId != ViewType::None) controller->RemoveView(ViewId);
    hidden();
}

void UIBoardView::AddShowAnimation(Tween& sequence) {
    sequence.Insert(0, FadeTo(&*panel_, 1, 0.3)).Insert(0, ScaleTo(panel_->Where(), 1, 0.3).Ease(Ease::OutBack));
}
void UIBoardView::AddHideAnimation(Tween& sequence, double seconds) {
    sequence.Insert(0, FadeTo(&*panel_, 0, seconds)).Insert(0, ScaleTo(panel_->Where(), 0, seconds));
}

void UIBoardView::OnDrag(bool isEnd) {
    if (!is_show_) return;
    Tween::Kill(panel_);
    is_draget_ = !isEnd;
    Tween sequence(this);
    sequence.Tagged(panel_);
    isEnd ? AddShowAnimation(sequence) : AddHideAnimation(sequence, 0.2);
}
void UIBoardView::OnSwap(bool isEnd) {
    if (isEnd || !is_show_) return OnDrag(isEnd);
    Tween::Kill(panel_);
    is_draget_ = true;
    panel_->SetAlpha(0);
    panel_->Where()->SetScale({0, 0, 0});
}

void UIBoardView::SetOffset(Vec2 value) {
    const Vec2 at = offset() + value;
    Where()->SetPosition({at.x, at.y, Where()->Position().z});
    if (fits_) FitToScreen();
}

void UIBoardView::StandInFront(BoardPosition position) {
    BoardElementView::SyncRendererLayers(position.SetZ(BoardLayer::UIUP1));
    Where()->Get<SortingGroup>()->SetLeavesGroup(true);
}

void UIBoardView::Attention() {
    auto* panel = panel_->Where();
    const float y = panel->Position().y;
    constexpr float kJump = 15;
    Tween::Kill(Where());
    Tween(this)
        .Tagged(Where())
        .Ease(Ease::InOutSine)
        .Insert(0, ScaleTo(panel, {1.2F, 0.7F, 1}, 0.1))
        .Insert(0.1, ScaleTo(panel, {0.7F, 1.2F, 1}, 0.1))
        .Insert(0.15, MoveYTo(panel, y + kJump, 0.3))
        .Insert(0.2, ScaleTo(panel, 1, 0.1))
        .Insert(0.45, MoveYTo(panel, y, 0.2))
        .Insert(0.65, ScaleTo(panel, {1.1F, 0.9F, 1}, 0.1))
        .Insert(0.75, ScaleTo(panel, 1, 0.1));
}

void UIBoardView::FitToScreen() {
    if (!Context) return;
    fits_ = true;
    const auto camera = Context->Board()->BoardDef()->ViewCamera;
    const Rect screen = Rect::Of(camera->ToWorld({}), camera->ToWorld(camera->ScreenSize()));
    KeepReadable(screen.Size().y);
    const Rect free = camera->Uncovered();
    const Rect seen = Rect::Of(camera->ToWorld(free.Low()), camera->ToWorld(free.High()));
    const Vec2 at = Where()->WorldPosition().Flat(), size = Extent(), half{size.x / 2, 0};
    const auto cell = Context->CachedPosition();
    const Vec2 piece = Context->Board()->BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat();
    if (!screen.Has(piece)) return;  // the camera is on its way there, or nobody looks
    const Vec2 over{std::max(0.0F, at.x + half.x - seen.right) + std::min(0.0F, at.x - half.x - seen.left),
                    std::max(0.0F, at.y + size.y - seen.top) + std::min(0.0F, at.y - seen.bottom)};
    const Vec3 now = Where()->Position();
    Where()->SetPosition({now.x - over.x, now.y - over.y, now.z});
}
// From far it looks as large as what stands in windows.
void UIBoardView::KeepReadable(float seen_height) {
    constexpr float kWindow = 1080;  // units of a window, from the lower edge to the upper
    const float scale = std::max(1.0F, seen_height / kWindow / panel_->Where()->Parent()->Scale().x);
    Where()->SetScale({scale, scale, 1});
}
Vec2 UIBoardView::Extent() const {
    return panel_->Size() * (panel_->Where()->Parent()->Scale().x * Where()->Scale().x);
}

void UIBoardView::ResetAnimation() {
    Tween::Kill(panel_);
    Tween::Kill(Where());
    panel_->Where()->SetScale({0, 0, 1});
    panel_->Where()->SetPosition({});
    panel_->SetAlpha(0);
}
void UIBoardView::ResetViewOnDestroy() {
    is_show_ = is_draget_ = fits_ = false;
    Where()->SetScale({1, 1, 1});
    priority = defaultPriority = 0;
    OnShow = OnHide = {};
    ResetAnimation();
    controller_ = nullptr;
    BoardElementView::ResetViewOnDestroy();
}

void WarningBaseView::Describe(Fields<WarningBaseView>& f) { f.Bind("#star", &WarningBaseView::star_); }
void WarningBaseView::Init(Piece& piece) {
    UIBoardView::Init(piece);
    defaultPriority = 1;
    SetPriority(defaultPriority);
}
Vec2 WarningBaseView::offset() const {
    return Context && Context->Multicellular() ? Vec2{-1.6F, 0.6F} : Vec2{-0.5F, -0.1F};
}
void WarningBaseView::ResetAnimation() {
    UIBoardView::ResetAnimation();
    Tween::Kill(star_);
    star_->Where()->SetPosition({});
    SetIsMain(false);
}
void WarningBaseView::UpdatePathFindVisibility() {
    SetPriority(defaultPriority);
    Change(false);
}
bool WarningBaseView::UpdateVisibility(bool isVisible) {
    const bool shown = UIBoardView::UpdateVisibility(isVisible);
    if (!shown) Tween::Kill(star_);
    if (!shown || Tween::Runs(star_)) return shown;
    star_->Where()->SetPosition({});
    const double seconds = Random::Shared().Float(1.8F, 2.2F);
    Tween(this).Tagged(star_).Append(MoveYTo(star_->Where(), 15, seconds).Ease(Ease::InOutSine)).Yoyo();
    return shown;
}

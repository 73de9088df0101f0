#include "views/ui_board_view.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "engine/ui/label.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/view_definition.h"

namespace {
const InTemplates<UIBoardView, BoardElementView> registered("UIBoardView");
const InTemplates<WarningBaseView, UIBoardView> warning("WarningBaseView");
constexpr float kTail = 0.3F;  // Height of the tail above a panel that hangs below its piece.
}  // namespace

void UIBoardView::Describe(Fields<UIBoardView>& f) { f.Bind("#panel", &UIBoardView::panel_); }

void UIBoardView::Init(Piece& piece) {
    Context = &piece;
    ResetAnimation();
    UpdateVisibility(false);  // Removes the view after a moment, unless Change(true) is called before.
    controller_ = piece.GetComponent<ViewDefinitionComponent>();
}

void UIBoardView::WidenFor(Label& message) {
    constexpr float kMost = 340;
    if (width_ == 0) width_ = panel_->Size().x;
    const Rect rim = message.Owner()->box->Insets();
    const float beside = rim.left + rim.right + 2;  // + 2, so that rounding can't cause a line break.
    panel_->SetSize({std::clamp(message.Preferred(kMost - beside).size.x + beside, width_, kMost), panel_->Size().y});
}

void UIBoardView::Change(bool isShow) {
    UpdateView();
    if (std::exchange(is_show_, isShow) == isShow || !controller_) return;
    if (isShow) {
        UpdateVisibility(controller_->ShowView(Priority()));
        return;
    }
    is_show_ = Priority() < 0;
    Tween::Kill(Owner());
    UpdateVisibility(false);
}

bool UIBoardView::UpdateVisibility(bool isVisible) {
    if (isVisible && !Context->Board()->PathfindLocker()->HasPath(*Context)) return UpdateVisibility(false);
    Tween::Kill(panel_);
    Tween sequence(this);
    sequence.Tagged(panel_);
    if (isVisible || Priority() < 0) {
        if (controller_ && controller_->IsInHand()) {
            is_draget_ = true;
            AddHideAnimation(sequence, 0.2);
            return true;
        }
        AddShowAnimation(sequence);
        sequence.CallAt(0.25, [this] {
            OnShow.Once();
            if (controller_) controller_->OnViewToggle(*this, true);
        });
        return true;
    }
    is_draget_ = false;  // The panel isn't hidden by a drag, so RemoveView() may show it again.
    AddHideAnimation(sequence, 0.2);
    sequence.CallAt(0.15, [this] { FinishHiding(); });
    return false;
}

// Calls OnHide last, when the view is back in its pool: the callback may show the same panel again.
void UIBoardView::FinishHiding() {
    const auto controller = controller_;
    const auto hidden = std::exchange(OnHide, {});
    if (controller) controller->OnViewToggle(*this, false);
    if (controller && ViewId != ViewType::None) controller->RemoveView(ViewId);
    hidden();
}

void UIBoardView::AddShowAnimation(Tween& sequence) {
    sequence.Insert(0, FadeTo(&*panel_, 1, 0.3)).Insert(0, ScaleTo(panel_->Owner(), 1, 0.3).Ease(Ease::OutBack));
    if (panel_->Owner()->Scale().x >= 1) return;
    Tween::Kill(panel_->Owner());
    panel_->interactive = false;
    // Ignores taps for SecondsIgnoringTaps() seconds after the end of this frame, when the player first sees the panel.
    Tween(this).Tagged(panel_->Owner()).Wait(Clock::Delta() + SecondsIgnoringTaps()).OnEnd([this] {
        panel_->interactive = true;
    });
}
void UIBoardView::AddHideAnimation(Tween& sequence, double seconds) {
    sequence.Insert(0, FadeTo(&*panel_, 0, seconds)).Insert(0, ScaleTo(panel_->Owner(), 0, seconds));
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
    panel_->Owner()->SetScale({0, 0, 0});
}

void UIBoardView::SetOffset(Vec2 value) {
    home_ = offset() + value;
    GoTo(home_);
    if (fits_) FitToScreen();
}
void UIBoardView::GoTo(Vec2 place) { Owner()->SetPosition({place.x, place.y, Owner()->Position().z}); }

void UIBoardView::StandInFront(BoardPosition position) {
    BoardElementView::SyncRendererLayers(position.SetZ(BoardLayer::UIUP1));
    Owner()->Get<SortingGroup>()->SetLeavesGroup(true);
}

void UIBoardView::Attention() {
    auto* panel = panel_->Owner();
    const float y = panel->Position().y;
    constexpr float kJump = 15;
    Tween::Kill(Owner());
    Tween(this)
        .Tagged(Owner())
        .Ease(Ease::InOutSine)
        .Insert(0, ScaleTo(panel, {1.2F, 0.7F, 1}, 0.1))
        .Insert(0.1, ScaleTo(panel, {0.7F, 1.2F, 1}, 0.1))
        .Insert(0.15, MoveYTo(panel, y + kJump, 0.3))
        .Insert(0.2, ScaleTo(panel, 1, 0.1))
        .Insert(0.45, MoveYTo(panel, y, 0.2))
        .Insert(0.65, ScaleTo(panel, {1.1F, 0.9F, 1}, 0.1))
        .Insert(0.75, ScaleTo(panel, 1, 0.1));
}

namespace {
Rect Seen(const CameraManipulator& camera) { return Rect::Of(camera.ToWorld({}), camera.ToWorld(camera.ScreenSize())); }
}  // namespace
void UIBoardView::LateUpdate() {
    if (!fits_ || !is_show_ || !Context || !Context->Board()) return;
    const auto board = Context->Board()->BoardDef();  // Null while the board is being destroyed.
    if (board && board->ViewCamera && Seen(*board->ViewCamera) != seen_) FitToScreen();
}
void UIBoardView::FitToScreen() {
    if (!Context) return;
    fits_ = true;
    const auto& board = *Context->Board()->BoardDef();
    const auto camera = board.ViewCamera;
    const Rect screen = seen_ = Seen(*camera);
    KeepReadable(screen.Size().y);
    GoTo(home_);
    hangs_ = false;
    const auto cell = Context->CachedPosition();
    const Vec2 piece = board.GetPiecePosition(cell.X, cell.Y).Flat();
    const Rect picture = PictureOf(*Context);
    if (!screen.Overlaps(Rect::Of(piece + picture.Low(), piece + picture.High())))
        return;  // The piece isn't on the screen: the camera may still be moving to it.
    const Rect free = camera->UncoveredArea();
    const Rect seen = Rect::Of(camera->ToWorld(free.Low()), camera->ToWorld(free.High()));
    const Vec2 above = Owner()->WorldPosition().Flat(), size = Extent();
    const float below = piece.y + picture.bottom - size.y - kTail;
    hangs_ = above.y + size.y > seen.top && below >= seen.bottom;
    const auto keep = [](float value, float from, float to) { return std::max(from, std::min(value, to)); };
    const Vec2 at{keep(above.x, seen.left + size.x / 2, seen.right - size.x / 2),
                  hangs_ ? below : keep(above.y, seen.bottom, seen.top - size.y)};
    GoTo(home_ + at - above);
    PointTail((above.x - at.x) / size.x, hangs_);
}
// Bounds of the piece's picture, relative to the piece's position, and extended to contain this position. For a fog:
// only the position, because its progress bar is at this point.
Rect UIBoardView::PictureOf(const Piece& piece) {
    const auto view = piece.PieceType() == PieceType::Fog ? nullptr : piece.ActorView();
    return view ? view->Outline().With({}) : Rect();
}
// Moves the panel's tail so that it points at the piece. `aside`: the distance from the middle of the panel, as a
// fraction of the panel's width. `hangs`: the tail is at the upper edge.
void UIBoardView::PointTail(float aside, bool hangs) {
    auto* tail = panel_->Owner()->Find("tail");
    if (!tail) return;
    constexpr float kCorner = 46, kOverFrame = 16;  // In units of the panel.
    const float most = std::max(0.0F, panel_->Size().x / 2 - kCorner), edge = hangs ? 1 : 0;
    tail->box->SetAnchors({0.5F, edge}, {0.5F, edge});
    tail->box->SetAt({std::clamp(aside * panel_->Size().x, -most, most), hangs ? kOverFrame : 0});
    tail->SetScale({1, hangs ? -1.0F : 1.0F, 1});
}
// When the camera is zoomed out, enlarges the panel, so that its text is never smaller than in windows.
void UIBoardView::KeepReadable(float seen_height) {
    constexpr float kWindow = 1080;  // Height of the screen, in units of windows.
    const float scale = std::max(1.0F, seen_height / kWindow / panel_->Owner()->Parent()->Scale().x);
    Owner()->SetScale({scale, scale, 1});
}
Rect UIBoardView::Bounds() const {
    const Vec2 at = Owner()->WorldPosition().Flat(), size = Extent();
    return Rect::Of({at.x - size.x / 2, at.y}, {at.x + size.x / 2, at.y + size.y});
}
Vec2 UIBoardView::Extent() const {
    return panel_->Size() * (panel_->Owner()->Parent()->Scale().x * Owner()->Scale().x);
}

void UIBoardView::ResetAnimation() {
    Tween::Kill(panel_);
    Tween::Kill(Owner());
    panel_->Owner()->SetScale({0, 0, 1});
    panel_->Owner()->SetPosition({});
    panel_->SetAlpha(0);
}
void UIBoardView::ResetViewOnDestroy() {
    is_show_ = is_draget_ = fits_ = hangs_ = false;
    Owner()->SetScale({1, 1, 1});
    PointTail(0, false);
    priority = defaultPriority = 0;
    OnShow = OnHide = {};
    ResetAnimation();
    controller_ = nullptr;
    BoardElementView::ResetViewOnDestroy();
}

void WarningBaseView::Describe(Fields<WarningBaseView>& f) {
    f.Bind("#star", &WarningBaseView::star_).BindIfAny("#main", &WarningBaseView::main_);
}
void WarningBaseView::Init(Piece& piece) {
    UIBoardView::Init(piece);
    defaultPriority = 1;
    SetPriority(defaultPriority);
}
Vec2 WarningBaseView::offset() const {
    // Where the badge is: measured from the middle of the picture's upper edge, as a fraction of the picture's size.
    constexpr Vec2 kShoulder{0.14F, -0.11F};
    if (!IsTop()) return Context && Context->Multicellular() ? Vec2{-1.6F, 0.6F} : Vec2{-0.5F, -0.1F};
    const auto view = Context ? Context->ActorView() : nullptr;
    return view ? view->Outline().Size() * kShoulder : Vec2();
}
void WarningBaseView::SetOffset(Vec2 value) {
    UIBoardView::SetOffset(value);
    if (const auto view = IsTop() && Context ? Context->ActorView() : nullptr) view->badge = this;
}
bool WarningBaseView::Covers(Vec2 world) const {
    return Rect::Of(star_->InWorld({0, 0}).Flat(), star_->InWorld({1, 1}).Flat()).Has(world);
}
void WarningBaseView::ResetAnimation() {
    UIBoardView::ResetAnimation();
    Tween::Kill(star_);
    star_->Owner()->SetPosition({});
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
    star_->Owner()->SetPosition({});
    const double seconds = Random::Shared().Float(1.8F, 2.2F);
    Tween(this).Tagged(star_).Append(MoveYTo(star_->Owner(), 15, seconds).Ease(Ease::InOutSine)).Yoyo();
    return shown;
}

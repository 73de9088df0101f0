#include "views/hint_arrow.h"
#include <algorithm>
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "engine/draw/renderers.h"
#include "engine/scene/moves.h"
#include "engine/ui/box.h"
#include "engine/ui/graphic.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "render/queued_camera.h"
#include "ui/safe_queue.h"
#include "views/view_definition.h"

namespace {
const InTemplates<HintArrowView, BoardElementView> registered("HintArrowView");
constexpr double kFade = 0.5, kStays = 3.5;

// Added to each piece that has an arrow, to find the arrow of a piece.
class PointedAt : public Component<PointedAt> {
public:
    Handle<HintArrowView> arrow;
};

constexpr int kBehindPanels = BoardLayer::FX, kBeforePanels = BoardLayer::UIUP1;
constexpr float kAbove = 1.5F;  // Height of the arrow above a cell without a picture, in world units.
constexpr float kGap = 0.35F;
constexpr float kTall = 1.5F;         // Height of the arrow, including its jumps.
constexpr float kAbovePanel = 0.45F;  // Keeps the tip away from the panel's text.

// The visible panels that the arrow must not cover. Warning marks may be covered: they are beside the top of the
// picture, and have no text. The panel of a ripe bed has no graphics, so it isn't visible.
std::vector<Handle<UIBoardView>> PanelsOf(const Piece& piece) {
    const auto panels = piece.GetComponent<ViewDefinitionComponent>();
    auto shown = panels ? panels->GetShowedViews() : std::vector<Handle<UIBoardView>>();
    std::erase_if(shown, [](auto& panel) {
        return dynamic_cast<WarningBaseView*>(panel.Get()) || panel->GetViewTransform().Alpha() == 0 ||
               !panel->Owner()->template GetBelow<Graphic>();
    });
    return shown;
}
// The middle of the picture's upper edge, relative to the piece.
Vec2 TopOfPicture(const Piece& piece) {
    const auto view = piece.ActorView();
    const Rect picture = view ? view->Outline() : Rect();
    return picture == Rect() ? Vec2{0, kAbove} : picture.At({0.5F, 1});
}
}  // namespace

Handle<HintArrowView> HintArrowView::Make(BoardPosition at) {
    const auto renderer = BoardPart<BoardRenderer>();
    return renderer ? renderer->CreateBoardElementAt<HintArrowView>("HintArrow", at) : nullptr;
}

Handle<HintArrowView> HintArrowView::Over(Piece& piece, const Options& options) {
    const auto cell = piece.TopPosition();
    if (options.focus) QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, cell);
    if (const auto held = Of(piece)) return held;
    const auto arrow = Make(cell.SetZ(kBehindPanels));
    if (!arrow) return nullptr;
    arrow->piece_ = &piece;
    arrow->follows_ = true;
    arrow->offset_ = options.offset;
    piece.RegisterComponent(New<PointedAt>());
    piece.GetComponent<PointedAt>()->arrow = arrow;
    if (const auto view = piece.ActorView()) {
        arrow->tapped_ = view->OnTapCallback.Connect(arrow.Get(), &HintArrowView::Remove);
        arrow->lifted_ = view->OnDragStartCallback.Connect(arrow.Get(), &HintArrowView::Remove);
        arrow->Owner()->SetLayer(view->Owner()->Layer());
    }
    arrow->Place();
    arrow->Show(options);
    return arrow;
}

Handle<HintArrowView> HintArrowView::Over(BoardPosition cell, const Options& options) {
    const auto board = FirstBoard();
    if (!board) return nullptr;
    const auto piece = board->BoardLogic()->GetPieceAt(cell.SetZ(BoardLayer::Piece));
    if (piece && piece->PieceType() != PieceType::Fog) return Over(*piece, options);
    if (options.focus) QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, cell);
    const auto arrow = Make(cell.SetZ(kBehindPanels));
    if (!arrow) return nullptr;
    arrow->cell_ = cell;
    arrow->offset_ = options.offset;
    arrow->Place();
    arrow->Show(options);
    return arrow;
}

Handle<HintArrowView> HintArrowView::Over(UIBoardView& panel, const Options& options) {
    const auto arrow = Make({0, 0, kBeforePanels});
    if (!arrow) return nullptr;
    arrow->panel_ = &panel;
    arrow->follows_ = true;
    arrow->offset_ = options.offset;
    arrow->Place();
    arrow->Show(options);
    if (options.focus)
        QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, panel.Owner()->WorldPosition().Flat(),
                                 {.isAllLock = true});
    return arrow;
}
Handle<HintArrowView> HintArrowView::At(SceneObject& target, const Options& options) {
    const auto arrow = Make({0, 0, kBeforePanels});
    if (!arrow) return nullptr;
    const Vec2 at = target.WorldPosition().Flat() + options.offset;
    arrow->Owner()->SetWorldPosition({at.x, at.y, arrow->Owner()->WorldPosition().z});
    arrow->Show(options);
    if (options.focus)
        QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, target.WorldPosition().Flat(),
                                 {.isAllLock = true});
    return arrow;
}

Handle<HintArrowView> HintArrowView::Of(const Piece& piece) {
    const auto pointed = piece.GetComponent<PointedAt>();
    return pointed && pointed->arrow && pointed->arrow->shown_ ? pointed->arrow : nullptr;
}
void HintArrowView::RemoveFrom(const Piece& piece) {
    if (const auto arrow = Of(piece)) arrow->Remove();
}

void HintArrowView::Place() {
    const auto& definition = *GetBoardRenderer()->Board()->BoardDef();
    std::vector<Handle<UIBoardView>> panels;
    Vec2 at;
    float lowest = 0;
    if (panel_) {
        panels.push_back(panel_);
        at = panel_->Bounds().At({0.5F, 0});
    } else {
        if (piece_) cell_ = piece_->CachedPosition();
        at = definition.GetPiecePosition(cell_.X, cell_.Y).Flat();
        lowest = at.y + kAbove / 2;
        at = at + (piece_ ? TopOfPicture(*piece_) : Vec2{0, kAbove});
        if (piece_) panels = PanelsOf(*piece_);
    }
    Rect highest;  // Bounds of the panel that reaches highest.
    bool covered = false;
    bool hangs = false;  // True if the highest panel hangs below its piece.
    for (const auto& panel : panels)
        if (const Rect bounds = panel->Bounds(); !covered || bounds.top > highest.top) {
            highest = bounds;
            covered = true;
            hangs = panel->HangsBelow();
        }
    const auto is_unseen = [](const auto& panel) { return panel->Owner()->box && panel->Owner()->box->Alpha() == 0; };
    // If all panels have faded out at the edge of the screen, the arrow is hidden, too.
    const bool unseen = !panels.empty() && std::ranges::all_of(panels, is_unseen);
    Owner()->SetScale(unseen ? Vec3{0, 0, 1} : Vec3{1, 1, 1});
    // If all panels end below the arrow, the arrow needn't move up.
    if (highest.top + kAbovePanel <= at.y) covered = false;
    if (covered) at.y = highest.top + kAbovePanel;
    at = at + Vec2{0, kGap} + offset_;
    float turn = 0;
    if (const auto& camera = definition.ViewCamera) {  // Keeps the arrow below the panels at the top of the screen.
        const Rect free = camera->UncoveredArea();
        const Rect seen = Rect::Of(camera->ToWorld(free.Low()), camera->ToWorld(free.High()));
        const float most = seen.top - kTall;
        if (covered && (hangs || at.y > most)) {
            const bool right = highest.At({0.5F, 0}).x < seen.At({0.5F, 0}).x;
            at = highest.At({right ? 1.0F : 0.0F, 0.45F}) + Vec2{right ? kGap : -kGap, 0};
            turn = right ? -90 : 90;
        } else {
            // If there is too little room above the piece, moves the arrow down onto the picture.
            at.y = std::min(at.y, std::max(most, lowest));
        }
    }
    Owner()->SetTurn({0, 0, turn});
    Owner()->SetPosition({at.x, at.y, Owner()->Position().z});
}

void HintArrowView::Show(const Options& options) {
    shown_ = true;
    latest_ = this;
    auto* icon = Owner()->GetBelow<SpriteRenderer>();
    icon->SetAlpha(0);
    Tween fading(this);
    fading.Insert(options.delay, FadeTo(icon, 1, 2 * kFade));
    if (!options.loop) fading.CallAt(options.delay + kStays, [this] { Remove(); });
}

void HintArrowView::Remove() {
    if (!std::exchange(shown_, false)) return;
    Tween::Kill(this);
    tapped_.Stop();
    lifted_.Stop();
    Tween(this).Append(FadeTo(Owner()->GetBelow<SpriteRenderer>(), 0, kFade)).Call([this] { DestroyOnBoard(0); });
    OnRemoved();
}

void HintArrowView::LateUpdate() {
    const auto board = GetBoardRenderer() ? GetBoardRenderer()->Board() : nullptr;
    // BoardDef() is null while the board is being destroyed.
    if (!shown_ || !follows_ || !board || !board->BoardDef()) return;
    const bool there = piece_ ? piece_->IsValidPieceAt(piece_->CachedPosition()) : panel_ && panel_->IsShow();
    there ? Place() : Remove();
}

void HintArrowView::SyncRendererLayers(BoardPosition position) {
    BoardElementView::SyncRendererLayers({GetBoardRenderer()->Board()->BoardDef()->Width - 1, 0, position.Z});
}

void HintArrowView::ResetViewOnDestroy() {
    BoardElementView::ResetViewOnDestroy();
    tapped_.Stop();
    lifted_.Stop();
    OnRemoved.Clear();
    piece_ = nullptr;
    panel_ = nullptr;
    Owner()->SetTurn({});
    shown_ = follows_ = false;
}

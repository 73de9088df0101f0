#include "views/view_definition.h"
#include <cmath>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "pieces/piece_builders.h"
#include "render/board_hand.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"

ViewDefinitionComponent& ViewDefinitionComponent::Of(Piece& piece) {
    if (!piece.GetComponent<ViewDefinitionComponent>())
        GenericPieceBuilder::AddObserver(piece, New<ViewDefinitionComponent>());
    return *piece.GetComponent<ViewDefinitionComponent>();
}

bool ViewDefinitionComponent::HidesBehindPanel(const BoardController& board, BoardPosition cell) {
    constexpr int kReach = 4;          // Pieces up to this many cells away may have a panel over this cell.
    constexpr Vec2 kMiddle{0, 0.45F};  // Middle of a small piece, relative to the piece's position.
    constexpr float kAround = 0.25F;
    const Vec2 middle = board.BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat() + kMiddle;
    const Rect seen = Rect::Of(middle, middle).Grown(kAround, kAround);
    for (int right = -1; right <= kReach; ++right)
        for (int down = -1; down <= kReach; ++down) {
            const auto piece = board.BoardLogic()->GetPieceAt(cell.Shifted(right, -down).SetZ(BoardLayer::Piece));
            const auto views = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
            if (!views) continue;
            for (const auto type : {ViewType::BoardTimer, ViewType::OrderBubble})
                if (const auto panel = views->GetView<UIBoardView>(type);
                    panel && panel->IsShow() && panel->Bounds().Overlaps(seen))
                    return true;
        }
    return false;
}

void ViewDefinitionComponent::OnRegisterEntity(ECSEntity& piece) {
    Context = dynamic_cast<Piece*>(&piece);
    if (const auto paths = Context->PathfindLockListener())
        paths->OnOutOfReach.Connect(this, &ViewDefinitionComponent::HideOutOfReach);
}
void ViewDefinitionComponent::OnUnRegisterEntity(ECSEntity&) { RemoveAll(); }

BoardRenderer* ViewDefinitionComponent::Renderer() const {
    return Context && Context->Board() ? Context->Board()->GetComponent<BoardRenderer>().Get() : nullptr;
}

bool ViewDefinitionComponent::MakeContainer() {
    if (container_) return true;
    const auto at = Context->CachedPosition().SetZ(BoardLayer::UI);
    const auto view = Renderer()->CreateElementAt(static_cast<int>(ViewType::UIContainer), at);
    container_ = dynamic_cast<UIBoardView*>(view.Get());
    if (!container_) return false;
    container_->GetViewTransform().Owner()->SetScale({1, 1, 1});
    SetVisible(true);
    return true;
}

Handle<UIBoardView> ViewDefinitionComponent::AddView(ViewType id) {
    if (const auto view = GetView<UIBoardView>(id)) return view;
    auto* renderer = Renderer();
    if (!renderer || !MakeContainer()) return nullptr;
    const auto view = renderer->CreateBoardElement<UIBoardView>(renderer->GetResourceNameForType(static_cast<int>(id)));
    if (!view) return nullptr;
    views_[id] = view;
    view->ViewId = id;
    view->Init(*renderer);
    container_->GetViewTransform().Owner()->AddChild(Share(view->Owner()));
    view->Init(*Context);
    view->SyncRendererLayers(Context->CachedPosition().SetZ(BoardLayer::UI));
    view->SetOffset(PlaceOf(*view));
    if (const auto of_piece = Context->ActorView()) view->Owner()->SetLayer(of_piece->Owner()->Layer());
    if (!HasPicture() && !Tween::Runs(this)) PlaceLater();
    return view;
}

// The position of a panel: at the top of the piece's picture, or at the position from the piece's template. For a piece
// that covers several cells, the template's position is relative to the lowest cell on the screen. For a fog, which has
// no picture, it is always the template's position.
Vec2 ViewDefinitionComponent::PlaceOf(const UIBoardView& view) const {
    const auto of_piece = Context->ActorView();
    if (!of_piece) return {};
    const bool fog = Context->PieceType() == PieceType::Fog;
    if (view.IsTop() && !fog) return of_piece->Outline().At({0.5F, 1});
    const auto large = fog ? nullptr : Context->Multicellular();
    const int cells = large ? static_cast<int>(std::sqrt(static_cast<double>(large->Mask().size() + 1))) - 1 : 0;
    const auto definition = Context->Board()->BoardDef();
    const Vec3 way = definition->GetSectorWorldPosition(cells, 0) - definition->GetSectorWorldPosition(0, 0);
    return way.Flat() + of_piece->GetUIPosition(NameOf(view.ViewId));
}

std::vector<Handle<UIBoardView>> ViewDefinitionComponent::GetViews() const {
    std::vector<Handle<UIBoardView>> all;
    for (const auto& [id, view] : views_)
        if (view) all.push_back(view);
    return all;
}
std::vector<Handle<UIBoardView>> ViewDefinitionComponent::GetShowedViews() const {
    auto shown = GetViews();
    std::erase_if(shown, [](auto& view) { return !view->IsShow(); });
    return shown;
}

void ViewDefinitionComponent::HideView(ViewType id) {
    if (const auto view = GetView<UIBoardView>(id)) view->Change(false);
}

bool ViewDefinitionComponent::ShowView(int priority) {
    if (priority < 0) return true;
    if (priority < shownViewPriority) return false;
    shownViewPriority = priority;
    for (const auto& view : GetShowedViews())
        if (view->Priority() >= 0 && view->Priority() < priority) view->UpdateVisibility(false);
    return true;
}

void ViewDefinitionComponent::RemoveView(ViewType id) {
    const auto view = GetView<UIBoardView>(id);
    if (!view) return;
    if (!view->IsShow()) {
        views_.erase(id);
        Renderer()->DestroyElement(*view);
    }
    constexpr int kNone = -100;
    shownViewPriority = kNone;
    const auto shown = GetShowedViews();
    for (const auto& other : shown) shownViewPriority = std::max(shownViewPriority, other->Priority());
    for (const auto& other : shown)
        if (other->Priority() == shownViewPriority && !other->IsDraget()) other->UpdateVisibility(true);
}

void ViewDefinitionComponent::OnViewToggle(UIBoardView& view, bool state) {
    for (const auto& other : GetViews()) other->OnViewInContainerToggle(view, state);
}

bool ViewDefinitionComponent::IsInHand() const {
    const auto view = isDrag && Context->Board() ? Context->ActorView() : nullptr;
    const auto hand = view ? Context->Board()->GetComponent<BoardHand>() : nullptr;
    return hand && hand->IsMoving(*view);
}
void ViewDefinitionComponent::OnDrag(bool isEnd) {
    if (isSwap || isEnd != isDrag) return;
    isDrag = !isEnd;
    for (const auto& view : GetShowedViews())
        if (IsOnTop(*view)) view->OnDrag(isEnd);
}
void ViewDefinitionComponent::OnSwap(bool isEnd) {
    if (isEnd != isSwap) return;
    isDrag = false;
    isSwap = !isEnd;
    Toggle(isEnd);
}
void ViewDefinitionComponent::Toggle(bool state) {
    for (const auto& view : GetShowedViews())
        if (IsOnTop(*view)) view->OnSwap(state);
}
bool ViewDefinitionComponent::IsOnTop(const UIBoardView& view) const {
    return view.Priority() < 0 || view.Priority() >= shownViewPriority;
}
void ViewDefinitionComponent::HideOutOfReach() {
    for (const auto& view : GetViews()) view->UpdatePathFindVisibility();
}

void ViewDefinitionComponent::SetFade(float alpha, float duration) {
    if (!container_) return;
    Tween::Kill(container_);
    Tween(this).Tagged(container_).Append(FadeTo(&container_->GetViewTransform(), alpha, duration));
}
bool ViewDefinitionComponent::Visible() const { return container_ && container_->GetViewTransform().Alpha() > 0; }
void ViewDefinitionComponent::SetVisible(bool visible) {
    if (container_) container_->GetViewTransform().SetAlpha(visible ? 1 : 0);
}
void ViewDefinitionComponent::ToggleLayerForViews(int layer) {
    if (container_) container_->Owner()->SetLayer(layer);
}

// True if the view of the piece has started to grow. The positions of the panels depend on that view, which is created
// a little later than the panels.
bool ViewDefinitionComponent::HasPicture() const {
    return Context->ActorView() && Context->ActorView()->Owner()->Scale().x != 0;
}
void ViewDefinitionComponent::PlaceLater() {
    Tween(this)
        .Tagged(this)
        .Call([this] {
            // BoardDef() is null while the board is being destroyed.
            if (!HasPicture() || !Context->Board()->BoardDef()) return;
            Tween::Kill(this);
            for (const auto& view : GetViews()) view->SetOffset(PlaceOf(*view));
        })
        .Wait(0.1)
        .Loop(10);
}
void ViewDefinitionComponent::OnAddToBoard(BoardPosition, Piece& piece) {
    PlaceLater();
    for (const auto id : ViewIds)
        if (const auto view = Of(piece).AddView(id)) view->Change(true);
}

void ViewDefinitionComponent::OnMovedFromToStart(BoardPosition from, BoardPosition, Piece&) {
    if (container_) Renderer()->RemoveElementAt(from.SetZ(BoardLayer::UI), false);
}
void ViewDefinitionComponent::OnMovedFromToFinish(BoardPosition, BoardPosition to, Piece&) {
    OnDrag(true);
    if (!container_) return;
    const auto at = Context->CachedPosition();
    container_->Owner()->SetPosition(Context->Board()->BoardDef()->GetPiecePosition(at.X, at.Y).Flat());
    Renderer()->SetElementAt(to.SetZ(BoardLayer::UI), container_, true);
    for (const auto& view : GetShowedViews()) view->SyncRendererLayers(to.SetZ(BoardLayer::UI));
}

void ViewDefinitionComponent::OnRemoveFromBoard(BoardPosition, Piece&) { RemoveAll(); }
void ViewDefinitionComponent::RemoveAll() {
    const auto views = std::exchange(views_, {});
    const auto container = std::exchange(container_, nullptr);
    auto* renderer = Renderer();
    if (!renderer) return;  // Null while the board is being destroyed.
    for (const auto& [id, view] : views)
        if (view) renderer->DestroyElement(*view);
    if (container) renderer->RemoveElement(*container, true);
}

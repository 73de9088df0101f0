#include "board/board_manipulator.h"
#include <algorithm>
#include <limits>
#include <unordered_set>
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/drops.h"
#include "board/pathfind_locker.h"
#include "economy/worker_piece_board_observer.h"
#include "engine/scene/tween.h"
#include "engine/ui/touch.h"
#include "pieces/piece_type.h"
#include "pieces/touch_reaction.h"
#include "render/board_renderer.h"
#include "views/piece_board_element_view.h"
#include "views/view_definition.h"

namespace {
constexpr double kSettleSeconds = 0.25;
constexpr float kStill = 0.1f;         // a way too short to count
constexpr Vec2 kAboveFinger{0, 0.5f};  // what is dragged stays visible above the fingertip

bool Far(Vec2 a, Vec2 b) { return (a - b).Length() > kStill; }

void Place(BoardElementView& view, Vec2 at) { view.Where()->SetPosition({at.x, at.y, view.Where()->Position().z}); }

// A flight to a point, the view's layer kept.
Part Fly(BoardElementView& view, Vec2 to, double seconds) {
    auto* object = view.Where();
    return To(object, &SceneObject::Position, &SceneObject::SetPosition, {to.x, to.y, object->Position().z}, seconds);
}

// The piece that a view shows; none once it has left the board.
Piece* PieceOf(const BoardElementView* view) {
    const auto* of_piece = dynamic_cast<const PieceBoardElementView*>(view);
    auto* piece = of_piece ? of_piece->ShownPiece().Get() : nullptr;
    return piece && piece->IsValidPieceAt(piece->CachedPosition()) ? piece : nullptr;
}

void ShowPanels(const Piece& piece, bool on) {
    if (auto views = piece.GetComponent<ViewDefinitionComponent>()) views->OnDrag(on);
}
}  // namespace

void BoardManipulatorComponent::OnRegisterEntity(ECSEntity& board) {
    board_ = dynamic_cast<BoardController*>(&board);
    camera_ = board_->BoardDef()->ViewCamera;
    if (camera_) camera_->RegisterTouchListener(this);
}

void BoardManipulatorComponent::OnUnRegisterEntity(ECSEntity&) {
    EndDrag();
    if (camera_) camera_->UnRegisterTouchListener(this);
}

Handle<BoardTouchGuide> BoardManipulatorComponent::Guide() const { return board_->GetComponent<BoardTouchGuide>(); }
void BoardManipulatorComponent::TellRelease() {
    if (auto guide = Guide()) guide->OnRelease();
}

BoardPosition BoardManipulatorComponent::CellAt(Vec2 world) const {
    return board_->BoardDef()->GetSectorPosition(world).SetZ(BoardLayer::Piece);
}

Handle<ITouchableBoardObjectLogic> BoardManipulatorComponent::LogicOf(BoardElementView& view) const {
    for (auto& logic : board_->BoardLogic()->GetComponentsBy<ITouchableBoardObjectLogic>())
        if (logic->Check(view)) return logic;
    return nullptr;
}

Handle<BoardElementView> BoardManipulatorComponent::GetSelectedBoardElementView() const {
    const auto& logic = *board_->BoardLogic();
    const auto others = logic.GetComponentsBy<ITouchableBoardObjectLogic>();
    Handle<BoardElementView> best;
    int best_rank = std::numeric_limits<int>::min();
    for (auto& view : camera_->GetTouchable()) {
        int rank = best_rank;
        if (const auto* piece = PieceOf(view.Get())) {
            const auto cell = piece->CachedPosition();
            if (!logic.IsLockedCell(cell)) rank = cell.X * logic.Width() - cell.Y + cell.Z;
        }
        for (std::size_t i = 0; i < others.size(); ++i)
            if (others[i]->Check(*view)) rank = std::numeric_limits<int>::max() - static_cast<int>(others.size() - i);
        if (rank <= best_rank) continue;
        best = view;
        best_rank = rank;
    }
    return best;
}

bool BoardManipulatorComponent::IsMoving(const BoardElementView& view) const {
    return dragged_.Get() == &view || flying_home_.Get() == &view;
}

// Down

bool BoardManipulatorComponent::OnDown(Vec2, Vec2) {
    Tween::Kill(this);
    if (auto guide = Guide()) guide->OnPress();
    if (dragged_) return false;

    press_ = Press::Undecided;
    first_move_ = is_touch_ = true;
    const auto view = GetSelectedBoardElementView();
    if (!view) return true;
    bool can_drag = false;
    if (const auto* piece = PieceOf(view.Get())) {
        const auto path = piece->PathfindLockListener();
        can_drag = IsDraggable(*piece) && path && path->IsHasPath();
    } else if (const auto logic = LogicOf(*view)) {
        can_drag = logic->IsDraggable();
    }
    if (!can_drag) return true;
    pressed_ = view;
    if (!camera_->CameraMove.IsHeldBy(*press_lock_)) camera_->CameraMove.Lock(*press_lock_);
    return true;
}

// Held

bool BoardManipulatorComponent::OnSet(Vec2 startPos, Vec2 pos) {
    if (camera_->FingerCount() > 1) return is_touch_ = false;
    if (dynamic_cast<PieceBoardElementView*>(dragged_.Get()) && !PieceOf(dragged_.Get())) EndDrag();
    if (CellAt(startPos) != CellAt(pos)) is_touch_ = false;

    const float way = (pos - startPos).Length();
    if (!dragged_ && press_ == Press::Undecided && camera_->CameraMove.IsHeldBy(*press_lock_)) {
        if (way <= DragTreshold) return true;
        BeginDrag(startPos);
    }
    if (way <= kStill || !dragged_) return false;

    const Vec2 point = pos + kAboveFinger;
    if (auto* of_piece = dynamic_cast<PieceBoardElementView*>(dragged_.Get())) MoveDragged(*of_piece, point);
    else Place(*dragged_, point);
    return true;
}

void BoardManipulatorComponent::BeginDrag(Vec2 at) {
    press_ = Press::Refused;
    if (!pressed_) return;
    if (auto* of_piece = dynamic_cast<PieceBoardElementView*>(pressed_.Get())) {
        const auto* piece = PieceOf(of_piece);
        if (!piece || !IsDraggable(*piece)) return;
        // From now on only the finger moves it.
        board_->RendererContext()->StopMoveAnimationsAt(piece->CachedPosition());
        of_piece->OnDragStart(CellAt(at), at);
    } else if (const auto logic = LogicOf(*pressed_)) {
        logic->OnDragStart(*pressed_);
    }
    dragged_ = pressed_;
    drag_start_ = at + kAboveFinger;
    press_ = Press::Dragging;
    camera_->CameraMove.Lock(*this);
    ui_layers_ = std::exchange(Touch::ui_layers, 0);  // the finger goes on over the panels
}

// The view jumps to a finger that moves, and glides to the middle of the cell under one that rests.
void BoardManipulatorComponent::MoveDragged(PieceBoardElementView& view, Vec2 point) {
    const auto cell = CellAt(point);
    const auto& definition = *board_->BoardDef();
    view.OnDrag(cell, point);
    ShowPanels(*view.ShownPiece(), false);
    if (Far(last_point_, point) || first_move_) {
        StopAnimation();
        Place(view, point);
        settling_ = false;
    }
    last_point_ = point;
    if (cell != last_cell_ || first_move_) {
        view.SyncRendererLayers(definition.MaxPoit());
        last_cell_ = cell;
        settling_ = false;
    }
    const auto middle = definition.GetPiecePosition(cell.X, cell.Y).Flat();
    const bool settle =
        !settling_ && board_->BoardLogic()->IsPointValid(cell) && Far(view.Where()->Position().Flat(), middle);
    if (settle || first_move_) {
        settling_ = true;
        StopAnimation();
        Tween(this).Tagged(flight_).Append(Fly(view, middle, kSettleSeconds).Ease(Ease::Linear));
    }
    first_move_ = false;
}

// Up

void BoardManipulatorComponent::EndDrag() {
    press_ = Press::Refused;
    pressed_ = dragged_ = nullptr;
    if (ui_layers_) Touch::ui_layers = *std::exchange(ui_layers_, std::nullopt);
    if (!camera_) return;
    camera_->CameraMove.UnlockAll(*press_lock_);
    camera_->CameraMove.UnlockAll(*this);
}

bool BoardManipulatorComponent::OnUp(Vec2, Vec2 pos) {
    const auto view = dragged_;
    EndDrag();
    const auto logic = view ? LogicOf(*view) : nullptr;
    auto* of_piece = dynamic_cast<PieceBoardElementView*>(view.Get());
    if (view) StopAnimation();
    if (logic) logic->OnDragEnd(*view);
    if (logic || !of_piece) {
        TellRelease();
        return static_cast<bool>(view);
    }

    const Vec2 point = pos + kAboveFinger;
    const auto to = CellAt(point), from = board_->RendererContext()->GetBoardPosition(*of_piece);
    of_piece->OnDragEnd(to, point);
    if (const auto piece = of_piece->ShownPiece(); piece && piece->IsValidPieceAt(from)) {
        if (Far(drag_start_, point) && !is_touch_) Drop(*of_piece, from, to.SetZ(from.Z));
        else FlyHome(*of_piece, from);
    }
    Tween(this).Wait(0.5).Call([this] { TellRelease(); });
    return true;
}

// Nobody meant to drop anything here.
bool BoardManipulatorComponent::OnLost(Vec2 startPos, Vec2 pos) {
    return OnUp(startPos, dragged_ ? drag_start_ - kAboveFinger : pos);
}

void BoardManipulatorComponent::Drop(PieceBoardElementView& view, BoardPosition from, BoardPosition to) {
    auto& piece = *view.ShownPiece();
    if (const auto there = board_->BoardLogic()->GetPieceAt(to)) {
        if (const auto worker = piece.GetComponent<BaseWorkerPieceBoardObserver>()) {
            if (worker->Use(to, true)) return;
        } else {
            if (DropOnto(piece, *there, to, from)) return;
            if (auto guide = Guide(); guide && there->PieceType() == PieceType::Fog) guide->OnDropOnFog(piece);
        }
    }
    board_->ActionExecutor()->AddAction(NewDrop(from, to));
}

void BoardManipulatorComponent::FlyHome(PieceBoardElementView& view, BoardPosition from) {
    const auto home = board_->BoardDef()->GetPiecePosition(from.X, from.Y).Flat();
    const float way = (view.Where()->Position().Flat() - home).Length();
    view.SyncRendererLayers(from);
    home_ = from;
    flying_home_ = &view;
    Tween(this).Tagged(flight_).Append(Fly(view, home, kSettleSeconds * std::min(way, 1.0f))).OnComplete([this] {
        home_ = BoardPosition::Default;
        const auto view = std::exchange(flying_home_, nullptr);
        if (view && view->ShownPiece()) ShowPanels(*view->ShownPiece(), true);
    });
}

void BoardManipulatorComponent::StopAnimation() {
    Tween::Kill(flight_);
    home_ = BoardPosition::Default;
    const auto view = std::exchange(flying_home_, nullptr);
    if (view && view->ShownPiece())
        board_->RendererContext()->ResetBoardElement(*view, view->ShownPiece()->CachedPosition());
}

void BoardManipulatorComponent::StopDragAnimation(BoardPosition at) {
    if (at == home_) StopAnimation();
}

// Tap

bool BoardManipulatorComponent::OnTap(Vec2, Vec2 pos) {
    if (!is_touch_) return false;
    const auto view = GetSelectedBoardElementView();
    if (view)
        if (const auto logic = LogicOf(*view); logic && logic->OnClick(*view)) return true;
    if (auto* piece = PieceOf(view.Get())) {
        auto* of_piece = static_cast<PieceBoardElementView*>(view.Get());
        const auto cell = piece->CachedPosition();
        of_piece->OnTap(cell, pos);
        const bool explain = of_piece->AvailiableLockTouchMessage() && !board_->PathfindLocker()->HasPath(*piece);
        if (auto guide = Guide(); guide && explain) guide->OnOutOfReach(*piece, FindWhatToClear(*piece, *guide));
        if (const auto reaction = piece->GetComponent<TouchReactionComponent>(); reaction && !of_piece->IsMoved()) {
            if (!reaction->Touch(cell)) return false;
            TellRelease();
            return true;
        }
    }
    board_->BoardEvents()->RaiseEvent(GameEventsCodes::ClosePieceUI, Handle<Object>(this));
    return false;
}

// The reachable obstacle at the end of the cheapest chain of obstacles that shut the piece in.
Handle<Piece> BoardManipulatorComponent::FindWhatToClear(const Piece& locked, const BoardTouchGuide& guide) const {
    struct Way {
        std::int64_t cost;
        Handle<Piece> end;
    };
    const auto& paths = *board_->PathfindLocker();
    std::vector<Way> open;
    std::unordered_set<ObjectId> seen{locked.Id()};
    const auto go_on = [&](const Piece& piece, std::int64_t cost) {
        for (const auto& cell : paths.GetBlockPathPositions(piece)) {
            const auto next = board_->BoardLogic()->GetPieceAt(cell);
            const auto price = next ? guide.PriceToClear(*next) : std::nullopt;
            if (price) open.push_back({cost + *price, next});
        }
    };
    go_on(locked, 0);
    while (!open.empty()) {
        const auto cheapest =
            std::min_element(open.begin(), open.end(), [](auto& a, auto& b) { return a.cost < b.cost; });
        const auto way = *cheapest;
        open.erase(cheapest);
        if (!seen.insert(way.end->Id()).second) continue;
        if (paths.HasPath(*way.end)) return way.end;
        go_on(*way.end, way.cost);
    }
    return nullptr;
}

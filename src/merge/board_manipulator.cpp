#include "merge/board_manipulator.h"
#include <algorithm>
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/piece_type.h"
#include "core/haptic_feedback.h"
#include "engine/base/clock.h"
#include "engine/scene/tween.h"
#include "engine/ui/touch.h"
#include "merge/drops.h"
#include "pieces/touch_reaction.h"
#include "pieces/worker_piece_board_observer.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/animations/merge_animations.h"
#include "views/view_definition.h"

namespace {
constexpr double kSettleSeconds = 0.25;
constexpr double kRecheckSeconds = 0.05;  // Time between two checks whether a piece has landed.
constexpr double kRestSeconds = 0.3;      // A finger that stays in place this long is resting.
constexpr float kTremor = 0.03f;          // World units: a finger that moves less is resting.
// In world units. A shorter movement doesn't count as a drop, and doesn't move a view that has settled in its cell.
constexpr float kStill = 0.1f;
constexpr Vec2 kAboveFinger{0, 0.5f};  // Keeps the dragged view visible above the fingertip.

bool Far(Vec2 a, Vec2 b) { return (a - b).Length() > kStill; }

void Place(BoardElementView& view, Vec2 at) { view.Owner()->SetPosition({at.x, at.y, view.Owner()->Position().z}); }

// Moves the view to a point without changing its z.
Part Fly(BoardElementView& view, Vec2 to, double seconds) {
    auto* object = view.Owner();
    return To(object, &SceneObject::Position, &SceneObject::SetPosition, {to.x, to.y, object->Position().z}, seconds);
}

bool CanBeDragged(const Piece& piece) {
    const auto path = piece.PathfindLockListener();
    return IsDraggable(piece) && path && path->IsHasPath();
}

void ShowPanels(const Piece& piece, bool on) {
    if (auto views = piece.GetComponent<ViewDefinitionComponent>()) views->OnDrag(on);
}
}  // namespace

void BoardManipulatorComponent::OnRegisterEntity(ECSEntity& board) {
    board_ = dynamic_cast<BoardController*>(&board);
    camera_ = board_->BoardDef()->ViewCamera;
    aim_ = Aim(*board_, camera_);
    if (camera_) camera_->RegisterTouchListener(this);
}

void BoardManipulatorComponent::OnUnRegisterEntity(ECSEntity&) {
    EndPress();
    Tween::Kill(flight_);  // No piece may land on a board that is being destroyed.
    Tween::Kill(this);
    if (camera_) camera_->UnRegisterTouchListener(this);
}

std::vector<Handle<IBoardTouchListener>> BoardManipulatorComponent::TouchListeners() const {
    return board_->GetComponentsBy<IBoardTouchListener>();
}
void BoardManipulatorComponent::TellRelease() {
    for (auto& listener : TouchListeners())
        if (listener) listener->OnRelease();
}

bool BoardManipulatorComponent::IsMoving(const BoardElementView& view) const {
    return (drag_ && drag_->view.Get() == &view) || (flying_home_ && flying_home_->view.Get() == &view);
}

// Finger down

bool BoardManipulatorComponent::OnDown(Vec2, Vec2 pos) {
    // If a second finger comes down, a pinch begins. A piece that is still in its cell then stays there.
    if (camera_->FingerCount() > 1) {
        const bool is_at_home = tap_ || !IsDragging();
        tap_.reset();
        if (is_at_home && press_) LetGo({});
        return true;
    }
    if (press_) LetGo({});  // If the end of the last touch was never reported, end it now.
    Tween::Kill(this);
    for (auto& listener : TouchListeners())
        if (listener) listener->OnPress();

    press_ = Press{camera_->FingerId()};
    const auto front = aim_.Frontmost();
    tap_ = TapTarget{front};
    if (const auto work = Aim::WorkplaceBehind(tap_->view.Get(), pos)) tap_->view = work;
    if (const auto work = aim_.HiddenWorkplace(tap_->view.Get(), pos)) tap_->view = work;

    auto view = front;  // The view that a drag would move.
    if (const auto logic = view ? aim_.LogicOf(*view) : nullptr; logic && logic->LeavesDragsToPieces()) {
        const auto below = aim_.Frontmost(true);
        if (const auto* piece = Aim::PieceOf(below.Get()); piece && CanBeDragged(*piece)) view = below;
    }
    if (const auto cell = aim_.MovingCell(pos, view.Get())) {
        const auto piece = board_->BoardLogic()->GetPieceAt(*cell);
        // The piece gets the tap when it has landed, unless an air ship or the like in front of it takes the tap.
        if (!tap_->view || !aim_.LogicOf(*tap_->view)) tap_->landing_piece = piece;
        if (CanBeDragged(*piece)) press_->moving_cell = cell;
    } else if (const auto* piece = Aim::PieceOf(view.Get())) {
        if (CanBeDragged(*piece)) press_->view = view;
    } else if (const auto logic = view ? aim_.LogicOf(*view) : nullptr; logic && logic->IsDraggable()) {
        press_->view = view;
    }
    if (press_->view || press_->moving_cell) camera_->CameraMove.Lock(*this);
    return true;
}

// Finger held down

bool BoardManipulatorComponent::OnSet(Vec2 startPos, Vec2 pos) {
    if (!IsOwnFinger() || camera_->FingerCount() > 1) return false;
    // The touch is no tap any more once the finger is dragged into another cell. Without a drag, a thumb may just have
    // rolled there.
    if (camera_->Drags() && aim_.CellAt(startPos) != aim_.CellAt(pos)) tap_.reset();
    if (IsDragging() && dynamic_cast<PieceBoardElementView*>(drag_->view.Get()) && !Aim::PieceOf(drag_->view.Get()))
        return LetGo({});  // The piece has left the board, so the drag ends.

    if (press_->moving_cell) {
        const auto there = board_->BoardLogic()->GetPieceAt(*press_->moving_cell);
        // A piece without a view is a building site that is about to be replaced by the building.
        const bool is_seen = !there || there->ActorView();
        if (!is_seen || board_->BoardLogic()->IsLockedCell(*press_->moving_cell)) return true;
        press_->moving_cell.reset();  // The piece has landed: it can be dragged now.
        if (there && CanBeDragged(*there)) press_->view = there->ActorView();
    }
    if (press_->view) {
        if (!camera_->Drags() || (pos - startPos).Length() <= DragTreshold) return true;
        BeginDrag(startPos);
    }
    if (!IsDragging()) return false;

    const Vec2 point = DragPoint(pos);
    if (auto* of_piece = dynamic_cast<PieceBoardElementView*>(drag_->view.Get())) MoveDragged(*of_piece, point);
    else if (!camera_->IsOutside()) Place(*drag_->view, point);
    return true;
}

void BoardManipulatorComponent::BeginDrag(Vec2 at) {
    const auto view = std::exchange(press_->view, nullptr);
    auto* of_piece = dynamic_cast<PieceBoardElementView*>(view.Get());
    const auto logic = of_piece ? nullptr : aim_.LogicOf(*view);
    if (of_piece) {
        const auto* piece = Aim::PieceOf(of_piece);
        if (!piece || !IsDraggable(*piece)) return;
        // If an animation is moving the piece, end it: from now on, only the finger moves the piece.
        board_->GetComponent<BoardRenderer>()->StopMoveAnimationsAt(piece->CachedPosition());
        of_piece->OnDragStart(aim_.CellAt(at), at);
        HapticFeedback::SelectionPiece();
    }
    if (logic) logic->OnDragStart(*view);
    // While `ui_layers` is 0, panels don't take the touch: the drag continues when the finger is over a panel.
    drag_ = Drag{view, logic, std::exchange(Touch::ui_layers, 0), DragPoint(at)};
}

Vec2 BoardManipulatorComponent::DragPoint(Vec2 finger) const {
    return camera_->IsMouse() ? finger : finger + kAboveFinger;
}

BoardPosition BoardManipulatorComponent::AimAt(PieceBoardElementView& view, Vec2 point) const {
    const bool goes_home = camera_->IsOutside();
    const auto target =
        goes_home ? Aim::Target{view.ShownPiece()->CachedPosition()} : aim_.TargetOf(*view.ShownPiece(), point);
    view.joins_neighbours = target.joins_neighbours;
    return target.cell;
}

// The view follows a moving finger, however slow. When the finger rests, the view moves to the middle of its cell.
void BoardManipulatorComponent::MoveDragged(PieceBoardElementView& view, Vec2 point) {
    auto& drag = *drag_;
    const auto cell = AimAt(view, point);
    view.OnDrag(cell, point);
    ShowPanels(*view.ShownPiece(), false);
    if (cell != drag.last_cell) view.SyncRendererLayers(board_->BoardDef()->MaxPoit());
    drag.last_cell = cell;
    drag.last_point = point;

    if ((point - drag.rest_at).Length() > (settles_ ? kStill : kTremor)) {
        drag.rest_at = point;
        drag.rests_since = Clock::Now();
        if (std::exchange(settles_, false)) StopAnimation();
    }
    if (settles_) return;
    Place(view, point);
    if (Clock::Now() - drag.rests_since < kRestSeconds || !board_->BoardLogic()->IsPointValid(cell)) return;
    settles_ = true;
    const auto middle = board_->BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat();
    Tween(this).Tagged(flight_).Append(Fly(view, middle, kSettleSeconds));
}

// Finger up

void BoardManipulatorComponent::EndPress() {
    if (drag_) Touch::ui_layers = drag_->ui_layers;
    drag_.reset();
    press_.reset();
    if (camera_) camera_->CameraMove.UnlockAll(*this);
}

bool BoardManipulatorComponent::OnUp(Vec2 startPos, Vec2 pos) {
    // If touches were locked when the finger came down, OnDown wasn't called, and `tap_` may be left from a long press.
    if (!press_) tap_.reset();
    if (!IsOwnFinger()) return false;
    // If a quick finger has moved and lifted between two frames, the drag hasn't begun yet: begin it now.
    if (!IsDragging()) OnSet(startPos, pos);
    if (camera_->IsOutside()) return LetGo({});
    if (press_->moving_cell && camera_->Drags() && (pos - startPos).Length() > DragTreshold)
        Flick(*press_->moving_cell, startPos, pos);
    // If another finger is still down, the piece hasn't followed this one. It lands where it is shown.
    const bool waits = IsDragging() && camera_->FingerCount() > 0;
    return LetGo(waits ? drag_->last_point : DragPoint(pos));
}
bool BoardManipulatorComponent::OnLost(Vec2, Vec2) {
    return IsOwnFinger() && LetGo({});  // The touch was interrupted: nothing is dropped.
}

// Ends the press and its drag: drops the view at this point, or returns it to its cell if `at` is empty. True if a view
// was dragged.
bool BoardManipulatorComponent::LetGo(std::optional<Vec2> at) {
    const auto drag = drag_;
    EndPress();
    const auto view = drag ? drag->view : nullptr;
    if (view) StopAnimation();
    if (view && drag->logic) drag->logic->OnDragEnd(*view);
    auto* of_piece = dynamic_cast<PieceBoardElementView*>(view.Get());
    if (!of_piece) {
        TellRelease();
        return static_cast<bool>(view);
    }

    const Vec2 point = at.value_or(drag->start);
    const auto from = board_->GetComponent<BoardRenderer>()->GetBoardPosition(*of_piece);
    const auto to = !at || !of_piece->ShownPiece() ? aim_.CellAt(point)
                    : point == drag->last_point    ? drag->last_cell
                                                   : AimAt(*of_piece, point);
    of_piece->OnDragEnd(to, point);
    if (const auto piece = of_piece->ShownPiece(); piece && piece->IsValidPieceAt(from)) {
        if (at && IsIntendedDrop(from, to, drag->start, point)) {
            tap_.reset();
            Drop(*of_piece, from, to.SetZ(from.Z));
        } else {
            FlyHome(*of_piece, from);
        }
    }
    Tween(this).Wait(0.5).Call([this] { TellRelease(); });
    return true;
}

// True if the player meant to drop the piece: the finger has left its first cell, or the piece has moved by more than
// half a cell and is over another one. Anything less is a tap with a slight movement.
bool BoardManipulatorComponent::IsIntendedDrop(BoardPosition from, BoardPosition to, Vec2 start, Vec2 end) const {
    if (!tap_) return Far(start, end);
    const auto& cells = *board_->BoardDef();
    const float step = (cells.GetPiecePosition(1, 0) - cells.GetPiecePosition(0, 0)).Flat().Length();
    return to.SetZ(from.Z) != from && (end - start).Length() > step / 2;
}

void BoardManipulatorComponent::Drop(PieceBoardElementView& view, BoardPosition from, BoardPosition to) {
    auto& piece = *view.ShownPiece();
    if (const auto there = board_->BoardLogic()->GetPieceAt(to)) {
        if (DropOnto(piece, *there, to, from)) return;
        if (there->PieceType() == PieceType::Fog && !piece.GetComponent<BaseWorkerPieceBoardObserver>())
            for (auto& listener : TouchListeners())
                if (listener) listener->OnDropOnFog(piece);
    }
    board_->ActionExecutor()->AddAction(NewDrop(from, to, view.joins_neighbours));
}

// The player has dragged a piece that was still moving: the drop waits until the piece has landed.
void BoardManipulatorComponent::Flick(BoardPosition from, Vec2 start, Vec2 end) {
    const auto piece = board_->BoardLogic()->GetPieceAt(from);
    if (!piece) return;  // A merge has removed the piece.
    const Vec2 point = DragPoint(end);
    const auto to = aim_.TargetOf(*piece, point);
    if (!IsIntendedDrop(from, to.cell, DragPoint(start), point)) return;
    tap_.reset();
    if (piece->GetComponent<TransientPieceComponent>()) return FlickWhenBuilt(from, point);
    board_->ActionExecutor()->AddAction(NewDrop(from, to.cell.SetZ(from.Z), to.joins_neighbours));
}
// For a building site that is finished at once: waits, then drops the building, whatever the finger does by then.
void BoardManipulatorComponent::FlickWhenBuilt(BoardPosition from, Vec2 point) {
    Tween(this).Tagged("flick").Wait(kRecheckSeconds).Call([this, from, point] {
        const auto piece = board_->BoardLogic()->GetPieceAt(from);
        if (!piece) return;
        if (piece->GetComponent<TransientPieceComponent>()) return FlickWhenBuilt(from, point);
        const auto to = press_ ? Aim::Target{aim_.CellAt(point)} : aim_.TargetOf(*piece, point);
        board_->ActionExecutor()->AddAction(NewDrop(from, to.cell.SetZ(from.Z), to.joins_neighbours));
    });
}

void BoardManipulatorComponent::FlyHome(PieceBoardElementView& view, BoardPosition from) {
    const auto home = board_->BoardDef()->GetPiecePosition(from.X, from.Y).Flat();
    const float way = (view.Owner()->Position().Flat() - home).Length();
    flying_home_ = FlightHome{&view, from};
    Tween(this).Tagged(flight_).Append(Fly(view, home, kSettleSeconds * std::min(way, 1.0f))).OnComplete([this] {
        const auto view = std::exchange(flying_home_, {})->view;
        if (!view || !view->ShownPiece()) return;
        view->SyncRendererLayers(view->ShownPiece()->CachedPosition());
        ShowPanels(*view->ShownPiece(), true);
    });
}

void BoardManipulatorComponent::StopAnimation() {
    Tween::Kill(flight_);
    const auto flight = std::exchange(flying_home_, {});
    const auto view = flight ? flight->view : nullptr;
    if (!view || !view->ShownPiece()) return;
    board_->GetComponent<BoardRenderer>()->ResetBoardElement(*view, view->ShownPiece()->CachedPosition());
    ShowPanels(*view->ShownPiece(), true);
}

void BoardManipulatorComponent::StopDragAnimation(BoardPosition at) {
    if (flying_home_ && flying_home_->cell == at) StopAnimation();
}

// Tap

bool BoardManipulatorComponent::OnTap(Vec2, Vec2 pos) {
    const auto tap = std::exchange(tap_, {});
    if (!tap) return false;
    const auto& [view, landing] = *tap;
    if (landing) {
        Tween::Kill(landing);  // Two quick taps count as one: forget the first.
        return TapWhenLanded(landing, pos);
    }
    if (view)
        if (const auto logic = aim_.LogicOf(*view); logic && logic->OnClick(*view)) return true;
    if (auto* piece = Aim::PieceOf(view.Get()); piece && !board_->BoardLogic()->IsLockedCell(piece->CachedPosition()))
        return Tap(*piece, pos);
    board_->Events().Raise(ClosePieceUI{});
    return false;
}

// Taps the piece as soon as it has landed, whatever the finger does by then.
bool BoardManipulatorComponent::TapWhenLanded(const Handle<Piece>& piece, Vec2 pos) {
    const auto cell = piece ? piece->CachedPosition() : BoardPosition::Default;
    if (!piece || !piece->IsValidPieceAt(cell)) return false;
    const auto& logic = *board_->BoardLogic();
    if (IsHeldByDrop(logic, cell)) {
        Tween(this).Tagged(piece).Wait(kRecheckSeconds).Call([this, piece, pos] { TapWhenLanded(piece, pos); });
        return true;
    }
    if (piece->ActorView() && !logic.IsLockedCell(cell)) return Tap(*piece, pos);
    board_->Events().Raise(ClosePieceUI{});
    return false;
}

bool BoardManipulatorComponent::Tap(Piece& piece, Vec2 pos) {
    auto& view = *piece.ActorView();
    const auto cell = piece.CachedPosition();
    view.OnTap(cell, pos);
    const bool explain = view.AvailiableLockTouchMessage() && !board_->PathfindLocker()->HasPath(piece);
    if (explain) {
        const auto listeners = TouchListeners();
        const auto price = [&](const Piece& obstacle) {
            std::optional<int> known;
            for (const auto& listener : listeners)
                if (!known) known = listener->PriceToClear(obstacle);
            return known;
        };
        const auto first = board_->PathfindLocker()->FindWhatToClear(piece, price);
        for (auto& listener : listeners)
            if (listener) listener->OnOutOfReach(piece, first);
    }
    for (auto& listener : TouchListeners())
        if (listener && listener->OnTapPiece(piece)) {
            TellRelease();
            return true;
        }
    const auto reaction = piece.GetComponent<TouchReactionComponent>();
    const bool idle = !reaction || reaction->IsIdle();
    if (!idle && !view.IsOutOfPlace()) {
        if (!reaction->Touch(cell)) return false;
        TellRelease();
        return true;
    }
    if (idle && !explain)
        for (auto& listener : TouchListeners())
            if (listener) listener->OnIdleTap(piece);
    board_->Events().Raise(ClosePieceUI{});
    return false;
}

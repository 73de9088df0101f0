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
constexpr double kGlance = 0.05;       // so often it looks whether a piece stands
constexpr double kRestSeconds = 0.3;   // a finger that keeps its place so long rests
constexpr float kTremor = 0.03f;       // and so far it moves all the same
constexpr float kStill = 0.1f;         // a way too short to count
constexpr Vec2 kAboveFinger{0, 0.5f};  // what is dragged stays visible above the fingertip

bool Far(Vec2 a, Vec2 b) { return (a - b).Length() > kStill; }

void Place(BoardElementView& view, Vec2 at) { view.Where()->SetPosition({at.x, at.y, view.Where()->Position().z}); }

// A flight to a point, the view's layer kept.
Part Fly(BoardElementView& view, Vec2 to, double seconds) {
    auto* object = view.Where();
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
    EndDrag();
    Tween::Kill(flight_);  // nothing lands on a board that is taken apart
    Tween::Kill(this);
    if (camera_) camera_->UnRegisterTouchListener(this);
}

std::vector<Handle<IBoardTouchGuide>> BoardManipulatorComponent::Guides() const {
    return board_->GetComponentsBy<IBoardTouchGuide>();
}
void BoardManipulatorComponent::TellRelease() {
    for (auto& guide : Guides())
        if (guide) guide->OnRelease();
}

bool BoardManipulatorComponent::IsMoving(const BoardElementView& view) const {
    return dragged_.Get() == &view || flying_home_.Get() == &view;
}

// Down

bool BoardManipulatorComponent::OnDown(Vec2, Vec2 pos) {
    if (camera_->FingerCount() > 1) {  // a pinch: what has not left its cell stays at home
        const bool is_at_home = is_touch_ || !dragged_;
        is_touch_ = false;
        if (is_at_home && finger_) LetGo({});
        return true;
    }
    if (finger_) LetGo({});  // nobody told that it lifted
    Tween::Kill(this);
    for (auto& guide : Guides())
        if (guide) guide->OnPress();

    finger_ = camera_->FingerId();
    first_move_ = is_touch_ = true;
    auto view = touched_ = aim_.Frontmost();
    soon_ = nullptr;
    if (const auto logic = view ? aim_.LogicOf(*view) : nullptr; logic && logic->LeavesDragsToPieces()) {
        const auto below = aim_.Frontmost(true);
        if (const auto* piece = Aim::PieceOf(below.Get()); piece && CanBeDragged(*piece)) view = below;
    }
    if (const auto work = Aim::WorkplaceBehind(touched_.Get(), pos)) touched_ = work;
    if (const auto work = aim_.HiddenWorkplace(touched_.Get(), pos)) touched_ = work;
    moving_ = aim_.MovingCell(pos, view.Get());
    if (moving_) {
        const auto piece = board_->BoardLogic()->GetPieceAt(*moving_);
        if (!touched_ || !aim_.LogicOf(*touched_)) soon_ = piece;  // else it hangs above, and is tapped itself
        if (CanBeDragged(*piece)) camera_->CameraMove.Lock(*this);
        else moving_.reset();
        return true;
    }
    if (!view) return true;
    if (const auto* piece = Aim::PieceOf(view.Get())) {
        if (!CanBeDragged(*piece)) return true;
    } else if (const auto logic = aim_.LogicOf(*view); !logic || !logic->IsDraggable()) {
        return true;
    }
    pressed_ = view;
    camera_->CameraMove.Lock(*this);
    return true;
}

// Held

bool BoardManipulatorComponent::OnSet(Vec2 startPos, Vec2 pos) {
    if (finger_ != camera_->FingerId() || camera_->FingerCount() > 1) return false;
    if (camera_->Drags() && aim_.CellAt(startPos) != aim_.CellAt(pos)) is_touch_ = false;  // a thumb rolls as it taps
    if (dynamic_cast<PieceBoardElementView*>(dragged_.Get()) && !Aim::PieceOf(dragged_.Get()))
        return LetGo({});  // taken

    const auto there = moving_ ? board_->BoardLogic()->GetPieceAt(*moving_) : nullptr;
    const bool is_seen = !there || there->ActorView();                          // else another one comes in its place
    if (moving_ && is_seen && !board_->BoardLogic()->IsLockedCell(*moving_)) {  // it stands: now it can be had
        moving_.reset();
        if (there && CanBeDragged(*there)) pressed_ = there->ActorView();
    }
    if (!dragged_ && (pressed_ || moving_)) {
        if (moving_ || !camera_->Drags() || (pos - startPos).Length() <= DragTreshold) return true;
        BeginDrag(startPos);
    }
    if (!dragged_) return false;

    const Vec2 point = DragPoint(pos);
    if (auto* of_piece = dynamic_cast<PieceBoardElementView*>(dragged_.Get())) MoveDragged(*of_piece, point);
    else if (!camera_->IsOutside()) Place(*dragged_, point);
    return true;
}

void BoardManipulatorComponent::BeginDrag(Vec2 at) {
    const auto view = std::exchange(pressed_, nullptr);
    if (auto* of_piece = dynamic_cast<PieceBoardElementView*>(view.Get())) {
        const auto* piece = Aim::PieceOf(of_piece);
        if (!piece || !IsDraggable(*piece)) return;
        // From now on only the finger moves it.
        board_->GetComponent<BoardRenderer>()->StopMoveAnimationsAt(piece->CachedPosition());
        of_piece->OnDragStart(aim_.CellAt(at), at);
        HapticFeedback::SelectionPiece();
    } else if (const auto logic = aim_.LogicOf(*view)) {
        logic->OnDragStart(*view);
        its_logic_ = logic;
    }
    dragged_ = view;
    drag_start_ = DragPoint(at);
    ui_layers_ = std::exchange(Touch::ui_layers, 0);  // the finger goes on over the panels
}

Vec2 BoardManipulatorComponent::DragPoint(Vec2 finger) const {
    return camera_->IsMouse() ? finger : finger + kAboveFinger;
}

BoardPosition BoardManipulatorComponent::AimAt(PieceBoardElementView& view, Vec2 point) const {
    const bool goes_home = camera_->IsOutside();
    const auto target =
        goes_home ? Aim::Target{view.ShownPiece()->CachedPosition()} : aim_.TargetOf(*view.ShownPiece(), point);
    view.joins = target.joins;
    return target.cell;
}

// The view hangs at a finger that moves, however slowly, and glides to the middle of the cell under one that rests.
void BoardManipulatorComponent::MoveDragged(PieceBoardElementView& view, Vec2 point) {
    const auto cell = AimAt(view, point);
    view.OnDrag(cell, point);
    ShowPanels(*view.ShownPiece(), false);
    if (first_move_ || cell != last_cell_) view.SyncRendererLayers(board_->BoardDef()->MaxPoit());
    last_cell_ = cell;
    last_point_ = point;

    const float way = (point - rest_at_).Length();
    if (std::exchange(first_move_, false) || way > (settles_ ? kStill : kTremor)) {
        rest_at_ = point;
        rests_since_ = Clock::Now();
        if (std::exchange(settles_, false)) StopAnimation();
    }
    if (settles_) return;
    Place(view, point);
    if (Clock::Now() - rests_since_ < kRestSeconds || !board_->BoardLogic()->IsPointValid(cell)) return;
    settles_ = true;
    const auto middle = board_->BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat();
    Tween(this).Tagged(flight_).Append(Fly(view, middle, kSettleSeconds));
}

// Up

void BoardManipulatorComponent::EndDrag() {
    pressed_ = dragged_ = nullptr;
    its_logic_ = nullptr;
    finger_.reset();
    moving_.reset();
    if (ui_layers_) Touch::ui_layers = *std::exchange(ui_layers_, std::nullopt);
    if (camera_) camera_->CameraMove.UnlockAll(*this);
}

bool BoardManipulatorComponent::OnUp(Vec2 startPos, Vec2 pos) {
    if (finger_ != camera_->FingerId()) return false;
    if (!dragged_) OnSet(startPos, pos);  // it may have gone all the way between two frames
    if (camera_->IsOutside()) return LetGo({});
    if (moving_ && camera_->Drags() && (pos - startPos).Length() > DragTreshold) Flick(*moving_, startPos, pos);
    const bool waits = dragged_ && camera_->FingerCount() > 0;  // for another finger, and falls where it is seen
    return LetGo(waits ? last_point_ : DragPoint(pos));
}
bool BoardManipulatorComponent::OnLost(Vec2, Vec2) {
    return finger_ == camera_->FingerId() && LetGo({});  // nobody meant to drop anything here
}

// Drops what is dragged at that point, or lets it fly home. Whether there was anything.
bool BoardManipulatorComponent::LetGo(std::optional<Vec2> at) {
    const auto view = dragged_;
    const auto logic = view ? its_logic_ : nullptr;
    EndDrag();
    auto* of_piece = dynamic_cast<PieceBoardElementView*>(view.Get());
    if (view) StopAnimation();
    if (logic) logic->OnDragEnd(*view);
    if (logic || !of_piece) {
        TellRelease();
        return static_cast<bool>(view);
    }

    const Vec2 point = at.value_or(drag_start_);
    const auto from = board_->GetComponent<BoardRenderer>()->GetBoardPosition(*of_piece);
    const auto to = !at || !of_piece->ShownPiece() ? aim_.CellAt(point)
                    : point == last_point_         ? last_cell_
                                                   : AimAt(*of_piece, point);
    of_piece->OnDragEnd(to, point);
    if (const auto piece = of_piece->ShownPiece(); piece && piece->IsValidPieceAt(from)) {
        if (at && IsMeant(from, to, point)) {
            is_touch_ = false;
            Drop(*of_piece, from, to.SetZ(from.Z));
        } else {
            FlyHome(*of_piece, from);
        }
    }
    Tween(this).Wait(0.5).Call([this] { TellRelease(); });
    return true;
}

// The fingertip has left its cell, or shows the piece over another one without having left: not when it trembles.
bool BoardManipulatorComponent::IsMeant(BoardPosition from, BoardPosition to, Vec2 point) const {
    if (!is_touch_) return Far(drag_start_, point);
    const auto& cells = *board_->BoardDef();
    const float step = (cells.GetPiecePosition(1, 0) - cells.GetPiecePosition(0, 0)).Flat().Length();
    return to.SetZ(from.Z) != from && (point - drag_start_).Length() > step / 2;
}

void BoardManipulatorComponent::Drop(PieceBoardElementView& view, BoardPosition from, BoardPosition to) {
    auto& piece = *view.ShownPiece();
    if (const auto there = board_->BoardLogic()->GetPieceAt(to)) {
        if (DropOnto(piece, *there, to, from)) return;
        if (there->PieceType() == PieceType::Fog && !piece.GetComponent<BaseWorkerPieceBoardObserver>())
            for (auto& guide : Guides())
                if (guide) guide->OnDropOnFog(piece);
    }
    board_->ActionExecutor()->AddAction(NewDrop(from, to, view.joins));
}

// What doesn't stand yet goes there as soon as it does.
void BoardManipulatorComponent::Flick(BoardPosition from, Vec2 start, Vec2 end) {
    const auto piece = board_->BoardLogic()->GetPieceAt(from);
    if (!piece) return;  // a merge has taken it
    drag_start_ = DragPoint(start);
    const Vec2 point = DragPoint(end);
    const auto to = aim_.TargetOf(*piece, point);
    if (!IsMeant(from, to.cell, point)) return;
    is_touch_ = false;
    if (piece->GetComponent<PassingPieceComponent>()) return FlickHouse(from, point);
    board_->ActionExecutor()->AddAction(NewDrop(from, to.cell.SetZ(from.Z), to.joins));
}
// Built in no time, it is still a site then: it is aimed once it stands, whatever the finger does meanwhile.
void BoardManipulatorComponent::FlickHouse(BoardPosition from, Vec2 point) {
    Tween(this).Tagged("flick").Wait(kGlance).Call([this, from, point] {
        const auto piece = board_->BoardLogic()->GetPieceAt(from);
        if (!piece) return;
        if (piece->GetComponent<PassingPieceComponent>()) return FlickHouse(from, point);
        const auto to = finger_ ? Aim::Target{aim_.CellAt(point)} : aim_.TargetOf(*piece, point);
        board_->ActionExecutor()->AddAction(NewDrop(from, to.cell.SetZ(from.Z), to.joins));
    });
}

void BoardManipulatorComponent::FlyHome(PieceBoardElementView& view, BoardPosition from) {
    const auto home = board_->BoardDef()->GetPiecePosition(from.X, from.Y).Flat();
    const float way = (view.Where()->Position().Flat() - home).Length();
    home_ = from;
    flying_home_ = &view;
    Tween(this).Tagged(flight_).Append(Fly(view, home, kSettleSeconds * std::min(way, 1.0f))).OnComplete([this] {
        home_ = BoardPosition::Default;
        const auto view = std::exchange(flying_home_, nullptr);
        if (!view || !view->ShownPiece()) return;
        view->SyncRendererLayers(view->ShownPiece()->CachedPosition());
        ShowPanels(*view->ShownPiece(), true);
    });
}

void BoardManipulatorComponent::StopAnimation() {
    Tween::Kill(flight_);
    home_ = BoardPosition::Default;
    const auto view = std::exchange(flying_home_, nullptr);
    if (!view || !view->ShownPiece()) return;
    board_->GetComponent<BoardRenderer>()->ResetBoardElement(*view, view->ShownPiece()->CachedPosition());
    ShowPanels(*view->ShownPiece(), true);
}

void BoardManipulatorComponent::StopDragAnimation(BoardPosition at) {
    if (at == home_) StopAnimation();
}

// Tap

bool BoardManipulatorComponent::OnTap(Vec2, Vec2 pos) {
    const auto view = std::exchange(touched_, nullptr);
    const auto soon = std::exchange(soon_, nullptr);
    if (!std::exchange(is_touch_, false)) return false;
    if (soon) {
        Tween::Kill(soon);  // two quick taps are one
        return TapOnceItStands(soon, pos);
    }
    if (view)
        if (const auto logic = aim_.LogicOf(*view); logic && logic->OnClick(*view)) return true;
    if (auto* piece = Aim::PieceOf(view.Get()); piece && !board_->BoardLogic()->IsLockedCell(piece->CachedPosition()))
        return Tap(*piece, pos);
    board_->Events().Raise(ClosePieceUI{});
    return false;
}

// Whatever the finger does meanwhile.
bool BoardManipulatorComponent::TapOnceItStands(const Handle<Piece>& piece, Vec2 pos) {
    const auto cell = piece ? piece->CachedPosition() : BoardPosition::Default;
    if (!piece || !piece->IsValidPieceAt(cell)) return false;
    const auto& logic = *board_->BoardLogic();
    if (IsHeldByDrop(logic, cell)) {
        Tween(this).Tagged(piece).Wait(kGlance).Call([this, piece, pos] { TapOnceItStands(piece, pos); });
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
        const auto guides = Guides();
        const auto price = [&](const Piece& obstacle) {
            std::optional<int> known;
            for (const auto& guide : guides)
                if (!known) known = guide->PriceToClear(obstacle);
            return known;
        };
        const auto first = board_->PathfindLocker()->FindWhatToClear(piece, price);
        for (auto& guide : guides)
            if (guide) guide->OnOutOfReach(piece, first);
    }
    for (auto& guide : Guides())
        if (guide && guide->OnTapPiece(piece)) {
            TellRelease();
            return true;
        }
    const auto reaction = piece.GetComponent<TouchReactionComponent>();
    const bool idle = !reaction || reaction->IsIdle();
    if (!idle && !view.IsMoved()) {
        if (!reaction->Touch(cell)) return false;
        TellRelease();
        return true;
    }
    if (idle && !explain)
        for (auto& guide : Guides())
            if (guide) guide->OnIdleTap(piece);
    board_->Events().Raise(ClosePieceUI{});
    return false;
}

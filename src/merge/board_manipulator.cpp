#include "merge/board_manipulator.h"
#include <algorithm>
#include <limits>
#include <unordered_set>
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
#include "pieces/matchable_piece.h"
#include "pieces/touch_reaction.h"
#include "pieces/worker_piece_board_observer.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/view_definition.h"

namespace {
constexpr double kSettleSeconds = 0.25;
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

// As large as a room, it lies behind whatever stands at its edge.
bool IsFog(const Piece& piece) { return piece.PieceType() == PieceType::Fog || piece.PieceType() == PieceType::Mist; }
constexpr int kBehindAll = std::numeric_limits<int>::min() + 1;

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

BoardPosition BoardManipulatorComponent::CellAt(Vec2 world) const {
    return board_->BoardDef()->GetSectorPosition(world).SetZ(BoardLayer::Piece);
}

Handle<ITouchableBoardObjectLogic> BoardManipulatorComponent::LogicOf(BoardElementView& view) const {
    for (auto& logic : board_->BoardLogic()->GetComponentsBy<ITouchableBoardObjectLogic>())
        if (logic->Check(view)) return logic;
    return nullptr;
}

int BoardManipulatorComponent::RankOf(BoardPosition cell) const {
    return cell.X * board_->BoardLogic()->Width() - cell.Y + cell.Z;
}

Handle<BoardElementView> BoardManipulatorComponent::GetSelectedBoardElementView(bool onlyPieces) const {
    const auto& logic = *board_->BoardLogic();
    std::vector<Handle<ITouchableBoardObjectLogic>> others;
    if (!onlyPieces) others = logic.GetComponentsBy<ITouchableBoardObjectLogic>();
    Handle<BoardElementView> best;
    int best_rank = std::numeric_limits<int>::min();
    for (auto& view : camera_->GetTouchable()) {
        int rank = best_rank;
        if (const auto* piece = PieceOf(view.Get()); piece && !logic.IsLockedCell(piece->CachedPosition()))
            rank = IsFog(*piece) ? kBehindAll : RankOf(piece->CachedPosition());
        for (std::size_t i = 0; i < others.size(); ++i)
            if (others[i]->Check(*view)) rank = std::numeric_limits<int>::max() - static_cast<int>(others.size() - i);
        if (rank <= best_rank) continue;
        best = view;
        best_rank = rank;
    }
    return best;
}

// Where a merge or a drop still moves the piece under the finger, unless what stands before it can be touched.
std::optional<BoardPosition> BoardManipulatorComponent::MovingCell(Vec2 at, const BoardElementView* touched) const {
    std::vector<BoardPosition> cells{CellAt(at)};
    for (auto& view : camera_->GetTouchable())
        if (const auto* piece = PieceOf(view.Get())) cells.push_back(piece->CachedPosition());
    const auto& logic = *board_->BoardLogic();
    std::erase_if(cells, [&](auto cell) { return logic.IsEmpty(cell) || !IsHeldByDrop(logic, cell); });
    if (cells.empty()) return {};
    const auto front = *std::ranges::max_element(cells, {}, [this](auto cell) { return RankOf(cell); });
    if (!touched) return front;
    const auto* piece = PieceOf(touched);
    return piece && RankOf(piece->CachedPosition()) < RankOf(front) ? std::optional(front) : std::nullopt;
}

bool BoardManipulatorComponent::IsMoving(const BoardElementView& view) const {
    return dragged_.Get() == &view || flying_home_.Get() == &view;
}

// Down

bool BoardManipulatorComponent::OnDown(Vec2, Vec2 pos) {
    if (camera_->FingerCount() > 1) {  // a pinch: what has not left its cell stays at home
        if (std::exchange(is_touch_, false) && finger_) LetGo({});
        return true;
    }
    if (finger_) LetGo({});  // nobody told that it lifted
    Tween::Kill(this);
    for (auto& guide : Guides())
        if (guide) guide->OnPress();

    finger_ = camera_->FingerId();
    first_move_ = is_touch_ = true;
    auto view = GetSelectedBoardElementView();
    if (const auto logic = view ? LogicOf(*view) : nullptr; logic && logic->LeavesDragsToPieces()) {
        const auto below = GetSelectedBoardElementView(true);
        if (const auto* piece = PieceOf(below.Get()); piece && CanBeDragged(*piece)) view = below;
    }
    moving_ = MovingCell(pos, view.Get());
    if (moving_) {
        camera_->CameraMove.Lock(*this);
        return true;
    }
    if (!view) return true;
    if (const auto* piece = PieceOf(view.Get())) {
        if (!CanBeDragged(*piece)) return true;
    } else if (const auto logic = LogicOf(*view); !logic || !logic->IsDraggable()) {
        return true;
    }
    pressed_ = view;
    camera_->CameraMove.Lock(*this);
    return true;
}

// Held

bool BoardManipulatorComponent::OnSet(Vec2 startPos, Vec2 pos) {
    if (finger_ != camera_->FingerId() || camera_->FingerCount() > 1) return false;
    if (CellAt(startPos) != CellAt(pos)) is_touch_ = false;
    if (dynamic_cast<PieceBoardElementView*>(dragged_.Get()) && !PieceOf(dragged_.Get())) return LetGo({});  // taken

    const auto there = moving_ ? board_->BoardLogic()->GetPieceAt(*moving_) : nullptr;
    const bool is_seen = !there || there->ActorView();                          // else another one comes in its place
    if (moving_ && is_seen && !board_->BoardLogic()->IsLockedCell(*moving_)) {  // it stands: now it can be had
        moving_.reset();
        if (there && CanBeDragged(*there)) pressed_ = there->ActorView();
    }
    if (!dragged_ && (pressed_ || moving_)) {
        if (moving_ || (pos - startPos).Length() <= DragTreshold) return true;
        BeginDrag(startPos);
    }
    if (!dragged_) return false;

    const Vec2 point = pos + kAboveFinger;
    if (auto* of_piece = dynamic_cast<PieceBoardElementView*>(dragged_.Get())) MoveDragged(*of_piece, point);
    else Place(*dragged_, point);
    return true;
}

void BoardManipulatorComponent::BeginDrag(Vec2 at) {
    const auto view = std::exchange(pressed_, nullptr);
    if (auto* of_piece = dynamic_cast<PieceBoardElementView*>(view.Get())) {
        const auto* piece = PieceOf(of_piece);
        if (!piece || !IsDraggable(*piece)) return;
        // From now on only the finger moves it.
        board_->GetComponent<BoardRenderer>()->StopMoveAnimationsAt(piece->CachedPosition());
        of_piece->OnDragStart(CellAt(at), at);
        HapticFeedback::SelectionPiece();
    } else if (const auto logic = LogicOf(*view)) {
        logic->OnDragStart(*view);
        its_logic_ = logic;
    }
    dragged_ = view;
    drag_start_ = at + kAboveFinger;
    ui_layers_ = std::exchange(Touch::ui_layers, 0);  // the finger goes on over the panels
}

BoardPosition BoardManipulatorComponent::TargetOf(const PieceBoardElementView& view, Vec2 point) const {
    const auto cell = CellAt(point);
    const auto& own = *view.ShownPiece();
    const auto drag = own.GetComponent<DraggablePieceComponent>();
    const auto has_use = [&](BoardPosition at) { return drag && (drag->IsTakenAt(at) || !view.MergesAt(at).empty()); };
    if (has_use(cell)) return cell;
    const auto touched = [&](auto fits) {  // the frontmost one
        std::optional<BoardPosition> front;
        for (auto& below : camera_->GetTouchable()) {
            const auto* piece = below.Get() == &view ? nullptr : PieceOf(below.Get());
            if (!piece || (front && RankOf(*front) > RankOf(piece->CachedPosition()))) continue;
            if (fits(*piece)) front = piece->CachedPosition();
        }
        return front;
    };
    if (const auto use = touched([&](const Piece& piece) { return has_use(piece.CachedPosition()); })) return *use;
    const auto there = board_->BoardLogic()->GetPieceAt(cell);
    if (!there || there.Get() == &own || own.Multicellular()) return cell;
    // Who aims at one of the same kind wants both together, and nothing of what stands behind it.
    const auto like = touched([&](const Piece& piece) {
        return piece.PieceType() == own.PieceType() && drag && drag->IsValidDrag(piece.CachedPosition());
    });
    return like.value_or(cell);
}

// The view hangs at a finger that moves, however slowly, and glides to the middle of the cell under one that rests.
void BoardManipulatorComponent::MoveDragged(PieceBoardElementView& view, Vec2 point) {
    const auto cell = TargetOf(view, point);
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

bool BoardManipulatorComponent::OnUp(Vec2, Vec2 pos) {
    if (finger_ != camera_->FingerId()) return false;
    const bool waits = dragged_ && camera_->FingerCount() > 0;  // for another finger, and falls where it is seen
    return LetGo(waits ? last_point_ : pos + kAboveFinger);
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
    const auto to = !at || !of_piece->ShownPiece() ? CellAt(point)
                    : point == last_point_         ? last_cell_
                                                   : TargetOf(*of_piece, point);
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
        if (const auto worker = piece.GetComponent<BaseWorkerPieceBoardObserver>()) {
            if (worker->Use(to, true)) return;
        } else {
            if (DropOnto(piece, *there, to, from)) return;
            if (there->PieceType() == PieceType::Fog)
                for (auto& guide : Guides())
                    if (guide) guide->OnDropOnFog(piece);
        }
    }
    board_->ActionExecutor()->AddAction(NewDrop(from, to));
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
    if (view && view->ShownPiece())
        board_->GetComponent<BoardRenderer>()->ResetBoardElement(*view, view->ShownPiece()->CachedPosition());
}

void BoardManipulatorComponent::StopDragAnimation(BoardPosition at) {
    if (at == home_) StopAnimation();
}

// Tap

bool BoardManipulatorComponent::OnTap(Vec2, Vec2 pos) {
    if (!std::exchange(is_touch_, false)) return false;
    const auto view = GetSelectedBoardElementView();
    if (view)
        if (const auto logic = LogicOf(*view); logic && logic->OnClick(*view)) return true;
    if (auto* piece = PieceOf(view.Get())) {
        auto* of_piece = static_cast<PieceBoardElementView*>(view.Get());
        const auto cell = piece->CachedPosition();
        of_piece->OnTap(cell, pos);
        const bool explain = of_piece->AvailiableLockTouchMessage() && !board_->PathfindLocker()->HasPath(*piece);
        if (explain) {
            const auto first = FindWhatToClear(*piece);
            for (auto& guide : Guides())
                if (guide) guide->OnOutOfReach(*piece, first);
        }
        for (auto& guide : Guides())
            if (guide && guide->OnTapPiece(*piece)) {
                TellRelease();
                return true;
            }
        const auto reaction = piece->GetComponent<TouchReactionComponent>();
        const bool idle = !reaction || reaction->IsIdle();
        if (!idle && !of_piece->IsMoved()) {
            if (!reaction->Touch(cell)) return false;
            TellRelease();
            return true;
        } else if (idle && !explain) {
            for (auto& guide : Guides())
                if (guide) guide->OnIdleTap(*piece);
        }
    }
    board_->Events().Raise(ClosePieceUI{});
    return false;
}

// The reachable obstacle at the end of the cheapest chain of obstacles that shut the piece in.
Handle<Piece> BoardManipulatorComponent::FindWhatToClear(const Piece& locked) const {
    struct Way {
        std::int64_t cost;
        Handle<Piece> end;
    };
    const auto& paths = *board_->PathfindLocker();
    const auto guides = Guides();
    const auto price_of = [&](const Piece& obstacle) {
        std::optional<int> price;
        for (auto& guide : guides)
            if (!price) price = guide->PriceToClear(obstacle);
        return price;
    };
    std::vector<Way> open;
    std::unordered_set<ObjectId> seen{locked.Id()};
    const auto go_on = [&](const Piece& piece, std::int64_t cost) {
        for (const auto& cell : paths.GetBlockPathPositions(piece)) {
            const auto next = board_->BoardLogic()->GetPieceAt(cell);
            const auto price = next ? price_of(*next) : std::nullopt;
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

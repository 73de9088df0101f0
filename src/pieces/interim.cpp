// Pieces and drops in their simplest form, so that the board can be played before they are there. Every definition is
// weak: the real ones take precedence as soon as they are linked, and this file is to be deleted then.
#include <unordered_map>
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/drops.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "pieces/layer_piece_component.h"
#include "pieces/multicellular_piece_board_observer.h"
#include "pieces/piece_builders.h"
#include "pieces/piece_type.h"
#include "render/board_renderer.h"

#define INTERIM __attribute__((weak))

namespace {
struct InterimDrag : Component<InterimDrag, ECSEntity>, ILockerComponent {
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }
    void OnRegisterEntity(ECSEntity&) override { Add<LockerComponent>(); }
};

struct InterimDrop : IBoardAction {
    InterimDrop(BoardPosition from, BoardPosition to) : from(from), to(to) {}
    BoardPosition from, to;
    bool PerformAction(BoardController& board) override {
        board.RendererContext()->AddAnimationToQueue(New<BoardAnimation>());
        auto& logic = *board.BoardLogic();
        const auto dragged = logic.GetPieceAt(from), there = logic.GetPieceAt(to);
        if (!dragged || from == to || logic.IsLockedCell(to) || (there && !IsDraggable(*there))) return false;
        if (!there || there->PieceType() != dragged->PieceType())
            return logic.MovePieceFromTo(from, to) || logic.SwapPieces(from, to);
        const int type = there->PieceType();
        board.BoardEvents()->RaiseEvent(GameEventsCodes::Match, MatchDescription{type, 2, type + 1, 1, {from, to}});
        logic.RemovePiecesAt({from, to});
        return logic.AddPieceToBoard(to.X, to.Y, board.CreatePieceFromType(type + 1));
    }
};
}  // namespace

INTERIM bool IsDraggable(const Piece& piece) {
    const auto drag = piece.GetComponent<InterimDrag>();
    return drag && !drag->Locker()->IsLocked();
}
INTERIM bool DropOnto(Piece&, Piece&, BoardPosition, BoardPosition) { return false; }
INTERIM std::shared_ptr<IBoardAction> NewDrop(BoardPosition from, BoardPosition to) {
    return New<InterimDrop>(from, to);
}

INTERIM Handle<LayerPieceComponent> Piece::Layer() const { return GetComponent<LayerPieceComponent>(); }
INTERIM Handle<PieceBoardObserversComponent> Piece::Observers() const {
    return GetComponent<PieceBoardObserversComponent>();
}
INTERIM Handle<PathfindLockListenerComponent> Piece::PathfindLockListener() const {
    return GetComponent<PathfindLockListenerComponent>();
}
INTERIM Handle<MulticellularPieceBoardObserver> Piece::Multicellular() const {
    return GetComponent<MulticellularPieceBoardObserver>();
}
INTERIM BoardPosition Piece::CachedPosition() const {
    const auto several = Multicellular();
    return several ? several->RealPosition() : cached_position_;
}
INTERIM bool Piece::IsValidPieceAt(BoardPosition p) const { return context_->BoardLogic()->PieceAt(p) == this; }

INTERIM void PieceBoardObserversComponent::OnRegisterEntity(ECSEntity& piece) {
    context_ = dynamic_cast<Piece*>(&piece);
}
INTERIM void PieceBoardObserversComponent::OnAddToBoard(BoardPosition p) {
    for (std::size_t i = 0; i < observers_.size(); ++i) observers_[i]->OnAddToBoard(p, *context_);
}
INTERIM void PieceBoardObserversComponent::OnMovedFromToStart(BoardPosition from, BoardPosition to) {
    for (std::size_t i = 0; i < observers_.size(); ++i) observers_[i]->OnMovedFromToStart(from, to, *context_);
}
INTERIM void PieceBoardObserversComponent::OnMovedFromToFinish(BoardPosition from, BoardPosition to) {
    for (std::size_t i = 0; i < observers_.size(); ++i) observers_[i]->OnMovedFromToFinish(from, to, *context_);
}
INTERIM void PieceBoardObserversComponent::OnRemoveFromBoard(BoardPosition p) {
    for (std::size_t i = 0; i < observers_.size(); ++i) observers_[i]->OnRemoveFromBoard(p, *context_);
}

INTERIM BoardPosition MulticellularPieceBoardObserver::GetPointInMask(BoardPosition p, BoardPosition offset) const {
    return p.Shifted(offset.X, offset.Y);
}
INTERIM void MulticellularPieceBoardObserver::OnRegisterEntity(ECSEntity&) {}
INTERIM void MulticellularPieceBoardObserver::OnAddToBoard(BoardPosition position, Piece& piece) {
    real_position_ = position;
    for (const auto& offset : mask_) {
        const auto p = GetPointInMask(position, offset);
        piece.Context()->BoardLogic()->AddPieceToBoardSilent(p.X, p.Y, Share(&piece));
    }
}
INTERIM void MulticellularPieceBoardObserver::OnMovedFromToFinish(BoardPosition, BoardPosition to, Piece&) {
    real_position_ = to;
}
INTERIM void MulticellularPieceBoardObserver::OnRemoveFromBoard(BoardPosition, Piece&) {}

INTERIM std::shared_ptr<Piece> GenericPieceBuilder::Build(int type, BoardController& board) const {
    auto piece = New<Piece>(type, Handle<BoardController>(&board));
    piece->Add<LayerPieceComponent>(1);
    piece->Add<PieceBoardObserversComponent>();
    piece->Add<PathfindLockListenerComponent>();
    AddObserver(*piece, New<CachedPiecePositionComponent>());
    return piece;
}
INTERIM void GenericPieceBuilder::AddMatchableComponent(Piece&) const {}
INTERIM std::shared_ptr<Piece> SimplePieceBuilder::Build(int type, BoardController& board) const {
    auto piece = GenericPieceBuilder::Build(type, board);
    piece->Add<InterimDrag>();
    return piece;
}
INTERIM std::shared_ptr<Piece> EmptyPieceBuilder::Build(int type, BoardController& board) const {
    auto piece = New<Piece>(type, Handle<BoardController>(&board));
    piece->Add<LayerPieceComponent>(1);
    piece->Add<PieceBoardObserversComponent>()->RegisterObserver(New<LockCellPieceBoardObserver>());
    return piece;
}
INTERIM PieceBuilders BuildPieceBuilders() {
    PieceBuilders builders{{PieceType::Empty, std::make_shared<EmptyPieceBuilder>()}};
    for (int type = PieceType::A1; type <= PieceType::MM; ++type)
        builders[type] = std::make_shared<SimplePieceBuilder>();
    builders[PieceType::OB1_A] = builders[PieceType::LockedEmpty] = std::make_shared<GenericPieceBuilder>();
    return builders;
}

namespace PieceType {
INTERIM bool Init() { return true; }
INTERIM const PieceTypeDef& GetDefById(int id) {
    static std::unordered_map<int, PieceTypeDef> known;
    auto& def = known[id];
    def.Id = id;
    if (id >= OB1_A && id <= OB12_M) def.Filter = PieceTypeFilter::Obstacle | PieceTypeFilter::Tree;
    return def;
}
INTERIM const std::string& Parse(int) {
    static const std::string none;
    return none;
}
}  // namespace PieceType

#include "pieces/piece_builders.h"
#include "board/area_access_controller.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/layer_piece_component.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "pieces/matchable_piece.h"

std::shared_ptr<Piece> GenericPieceBuilder::Build(int type, BoardController& board) const {
    auto piece = New<Piece>(type, Handle<BoardController>(&board));
    piece->Add<LayerPieceComponent>(BoardLayer::Piece);
    piece->Add<PieceBoardObserversComponent>();
    piece->Add<PathfindLockListenerComponent>();
    AddObserver(*piece, New<CachedPiecePositionComponent>());
    AddMatchableComponent(*piece);
    return piece;
}
void GenericPieceBuilder::AddMatchableComponent(Piece& piece) const { piece.Add<MatchablePieceComponent>(); }

std::shared_ptr<Piece> SimplePieceBuilder::Build(int type, BoardController& board) const {
    auto piece = GenericPieceBuilder::Build(type, board);
    piece->Add<DraggablePieceComponent>();
    return piece;
}

std::shared_ptr<Piece> MulticellularPieceBuilder::Build(int type, BoardController& board) const {
    auto piece = SimplePieceBuilder::Build(type, board);
    const auto footprint = New<MulticellularPieceBoardObserver>(Mask);
    AddObserver(*piece, footprint);
    // Lock merging, since the player can't merge large pieces by a drag.
    if (const auto matchable = piece->GetComponent<MatchablePieceComponent>()) matchable->Locker()->Lock(*footprint);
    return piece;
}

std::shared_ptr<Piece> EmptyPieceBuilder::Build(int type, BoardController& board) const {
    auto piece = New<Piece>(type, Handle<BoardController>(&board));
    piece->Add<LayerPieceComponent>(BoardLayer::Piece);
    piece->Add<PieceBoardObserversComponent>()->RegisterObserver(New<LockCellPieceBoardObserver>());
    return piece;
}

namespace {
// Pieces that can be dragged but not merged: dishes, parcels that need work, fallow beds.
class UnmatchablePieceBuilder : public SimplePieceBuilder {
    void AddMatchableComponent(Piece&) const override {}
};

// Trees, rocks and other obstacles.
class ObstaclePieceBuilder : public GenericPieceBuilder {
public:
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = GenericPieceBuilder::Build(type, board);
        AddObserver(*piece, New<AreaRecalculateObserver>());
        return piece;
    }
};

// True for the three smallest trees of all chains from C on, which are never on a board.
bool IsSprig(const PieceTypeDef& def) {
    const bool longer = def.Branch >= PieceTypeBranch::C && !def.Is(PieceTypeFilter::Event);
    return def.Is(PieceTypeFilter::Tree) && longer && def.Id % 100 < 4;
}

// The kinds of piece builders. KindOf() chooses one for each type: the first condition that is true counts. Features
// replace many of them with their own builders (world/world_pieces.cpp).
enum class Kind { None, Generic, Obstacle, Simple, Large, Unmatchable };
Kind KindOf(const PieceTypeDef& def) {
    using Flag = PieceTypeFilter;
    const int id = def.Id;
    const bool is_pattern = id >= PieceType::Dynamic_A1;  // Only a placeholder in tables, never on a board.
    if (id <= PieceType::Empty || is_pattern || IsSprig(def)) return Kind::None;
    if (def.Is(Flag::Multicellular)) return Kind::Large;
    if (id == PieceType::Generic || id >= PieceType::Fog) return Kind::Generic;  // Ground, fog, mist and enemies.
    if (def.Is(Flag::OrderPiece) || def.Is(Flag::Obstacle | Flag::Mobile)) return Kind::Unmatchable;
    return def.Is(Flag::Obstacle) ? Kind::Obstacle : Kind::Simple;
}
}  // namespace

PieceBuilders BuildPieceBuilders() {
    const auto generic = std::make_shared<GenericPieceBuilder>();
    const auto obstacle = std::make_shared<ObstaclePieceBuilder>();
    const auto simple = std::make_shared<SimplePieceBuilder>();
    const auto large = std::make_shared<MulticellularPieceBuilder>();
    const auto unmatchable = std::make_shared<UnmatchablePieceBuilder>();
    PieceBuilders builders{{PieceType::Empty, std::make_shared<EmptyPieceBuilder>()}};
    for (const int id : PieceType::GetIdsByFilter(PieceTypeFilter::Default)) {
        const Kind kind = KindOf(PieceType::GetDefById(id));
        if (kind == Kind::Generic) builders.emplace(id, generic);
        if (kind == Kind::Obstacle) builders.emplace(id, obstacle);
        if (kind == Kind::Simple) builders.emplace(id, simple);
        if (kind == Kind::Large) builders.emplace(id, large);
        if (kind == Kind::Unmatchable) builders.emplace(id, unmatchable);
    }
    return builders;
}

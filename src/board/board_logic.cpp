#include "board/board_logic.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/empty_cells_finder.h"
#include "board/layer_piece_component.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/piece_board_observer.h"
#include "board/piece_flyer.h"
#include "board/piece_ids.h"
#include "board/piece_positions_cache.h"

namespace {
int LayerOf(const Piece& piece) {
    const auto layer = piece.Layer();
    return layer ? layer->Index : BoardLayer::Piece;
}

// Returns the cells that the piece covers with this anchor, on its own layer.
std::vector<BoardPosition> Footprint(const Piece& piece, BoardPosition anchor) {
    return piece.FootprintAt(anchor.SetZ(LayerOf(piece)));
}

template <class... A>
void NotifyObservers(const Piece& piece, void (PieceBoardObserversComponent::*what)(A...), A... a) {
    if (auto observers = piece.Observers()) (*observers.*what)(a...);
}
}  // namespace

Handle<EmptyCellsFinderComponent> BoardLogicComponent::EmptyCellsFinder() const {
    return GetComponent<EmptyCellsFinderComponent>();
}
Handle<PiecePositionsCacheComponent> BoardLogicComponent::PositionsCache() const {
    return GetComponent<PiecePositionsCacheComponent>();
}
Handle<PieceFlyerComponent> BoardLogicComponent::PieceFlyer() const { return GetComponent<PieceFlyerComponent>(); }

void BoardLogicComponent::OnRegisterEntity(ECSEntity& board) { context_ = dynamic_cast<BoardController*>(&board); }

void BoardLogicComponent::OnUnRegisterEntity(ECSEntity&) {
    for (auto& [position, piece] : BoardEntities())
        if (piece) UnregisterRecursive(*piece, nullptr);
}

void BoardLogicComponent::Init(int width, int height, int depth) {
    width_ = width;
    height_ = height;
    depth_ = depth;
    ClearBoard();
}

void BoardLogicComponent::ClearBoard() {
    cells_ = std::vector<Cell>(static_cast<std::size_t>(width_ * height_ * depth_));
}

const BoardLogicComponent::Cell* BoardLogicComponent::At(BoardPosition p) const {
    if (!IsPointValid(p) || p.Z < 0 || p.Z >= depth_) return nullptr;
    return &cells_[static_cast<std::size_t>((p.Z * width_ + p.X) * height_ + p.Y)];
}

Piece* BoardLogicComponent::PieceAt(BoardPosition p) const {
    const auto* cell = At(p);
    return cell ? cell->piece.get() : nullptr;
}

int BoardLogicComponent::GetElementTypeAt(BoardPosition p) const {
    const auto* cell = At(p);
    return cell ? cell->type : kOutside;
}

std::vector<std::pair<BoardPosition, Handle<Piece>>> BoardLogicComponent::BoardEntities() const {
    std::vector<std::pair<BoardPosition, Handle<Piece>>> all;
    for (int z = 0; z < depth_; ++z)
        for (int x = 0; x < width_; ++x)
            for (int y = 0; y < height_; ++y)
                if (auto* piece = PieceAt({x, y, z})) all.push_back({{x, y, z}, piece});
    return all;
}

bool BoardLogicComponent::IsLockedCell(BoardPosition p) const {
    const auto* cell = At(p);
    return cell && cell->lockers.IsLocked();
}
bool BoardLogicComponent::IsLockedCell(BoardPosition p, const std::vector<std::type_index>& ignoredByTypes) const {
    const auto* cell = At(p);
    return cell && cell->lockers.IsLocked(ignoredByTypes);
}
void BoardLogicComponent::LockCell(BoardPosition p, const Object& locker) {
    if (auto* cell = At(p)) cell->lockers.Lock(locker);
}
void BoardLogicComponent::UnlockCell(BoardPosition p, const Object& locker) {
    if (auto* cell = At(p)) cell->lockers.Unlock(locker);
}
void BoardLogicComponent::LockCells(const std::vector<BoardPosition>& positions, const Object& locker) {
    for (const auto& p : positions) LockCell(p, locker);
}
void BoardLogicComponent::UnlockCells(const std::vector<BoardPosition>& positions, const Object& locker) {
    for (const auto& p : positions) UnlockCell(p, locker);
}

bool BoardLogicComponent::IsUnlockedFromTo(BoardPosition from, BoardPosition to) const {
    for (; from != to; from = from.NextTo(to))
        if (IsLockedCell(from)) return false;
    return !IsLockedCell(to);
}

bool BoardLogicComponent::Put(int x, int y, const std::shared_ptr<Piece>& piece) {
    if (!piece) return false;
    const BoardPosition p{x, y, LayerOf(*piece)};
    auto* cell = At(p);
    if (!cell || cell->piece) return false;
    cell->type = piece->PieceType();
    cell->piece = piece;
    piece->SetCachedPosition(p);
    return true;
}

bool BoardLogicComponent::AddPieceToBoardSilent(int x, int y, const std::shared_ptr<Piece>& piece) {
    return Put(x, y, piece);
}

bool BoardLogicComponent::AddPieceToBoard(int x, int y, const std::shared_ptr<Piece>& piece) {
    if (!piece) return false;
    // All cells of the piece must be free, unless it is a fog: a fog takes only those that are free.
    if (piece->PieceType() != PieceType::Fog)
        for (const auto& p : Footprint(*piece, {x, y, 0}))
            if (const auto* cell = At(p); !cell || cell->piece) return false;
    if (!Put(x, y, piece)) return false;
    NotifyObservers(*piece, &PieceBoardObserversComponent::OnAddToBoard, BoardPosition{x, y, LayerOf(*piece)});
    if (auto flyer = PieceFlyer()) {
        flyer->UpdateQuestsAboutPieces(*piece);
        flyer->FlyToCodex(*piece, x, y, "Codex");
    }
    if (context_) context_->Events().Raise(PieceAdded{piece->PieceType()});
    return true;
}

bool BoardLogicComponent::RemovePieceFromBoardSilent(BoardPosition p) {
    auto* cell = At(p);
    if (!cell || !cell->piece) return false;
    cell->piece = nullptr;
    cell->type = kRemoved;
    return true;
}

std::shared_ptr<Piece> BoardLogicComponent::RemoveAndGetPieceFromBoard(BoardPosition p) {
    const auto* cell = At(p);
    if (!cell || !cell->piece) return nullptr;
    const auto piece = cell->piece;
    if (const auto anchor = piece->CachedPosition(); PieceAt(anchor) == piece.get()) p = anchor;
    for (const auto& covered : Footprint(*piece, p))
        if (PieceAt(covered) == piece.get()) RemovePieceFromBoardSilent(covered);
    // Set the position here, because CachedPosition() must still work when the components have been removed.
    piece->SetCachedPosition(p);
    NotifyObservers(*piece, &PieceBoardObserversComponent::OnRemoveFromBoard, p);
    UnregisterRecursive(*piece, nullptr);
    if (context_) context_->Events().Raise(PieceRemoved{piece->PieceType()});
    return piece;
}

bool BoardLogicComponent::RemovePiecesAt(const std::vector<BoardPosition>& positions) {
    bool all = true;
    for (const auto& p : positions) all = RemovePieceAt(p) && all;
    return all;
}

bool BoardLogicComponent::MovePieceFromTo(BoardPosition from, BoardPosition to) {
    const auto* cell = At(from);
    if (!cell || !cell->piece) return false;
    const auto piece = cell->piece;
    if (piece->Multicellular()) from = piece->CachedPosition();
    const auto old_cells = Footprint(*piece, from), new_cells = Footprint(*piece, to);
    const bool room = std::all_of(new_cells.begin(), new_cells.end(), [&](BoardPosition p) {
        const auto* there = At(p);
        return there && (!there->piece || (there->piece == piece && piece->Multicellular()));
    });
    if (!room) return false;

    NotifyObservers(*piece, &PieceBoardObserversComponent::OnMovedFromToStart, from, to);
    for (const auto& p : old_cells) RemovePieceFromBoardSilent(p);
    for (const auto& p : new_cells) Put(p.X, p.Y, piece);
    NotifyObservers(*piece, &PieceBoardObserversComponent::OnMovedFromToFinish, from, to);
    return true;
}

bool BoardLogicComponent::SwapPieces(BoardPosition from, BoardPosition to) {
    const auto* a = At(from);
    const auto* b = At(to);
    if (!a || !b || !a->piece || !b->piece) return false;
    const auto first = a->piece, second = b->piece;
    if (LayerOf(*first) != LayerOf(*second) || first->Multicellular() || second->Multicellular()) return false;

    NotifyObservers(*first, &PieceBoardObserversComponent::OnMovedFromToStart, from, to);
    NotifyObservers(*second, &PieceBoardObserversComponent::OnMovedFromToStart, to, from);
    RemovePieceFromBoardSilent(from);
    RemovePieceFromBoardSilent(to);
    Put(to.X, to.Y, first);
    Put(from.X, from.Y, second);
    NotifyObservers(*first, &PieceBoardObserversComponent::OnMovedFromToFinish, from, to);
    NotifyObservers(*second, &PieceBoardObserversComponent::OnMovedFromToFinish, to, from);
    return true;
}

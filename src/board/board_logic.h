// The model of the board: which piece stands where, and which cells are locked. The only place where pieces are put on,
// moved on and taken off the board. It owns them; who needs a piece after its removal shares it.
//
// A piece that covers several cells stands in each of them. What can't be done is refused, answers so and changes
// nothing. Locks never stop these calls: callers ask for them first.
// The features that search, match and count hang on it as components.
#pragma once
#include "board/lockers.h"
#include "board/piece.h"
#include "core/board_position.h"

class BoardController;
class EmptyCellsFinderComponent;
class PieceFlyerComponent;
class PiecePositionsCacheComponent;

class BoardLogicComponent : public Component<BoardLogicComponent, ECSEntity> {
public:
    // What GetElementTypeAt answers besides the type of the piece that was put there last.
    static constexpr int kFresh = 0, kRemoved = -1, kOutside = -100;

    void Init(int width, int height, int depth);
    int Width() const { return width_; }
    int Height() const { return height_; }
    Handle<BoardController> Board() const { return context_; }

    Handle<EmptyCellsFinderComponent> EmptyCellsFinder() const;
    Handle<PiecePositionsCacheComponent> PositionsCache() const;
    Handle<PieceFlyerComponent> PieceFlyer() const;

    // Questions. A position off the board is empty and unlocked.
    bool IsPointValid(BoardPosition p) const { return p.IsValidFor(width_, height_); }  // whatever its layer
    bool IsEmpty(BoardPosition p) const { return !PieceAt(p); }
    Handle<Piece> GetPieceAt(BoardPosition p) const { return PieceAt(p); }
    Piece* PieceAt(BoardPosition p) const;  // the same for searches over many cells
    int GetElementTypeAt(BoardPosition p) const;
    std::vector<std::pair<BoardPosition, Handle<Piece>>> BoardEntities() const;  // all pieces, cell by cell

    // Locks. Who locked cells unlocks them, as often as it locked.
    bool IsLockedCell(BoardPosition p) const;
    bool IsLockedCell(BoardPosition p, const std::vector<std::type_index>& ignoredByTypes) const;
    void LockCell(BoardPosition p, const Object& locker);
    void UnlockCell(BoardPosition p, const Object& locker);
    void LockCells(const std::vector<BoardPosition>& positions, const Object& locker);
    void UnlockCells(const std::vector<BoardPosition>& positions, const Object& locker);
    bool IsUnlockedFromTo(BoardPosition from, BoardPosition to) const;  // every cell on the way, both ends too

    // With observers and events. The layer is the piece's own.
    bool AddPieceToBoard(int x, int y, const std::shared_ptr<Piece>& piece);
    std::shared_ptr<Piece> RemoveAndGetPieceFromBoard(BoardPosition p);  // by any of its cells
    bool RemovePieceAt(BoardPosition p) { return RemoveAndGetPieceFromBoard(p) != nullptr; }
    bool RemovePiecesAt(const std::vector<BoardPosition>& positions);  // all that can be; whether that was all

    // With observers only.
    bool MovePieceFromTo(BoardPosition from, BoardPosition to);
    bool SwapPieces(BoardPosition from, BoardPosition to);

    // Unheard by anybody, one cell only.
    bool AddPieceToBoardSilent(int x, int y, const std::shared_ptr<Piece>& piece);
    bool RemovePieceFromBoardSilent(BoardPosition p);

    void ClearBoard();  // as after Init; tells nobody

    void OnRegisterEntity(ECSEntity& board) override;
    void OnUnRegisterEntity(ECSEntity& board) override;

private:
    struct Cell {
        int type = kFresh;
        std::shared_ptr<Piece> piece;
        Lockers lockers;
    };
    const Cell* At(BoardPosition p) const;  // none off the board
    Cell* At(BoardPosition p) { return const_cast<Cell*>(std::as_const(*this).At(p)); }

    bool Put(int x, int y, const std::shared_ptr<Piece>& piece);

    Handle<BoardController> context_;
    int width_ = 0, height_ = 0, depth_ = 0;
    std::vector<Cell> cells_;
};

// The model of the board: the piece in each cell, and the locked cells. Pieces are added, moved and removed only here.
// The board owns them; to use a piece after its removal, keep a shared_ptr.
//
// A piece that covers several cells is stored in each of them. Calls that aren't possible return false or null and
// change nothing. Locked cells don't prevent any call: callers check IsLockedCell() first. Components of this entity
// search, match and count pieces.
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
    // Special results of GetElementTypeAt(). kFresh: the cell has never had a piece. kRemoved: its piece was removed.
    // kOutside: the cell is off the board.
    static constexpr int kFresh = 0, kRemoved = -1, kOutside = -100;

    void Init(int width, int height, int depth);
    int Width() const { return width_; }
    int Height() const { return height_; }
    Handle<BoardController> Board() const { return context_; }

    Handle<EmptyCellsFinderComponent> EmptyCellsFinder() const;
    Handle<PiecePositionsCacheComponent> PositionsCache() const;
    Handle<PieceFlyerComponent> PieceFlyer() const;

    // Queries. Cells off the board count as empty and unlocked.
    bool IsPointValid(BoardPosition p) const { return p.IsValidFor(width_, height_); }  // Ignores the layer.
    bool IsEmpty(BoardPosition p) const { return !PieceAt(p); }
    Handle<Piece> GetPieceAt(BoardPosition p) const { return PieceAt(p); }
    Piece* PieceAt(BoardPosition p) const;  // Faster than GetPieceAt.
    int GetElementTypeAt(BoardPosition p) const;
    // All pieces, by cell. A piece that covers several cells is listed for each of them.
    std::vector<std::pair<BoardPosition, Handle<Piece>>> BoardEntities() const;

    // Locks are counted: an object must unlock a cell as often as it has locked it.
    bool IsLockedCell(BoardPosition p) const;
    bool IsLockedCell(BoardPosition p, const std::vector<std::type_index>& ignoredByTypes) const;
    void LockCell(BoardPosition p, const Object& locker);
    void UnlockCell(BoardPosition p, const Object& locker);
    void LockCells(const std::vector<BoardPosition>& positions, const Object& locker);
    void UnlockCells(const std::vector<BoardPosition>& positions, const Object& locker);
    // True if no cell on the way from `from` to `to` is locked, including these two. The way goes diagonally first,
    // then straight.
    bool IsUnlockedFromTo(BoardPosition from, BoardPosition to) const;

    // The next four functions notify the piece's observers and raise the event PieceAdded or PieceRemoved. A new piece
    // is put on its own layer.
    bool AddPieceToBoard(int x, int y, const std::shared_ptr<Piece>& piece);
    std::shared_ptr<Piece> RemoveAndGetPieceFromBoard(BoardPosition p);  // `p`: any cell of the piece.
    bool RemovePieceAt(BoardPosition p) { return RemoveAndGetPieceFromBoard(p) != nullptr; }
    bool RemovePiecesAt(const std::vector<BoardPosition>& positions);  // False if any cell had no piece.

    // The next two functions notify the observers of the moved pieces, but raise neither PieceAdded nor PieceRemoved.
    bool MovePieceFromTo(BoardPosition from, BoardPosition to);
    bool SwapPieces(BoardPosition from, BoardPosition to);

    // The next two functions change a single cell, without any notification.
    bool AddPieceToBoardSilent(int x, int y, const std::shared_ptr<Piece>& piece);
    bool RemovePieceFromBoardSilent(BoardPosition p);

    void ClearBoard();  // Removes all pieces and locks, without notifications.

    void OnRegisterEntity(ECSEntity& board) override;
    void OnUnRegisterEntity(ECSEntity& board) override;

private:
    struct Cell {
        int type = kFresh;
        std::shared_ptr<Piece> piece;
        Lockers lockers;
    };
    const Cell* At(BoardPosition p) const;  // Null if off the board.
    Cell* At(BoardPosition p) { return const_cast<Cell*>(std::as_const(*this).At(p)); }

    bool Put(int x, int y, const std::shared_ptr<Piece>& piece);

    Handle<BoardController> context_;
    int width_ = 0, height_ = 0, depth_ = 0;
    std::vector<Cell> cells_;
};

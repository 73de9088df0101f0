// Finds out which pieces the player can reach. A piece without a path to the reachable ground is closed: it looks
// locked, and the player can't drag, merge or use it. Connected cells with closed pieces form a region, which opens as
// a whole. Pieces that were never tested count as reachable.
#pragma once
#include <functional>
#include <optional>
#include <unordered_map>
#include "board/pathfinder.h"
#include "board/piece.h"
#include "board/piece_board_observer.h"

// Connected cells and the pieces on them. Cells that are locked or under fog aren't part of a region.
class PathfindRegion {
public:
    explicit PathfindRegion(BoardController& board);

    bool Contains(BoardPosition position) const;
    void AddPosition(BoardPosition position);  // Also adds the piece in this cell.
    void RemovePosition(BoardPosition position);
    // Tests again whether a path leads to the region, and returns the result. Tests only the first piece, because all
    // others are connected to it.
    bool RecalculateState();

    std::vector<Handle<Piece>> RegionPieces() const;
    // The cells of the pieces that block the way, found by RecalculateState().
    const Cells& BlockPathPieces() const { return blockers_; }

private:
    Handle<BoardController> board_;
    Cells positions_;
    std::vector<Handle<Piece>> pieces_;
    Cells blockers_;
};

class PathfindLockerComponent : public Component<PathfindLockerComponent> {
public:
    bool HasPath(const Piece& piece) const { return !blocked_.contains(piece.Id()); }
    // The cells of the pieces that block the way. Empty if `piece` is reachable.
    Cells GetBlockPathPositions(const Piece& piece) const;
    // Returns the obstacle that the player should clear first to reach a closed piece on the cheapest way. Null if
    // there is none. `price` returns empty for obstacles that can't be cleared.
    using PriceToClear = std::function<std::optional<int>(const Piece& obstacle)>;
    Handle<Piece> FindWhatToClear(const Piece& closed, const PriceToClear& price) const;

    // Tests which pieces of an area the player can reach. Call when all of them are on the board.
    void OnAddComplete(const Cells& spawnArea);
    // Closes the pieces of an area, even those with a path, until OnAddComplete() tests them.
    void Close(const Cells& area);
    // Tests whether the player can reach a new fog. Does nothing for other pieces: OnAddComplete() tests those.
    void RecalcCacheOnPieceAdded(Piece& piece);
    void ForceRecalculatePath(Piece& piece);  // Tests whether the player can reach this piece, whatever its type.
    // Tests closed regions again. Call when a fog or tree has left the board, or when the player has bought an island.
    // `cells`: the cells of that fog or island. For an island, pass the type Fog.
    void RecalcCacheOnPieceRemoved(int pieceType, const Cells& cells = {});
    void RemoveFromCache(const Piece& piece);
    // Closes the piece if its cell is in a closed region. CachedPiecePositionComponent calls this for each new piece.
    void CloseOnClosedGround(Piece& piece);

    // Pieces of the type LockedEmpty cover unreachable ground. Returns those that have become reachable since the last
    // call, the latest first. The caller removes them.
    std::vector<Handle<Piece>> CollectUnlockedEmptyCells();
    // The closed regions that contain this cell.
    std::vector<std::shared_ptr<PathfindRegion>> GetRegionsByPosition(BoardPosition position) const;

    void OnRegisterEntity(ECSEntity& board) override;

private:
    void OpenPiece(Piece& piece);
    void ClosePiece(Piece& piece, const Cells& blockers);
    void OpenRegion(const PathfindRegion& region);
    void Test(Piece& piece);
    void RecalculateRegions();
    void OpenFogsAround(const Cells& cells);
    std::vector<std::shared_ptr<PathfindRegion>> GetRegionsByPositions(const Cells& area) const;

    Handle<BoardController> context_;
    std::unordered_map<ObjectId, Cells> blocked_;  // Closed pieces, and the cells that block their way.
    std::vector<std::shared_ptr<PathfindRegion>> regions_;
    std::vector<Handle<Piece>> unlocked_empty_;
};

// Component of each piece. Stores whether a path leads to the piece. When a path opens, quests and the Book of Things
// are notified of the piece.
class PathfindLockListenerComponent : public Component<PathfindLockListenerComponent> {
public:
    bool IsHasPath() const { return has_path_; }
    void UpdatePathState(bool isHasPath);

    Signal<bool> OnToggleLock;  // True: the piece was closed. False: it is reachable again.
    Signal<> OnOutOfReach;      // Raised each time the piece is closed, even if it was closed already.

    void OnRegisterEntity(ECSEntity& piece) override;

private:
    Handle<Piece> context_;
    bool has_path_ = true;
};

// Keeps the cell of an Empty piece locked. Empty pieces fill cells that can't be used, such as water and scenery.
class LockCellPieceBoardObserver : public Component<LockCellPieceBoardObserver>, public IPieceBoardObserver {
public:
    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;
};

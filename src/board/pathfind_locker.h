// Which pieces can the player reach? One that no path joins to the reachable ground is closed: it can't be dragged,
// merged, worked or tapped, and looks locked. Closed pieces that share a pocket form a region, and open together as
// soon as one of them finds a path. A piece that was never tested counts as reachable.
#pragma once
#include <functional>
#include <optional>
#include <unordered_map>
#include "board/pathfinder.h"
#include "board/piece.h"
#include "board/piece_board_observer.h"

// Cells that hang together, without fog or locks that close a way, and the pieces on them.
class PathfindRegion {
public:
    explicit PathfindRegion(BoardController& board);

    bool Contains(BoardPosition position) const;
    void AddPosition(BoardPosition position);  // with the piece that stands there
    void RemovePosition(BoardPosition position);
    bool RecalculateState();  // whether its first piece has a path

    std::vector<Handle<Piece>> RegionPieces() const;
    const Cells& BlockPathPieces() const { return blockers_; }  // found by the last test

private:
    Handle<BoardController> board_;
    Cells positions_;
    std::vector<Handle<Piece>> pieces_;
    Cells blockers_;
};

class PathfindLockerComponent : public Component<PathfindLockerComponent> {
public:
    bool HasPath(const Piece& piece) const { return !blocked_.contains(piece.Id()); }
    Cells GetBlockPathPositions(const Piece& piece) const;  // what closed it; empty for a reachable piece
    // The reachable obstacle at the end of the cheapest chain of obstacles that shut the piece in. One without a price
    // can't be cleared.
    using PriceToClear = std::function<std::optional<int>(const Piece& obstacle)>;
    Handle<Piece> FindWhatToClear(const Piece& closed, const PriceToClear& price) const;

    void OnAddComplete(const Cells& spawnArea);  // the pieces of this area have just been set up
    void Close(const Cells& area);               // whatever path leads there, until it is set up anew
    void RecalcCacheOnPieceAdded(Piece& piece);  // tests a fog; other pieces come with their area
    void ForceRecalculatePath(Piece& piece);     // tests any piece
    // A fog, an obstacle or a piece that the player removed has left the board; `cells`: those that a fog covered.
    void RecalcCacheOnPieceRemoved(int pieceType, const Cells& cells = {});
    void RemoveFromCache(const Piece& piece);
    void CloseOnClosedGround(Piece& piece);  // it has taken a place there: another's, as a rule

    // Locked ground that became reachable since the last call, the latest first.
    std::vector<Handle<Piece>> CollectUnlockedEmptyCells();
    // For who replaces a piece inside a region: take its cell out, and add it again afterwards.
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
    std::unordered_map<ObjectId, Cells> blocked_;  // the closed pieces
    std::vector<std::shared_ptr<PathfindRegion>> regions_;
    std::vector<Handle<Piece>> unlocked_empty_;
};

// On every piece: knows whether a path leads to it, and tells quests and codex when one opens.
class PathfindLockListenerComponent : public Component<PathfindLockListenerComponent> {
public:
    bool IsHasPath() const { return has_path_; }
    void UpdatePathState(bool isHasPath);

    Signal<bool> OnToggleLock;  // the piece is closed, or open again
    Signal<> OnOutOfReach;      // each time that no path was found

    void OnRegisterEntity(ECSEntity& piece) override;

private:
    Handle<Piece> context_;
    bool has_path_ = true;
};

// Keeps the cell of an empty piece locked while it stands there: water, scenery and gaps.
class LockCellPieceBoardObserver : public Component<LockCellPieceBoardObserver>, public IPieceBoardObserver {
public:
    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;
};

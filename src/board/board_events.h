// Board events, for example for quests, hints and the tutorial. Each event is a struct with its own data:
//
//     board.Events().On<ChestOpened>().Connect(this, &Quest::OnChest);  // void OnChest(const ChestOpened& event)
//     board.Events().Raise(ChestOpened{chest});
//
// Raise() calls all listeners before it returns, the last connected one first. Connections end with their owner.
// Features can define events of their own: any struct works.
#pragma once
#include <map>
#include <memory>
#include <typeindex>
#include "core/board_position.h"
#include "engine/base/signal.h"

class MarketItem;
class Order;
class Piece;
struct FogDef;

// Events about pieces. `PieceType` is the type of the piece.
struct PieceAdded {
    int PieceType;
};
struct PieceRemoved {
    int PieceType;
};
struct PiecePositionChanged {  // A piece of this type was added, moved or removed.
    int PieceType;
};
struct PieceViewAdded {  // The piece has a view now.
    int PieceType;
    BoardPosition Position;
};
struct PieceReached {  // The player can now reach this piece: it is new, or a path has opened.
    int PieceType;
};
// The player has a piece of this type for the first time on this island. Raised before the type is added to the save.
struct TryUnlockItem {
    int PieceType;
};
// A seed of any crop has left the board, or a bed of a retired crop. A crop is retired after a quest has asked the
// player to give it up, see quests/retired_crops.h. That quest counts this event.
struct ProductConverted {
    int PieceType;
};
struct RegionsChanged {};  // Cells that the player couldn't reach may have become reachable.

struct PiecesMatched {  // Raised before a merge, while all its pieces are still on the board.
    int SourcePieceType = 0, SourcePiecesCount = 0;
    int CreatedPieceType = 0, CreatedPiecesCount = 0;
    std::vector<BoardPosition> SourcePiecePositions;
    BoardPosition To = {};  // The cell of the last created piece.
    // How many of the created pieces aren't new, but left over. A merge of four, for example, makes one new piece and
    // returns one.
    int LeftPiecesCount = 0;
};
// A merge or another piece has produced this piece. Its cell is locked until the piece has landed.
struct PieceThrown {
    Handle<Piece> Thrown;
};
// The player has dropped a piece without merging it, although they may have wanted to. `HintNum`: the explanation that
// the player may need.
struct WrongMerge {
    enum Hint { UnlikeItems, TapOnlyItems, TwoItems, HolderItems } HintNum;
    Handle<Piece> About;
};

// Actions of the player. The components of the piece have the details.
struct ChestUnlocked {  // The player has opened the chest. Its pieces come out next.
    Handle<Piece> Chest;
};
struct ChestOpened {  // All pieces have come out of the chest.
    Handle<Piece> Chest;
};
struct ObstacleKilled {  // The last step of work on a tree or the like is done.
    Handle<Piece> Obstacle;
};
struct MineUsed {
    Handle<Piece> Mine;
};
struct MonumentUsed {
    Handle<Piece> Monument;
};
struct WorkStepDone {  // A step of work on a piece has begun, or a bed has grown its next harvest.
    Handle<Piece> Storage;
};
struct BuildingFinished {
    int PieceType;  // The type of the building, not of its site.
    BoardPosition Position;
};
// The rewards stored in this piece have been thrown onto the board. If there wasn't room for all, the others are still
// in the piece.
struct RewardsDropped {
    Handle<Piece> Store;
};

struct WorkerUsed {};  // A builder has finished a job.
struct FogTapped {
    Handle<Piece> Fog;
};
struct FogCleared {
    std::shared_ptr<const FogDef> Fog;
};
struct OrderCompleted {
    Handle<Order> Completed;
};
struct MarketItemPurchased {
    Handle<MarketItem> Item;
};
struct PieceBubbleOpened {
    Handle<Piece> Above;
};
struct ClosePieceUI {  // Request to close all bubbles, except that of the piece in `Keep`.
    BoardPosition Keep = BoardPosition::Default;
};

class BoardEvents {
public:
    template <class Event>
    using Told = Signal<const Event&>;

    template <class Event>
    Told<Event>& On() {
        auto& signal = signals_[typeid(Event)];
        if (!signal) signal = std::make_shared<Told<Event>>(CallOrder::LastAdded);
        return *static_cast<Told<Event>*>(signal.get());
    }
    template <class Event>
    void Raise(const Event& event) {
        if (const auto signal = signals_.find(typeid(Event)); signal != signals_.end())
            (*static_cast<Told<Event>*>(signal->second.get()))(event);
    }

private:
    std::map<std::type_index, std::shared_ptr<void>> signals_;
};

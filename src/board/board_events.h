// What happened on the board, told to whoever listens: quests, events, hints, the tutorial. Each event is a type of its
// own, with all there is to know about it:
//
//     board.Events().On<ChestOpened>().Connect(this, &Quest::OnChest);  // void OnChest(const ChestOpened& event)
//     board.Events().Raise(ChestOpened{chest});
//
// Its listeners are called the last added first, inside the call that raises it, and end with their owner.
// A feature may tell of more: any type is an event as soon as somebody raises it.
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

// Pieces, by their type.
struct PieceAdded {  // to the board
    int PieceType;
};
struct PieceRemoved {
    int PieceType;
};
struct PiecePositionChanged {  // one of them came, went or moved
    int PieceType;
};
struct PieceViewAdded {  // it can be seen now
    int PieceType;
    BoardPosition Position;
};
struct PieceBuilt {  // one that a quest is about was made, or came within reach
    int PieceType;
};
struct TryUnlockItem {  // the first of its type, about to be recorded
    int PieceType;
};
struct ProductConverted {
    int PieceType;
};
struct RegionsChanged {};  // ground may have come within reach

struct PiecesMatched {  // about to merge: all still stand there
    int SourcePieceType = 0, SourcePiecesCount = 0;
    int CreatedPieceType = 0, CreatedPiecesCount = 0;
    std::vector<BoardPosition> SourcePiecePositions;
    BoardPosition To = {};    // where the last of them will stand
    int LeftPiecesCount = 0;  // of those created: there was one too many
};
struct PieceThrown {  // a merge or another piece has made it; it flies to its cell, which is locked until it is there
    Handle<Piece> Thrown;
};
struct WrongMerge {  // a drop that merged nothing, though the player may have meant it to
    enum Hint { UnlikeItems, TapOnlyItems, TwoItems, HolderItems } HintNum;
    Handle<Piece> About;
};

// What the player did to a piece. What there is to know about its work, its life or its rewards hangs on the piece.
struct ChestUnlocked {  // what it holds will jump out, as far as there is room
    Handle<Piece> Chest;
};
struct ChestOpened {  // and all is out
    Handle<Piece> Chest;
};
struct ObstacleKilled {  // worked off
    Handle<Piece> Obstacle;
};
struct MineUsed {
    Handle<Piece> Mine;
};
struct MonumentUsed {
    Handle<Piece> Monument;
};
struct StorageDamaged {  // one step of work on whatever takes several
    Handle<Piece> Storage;
};
struct BuildingFinished {
    int PieceType;  // that it has become
    BoardPosition Position;
};
struct RewardsDropped {
    Handle<Piece> Store;
};

// Others.
struct WorkerUsed {};  // he is back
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
struct ClosePieceUI {  // bubbles close, but for that of the piece in this cell
    BoardPosition Keep = BoardPosition::Default;
};

class BoardEvents {
public:
    template <class Event>
    using Told = Signal<const Event&>;

    template <class Event>
    Told<Event>& On() {
        auto& told = told_[typeid(Event)];
        if (!told) told = std::make_shared<Told<Event>>(CallOrder::LastAdded);
        return *static_cast<Told<Event>*>(told.get());
    }
    template <class Event>
    void Raise(const Event& event) {
        if (const auto told = told_.find(typeid(Event)); told != told_.end())
            (*static_cast<Told<Event>*>(told->second.get()))(event);
    }

private:
    std::map<std::type_index, std::shared_ptr<void>> told_;
};

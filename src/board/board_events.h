// What happened on the board, told to whoever listens: quests, events, hints, the tutorial.
// Listeners of a code are called the last added first, inside the call that raises it, and end with their owner:
//     board.BoardEvents()->On(GameEventsCodes::Match).Connect(this, &Quest::OnMatch);
#pragma once
#include <map>
#include <variant>
#include "board/board_position.h"
#include "core/entity.h"
#include "pieces/piece.h"

enum class GameEventsCodes {    // what comes with it
    ClosePieceUI = 100,         // who asks for it, the cell or the piece that may keep its bubble, or nothing
    ChangePiecePosition = 110,  // piece type
    AddPieceToBoard = 120,      // piece type
    RemovePieceToBoard = 130,   // piece type
    AddPieceView = 140,         // PieceViewed
    PieceBubbleOpened = 150,    // the piece
    FogTap = 200,               // the fog piece
    RecalculateRegions = 250,   // type of the removed piece, or -1
    PieceBuilded = 1000,        // piece type
    Match = 1001,               // MatchDescription
    OpenChest = 1002,           // the chest
    ClearFog = 1003,            // the definition of the fog
    WorkerUsed = 1004,          // the logic of the workers
    ObstacleKilled = 1005,      // the life of the obstacle
    MineUsed = 1006,            // the life of the mine
    StorageDamage = 1007,       // the life of the storage or workplace
    OrderCompleted = 1008,      // the order
    PurchaseInMarket = 1009,    // the definition of the item
    ProductConverted = 1010,    // piece type
    MonumentUsed = 1011,        // the monument
    RewardsStoreDrop = 1012,    // the rewards store of the piece
    WrongMerge = 1013,          // MicroTutorialEvent
    WorkerStart = 1014,         // the state of the building
    TryUnlockItem = 1015,       // piece type
};

struct PieceViewed {
    int PieceType;
    BoardPosition Position;
};

// A merge that took place.
struct MatchDescription {
    int SourcePieceType = 0, SourcePiecesCount = 0;
    int CreatedPieceType = 0, CreatedPiecesCount = 0;
    std::vector<BoardPosition> SourcePiecePositions;
};

// A drop that merged nothing, though the player may have meant it to.
struct MicroTutorialEvent {
    enum Hint { UnlikeItems, TapOnlyItems, TwoItems, HolderItems } HintNum;
    Handle<Piece> About;
};

using BoardEventContext = std::variant<std::monostate, int, BoardPosition, Handle<Piece>, Handle<Object>, PieceViewed,
                                       MatchDescription, MicroTutorialEvent>;

class BoardEventsComponent : public Component<BoardEventsComponent> {
public:
    using Event = Signal<const BoardEventContext&>;
    Event& On(GameEventsCodes code) { return events_.try_emplace(code, Order::LastAdded).first->second; }
    void RaiseEvent(GameEventsCodes code, const BoardEventContext& context = {}) {
        if (auto event = events_.find(code); event != events_.end()) event->second(context);
    }

private:
    std::map<GameEventsCodes, Event> events_;
};

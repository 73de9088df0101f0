// The board: an entity that carries everything board-wide as a component. Assembled in app/board_assembly.h.
// Reached by all code through first_board.h. Its own parts have look-ups below, those of other rooms
// are found by their class: board.GetComponent<BoardRenderer>(). Each answers none where a board lacks that part.
#pragma once
#include <map>
#include "board/board_events.h"
#include "board/piece_builder.h"
#include "core/entity.h"
#include "core/service.h"

class ActionExecuteComponent;
class AreaAccessControllerComponent;
class BoardDefinitionComponent;
class BoardLogicComponent;
class BoardRandomComponent;
class PathfinderComponent;
class PathfindLockerComponent;
class SessionBoardStateComponent;

class BoardController : public Component<BoardController, ECSEntity> {
public:
    Handle<ActionExecuteComponent> ActionExecutor() const;
    Handle<AreaAccessControllerComponent> AreaAccessController() const;
    Handle<BoardDefinitionComponent> BoardDef() const;
    Handle<BoardLogicComponent> BoardLogic() const;
    Handle<PathfinderComponent> Pathfinder() const;
    Handle<PathfindLockerComponent> PathfindLocker() const;
    Handle<BoardRandomComponent> Random() const;
    Handle<SessionBoardStateComponent> Session() const;

    BoardEvents& Events() { return events_; }

    void Init(PieceBuilders builders) { builders_ = std::move(builders); }
    void CreateBoard();                                         // an empty one, of the size in its definition
    std::shared_ptr<Piece> CreatePieceFromType(int pieceType);  // none for a type without a builder

private:
    PieceBuilders builders_;
    BoardEvents events_;
};

// The boards by their ids. 0 is the board that the player sees.
class BoardManager : public Object {
public:
    void RegisterBoard(const std::shared_ptr<BoardController>& board, int id);  // a taken id keeps its board
    void UnRegisterBoard(BoardController& board);                               // under every id
    Handle<BoardController> GetBoardById(int id) const;
    Handle<BoardController> FirstBoard() const { return GetBoardById(0); }
    void Cleanup();

private:
    std::map<int, std::shared_ptr<BoardController>> boards_;
};
class BoardService : public QvService<BoardManager> {};

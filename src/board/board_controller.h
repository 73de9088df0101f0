// The board is an entity: everything that exists once per board is one of its components. app/board_assembly.h creates
// the board, and first_board.h gives access to it. Components of this module have getters below; find others by class,
// as in board.GetComponent<BoardRenderer>(). All getters return null if the board has no such component.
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
    void CreateBoard();                                         // Creates empty cells. BoardDef() has the size.
    std::shared_ptr<Piece> CreatePieceFromType(int pieceType);  // Null if the type has no builder.

private:
    PieceBuilders builders_;
    BoardEvents events_;
};

// All boards, by id. Id 0 is the board that the player sees.
class BoardManager : public Object {
public:
    void RegisterBoard(const std::shared_ptr<BoardController>& board, int id);  // Ignored if the id is in use.
    void UnRegisterBoard(BoardController& board);                               // Removes the board under all its ids.
    Handle<BoardController> GetBoardById(int id) const;
    Handle<BoardController> FirstBoard() const { return GetBoardById(0); }
    void Cleanup();

private:
    std::map<int, std::shared_ptr<BoardController>> boards_;
};
class BoardService : public QvService<BoardManager> {};

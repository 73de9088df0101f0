#include "board/board_controller.h"
#include "board/area_access_controller.h"
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/board_random.h"
#include "board/board_states.h"
#include "board/pathfind_locker.h"

Handle<ActionExecuteComponent> BoardController::ActionExecutor() const {
    return GetComponent<ActionExecuteComponent>();
}
Handle<AreaAccessControllerComponent> BoardController::AreaAccessController() const {
    return GetComponent<AreaAccessControllerComponent>();
}
Handle<BoardDefinitionComponent> BoardController::BoardDef() const { return GetComponent<BoardDefinitionComponent>(); }
Handle<BoardLogicComponent> BoardController::BoardLogic() const { return GetComponent<BoardLogicComponent>(); }
Handle<PathfinderComponent> BoardController::Pathfinder() const { return GetComponent<PathfinderComponent>(); }
Handle<PathfindLockerComponent> BoardController::PathfindLocker() const {
    return GetComponent<PathfindLockerComponent>();
}
Handle<BoardRandomComponent> BoardController::Random() const { return GetComponent<BoardRandomComponent>(); }
Handle<SessionBoardStateComponent> BoardController::Session() const {
    return GetComponent<SessionBoardStateComponent>();
}

void BoardController::CreateBoard() {
    const auto definition = BoardDef();
    BoardLogic()->Init(definition->Width, definition->Height, definition->Depth);
}

std::shared_ptr<Piece> BoardController::CreatePieceFromType(int pieceType) {
    const auto builder = builders_.find(pieceType);
    return builder == builders_.end() ? nullptr : builder->second->Build(pieceType, *this);
}

void BoardManager::RegisterBoard(const std::shared_ptr<BoardController>& board, int id) {
    boards_.try_emplace(id, board);
}

void BoardManager::UnRegisterBoard(BoardController& board) {
    const auto keep = Share(&board);
    if (std::erase_if(boards_, [&](auto& entry) { return entry.second == keep; }) > 0)
        ECSEntity::UnregisterRecursive(board, nullptr);
}

Handle<BoardController> BoardManager::GetBoardById(int id) const {
    const auto board = boards_.find(id);
    return board == boards_.end() ? nullptr : Handle<BoardController>(board->second);
}

void BoardManager::Cleanup() {
    while (!boards_.empty()) UnRegisterBoard(*boards_.rbegin()->second);
}

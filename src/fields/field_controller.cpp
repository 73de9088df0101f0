#include "fields/field_controller.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "fields/area_access_controller.h"
#include "fields/field_data_manager.h"
#include "merge/basic_actions.h"
#include "pieces/piece_flyer.h"
#include "pieces/piece_type.h"
#include "render/board_renderer.h"
#include "render/board_tiles.h"
#include "render/camera_manipulator.h"
#include "views/animations/spawn_animations.h"

void FieldControllerComponent::OnRegisterEntity(ECSEntity& board) {
    context_ = dynamic_cast<BoardController*>(&board);
    LockCellsByLayout();
    context_->BoardLogic()->PieceFlyer()->Locker.Lock(*context_);
    context_->BoardDef()->ViewCamera->CameraMove.Lock(*context_);
    CreateNewField();
    context_->ActionExecutor()->AddAction(New<CallbackAction>(Later<BoardController&>(this, [this](BoardController&) { Finish(); })));
}

void FieldControllerComponent::LockCellsByLayout() {
    const auto field = GameData<FieldDataManager>();
    const auto& logic = context_->BoardLogic();
    const auto lock = [&](int x, int y) { logic->AddPieceToBoard(x, y, context_->CreatePieceFromType(PieceType::Empty)); };
    for (int x = 0; x < logic->Width(); ++x)
        for (int y = 0; y < logic->Height(); ++y) {
            const auto tile = BoardTiles::GetDefs().find(field->GetTileId(x, y));
            if (tile == BoardTiles::GetDefs().end() || tile->second.IsLock) lock(x, y);
        }
    for (const auto& cell : field->Fogged()) lock(cell.X, cell.Y);
}

void FieldControllerComponent::CreateNewField() {
    for (const auto& [type, cells] : GameData<FieldDataManager>()->BoardPieces())
        context_->ActionExecutor()->AddAction(New<FillBoardAction>(type, cells));
}

void FieldControllerComponent::Finish() {
    const auto logic = context_->BoardLogic();
    const auto locker = context_->PathfindLocker();
    context_->AreaAccessController()->FullRecalculate();
    const auto all = BoardPosition::GetRect({0, 0, BoardLayer::Piece}, logic->Width(), logic->Height());
    CellSet laid(logic->Width(), logic->Height());
    for (const auto& cell : all)
        if (logic->IsEmpty(cell)) {
            laid.Add(cell);
            logic->AddPieceToBoard(cell.X, cell.Y, context_->CreatePieceFromType(PieceType::LockedEmpty));
        }
    locker->OnAddComplete(all);
    for (const auto& ground : locker->CollectUnlockedEmptyCells()) {
        const auto cell = ground->CachedPosition();
        if (!locker->HasPath(*ground))
            context_->RendererContext()->AddAnimationToQueue(New<SpawnPieceAtAnimation>(Share(ground.Get()), cell));
        else if (laid.Has(cell)) logic->RemovePieceAt(cell);
    }
    logic->PieceFlyer()->Locker.Unlock(*context_);
    context_->BoardDef()->ViewCamera->CameraMove.Unlock(*context_);
}

#include "fields/field_controller.h"
#include "board/area_access_controller.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/pathfind_locker.h"
#include "board/piece_flyer.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "economy/workers.h"
#include "fields/covered_cells.h"
#include "fields/field_data_manager.h"
#include "fields/field_def.h"
#include "fields/mists_data_manager.h"
#include "merge/basic_actions.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"
#include "render/board_renderer.h"
#include "render/board_tiles.h"
#include "views/animations/spawn_animations.h"

void FieldControllerComponent::OnRegisterEntity(ECSEntity& board) {
    context_ = dynamic_cast<BoardController*>(&board);
    const auto profile = ProfileService::Current()->CurrentProfile();
    // Pieces that hold lamplight add it to this balance again as they come.
    CurrencyHelper::Spend({std::string(Currency::ManaFake), CurrencyHelper::Balance(Currency::ManaFake)});

    LockCellsByLayout();
    context_->BoardLogic()->PieceFlyer()->Locker.Lock(*context_);
    context_->BoardDef()->ViewCamera->CameraMove.Lock(*context_);
    const auto save = profile->Field()->GetComponent<FieldDefComponent>();
    if (save->Pieces) LoadFieldFromSave(*save);
    else CreateNewField(*save);
    context_->ActionExecutor()->AddAction(
        New<CallbackAction>(Later<BoardController&>(this, &FieldControllerComponent::SetUp)));
}

void FieldControllerComponent::LockCell(BoardPosition cell) {
    context_->BoardLogic()->AddPieceToBoard(cell.X, cell.Y, context_->CreatePieceFromType(PieceType::Empty));
}
void FieldControllerComponent::LockCellsByLayout() {
    const auto& logic = *context_->BoardLogic();
    const auto field = GameData<FieldDataManager>();
    const auto covered = CoveredCells(logic.Width(), logic.Height());  // until they can be opened
    for (const auto& cell : BoardPosition::GetRect(BoardPosition::Zero, logic.Width(), logic.Height()))
        if (covered.Has(cell) || BoardTiles::GetDefs().at(field->GetTileId(cell.X, cell.Y)).IsLock) LockCell(cell);
}

void FieldControllerComponent::LoadFieldFromSave(FieldDefComponent& fieldDef) {
    auto pieces = *fieldDef.Pieces;
    std::ranges::stable_sort(pieces, std::ranges::greater(), &PieceSaveItem::Id);
    for (auto& item : pieces) {
        if (item.Id != PieceType::Mist && context_->CreatePieceFromType(item.Id)) {
            const auto fill = New<FillBoardAction>(item.Id, std::move(item.Positions));
            context_->ActionExecutor()->PerformAction(fill);
            if (!fill->Refused.empty()) fieldDef.Aside.push_back({{}, item.Id, std::move(fill->Refused)});
            continue;
        }
        for (const auto& cell : item.Positions) LockCell(cell);
        fieldDef.Aside.push_back(std::move(item));
    }
}
void FieldControllerComponent::CreateNewField(FieldDefComponent& fieldDef) {
    for (const auto& [type, cells] : GameData<FieldDataManager>()->BoardPieces())
        context_->ActionExecutor()->AddAction(New<FillBoardAction>(type, cells));
    PieceSaveItem mists{{}, PieceType::Mist, {}};  // saved as pieces, though nobody can open them yet
    for (const auto& mist : GameData<MistsDataManager>()->Mists()) mists.Positions.push_back(mist.Position);
    if (!mists.Positions.empty()) fieldDef.Aside.push_back(std::move(mists));
}

void FieldControllerComponent::SetUp(BoardController& board) {
    board.AreaAccessController()->FullRecalculate();
    CoverClosedGround(board);
    const auto workers = board.GetComponent<WorkersComponent>();
    if (workers && GameData<FieldDataManager>()->Settings().Name == GameFieldNames::MAIN_FIELD_NAME)
        workers->ReturnLosses();
    board.BoardLogic()->PieceFlyer()->Locker.Unlock(board);
    board.BoardDef()->ViewCamera->CameraMove.Unlock(board);
}

// Lays locked ground on every free cell, and takes it away again where a path leads.
void FieldControllerComponent::CoverClosedGround(BoardController& board) {
    auto& logic = *board.BoardLogic();
    auto& paths = *board.PathfindLocker();
    const auto all = BoardPosition::GetRect({0, 0, BoardLayer::Piece}, logic.Width(), logic.Height());
    CellSet laid(logic.Width(), logic.Height());
    for (const auto& cell : all)
        if (logic.IsEmpty(cell) &&
            logic.AddPieceToBoard(cell.X, cell.Y, board.CreatePieceFromType(PieceType::LockedEmpty)))
            laid.Add(cell);
    paths.OnAddComplete(all);
    for (const auto& ground : paths.CollectUnlockedEmptyCells()) {
        const auto cell = ground->CachedPosition();
        if (!paths.HasPath(*ground))
            board.RendererContext()->AddAnimationToQueue(New<SpawnPieceAtAnimation>(Share(ground.Get()), cell));
        else if (laid.Has(cell)) logic.RemovePieceAt(cell);
    }
}

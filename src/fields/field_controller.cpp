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
#include "fields/fog_outline.h"
#include "fields/fogs_data_manager.h"
#include "fields/fogs_on_board.h"
#include "fields/mists_data_manager.h"
#include "merge/basic_actions.h"
#include "profile/saved_part.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "render/board_renderer.h"
#include "render/board_tiles.h"
#include "views/animations/spawn_animations.h"

void FieldControllerComponent::OnRegisterEntity(ECSEntity& board) {
    context_ = dynamic_cast<BoardController*>(&board);
    context_->Add<FogsOnBoard>();
    context_->Add<FogOutline>();
    const auto profile = ProfileService::Current()->CurrentProfile();
    // ManaFake counts the lamplight in pieces on the board. Reset it: the pieces add their amounts again when they are
    // placed.
    CurrencyHelper::Spend({Currency::ManaFake, CurrencyHelper::Balance(Currency::ManaFake)});

    LockCellsByLayout();
    context_->BoardLogic()->PieceFlyer()->Locker.Lock(*context_);
    context_->BoardDef()->ViewCamera->CameraMove.Lock(*context_);
    const auto save = profile->Field()->GetComponent<FieldDefComponent>();
    is_first_ = !save->Pieces;
    if (is_first_) CreateNewField();
    else LoadFieldFromSave(*save);
    context_->ActionExecutor()->AddAction(
        New<CallbackAction>(Later<BoardController&>(this, &FieldControllerComponent::SetUp)));
}

void FieldControllerComponent::LockCell(BoardPosition cell) {
    context_->BoardLogic()->AddPieceToBoard(cell.X, cell.Y, context_->CreatePieceFromType(PieceType::Empty));
}
void FieldControllerComponent::LockCellsByLayout() {
    const auto& logic = *context_->BoardLogic();
    const auto field = GameData<FieldDataManager>();
    CellSet closed(logic.Width(), logic.Height());
    for (const auto& cell : CellsNotYetForSale()) closed.Add(cell);
    for (const auto& cell : BoardPosition::GetRect(BoardPosition::Zero, logic.Width(), logic.Height()))
        if (closed.Has(cell) || BoardTiles::GetDefs().at(field->GetTileId(cell.X, cell.Y)).IsLock) LockCell(cell);
}

void FieldControllerComponent::LoadFieldFromSave(FieldDefComponent& fieldDef) {
    const auto& logic = *context_->BoardLogic();
    CellSet fogs(logic.Width(), logic.Height());
    for (const auto& [center, fog] : GameData<FogsDataManager>()->VisibleFogPositions())
        for (const auto& cell : fog->Positions) fogs.Add(cell);

    // Saved pieces whose cells aren't free in this version of the map. They go to an air ship.
    std::vector<CurrencyPair> displaced;
    auto pieces = *fieldDef.Pieces;
    std::ranges::stable_sort(pieces, std::ranges::greater(), &PieceSaveItem::Id);
    for (auto& item : pieces) {
        // Skip locked ground: CoverClosedGround() adds it again.
        if (item.Id == PieceType::LockedEmpty) continue;
        if (context_->CreatePieceFromType(item.Id)) {
            const auto under_fog = std::erase_if(item.Positions, [&](auto& cell) { return fogs.Has(cell); });
            const auto fill = New<FillBoardAction>(item.Id, std::move(item.Positions));
            context_->ActionExecutor()->PerformAction(fill);
            const auto amount = static_cast<int>(under_fog + fill->Refused.size());
            if (amount > 0 && item.Id != PieceType::Mist && !PieceType::Is(item.Id, PieceTypeFilter::Tree))
                displaced.push_back({PieceType::Parse(item.Id), amount});
            continue;
        }
        for (const auto& cell : item.Positions) LockCell(cell);
        fieldDef.UnknownPieces.push_back(std::move(item));
    }
    if (const auto ships = PieceRewardsService::Current(); ships && !displaced.empty()) ships->Keep(displaced);
}
void FieldControllerComponent::CreateNewField() {
    for (const auto& [type, cells] : GameData<FieldDataManager>()->BoardPieces())
        context_->ActionExecutor()->AddAction(New<FillBoardAction>(type, cells));
    std::vector<BoardPosition> mists;
    for (const auto& mist : GameData<MistsDataManager>()->Mists()) mists.push_back(mist.Position);
    context_->ActionExecutor()->AddAction(New<FillBoardAction>(PieceType::Mist, std::move(mists)));
}

namespace {
// On a new island, marks the pieces that the player can reach as found in the Book of Things. They bring no gift.
void WriteIntoBook(const BoardController& board) {
    const auto book = GameData<CodexDataManager>();
    const auto& logic = *board.BoardLogic();
    const auto within_reach = [&](BoardPosition cell) {
        const auto* piece = logic.PieceAt(cell = cell.SetZ(BoardLayer::Piece));
        return piece && !logic.IsLockedCell(cell) && board.PathfindLocker()->HasPath(*piece);
    };
    if (!book) return;
    for (const auto& [type, cells] : GameData<FieldDataManager>()->BoardPieces())
        if (std::ranges::any_of(cells, within_reach)) book->UnlockPiece(type, false);
}
}  // namespace

void FieldControllerComponent::SetUp(BoardController& board) {
    const auto notify_parts = [&](SetUpStage stage) {
        for (const auto& part : board.GetComponentsBy<ISetUpPart>()) part->OnSetUp(stage, board, is_first_);
    };
    notify_parts(SetUpStage::Placed);
    board.AreaAccessController()->FullRecalculate();
    notify_parts(SetUpStage::Reached);
    CoverClosedGround(board);
    notify_parts(SetUpStage::Covered);
    if (is_first_) WriteIntoBook(board);
    board.BoardLogic()->PieceFlyer()->Locker.Unlock(board);
    board.BoardDef()->ViewCamera->CameraMove.Unlock(board);
    notify_parts(SetUpStage::Free);
    const auto workers = board.GetComponent<WorkersComponent>();
    if (workers && GameData<FieldDataManager>()->Settings().Name == GameFieldNames::MAIN_FIELD_NAME)
        workers->ReturnLosses();
    notify_parts(SetUpStage::Ready);
    Saved<FieldDefComponent>()->ForgetUntaken();
}

// Adds locked ground to all free cells, then removes it where the player can reach it.
void FieldControllerComponent::CoverClosedGround(BoardController& board) {
    auto& logic = *board.BoardLogic();
    auto& paths = *board.PathfindLocker();
    const auto all = BoardPosition::GetRect({0, 0, BoardLayer::Piece}, logic.Width(), logic.Height());
    std::vector<BoardPosition> laid;
    for (const auto& cell : all)
        if (logic.IsEmpty(cell) &&
            logic.AddPieceToBoard(cell.X, cell.Y, board.CreatePieceFromType(PieceType::LockedEmpty)))
            laid.push_back(cell);
    paths.OnAddComplete(all);
    for (const auto& ground : paths.CollectUnlockedEmptyCells())
        if (paths.HasPath(*ground)) logic.RemovePieceAt(ground->CachedPosition());
    for (const auto& cell : laid)
        if (const auto ground = logic.GetPieceAt(cell))
            board.GetComponent<BoardRenderer>()->AddAnimationToQueue(
                New<SpawnPieceAtAnimation>(Share(ground.Get()), cell));
}

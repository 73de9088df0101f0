#include "app/board_assembly.h"
#include "board/area_access_controller.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/board_random.h"
#include "board/board_states.h"
#include "board/camera_manipulator.h"
#include "board/empty_cells_finder.h"
#include "board/load_silence.h"
#include "board/pathfind_locker.h"
#include "board/piece_flyer.h"
#include "board/piece_positions_cache.h"
#include "core/data_mapper.h"
#include "engine/scene/scene.h"
#include "events/seasonal_pieces.h"
#include "fields/covered_cells.h"
#include "fields/field_data_manager.h"
#include "fields/opened_ground.h"
#include "merge/board_manipulator.h"
#include "merge/broom.h"
#include "merge/drag_and_check_match_action.h"
#include "merge/match_progress.h"
#include "merge/merge_variants.h"
#include "merge/modification_pieces_action.h"
#include "merge/new_piece.h"
#include "merge/scatter_actions.h"
#include "pieces/field_finder.h"
#include "pieces/match_definition.h"
#include "render/board_renderer.h"
#include "render/board_tiles.h"
#include "render/custom_touchables.h"
#include "trade/customer.h"
#include "trade/dish.h"
#include "tutorial/tutorial.h"
#include "views/cell_hints.h"
#include "views/open_question.h"
#include "views/view_definition.h"
#include "world/buildings/parts.h"
#include "world/mines/mine.h"
#include "world/neighbours/enemy.h"
#include "world/treasures/portraits.h"
#include "world/world_pieces.h"

PieceBuilders BuildAllPieceBuilders() {
    auto builders = BuildWorldPieceBuilders();
    AddCustomers(builders);
    AddDishes(builders);
    AddSeasonalPieces(builders);
    return builders;
}

OrderedMap<int, std::string> LoadElementsResources() {
    auto elements = ResourceConfigDataMapper("configs/elementsResources.data").LoadData<OrderedMap<int, std::string>>();
    if (!elements) LogBook::Error(elements.error());
    return elements ? *std::move(elements) : OrderedMap<int, std::string>();
}

namespace {
CellSet SceneryOf(const FieldDataManager& field) {
    CellSet scenery(field.LayoutW(), field.LayoutH());
    for (const auto& cell : BoardPosition::GetRect(BoardPosition::Zero, field.LayoutW(), field.LayoutH())) {
        const int tile = field.GetTileId(cell.X, cell.Y);
        if (tile != BoardTiles::WATER_TILE_ID && BoardTiles::GetDefs().at(tile).IsLock) scenery.Add(cell);
    }
    return scenery;
}
}  // namespace

BoardController& AssembleBoard(CameraManipulator& camera, PieceBuilders builders) {
    const auto owned = New<BoardController>();
    auto& board = *owned;
    BoardService::Current()->RegisterBoard(owned, 0);
    board.Init(std::move(builders));

    auto& definition = *board.Add<BoardDefinitionComponent>();
    definition.ViewCamera = &camera;
    board.Add<LoadSilenceComponent>();
    board.Add<ActionExecuteComponent>();

    const auto logic = New<BoardLogicComponent>();
    logic->Add<PiecePositionsCacheComponent>();
    logic->Add<MatchDefinitionComponent>();
    auto& fields = *logic->Add<FieldFinderComponent>();
    fields.Drops = {typeid(DragAndCheckMatchAction)};
    fields.Landings = {typeid(DragAndCheckMatchAction), typeid(ModificationPiecesAction), typeid(ScatterPiecesAction),
                       typeid(EjectionPieceAction), typeid(ReproductionPieceAction)};
    auto& merges = *logic->Add<MatchActionBuilderComponent>();
    RegisterMatchActionBuilders(merges);
    merges.RegisterBuilder(New<MineMatchActionBuilder>());
    merges.RegisterBuilder(New<PortraitMatchActionBuilder>());
    logic->Add<PieceFlyerComponent>();
    logic->Add<EmptyCellsFinderComponent>();
    logic->Add<PartPiecesLogicComponent>();
    logic->Add<CellHintsComponent>();
    logic->Add<CustomTouchableBoardObjectLogicComponent>();
    board.RegisterComponent(logic);

    board.Add<MatchProgressComponent>();
    board.Add<PathfindLockerComponent>();
    board.Add<AreaAccessControllerComponent>()->Anchors = AlwaysReachableCells();
    board.Add<OpenedGroundComponent>();
    board.Add<BoardRandomComponent>();
    auto& renderer = *board.Add<BoardRenderer>();
    const auto manipulator = New<BoardManipulatorComponent>();
    manipulator->Add<LockerComponent>();
    board.RegisterComponent(manipulator);
    board.Add<BroomComponent>();
    board.Add<OpenQuestion>();
    board.Add<NewPieceComponent>();
    auto& ignored_lockers = board.Add<PathfinderComponent>()->IgnoredLockers = fields.Landings;
    ignored_lockers.insert(ignored_lockers.end(), {typeid(TutorialLogicComponent), typeid(AreaLockCrossComponent)});
    board.Add<SessionBoardStateComponent>(SessionBoardStateType::Processing);
    board.Add<TutorialLogicComponent>();

    logic->EmptyCellsFinder()->IsHidden = [&renderer, &board](BoardPosition cell) {
        return renderer.Hides(cell) || ViewDefinitionComponent::HidesBehindPanel(board, cell);
    };
    renderer.Init(LoadElementsResources(), *Scene::Add("_BoardRenderer"));
    // Null in tests without an island: the board then has no ground.
    const auto field = GameData<FieldDataManager>();
    definition.Scenery = field ? SceneryOf(*field) : CellSet(definition.Width, definition.Height);
    if (field) renderer.GenerateField(field->Settings().Name, field->LayoutData(), field->Settings().Addons);
    else renderer.GenerateField("main", {});
    board.CreateBoard();
    if (field) {
        const auto& start = field->Settings();
        camera.SetClampRegion(Rect{start.CameraClampX, start.CameraClampY, start.CameraClampX + start.CameraClampWidth,
                                   start.CameraClampY + start.CameraClampHeight});
        camera.SetPosition(
            definition.GetSectorCenterWorldPosition(start.CameraStartPositionByX, start.CameraStartPositionByY).Flat());
    }
    return board;
}

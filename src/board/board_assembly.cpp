#include "board/board_assembly.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/board_manipulator.h"
#include "board/board_random.h"
#include "board/board_states.h"
#include "board/empty_cells_finder.h"
#include "board/load_silence.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "engine/scene/scene.h"
#include "fields/area_access_controller.h"
#include "fields/field_data_manager.h"
#include "merge/field_finder.h"
#include "merge/match_definition.h"
#include "merge/match_progress.h"
#include "merge/merge_variants.h"
#include "pieces/piece_flyer.h"
#include "render/board_renderer.h"
#include "render/board_tiles.h"

namespace {
OrderedMap<int, std::string> LoadElementsResources() {
    auto elements = ResourceConfigDataMapper("configs/elementsResources.data").LoadData<OrderedMap<int, std::string>>();
    if (!elements) LogBook::Error(elements.error());
    return elements ? *std::move(elements) : OrderedMap<int, std::string>();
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
    board.Add<BoardEventsComponent>();

    const auto logic = New<BoardLogicComponent>();
    logic->Add<PiecePositionsCacheComponent>();
    logic->Add<MatchDefinitionComponent>();
    logic->Add<FieldFinderComponent>();
    RegisterMatchActionBuilders(*logic->Add<MatchActionBuilderComponent>());
    logic->Add<PieceFlyerComponent>();
    logic->Add<EmptyCellsFinderComponent>();
    board.RegisterComponent(logic);

    board.Add<MatchProgressComponent>();
    board.Add<PathfindLockerComponent>();
    board.Add<AreaAccessControllerComponent>();
    board.Add<BoardRandomComponent>();
    auto& renderer = *board.Add<BoardRenderer>();
    const auto manipulator = New<BoardManipulatorComponent>();
    manipulator->Add<LockerComponent>();
    board.RegisterComponent(manipulator);
    board.Add<PathfinderComponent>();
    board.Add<SessionBoardStateComponent>(SessionBoardStateType::Processing);

    renderer.Init(LoadElementsResources(), *Scene::Add("_BoardRenderer"));
    const auto field = GameData<FieldDataManager>();
    const int width = definition.Width, height = definition.Height;
    definition.Scenery = CellSet(width, height);
    for (int x = 0; field && x < width; ++x)
        for (int y = 0; y < height; ++y) {
            const auto tile = BoardTiles::GetDefs().find(field->GetTileId(x, y));
            const bool step = tile != BoardTiles::GetDefs().end() && tile->second.IsHeightDifference;
            if (step && tile->first != BoardTiles::WATER_TILE_ID) definition.Scenery.Add({x, y, 0});
        }
    definition.SectorsGridView = &(field ? renderer.GenerateField(field->Name(), field->Layout().Tiles) : renderer.GenerateField("main", {}));
    board.CreateBoard();
    return board;
}

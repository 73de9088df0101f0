#include "fields/covered_cells.h"
#include "board/board_definition.h"
#include "fields/fogs_data_manager.h"
#include "fields/islands_data_manager.h"
#include "fields/mists_data_manager.h"

CellSet CoveredCells(int width, int height) {
    CellSet covered(width, height);
    const auto cover = [&](const std::vector<BoardPosition>& cells) {
        for (const auto& cell : cells) covered.Add(cell);
    };
    if (const auto fogs = GameData<FogsDataManager>())
        for (const auto& [center, fog] : fogs->VisibleFogPositions()) cover(fog->Positions);
    if (const auto mists = GameData<MistsDataManager>())
        for (const auto& mist : mists->Mists())
            if (mists->IsOnBoard(mist)) covered.Add(mist.Position);
    cover(CellsNotYetForSale());
    return covered;
}

std::vector<BoardPosition> AlwaysReachableCells() {
    std::vector<BoardPosition> anchors;
    if (const auto islands = GameData<IslandsDataManager>())
        for (const auto& island : islands->Islands())
            if (island.IsActive) anchors.push_back(BoardPosition::GetCenter(island.Positions).SetZ(BoardLayer::Piece));
    const auto mists = GameData<MistsDataManager>();
    if (mists && !mists->Mists().empty()) anchors.push_back(mists->Mists().front().Position.SetZ(BoardLayer::Piece));
    return anchors;
}

std::vector<BoardPosition> CellsNotYetForSale() {
    std::vector<BoardPosition> cells;
    if (const auto islands = GameData<IslandsDataManager>())
        for (const auto& island : islands->Islands())
            if (islands->GetState(island) == IslandState::Fog)
                cells.insert(cells.end(), island.Positions.begin(), island.Positions.end());
    return cells;
}

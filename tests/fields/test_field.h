// Loads a real island for a test, from a profile. TestFieldData has only the island's tables, TestField also the board
// with its pieces:
//
//   const TestField game(DefaultProfileBuilder::Create());
//   EXPECT_EQ(game.TypeAt(26, 14), PieceType::Fog);
#pragma once
#include "board/board_actions.h"
#include "board/piece_positions_cache.h"
#include "economy/workers.h"
#include "fields/covered_cells.h"
#include "fields/field_controller.h"
#include "fields/field_data_manager.h"
#include "fields/fogs_data_manager.h"
#include "fields/islands_data_manager.h"
#include "fields/mists_data_manager.h"
#include "pieces/pieces_data_manager.h"
#include "profile/fresh_profile.h"
#include "profile/profile_manager.h"
#include "support/test_board.h"
#include "world/garden/obstacles.h"
#include "world/mines/mine.h"
#include "world/treasures/chest.h"

struct TestFieldData {
    explicit TestFieldData(std::shared_ptr<UserProfile> profile) {
        PieceType::Init();
        ContentService::SetManager(New<ContentManager>());
        ContentService::Current()->AddBundleToSearch("res_" + profile->NextFieldName());
        ProfileService::SetManager(New<ProfileManager>(saved, profile));
        const auto hub = New<GameDataManager>();
        GameDataService::SetManager(hub);
        hub->Profile = profile;
        hub->Add<MatchDefinitionComponent>();
        hub->Add<PiecesDataManager>();
        hub->Add<FieldDataManager>();
        hub->Add<FogsDataManager>();
        hub->Add<IslandsDataManager>();
        hub->Add<MistsDataManager>();
        hub->Add<ObstaclesDataManager>();
        hub->Add<ChestsDataManager>();
        hub->Add<PiecesMineDataManager>();
    }
    std::shared_ptr<BsonStringDataMapper> saved = std::make_shared<BsonStringDataMapper>();
};

template <class... Managers>  // `Managers`: further tables that the test needs.
struct TestTables : TestFieldData {
    explicit TestTables(std::shared_ptr<UserProfile> profile) : TestFieldData(std::move(profile)) {
        (GameDataService::Current()->Add<Managers>(), ...);
    }
};

template <class Data>
struct TestFieldWith : Data, TestBoard {
    explicit TestFieldWith(std::shared_ptr<UserProfile> profile) : Data(profile) {
        board->Add<WorkersComponent>();
        board->Add<FieldControllerComponent>();
        board->ActionExecutor()->PerformStep();
        profile->SetAllowDataCollect(true);
    }
    std::shared_ptr<UserProfile> SaveAndLoad() const {
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
        return *ReadProfile(this->saved->Data());
    }
    std::vector<BoardPosition> CellsOf(int type) const {
        return Logic().PositionsCache()->GetPiecePositionsByType(type);
    }
};
using TestField = TestFieldWith<TestFieldData>;

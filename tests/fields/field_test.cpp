#include <fmt/format.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "board/piece_flyer.h"
#include "core/currency.h"
#include "engine/base/json.h"
#include "fields/field_def.h"
#include "fields/fog_changes.h"
#include "fields/test_field.h"
#include "profile/air_ships.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "world/sky/air_ships.h"

namespace {
using testing::ElementsAre;
using testing::UnorderedElementsAre;
using enum PieceType::Id;

FieldDefComponent& SaveOf(UserProfile& profile) { return *profile.Field()->GetComponent<FieldDefComponent>(); }

// Saves a piece as worked on up to step 3, although its type has no work to do.
struct Worked : Component<Worked>, ISavedPart {
    void SaveTo(FieldDefComponent& save) const override {
        LifeSaveItem item;
        item.Position = dynamic_cast<const Piece*>(Entity())->CachedPosition();
        item.Step = 3;
        save.Lives.Add(item);
    }
};

TEST(Field, IsTheSameAfterSavingAndLoading) {
    std::shared_ptr<UserProfile> profile = DefaultProfileBuilder::Create();
    std::string left;
    {
        const TestField game(profile);
        EXPECT_THAT(game.CellsOf(NPC_A1), ElementsAre(game.At(19, 12), game.At(19, 13), game.At(19, 14)));
        EXPECT_EQ(game.TypeAt(26, 14), Fog);
        EXPECT_EQ(game.TypeAt(0, 0), Empty) << "water";
        EXPECT_EQ(game.TypeAt(20, 12), None);
        ASSERT_TRUE(game.Logic().MovePieceFromTo(game.At(19, 12), game.At(20, 12)));
        game.Logic().GetPieceAt(game.At(20, 12))->Add<Worked>();
        left = game.Picture();
        profile = game.SaveAndLoad();
    }
    auto& save = SaveOf(*profile);
    ASSERT_TRUE(save.Pieces);
    EXPECT_THAT(*save.Pieces, testing::Each(testing::Field(&PieceSaveItem::Id, testing::Ne(Empty))));
    EXPECT_TRUE(std::ranges::is_sorted(*save.Pieces, std::ranges::greater(), &PieceSaveItem::Id));
    EXPECT_EQ(save.Lives.Take({20, 12, 1}).value_or(LifeSaveItem()).Step, 3);
    EXPECT_FALSE(save.Lives.Take({20, 12, 1})) << "only once";

    const TestField again(profile);
    EXPECT_EQ(again.Picture(), left);
    EXPECT_FALSE(again.board->BoardLogic()->PieceFlyer()->Locker.IsLocked());
    EXPECT_FALSE(again.hand->CameraMove.IsLocked());
}

TEST(Field, KeepsSavedPiecesThatThisVersionCantCreate) {
    const auto profile = DefaultProfileBuilder::Create();
    SaveOf(*profile).Pieces = {{{}, Dynamic_A1, {{20, 12, 1}}}, {{}, A1, {{19, 12, 1}}}, {{}, AM, {{21, 13, 1}}}};
    const TestField game(profile);
    ASSERT_EQ(game.TypeAt(20, 12), Empty);
    EXPECT_EQ(game.TypeAt(19, 12), A1);
    EXPECT_EQ(game.TypeAt(22, 14), AM) << "four cells";
    const auto saved = game.SaveAndLoad();
    for (const auto& [type, cell] : {std::pair(Dynamic_A1, game.At(20, 12)), {AM, game.At(21, 13)}}) {
        const auto item = std::ranges::find(*SaveOf(*saved).Pieces, int{type}, &PieceSaveItem::Id);
        ASSERT_NE(item, SaveOf(*saved).Pieces->end());
        EXPECT_THAT(item->Positions, ElementsAre(cell));
    }
}

TEST(Field, SendsPiecesByAirShipIfANewerMapHasNoGroundForThem) {
    const auto profile = DefaultProfileBuilder::Create();
    auto& save = SaveOf(*profile);
    const BoardPosition water{0, 0, 1}, fog{26, 14, 1}, open{20, 12, 1}, free{20, 13, 1};
    save.Pieces = {{{}, A1, {water, fog, open}},
                   {{}, B1, {water.Right()}},
                   {{}, OB1_TT, {{26, 13, 1}, {21, 13, 1}, {23, 13, 1}, {22, 12, 1}, {22, 14, 1}}},
                   {{}, LockedEmpty, {free}}};
    save.Lives.Add({{}, free, 3});
    Json json;
    WriteRecord(save, json);
    ASSERT_TRUE(ReadRecord(json, save));
    PieceRewardsService::SetManager(New<AirShipRewards>());
    std::shared_ptr<UserProfile> again = profile;
    for (int run = 0; run < 2; ++run) {
        const TestField game(again);
        ASSERT_THAT(game.CellsOf(LockedEmpty), ElementsAre(game.At(22, 13))) << "among the trees";
        EXPECT_TRUE(game.Logic().GetPieceAt(game.At(22, 13))->ActorView()) << "it is seen";
        EXPECT_EQ(game.TypeAt(20, 12), A1);
        EXPECT_EQ(game.TypeAt(20, 13), None) << "a path leads there by now";
        EXPECT_FALSE(SaveOf(*again).Lives.Take(free)) << "nothing that comes there later is worked on already";
        const auto& ships = again->Field()->GetComponent<AirShipSaveComponent>()->Items;
        ASSERT_EQ(ships.size(), 1u);
        EXPECT_EQ(ships[0].Serialize(), fmt::format("0,0;{},1,{},2", +B1, +A1)) << "once, and no driftwood";
        again = game.SaveAndLoad();
    }
}

// Records the stages of the set-up. Checks at each stage which parts of the board are ready.
struct Onlooker : Component<Onlooker>, ISetUpPart {
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override {
        EXPECT_TRUE(is_first);
        EXPECT_EQ(board.BoardLogic()->GetElementTypeAt({19, 12, 1}), NPC_A1);
        const bool reached = !board.AreaAccessController()->AvailiablePositions().Empty();
        const bool free = !board.BoardDef()->ViewCamera->CameraMove.IsLocked();
        EXPECT_EQ(reached, stage >= SetUpStage::Reached);
        EXPECT_EQ(free, stage >= SetUpStage::Free);
        stages.push_back(stage);
    }
    std::vector<SetUpStage> stages;
};

TEST(Field, IsSetUpInAFixedOrderAndItsFirstPiecesAreInTheBookOfThings) {
    const TestFieldData data(DefaultProfileBuilder::Create());
    const auto book = GameDataService::Current()->Add<CodexDataManager>();
    const TestBoard game;
    const auto onlooker = game.board->Add<Onlooker>();
    game.board->Add<FieldControllerComponent>();
    game.board->ActionExecutor()->PerformStep();
    using enum SetUpStage;
    EXPECT_THAT(onlooker->stages, ElementsAre(Placed, Reached, Covered, Free, Ready));
    EXPECT_TRUE(book->IsPieceUnlocked(PR_C1));
    EXPECT_FALSE(book->IsPieceUnlocked(PR_C4));
    EXPECT_EQ(book->State(), CodexState::Normal) << "no gift waits";
}

TEST(Field, FogsDontGiveMinesOrWondersThatTheSaveAlreadyHas) {
    const BoardPosition cell{1, 2}, other{3, 4};
    const auto given = [&](std::vector<int> saved) {
        const auto save = New<FieldDefComponent>();
        save->Pieces.emplace();
        for (const int id : saved) save->Pieces->push_back({{}, id, {}});
        std::vector<FogDef> fogs(3);
        fogs[1].Pieces = {{"MN_A", {other}}, {"MN_B", {cell}}};
        fogs[2].Pieces = {{"MN_B", {cell}}, {"BMFake", {cell}}};
        FitFogsToSave(fogs, *save);
        std::string text;
        for (const auto& fog : fogs)
            for (const auto& [name, cells] : fog.Pieces) text += name + std::to_string(cells.size()) + " ";
        return text;
    };
    const std::string as_designed = "MN_A1 MN_B1 MN_B1 BMFake1 ";
    EXPECT_EQ(given({}), as_designed);
    EXPECT_EQ(given({A1}), as_designed);
    EXPECT_EQ(given({PieceType::Parse("MN_B")}), "MN_A2 MN_B1 BMFake1 ") << "only the first";
    EXPECT_EQ(given({BM}), "MN_A1 MN_B1 MN_B1 ");
    EXPECT_EQ(given({BMFake}), "MN_A1 MN_B1 MN_B1 ");
}

TEST(Field, HasFreeGroundUnderClearedFogs) {
    const auto profile = DefaultProfileBuilder::Create();
    profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds({"Fog 0", "Fog 2_1", "Fog 1_1"});
    SaveOf(*profile).Pieces.emplace();
    const TestField game(profile);
    EXPECT_TRUE(game.CellsOf(NPC_A1).empty()) << "it was played, and nothing was left";
    EXPECT_TRUE(game.board->AreaAccessController()->AvailiablePositions().Has({26, 14}));
    EXPECT_EQ(game.TypeAt(26, 14), None);
    EXPECT_EQ(game.TypeAt(24, 9), Fog);
    const auto covered = CoveredCells(40, 40);
    EXPECT_FALSE(covered.Has({26, 14}));
    for (const BoardPosition cell : {BoardPosition{24, 9}, {35, 4}}) EXPECT_TRUE(covered.Has(cell)) << cell.ToString();

    const auto fogs = GameData<FogsDataManager>();
    EXPECT_EQ(fogs->LastOpenFog()->Uid, "Fog 1_1");
    EXPECT_TRUE(fogs->IsFogCleared("Fog 1_1"));
    ASSERT_FALSE(fogs->IsFogCleared("Fog 3_1"));
    fogs->RemoveFog(*fogs->GetFogPositionByUid("Fog 3_1"));
    fogs->RemoveFog({0, 0, 0});
    EXPECT_EQ(fogs->LastOpenFog()->Uid, "Fog 3_1");
    const auto saved = game.SaveAndLoad();
    EXPECT_THAT(saved->Field()->GetComponent<FogSaveComponent>()->CompleteFogIds(),
                ElementsAre("Fog 0", "Fog 1_1", "Fog 2_1", "Fog 3_1"))
        << "its table may know the first one again tomorrow";
}

TEST(Field, ThePlayersAreaIsNeverTheOneWithSilverMist) {
    const TestFieldData data(DefaultProfileBuilder::Create());
    const TestBoard game;
    const auto first = game.At(3, 19);
    for (const auto& cell : BoardPosition::GetRect(game.At(0, 0), 40, 40))
        if (cell.Y != 19 || cell.X == 20 || cell.X > 25) game.Put(Empty, cell.X, cell.Y);
    game.Put(Mist, first.X, first.Y);
    game.board->AreaAccessController()->FullRecalculate();
    const auto reached = game.board->AreaAccessController()->AvailiablePositions();
    EXPECT_TRUE(reached.Has(first)) << "it opens by itself";
    EXPECT_FALSE(reached.Has(first.Right())) << "the larger part, but the mist's";
    EXPECT_TRUE(reached.Has(game.At(25, 19)));
}

// Stands in for a fog on the board, and counts its updates. `reached`: true if a path leads to the fog.
struct FogOnBoard : Object, IFogObserver {
    explicit FogOnBoard(bool reached) : reached(reached) {}
    bool CanBeReached() const override { return reached; }
    void UpdateResource(int) override { ++updates; }
    bool reached;
    int updates = 0;
};

TEST(Field, TheNextFogIsTheOneWithTheFewestMissingConditions) {
    const auto profile = DefaultProfileBuilder::Create();
    const TestFieldData data(profile);
    const auto fogs = GameData<FogsDataManager>();
    const auto next = [&] { return fogs->GetNextFog() ? fogs->GetNextFog()->Uid : ""; };
    const auto level = [&](int now) { profile->GetStorageItem(Currency::Level).Amount = now; };
    std::vector<std::string> unlocked;
    fogs->OnUnlocked.Connect(Always{[&](const FogDef& fog) { unlocked.push_back(fog.Uid); }});
    EXPECT_EQ(next(), "");

    std::vector<std::shared_ptr<FogOnBoard>> pieces;
    // Fog 34_1 costs nothing, but isn't active: it must never be the next one.
    for (const char* uid : {"Fog 4_1", "Fog 3_1", "Fog 34_1"}) {
        pieces.push_back(New<FogOnBoard>(false));
        fogs->RegisterFogObserver(*fogs->GetFogPositionByUid(uid), pieces.back());
    }
    fogs->UpdateUnlockedStates();
    EXPECT_EQ(next(), "Fog 3_1") << "the cheapest, while there is no way to any";
    pieces[1]->reached = true;
    EXPECT_EQ(next(), "Fog 4_1") << "the other one waits for a dish";
    level(3);
    EXPECT_EQ(next(), "Fog 4_1") << "a missing level counts less than a missing piece";
    level(4);
    fogs->UpdateUnlockedStates();
    fogs->UpdateUnlockedStates();
    EXPECT_THAT(unlocked, ElementsAre("Fog 4_1"));
    SaveOf(*profile).BuildPiece(RC_I);
    fogs->UpdateFogObserver(RC_I);
    EXPECT_EQ(next(), "Fog 3_1");
    EXPECT_EQ(pieces[1]->updates, 1);
    EXPECT_EQ(pieces[0]->updates, 0);
}

TEST(Field, ReadsAndWritesTheFormatOfSaves) {
    const auto owned = New<FieldDefComponent>();
    auto& save = *owned;
    Json json;
    WriteRecord(save, json);
    for (const char* list : {"UnlockPieces", "ExtraPieces", "UpgradeablePieces", "VIPIslandState", "Pieces", "Rewards",
                             "Lives", "Loops", "Buildings", "Workers", "Mists"})
        EXPECT_TRUE(json.at(list).is_null()) << list << ": a missing list and an empty one differ";
    json["UnlockPieces"] = "5,,7";
    json["ExtraPieces"] = "";
    json["Rewards"] = {RewardsSaveItem{{}, {4, 7, 1}, {{PR_A5, 3}, {A1, 1}}, 5, true}.Serialize()};
    json["Workers"] = {"4,7,1,3600"};
    json["Mists"] = {"25,Mist 3"};
    ASSERT_TRUE(ReadRecord(json, save));
    EXPECT_TRUE(save.IsPieceBuilt(7) && save.IsAnyPieceBuilt());
    EXPECT_EQ(save.GetCurrentExtraBranch(), -1);
    for (const int id : {7, 9, 7}) save.OpenExtraBranch(id);
    EXPECT_EQ(save.GetCurrentExtraBranch(), 9);
    EXPECT_EQ(save.Mists->at(0).AlreadyPaid, 25);
    Json again;
    WriteRecord(save, again);
    EXPECT_EQ(again["UnlockPieces"], "5,7");
    EXPECT_EQ(again["ExtraPieces"], "7,9");
    EXPECT_EQ(again["Rewards"], json["Rewards"]);
    EXPECT_EQ(again["Workers"], json["Workers"]);
    EXPECT_EQ(again["Mists"], json["Mists"]);
    json["UnlockPieces"] = "5,x";
    EXPECT_FALSE(ReadRecord(json, save));
}
}  // namespace

// Tests fireflies, islands for sale, and the Bandit Raccoon, who locks cells.
#include <gmock/gmock.h>
#include "board/empty_cells_finder.h"
#include "board/pathfind_locker.h"
#include "board/piece_flyer.h"
#include "core/currency.h"
#include "core/record.h"
#include "economy/currency_helper.h"
#include "engine/base/json.h"
#include "fields/field_data_manager.h"
#include "fields/test_field.h"
#include "profile/air_ships.h"
#include "profile/user_purchases.h"
#include "progress/levels.h"
#include "render/touch_region.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"
#include "world/neighbours/enemy.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/sky/clone_balloons.h"
#include "world/sky/fireflies.h"
#include "world/sky/firefly_view.h"

namespace {
using enum PieceType::Id;

using VisitorsData = TestTables<EnemiesDataManager, FireflyDataManager, LevelsDataManager>;
struct VisitedField : VisitorsData, TestBoard {
    explicit VisitedField(const std::shared_ptr<UserProfile>& profile) : VisitorsData(profile) {
        board->Add<WorkersComponent>();
        fireflies = Logic().Add<FireflyLogicComponent>();
        islands = board->Add<IslandsForSale>();
        board->Add<FieldControllerComponent>();
        board->ActionExecutor()->PerformStep();
        profile->SetAllowDataCollect(true);
    }
    Handle<FireflyLogicComponent> fireflies;
    Handle<IslandsForSale> islands;
};

class Visitors : public testing::Test {
protected:
    void SetUp() override {
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        PurseService::SetManager(New<Purse>());
        Open(DefaultProfileBuilder::Create());
    }
    void TearDown() override {
        field.reset();
        PurseService::SetManager(nullptr);
        DeviceClock::Release();
    }
    void Open(const std::shared_ptr<UserProfile>& profile) {
        field.reset();
        field.emplace(profile);
        Pass(1);
    }
    void Reopen() {
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
        const auto saved = *ReadProfile(field->saved->Data());
        Tween::KillAll();
        Open(saved);
    }
    static void Pass(double seconds, double step = 0.05) {
        for (; seconds > 0; seconds -= step) {
            DeviceClock::Step(TimeSpan::Of(step));
            Frame::Step(step);
        }
    }
    // Returns after how many seconds the next fireflies come. -1 if none come within `at_most` seconds.
    int SecondsToWave(int at_most) const {
        for (int second = 0; second <= at_most; ++second, Pass(1, 0.5))
            if (!field->fireflies->Flying().empty()) return second;
        return -1;
    }
    void CatchAll() const {
        field->hand->Tap({23, 16, 1});  // Fireflies only come if the player is active.
        while (!field->fireflies->Flying().empty()) field->fireflies->OnClick(*field->fireflies->Flying().front());
        Pass(2);
    }
    int Pieces() const {
        int count = 0;
        for (const auto& [cell, piece] : field->Logic().BoardEntities())
            count += piece->PieceType() > PieceType::Empty && piece->PieceType() < Fog;
        return count;
    }
    std::optional<VisitedField> field;
};
}  // namespace

TEST_F(Visitors, FirefliesReturnSoonerIfThePlayerCatchesThem) {
    const auto& normal = *GameData<FireflyDataManager>()->Get("Normal");
    const int first = SecondsToWave(normal.DelaySpawn.Max + 2);
    EXPECT_GE(first, normal.DelaySpawn.Min - 2);
    const auto count = static_cast<int>(field->fireflies->Flying().size());
    const int before = Pieces();
    CatchAll();
    EXPECT_EQ(Pieces(), before + count) << "each brings a piece";
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Firefly), count);
    EXPECT_NEAR(SecondsToWave(200), normal.TapDelay, 4);
    CatchAll();
    EXPECT_NEAR(SecondsToWave(200), 2 * normal.TapDelay, 4);
}

TEST_F(Visitors, FirefliesWaitWhileThePlayerMerges) {
    // Returns true if fireflies come although a merge of `pieces` pieces happens each second.
    const auto come = [this](int pieces) {
        field->hand->Tap({23, 16, 1});
        PiecesMatched merge;
        merge.SourcePiecesCount = pieces;
        int left = GameData<FireflyDataManager>()->Get("Normal")->DelaySpawn.Max + 2;
        for (; left > 0 && field->fireflies->Flying().empty(); --left, Pass(1, 0.5))
            field->board->Events().Raise(merge);
        return left > 0;
    };
    EXPECT_FALSE(come(3));
    EXPECT_TRUE(come(1)) << "that is a building which is finished";
}

TEST_F(Visitors, FirefliesThatAreNotCaughtLeaveTheBoard) {
    ASSERT_GE(SecondsToWave(200), 0);
    const auto view = field->fireflies->Flying().front();
    const Vec2 start = view->At();
    Pass(4);
    EXPECT_GT(view->At().x, start.x);
    EXPECT_LT(view->At().y, start.y);
    field->fireflies->OnDragStart(*view);
    view->Owner()->SetPosition(view->Owner()->Position() + Vec3{3, 3});
    field->fireflies->OnDragEnd(*view);
    for (int i = 0; i < 1000 && !field->fireflies->Flying().empty(); ++i) Pass(1, 0.5);
    EXPECT_TRUE(field->fireflies->Flying().empty());
}

TEST_F(Visitors, FirefliesFlyOnIfNoCellIsFreeForTheirPiece) {
    ASSERT_GE(SecondsToWave(200), 0);
    for (const auto& at : field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({23, 16, 1}, 10000))
        field->Put(B1, at.X, at.Y);
    const auto view = field->fireflies->Flying().front();
    field->fireflies->OnClick(*view);
    Pass(0.3);
    const Vec2 held = view->At();
    field->fireflies->OnDragStart(*view);
    field->fireflies->OnDragEnd(*view);
    Pass(2);
    EXPECT_NE(view->At(), held);
}

TEST_F(Visitors, RestingFirefliesAreStillThereAfterARestart) {
    const auto places = [this] {
        std::vector<float> at;
        for (const auto& view : field->fireflies->Resting()) at.push_back(view->Home().x);
        return at;
    };
    for (int i = 0; i < 3; ++i) field->fireflies->CreateStatic({30, 2}, {"Coins", 4 + i});
    EXPECT_THAT(places(), testing::ElementsAre(29, 31, 30));
    Pass(1.3);
    Reopen();
    EXPECT_THAT(places(), testing::ElementsAre(29, 31, 30));
    field->fireflies->OnClick(*field->fireflies->Resting()[1]);
    Pass(2);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 5);
    EXPECT_EQ(field->fireflies->Resting().size(), 2U);
    field->fireflies->CollectOfEvents({});
    Pass(2);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 15);
    EXPECT_TRUE(field->fireflies->Resting().empty());
}

TEST_F(Visitors, IslandsForSaleAreLockedUntilTheyAreBought) {
    const auto may_have = [this](int x, int y) {
        const auto at = TestBoard::At(x, y);
        const auto piece = field->Logic().GetPieceAt(at);
        return piece && !field->Logic().IsLockedCell(at) && field->board->PathfindLocker()->HasPath(*piece);
    };
    EXPECT_EQ(field->TypeAt(34, 3), PieceType::Empty);
    PlayedFieldDef()->VIPIslandState = "Isle_OfAnotherTable:2,";
    field->islands->SpawnPieces(0);
    EXPECT_FALSE(field->Logic().PieceFlyer()->Locker.IsLocked()) << "a house finished in this frame must count";
    Pass(2);
    EXPECT_EQ(field->TypeAt(34, 3), Boost_CR);
    EXPECT_FALSE(may_have(34, 3));
    field->islands->Buy(0);
    EXPECT_EQ(field->islands->GetState(0), IslandState::Offered) << "it can't be paid";
    Reopen();
    EXPECT_EQ(field->TypeAt(34, 3), Boost_CR);
    EXPECT_FALSE(may_have(34, 3));
    EXPECT_EQ(field->TypeAt(35, 4), None) << "free ground stays free";

    CurrencyHelper::Grant({{"Crystals", 130}});
    field->islands->Buy(0);
    field->islands->Buy(0);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 10);
    EXPECT_TRUE(may_have(34, 3));
    field->hand->Drag({34, 2, 1}, {35, 4, 1});
    Pass(2);
    EXPECT_EQ(field->TypeAt(35, 4), Hard2) << field->Picture();
    Reopen();
    EXPECT_EQ(field->islands->GetState(0), IslandState::Paid);
    EXPECT_TRUE(may_have(35, 4));
    IslandDef other;
    other.Uid = "Isle_OfAnotherTable";
    EXPECT_EQ(GameData<IslandsDataManager>()->GetState(other), IslandState::Paid);

    field->islands->SpawnPieces(1);
    field->islands->Buy(1);
    EXPECT_EQ(field->islands->GetState(1), IslandState::Offered) << "there is no store";
}

TEST_F(Visitors, TheCellsOfABoughtIslandAreFreeAtOnce) {
    CurrencyHelper::Grant({{"Crystals", 120}});
    field->islands->SpawnPieces(0);
    Pass(2);
    const auto free = TestBoard::At(35, 4);
    const auto nearest = [&] { return field->Logic().EmptyCellsFinder()->FindNear(free, 1).at(0); };
    EXPECT_NE(nearest(), free);
    field->islands->Buy(0);
    EXPECT_EQ(nearest(), free);
}

TEST(CloneBalloons, AreLoadedFromNewAndOlderSaves) {
    for (const char* name : {"Items", "CloneBalloons"}) {
        const auto saved = New<CloneBalloonSaveComponent>();
        EXPECT_TRUE(ReadRecord(Json{{name, {"3,4;1000208;1"}}}, *saved));
        ASSERT_EQ(saved->Items.size(), 1U) << name;
        EXPECT_EQ(saved->Items.front().Payload, 1000208);
    }
}

TEST_F(Visitors, IslandsForSaleTakeNoTouchesOutsideTheirCells) {
    const auto& islands = GameData<IslandsDataManager>()->Islands();
    for (std::size_t i = 0; i < islands.size(); ++i) field->islands->SpawnPieces(i);
    Pass(3);
    const auto on_island = [&](BoardPosition cell) {
        return std::ranges::any_of(
            islands, [&](const auto& def) { return std::ranges::find(def.Positions, cell) != def.Positions.end(); });
    };
    int touched = 0;
    for (int x = 0; x < 40; ++x)
        for (int y = 0; y < 40; ++y) {
            const BoardPosition cell{x, y, 0};
            if (GameData<FieldDataManager>()->GetTileId(x, y) < 100) continue;  // Water.
            const Vec2 middle = field->board->BoardDef()->GetPiecePosition(x, y).Flat();
            const auto views = TouchRegion::ViewsAt(middle, TouchPhase::Down);
            const bool taken = std::ranges::any_of(
                views, [](const auto& view) { return dynamic_cast<IslandBalloonView*>(view.Get()); });
            touched += taken;
            EXPECT_TRUE(!taken || on_island(cell)) << cell.ToString();
        }
    EXPECT_GT(touched, 30) << "no island can be bought";
}

TEST_F(Visitors, EnemiesLockTheCellsAroundThemUntilThePlayerPays) {
    const auto at = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({22, 16, 1}, 1).at(0);
    const auto locked_cell = at.Down(), open_cell = at.TopLeft();
    field->Put(Enemy1, at.X, at.Y);
    field->Put(CH1_TR, locked_cell.X, locked_cell.Y);
    Reopen();
    const auto& logic = field->Logic();
    for (const auto& kept : at.Neighbors()) EXPECT_TRUE(logic.IsLockedCell(kept)) << kept.ToString();
    EXPECT_FALSE(logic.IsLockedCell(open_cell));
    field->hand->Drag(locked_cell, open_cell);
    Pass(1);
    EXPECT_EQ(field->TypeAt(locked_cell.X, locked_cell.Y), CH1_TR);

    const auto pay = [&](double seconds = 2) {
        field->hand->Tap(at);
        Pass(1);
        const auto bubble = ViewDefinitionComponent::Of(*logic.GetPieceAt(at)).GetView<BubbleView>(ViewType::Bubble);
        ASSERT_TRUE(bubble);
        bubble->OnClickBuy();
        Pass(seconds);
    };
    pay();
    EXPECT_EQ(field->TypeAt(at.X, at.Y), Enemy1) << "she had no coins";
    CurrencyHelper::Grant({{"Coins", 200}});
    pay(0.1);
    // The first tap opens the bubble again, which cancels the payment. The second tap closes the bubble.
    for (const auto& tapped : {at, open_cell}) {
        field->hand->Tap(tapped);
        Pass(1);
    }
    EXPECT_EQ(field->TypeAt(at.X, at.Y), Enemy1);
    pay();
    EXPECT_EQ(field->TypeAt(at.X, at.Y), None);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 50);
    EXPECT_TRUE(logic.IsEmpty(at.Up()) && !logic.IsLockedCell(at.Up()));
    field->hand->Drag(locked_cell, open_cell);
    Pass(1);
    EXPECT_EQ(field->TypeAt(open_cell.X, open_cell.Y), CH1_TR);
}

TEST(Enemies, DontBlockThePathToPiecesBehindThem) {
    const TestBoard island;
    island.Water(20, 20, 9, 1);
    const auto enemy = island.Put(Enemy1, 25, 20), behind = island.Put(A1, 28, 20);
    island.Open();
    EXPECT_TRUE(island.board->PathfindLocker()->HasPath(*enemy));
    EXPECT_TRUE(island.board->PathfindLocker()->HasPath(*behind));
    for (const int x : {24, 26, 27}) EXPECT_EQ(island.TypeAt(x, 20), None) << x;
}

// Tests the levels of wonders, and how wonders make pieces.
#include <gtest/gtest.h>
#include "board/empty_cells_finder.h"
#include "core/event_games.h"
#include "economy/timer_price.h"
#include "fields/test_field.h"
#include "profile/user_purchases.h"
#include "world/taps.h"
#include "world/wonders/making_life.h"
#include "world/wonders/upgradeable.h"

namespace {
using enum PieceType::Id;

class WonderBuilder : public MulticellularPieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = MulticellularPieceBuilder::Build(type, board);
        AddObserver(*piece, New<UpgradeablePieceComponent>());
        AddObserver(*piece, New<MakingLifeComponent>());
        return piece;
    }
};
}  // namespace

TEST(Upgradeable, PointsCarryOverUntilTheLastLevel) {
    TestFieldData data(DefaultProfileBuilder::Create());
    const TestBoard board;
    const auto piece = board.board->CreatePieceFromType(A1);
    auto& wonder = *piece->Add<UpgradeablePieceComponent>(std::vector{0, 2, 3, 4});
    int levels = 0, changes = 0;
    wonder.OnLevelUp.Connect(Always{[&] { ++levels; }});
    wonder.OnUpgrade.Connect(Always{[&] { ++changes; }});
    EXPECT_EQ(wonder.AddPoints(1, false), 0);
    EXPECT_EQ(wonder.AddPoints(5, false), 2);
    EXPECT_EQ(wonder.Points(), 1);
    EXPECT_FLOAT_EQ(wonder.GetNextLevelPercent(), 0.25F);
    EXPECT_EQ(wonder.AddPoints(50, false), 3);
    EXPECT_EQ(wonder.AddPoints(1, false), 3);
    EXPECT_EQ(wonder.Points(), 0);
    EXPECT_TRUE(levels == 3 && changes == 2) << levels << ", " << changes;
}

TEST(Upgradeable, KeepsASavedLevelThatTheTableNoLongerHas) {
    TestFieldData data(DefaultProfileBuilder::Create());
    const TestBoard board;
    const auto piece = board.board->CreatePieceFromType(A1);
    auto& saved = PlayedFieldDef()->UpgradeablePieces;
    saved.Add({A1, piece->CachedPosition(), 4, 1});
    saved.Change([](auto&) {});  // As if the record had been loaded from a save.
    auto& wonder = *piece->Add<UpgradeablePieceComponent>(std::vector{0, 2});
    wonder.OnAddToBoard(piece->CachedPosition(), *piece);
    EXPECT_EQ(wonder.AddPoints(5, false), 1);
    saved.Clear();
    wonder.SaveTo(*PlayedFieldDef());
    EXPECT_EQ(saved.All().at(0).Level, 4);
}

TEST(MakingLife, AWonderMakesPiecesAndThenRests) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    PurseService::SetManager(New<Purse>());
    {
        const auto profile = DefaultProfileBuilder::Create();
        for (const auto* currency : {"Worker", "Coins", "Crystals", "Energy"})
            profile->GetStorageItem(currency).Amount = 1000;
        const TestField field(profile);
        const auto pass = [](double seconds) {
            for (; seconds > 0; seconds -= 0.25) {
                DeviceClock::Step(TimeSpan::Of(0.25));
                Frame::Step(0.25);
            }
        };
        const auto cells = *field.Logic().GetComponent<EmptyCellsFinderComponent>()->Find2x2Area({20, 13, 1});
        const auto wonder = static_cast<const IPieceBuilder&>(WonderBuilder()).Build(AM, *field.board);
        ASSERT_TRUE(field.Logic().AddPieceToBoard(cells[0].X, cells[0].Y, wonder));
        auto& life = *wonder->GetComponent<MakingLifeComponent>();
        const auto price = life.Energy();
        const int before = CurrencyHelper::Balance(price.Currency);
        ASSERT_TRUE(life.Work(false));
        EXPECT_EQ(CurrencyHelper::Balance(price.Currency), before - price.Amount);
        EXPECT_FALSE(life.TimerCooldown->IsStarted);
        pass(3);
        int made = 0;
        for (const auto& [type, count] : life.Rewards->Rewards()) made += count;
        EXPECT_EQ(made, life.Def()->PieceAmount);
        life.Rewards->GetInBubble();
        pass(2);
        EXPECT_TRUE(life.TimerCooldown->IsStarted);
        EXPECT_FALSE(life.Work(false)) << "it rests";

        struct Events : IEventGames {
            bool IsInProgress(EventGameType) const override { return true; }
            const CurrencyPair* RewardForBuilding(int) const override { return nullptr; }
        };
        EventGamesService::SetManager(New<Events>());
        EventGamesService::Current()->Rules.CoinsForCrystal = 1;
        EXPECT_EQ(TimerPrice::Get(*life.TimerWork).Currency, Currency::Coins);
        EXPECT_EQ(TimerPrice::Get(*life.TimerCooldown).Currency, Currency::Crystals) << "or it would pay for itself";
        EventGamesService::SetManager(nullptr);
    }
    PurseService::SetManager(nullptr);
    DeviceClock::Release();
}

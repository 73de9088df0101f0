// The device's clock was a month ahead while the player started buildings, cooked and got free energy. The save has
// those dates. Once the clock is right again, nothing may take a month longer.
#include <gtest/gtest.h>
#include <set>
#include "core/local_notifications.h"
#include "engine/system/time.h"
#include "progress/codex.h"
#include "support/lessons.h"
#include "trade/customer.h"
#include "trade/market_logic.h"
#include "world/life.h"

TEST(WrongDate, DoesntMakeTimersLongerOnceItIsCorrected) {
    const auto today = DateTime::Of(2026, 5, 1, 12);
    DeviceClock::Hold(today + TimeSpan{30 * TimeSpan::kDay});
    const BoardPosition site{20, 13, 1}, tree{22, 14, 1}, islander{19, 15, 1};
    const Placed pieces{{PieceType::A7Fake, {site}}, {PieceType::OB3_A, {tree}}, {PieceType::NPC_A, {islander}}};
    OpenGame(TaughtPlayer{.Pieces = pieces}.Profile());
    LessonIsland::Build(site);
    LessonIsland::At(tree)->GetComponent<WorkplaceLifeComponent>()->Work(false);
    CurrencyHelper::Spend({"Energy", 5});
    const auto customer = LessonIsland::At(islander)->GetComponent<CustomerComponent>();
    for (const int bed : {PieceType::PR_A4, PieceType::PR_C4}) GameData<CodexDataManager>()->OnPieceBuilded(bed);
    customer->Cooldown->Complete();
    ASSERT_TRUE(customer->Order);
    CurrencyHelper::Grant(customer->Order->Def.Prices);
    customer->Cook();
    const auto market = [] { return BoardService::Current()->FirstBoard()->GetComponent<MarketLogicComponent>(); };
    market()->FreeEnergyClaim();

    DeviceClock::Hold(today);
    for (int starts = 0; starts < 2; ++starts) {  // The second start reads what the first one has saved.
        SaveAndRestart();
        std::set<NotifyType> told;
        for (const auto& one : LocalNotificationsService::Current()->Running()) {
            told.insert(one.Type);
            EXPECT_LE(one.Timer->GetStartTime(), today) << static_cast<int>(one.Type);
        }
        using enum NotifyType;
        for (const auto type :
             {EnergyRefreshComplete, MarketRefreshComplete, BuildPieceComplete, RemoveObstacleComplete, OrderComplete})
            EXPECT_TRUE(told.contains(type)) << static_cast<int>(type);
        EXPECT_TRUE(market()->IsFreeEnergyThere() || market()->ResetEnergyTimer->IsStarted);
    }
    DeviceClock::Release();
}

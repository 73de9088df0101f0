// Clears the first seven fogs of a new island, and kills the game after each payment, each time at another moment.
// After the restart, the player must either still have the lamplight and the fog, or have everything that the fog
// gives.
#include <gtest/gtest.h>
#include <map>
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/system/time.h"
#include "fields/fogs_data_manager.h"
#include "merge/basic_actions.h"
#include "profile/user_purchases.h"
#include "quests/quests_data_manager.h"
#include "robot/hand.h"
#include "support/lessons.h"
#include "support/opened_game.h"
#include "support/thumb.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"

namespace {
const BoardController& Board() { return *BoardService::Current()->FirstBoard(); }

struct Belongings {
    int lamplight = CurrencyHelper::Balance(Currency::Mana), coins = CurrencyHelper::Balance(Currency::Coins);
    std::map<std::string, std::size_t> pieces;
    Belongings() {
        // Leaves out the rewards of quests, because a fog may complete a quest.
        const auto quests = GameData<QuestsDataManager>();
        for (const auto& id : quests->FinishedQuests())
            for (const auto& [currency, amount] : quests->InstantiateQuest(id)->Rewards()) {
                if (currency == Currency::Mana) lamplight -= amount;
                if (currency == Currency::Coins) coins -= amount;
            }
        for (const auto& [type, cells] : Board().BoardLogic()->PositionsCache()->Cache())
            if (type != PieceType::Fog && type != PieceType::LockedEmpty && !cells.empty())
                pieces[PieceType::Parse(type)] = cells.size();
    }
    void Open(const FogDef& fog) {
        lamplight -= fog.Price.Amount;
        coins += fog.Reward.Amount;
        for (const auto& [name, cells] : fog.Pieces) pieces[name] += cells.size();
    }
    bool operator==(const Belongings&) const = default;
    friend std::ostream& operator<<(std::ostream& to, const Belongings& b) {
        to << b.lamplight << " lamplight, " << b.coins << " coins";
        for (const auto& [name, count] : b.pieces) to << ", " << count << " " << name;
        return to;
    }
};

void Play(double seconds) {
    for (int i = 0; i < seconds * 60; ++i) {
        DeviceClock::Step(TimeSpan::Of(1 / 60.0));
        Frame::Step(1 / 60.0);
    }
}
void KillAndComeBack(double later) {
    EndGame();
    DeviceClock::Step(TimeSpan::Of(later));
    ApplicationInitializer::Launch();
    RunUntilOpen();
    Play(2);
}

Handle<Piece> PieceOf(const FogDef& fog) {
    return Board().BoardLogic()->GetPieceAt(fog.GetCenter().SetZ(BoardLayer::Piece));
}
void Pay(const FogDef& fog) {
    New<ScreenHand>()->Tap(fog.GetCenter().SetZ(BoardLayer::Piece));
    Play(1);
    const auto question = ViewDefinitionComponent::Of(*PieceOf(fog)).GetView<BubbleView>(ViewType::Bubble);
    ASSERT_TRUE(question && question->IsShow()) << fog.Uid << " shows no bubble with its price";
    const auto& camera = *Board().BoardDef()->ViewCamera;
    const Vec2 at = camera.ToScreen(question->Owner()->Find("canvas/#panel/buttonAccept")->box->InWorld({0.5F, 0.5F}));
    Thumb::Down(0, at);
    Frame::Step(1 / 60.0);
    Thumb::Up(0, at);
}

constexpr BoardPosition kSite{21, 16, BoardLayer::Piece};
double SiteNeeds() {  // Seconds until the site is finished. 0 if no work is in progress.
    const auto site = Board().BoardLogic()->GetPieceAt(kSite);
    const auto timer = site ? site->GetComponent<PieceStateComponent>()->Timer() : nullptr;
    return timer && timer->IsStarted ? timer->SecondsLeft() : 0;
}

TEST(FirstFogs, AKilledGameNeverTakesThePriceWithoutOpeningTheFog) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
    const auto player = DefaultProfileBuilder::Create();
    player->GetStorageItem(Currency::Level).Amount = 7;
    player->GetStorageItem(Currency::Mana).Amount = 400;
    player->GetStorageItem(Currency::Worker).Amount = 2;
    player->Field()->GetComponent<FieldDefComponent>()->BuildPiece(PieceType::RC_I);
    OpenGame(player);
    const auto build = New<CreatePieceAtAction>(PieceType::M14Fake, kSite);
    BoardService::Current()->FirstBoard()->ActionExecutor()->AddAction(build);
    Play(1);
    Board().BoardLogic()->GetPieceAt(kSite)->GetComponent<PieceStateComponent>()->Work();
    const double site_done = DeviceClock::Unix() + SiteNeeds();
    ASSERT_GT(SiteNeeds(), 3000);
    Play(5);
    int opened = 0;
    for (int killed = 0; opened < 7; ++killed) {
        ASSERT_LT(killed, 70) << "the game was killed 70 times, but seven fogs aren't open yet";
        const double seconds = 0.05 + 0.4 * (killed * 5 % 13);
        const auto fog = GameData<FogsDataManager>()->GetNextFog();
        ASSERT_TRUE(fog);
        SCOPED_TRACE(fog->Uid + ", killed after " + std::to_string(seconds) + " s");
        const Belongings before;
        Belongings after = before;
        after.Open(*fog);
        Pay(*fog);
        Play(seconds);
        KillAndComeBack(10);
        EXPECT_NEAR(DeviceClock::Unix() + SiteNeeds(), site_done, 2)
            << "the builder must work on while the game is closed";
        const bool is_open = GameData<FogsDataManager>()->IsFogCleared(fog->Uid);
        ASSERT_EQ(Belongings(), is_open ? after : before);
        opened += is_open;
    }
    EXPECT_TRUE(GameData<FogsDataManager>()->IsFogCleared("Fog 6_1")) << "Fog 6_1 must be the seventh fog";
    DeviceClock::Release();
}

// The two builders are under the first fog. A quick player has level 2, which begins the lesson about builders, before
// this fog has disappeared. Both builders must join the team all the same.
TEST(FirstFogs, GiveBothBuildersEvenIfTheirLessonBeginsBeforeTheFogIsGone) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
    LessonIsland{4, "", {}, "4_CreatePiece_A2", 0, 2}.Open();
    CurrencyHelper::Grant({{Currency::Mana, 3}});
    Play(2);
    Pay(*GameData<FogsDataManager>()->GetNextFog());
    Play(10);
    for (const BoardPosition at : {BoardPosition{25, 14, 1}, BoardPosition{26, 14, 1}}) {
        EXPECT_FALSE(Board().BoardLogic()->GetPieceAt(at));
        EXPECT_FALSE(Board().GetComponent<BoardRenderer>()->GetElementAt(at)) << "the view of the builder is left";
        EXPECT_FALSE(Board().BoardLogic()->IsLockedCell(at));
    }
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Worker), 2);
    TutorialDataManager::IsEnabled = false;
    DeviceClock::Release();
}
}  // namespace

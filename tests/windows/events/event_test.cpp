// Tests events in the running game, from the first token to the last gift, by tapping their buttons. The player must
// get each gift exactly once, even if the game ends suddenly.
#include <gtest/gtest.h>
#include <map>
#include "app/start_graph.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/lessons.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "events/event_save.h"
#include "events/event_stages.h"
#include "events/event_windows.h"
#include "events/workshop.h"
#include "merge/basic_actions.h"
#include "progress/codex.h"
#include "quests/quest_dialogs.h"
#include "quests/quests_data_manager.h"
#include "render/board_renderer.h"
#include "support/events_of.h"
#include "support/opened_game.h"
#include "support/thumb.h"
#include "trade/flights.h"
#include "trade/market.h"
#include "ui/list.h"
#include "ui/warning_mark.h"
#include "windows/events/event_stage.h"
#include "windows/shop/shop_card.h"
#include "world/sky/air_ships.h"
#include "world/wonders/making_life.h"
#include "world/wonders/wonder.h"

namespace {
struct EventTest : testing::Test {
    EventTest() {
        DeviceClock::Hold(kNoon);
        OpenGame();
        SetBalance("Level", 18);
    }
    ~EventTest() override { DeviceClock::Release(); }

    static void Wait(double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            DeviceClock::Step(TimeSpan::Of(0.1));
            Frame::Step(0.1);
        }
    }
    static void Begin(int day) {
        ComeToDay(day);
        Wait(4);
        CloseAll();
    }
    static void CloseAll() {
        for (int i = 0; i < 8 && UIService::Current()->IsAnyOpen(); ++i) {
            UIService::Current()->GetTopWindow()->Close();
            Wait(2);
        }
    }
    static void Tap(const char* window, const std::string& part) {
        const auto shown = UIService::Current()->GetShowed(window);
        ASSERT_TRUE(shown) << window;
        shown->Owner()->Find(part)->Get<Button>()->OnClick(0);
        Wait(2);
    }
    static void TravelToIsland() {
        Begin(7);
        TapPanel("EventToken");
        Tap("EventSecondWindow", "panel/content/btnShow");
        RunUntilOpen();
        Wait(3);
        CloseAll();
    }
    // The game tells the player that the island is gone, and then takes them to the main island.
    static void ExpectWayHome() {
        ASSERT_TRUE(UIService::Current()->IsShown("EventPreviewWindow"));
        UIService::Current()->GetShowed("EventPreviewWindow")->OnBack();
        Wait(1);
        RunUntilOpen();
        Wait(4);
        EXPECT_TRUE(EventSettings::Of(EventGameType::GnomeRush).IsHere()) << "home";
    }
    // Taps the point of the screen where the panel is, so this fails if something covers the panel.
    static void TapPanel(const std::string& panel) {
        const auto purse = UIService::Current()->GetShowed("ResourcePanelWindow");
        const Vec2 at = ScreenPoint(
            *purse->Owner()->Find("eventGamesContainerDown/#ResourcePanelContainerDown" + panel + "/panel")->box);
        Thumb::Down(0, at);
        Wait(0.1);
        Thumb::Up(0, at);
        Wait(2);
    }
    static int InShips(const CurrencyPair& piece) {
        const auto ships = BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<AirShipLogicComponent>();
        return ships->GetPayloadCountInAllAirships(PieceType::Parse(piece.Currency));
    }
    static Handle<EventGame> Rush() { return EventOf(EventGroup::Middle); }
};

struct Reports : IAnalyticsManager {
    void SendPurchase(std::string_view place, std::string_view reason, const std::vector<CurrencyPair>& spent,
                      const std::vector<CurrencyPair>&) override {
        sold[std::string(place) + ' ' + std::string(reason)] = spent;
    }
    std::map<std::string, std::vector<CurrencyPair>> sold;
};
}  // namespace

TEST_F(EventTest, GivesTheRewardsOfEachStageOnce) {
    Begin(3);
    ASSERT_TRUE(Rush());
    const auto first = Rush()->Steps[0], second = Rush()->Steps[1];
    const int energy = CurrencyHelper::Balance("Energy");
    SetBalance("Token", first.Prices[0].Amount + second.Prices[0].Amount + 5);
    EXPECT_EQ(Rush()->Step(), 2);
    EXPECT_EQ(CurrencyHelper::Balance("Token"), 5);
    EXPECT_EQ(CurrencyHelper::Balance("Energy"), energy + first.StepRewards.Amount) << "before anybody taps";
    for (const auto& [stage, paid] : {std::pair{"Stage 1 of 10", first}, {"Stage 2 of 10", second}}) {
        Wait(3);
        const auto celebrated = UIService::Current()->GetShowed("InstantRewardWindow");
        ASSERT_TRUE(celebrated) << stage;
        const auto text = [&](const char* part) { return celebrated->Owner()->Find(part)->Get<Label>()->Text(); };
        EXPECT_EQ(text("body/headerLabel"), stage);
        EXPECT_EQ(text("body/reward/rewardAmount"), std::to_string(paid.StepRewards.Amount));
        celebrated->OnBack();
    }
    Wait(2);
    CloseAll();

    const auto gift = first.NormalRewards()[0];
    const int before = InShips(gift);
    TapPanel("Token");
    const auto stages =
        UIService::Current()->GetShowed("EventWindow")->Owner()->Find("panel/content/inset/track/content");
    // The second tap comes before the window has closed.
    for (const int tap : {1, 2}) {
        (void)tap;
        stages->Get<List>()->At<EventStage>(0)->Owner()->Find("normal/normalBtn")->Get<Button>()->OnClick(0);
    }
    EXPECT_EQ(InShips(gift), before + gift.Amount);
    Wait(4);
    EXPECT_FALSE(EventStages::IsAnyGiftWaiting(*Rush()));
    CloseAll();

    SaveAndRestart();
    ASSERT_TRUE(Rush());
    EXPECT_EQ(Rush()->Step(), 2);
    EXPECT_FALSE(EventStages::IsAnyGiftWaiting(*Rush()));
    EXPECT_EQ(InShips(gift), before + gift.Amount);
}

TEST_F(EventTest, ScrollsToTheGiftThatCanBeTaken) {
    Begin(7);
    SetBalance("EventTokenStep", 1);
    TapPanel("EventToken");
    auto* track = UIService::Current()->GetShowed("EventSecondWindow")->Owner()->Find("panel/content/inset/track");
    const auto* gift = track->Find("content")->Get<List>()->At<EventStage>(0)->Owner();
    EXPECT_GE(gift->box->InWorld({0, 0}).x, track->box->InWorld({0, 0}).x);
}

TEST_F(EventTest, GivesUnclaimedGiftsAndOffersTheNextOneWhenItEnds) {
    Begin(8);
    SetBalance("TokenStep", 2);
    const auto gifts = std::pair(Rush()->Steps[0].NormalRewards()[0], Rush()->Steps[1].NormalRewards()[0]);
    const auto missed = Rush()->Steps[2];
    SetBalance("Token", 3);
    TapPanel("Token");
    // The event ends while its window is open.
    DeviceClock::Step(Rush()->EndTime - DateTimeExtension::GetCurrentTime());
    Wait(2);
    // Any way to close the window leads to the offer.
    UIService::Current()->GetShowed("EventWindow")->OnBack();
    Wait(2);
    auto* offer = UIService::Current()->GetShowed("EventAlmostWindow")->Owner();
    EXPECT_EQ(offer->Find("#message")->Get<Label>()->Text(), "One gift stayed behind.") << "she was far from it";
    EXPECT_FALSE(offer->Find("panel/content/mark")->IsOn());

    SaveAndRestart();  // The player hasn't answered the offer yet.
    Wait(4);
    ASSERT_TRUE(UIService::Current()->IsShown("EventWindow")) << "it comes again";
    Tap("EventWindow", "panel/content/btnShow");
    SetBalance("Crystals", 100);
    SetBalance("Token", missed.Prices[0].Amount * 2 / 3 + 1);
    Tap("EventAlmostWindow", "panel/content/btnBuy");
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), 100 - missed.NormalRewardsPrice.Amount);
    EXPECT_EQ(CurrencyHelper::Balance("Token"), 0) << "they were for that one";
    EXPECT_EQ(Rush()->Step(), 3);

    SaveAndRestart();  // The player hasn't taken the gift yet.
    Wait(4);
    const auto* party =
        UIService::Current()->GetShowed("EventWindow")->Owner()->Find("panel/content/eventParticleBody");
    Tap("EventWindow", "panel/content/btnShow");
    EXPECT_TRUE(party->IsOn()) << "until it has gone";
    EXPECT_FALSE(UIService::Current()->IsShown("EventAlmostWindow")) << "one is enough";
    for (const auto& gift : {gifts.first, gifts.second, missed.NormalRewards()[0]})
        EXPECT_EQ(InShips(gift), gift.Amount) << gift.Currency;
    EXPECT_EQ(CurrencyHelper::Balance("TokenStep"), 0);
    EXPECT_EQ(CurrencyHelper::Balance("Token"), 0);
    CloseAll();
    EXPECT_FALSE(UIService::Current()->IsShown("EventWindow"));
}

TEST_F(EventTest, NoMorePiecesFlyIntoTheBalloonOfGiftsAfterItsWindowHasClosed) {
    AirShipReward gifts;
    for (int gift = 0; gift < 6; ++gift) gifts.Add({"A5", 3});  // The last piece would begin to fly after 2.5 seconds.
    const auto window = UIService::Current()->ShowWindow(gifts);
    Wait(1);
    window->OnBack();
    Wait(1.3);
    EXPECT_FALSE(UIService::Current()->IsShown(AirShipReward::kWindow));
    EXPECT_TRUE(window->Owner()->Find("bucket/flying")->Children().empty());
}

TEST_F(EventTest, TheHelpShowsItsPicturesEachTimeItIsOpened) {
    const auto pictures = [] {
        const auto help = UIService::Current()->ShowWindow(EventHint{"", "", "UnicornIsland"});
        Wait(1);
        const auto shown = help->Owner()->Find("panel/content/anchor")->AllBelow<Image>().size();
        CloseAll();
        return shown;
    };
    const auto first = pictures();
    EXPECT_GT(first, 0U);
    EXPECT_EQ(pictures(), first);
}

TEST_F(EventTest, SellsEnergyOnItsIslandEvenBeforeTheEnergyLesson) {
    struct Untaught : ITutorialProgress {
        bool IsCompeted(int) const override { return false; }
        bool IsStarted(int) const override { return false; }
    };
    TravelToIsland();
    SetBalance("Coins", 1000);
    TutorialProgressService::SetManager(New<Untaught>());
    const auto reports = New<Reports>();
    AnalyticsService::SetManager(reports);
    UIService::Current()->ShowWindow("EnergyShopWindow");
    Wait(1);
    const auto packs = UIService::Current()->GetShowed("EnergyShopWindow")->Owner()->AllBelow<ShopCard>();
    ASSERT_FALSE(packs.empty());
    packs.back()->Owner()->Find("buy")->Get<Button>()->OnClick(0);
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), 1000 - 560);
    EXPECT_TRUE(JxAudioService::Current()->IsPlaying(SoundId::BuyEnergy));
    EXPECT_TRUE(reports->sold.contains("shop_eventenergy energy_adaptive"));
    AnalyticsService::SetManager(nullptr);
    TutorialProgressService::SetManager(nullptr);
}

TEST_F(EventTest, GiftsWonOnItsIslandArriveOnTheMainIsland) {
    Begin(17);  // A season and the workshop run at the same time.
    const auto gift = EventOf(EventGroup::Long)->Steps[0].NormalRewards()[0];
    TapPanel("EventToken");
    Tap("EventSecondWindow", "panel/content/btnShow");
    RunUntilOpen();
    Wait(3);
    CloseAll();
    ASSERT_TRUE(EventOf(EventGroup::Long)->Settings.IsHere());
    auto* buttons = UIService::Current()->GetShowed("MainWindow")->Owner()->Find("bottomButtonsCanvasGroups");
    EXPECT_FALSE(buttons->Find("orderBaseButton")->IsActive()) << "nobody orders here";
    EXPECT_TRUE(buttons->Find("shopBaseButton")->IsActive());
    SetBalance("EventTokenStep", 1);
    TapPanel("EventToken");
    const auto stages =
        UIService::Current()->GetShowed("EventSecondWindow")->Owner()->Find("panel/content/inset/track/content");
    stages->Get<List>()->At<EventStage>(0)->Owner()->Find("normal/normalBtn")->Get<Button>()->OnClick(0);
    Wait(3);
    EXPECT_TRUE(Saved<EventGameSaveComponent>()->EventGameReward);
    EXPECT_EQ(InShips(gift), 0);

    SaveAndRestart();
    Wait(2);
    CloseAll();
    Tap("ResourcePanelWindow", "#ResourcePanelContainerDownBack");
    RunUntilOpen();
    Wait(4);
    EXPECT_EQ(InShips(gift), gift.Amount);
    EXPECT_TRUE(EventOf(EventGroup::Seasonal));
    EXPECT_TRUE(Workshop::Current());
    EXPECT_FALSE(Saved<EventGameSaveComponent>()->EventGameReward);
    SaveAndRestart();
    Wait(4);
    EXPECT_EQ(InShips(gift), gift.Amount);
}

TEST_F(EventTest, TheCardOfASeasonQuestShowsItsProgress) {
    Begin(11);
    constexpr auto kQuest = "S1_SeasonalPiece_SN_A";
    GameData<QuestsDataManager>()->StartQuests({kQuest});
    auto* card = UIService::Current()->GetShowed("MainWindow")->Owner()->Find(std::string("#quest_") + kQuest);
    const auto says = [&](const char* count) {
        const auto text = card->Find("viewAnchor/amountLabel")->Get<Label>()->Text();
        return text.find(std::string(">") + count + "<") != text.npos;
    };
    EXPECT_TRUE(says("0") && says("/11"));
    for (const int tulip : {PieceType::SN_A1, PieceType::SN_A2}) GameData<CodexDataManager>()->OnPieceBuilded(tulip);
    EXPECT_TRUE(says("2") && says("/11"));
}

TEST_F(EventTest, TheWorkshopDeliversItsPieceOnceEvenAfterARestart) {
    Begin(16);
    ASSERT_TRUE(Workshop::Current());
    SetBalance("Crystals", 1000);
    SetBalance("Mana", 5);
    LetWorkshopMake(PieceType::Soft5, 12);
    auto workshop = Workshop::Current();
    const auto order = *workshop->Order();
    TapPanel("WorkshopEventMarker");
    Tap("WorkshopEventWindow", "#btnComplete");
    Tap("ExchangeWindow", "#buy");
    ASSERT_EQ(workshop->GetState(), Workshop::State::InProgress);
    EXPECT_EQ(CurrencyHelper::Balance("Mana"), 0);

    SaveAndRestart();
    workshop = Workshop::Current();
    ASSERT_TRUE(workshop);
    EXPECT_EQ(workshop->GetState(), Workshop::State::InProgress);
    EXPECT_EQ(workshop->Order()->Uid, order.Uid);
    workshop->Timer()->Complete();
    const CurrencyPair made{workshop->Result(), 1};
    EXPECT_EQ(InShips(made), 0);
    TapPanel("WorkshopEventMarker");
    Tap("WorkshopEventWindow", "#btnComplete");
    EXPECT_EQ(InShips(made), 1);
    EXPECT_EQ(workshop->GetState(), Workshop::State::Waiting);
    EXPECT_NE(workshop->Order()->Index, order.Index);
    CloseAll();
}

TEST_F(EventTest, TheWorkshopHelpsToFindIngredientsThatItDoesntSell) {
    Begin(16);
    // This piece is worth less than the missing ingredients, so the workshop doesn't sell those.
    LetWorkshopMake(PieceType::A5, 12);
    TapPanel("WorkshopEventMarker");
    Tap("WorkshopEventWindow", "#btnComplete");
    EXPECT_FALSE(UIService::Current()->GetShowed("ExchangeWindow")->Owner()->Find("#buy")->IsActive());
    Tap("ExchangeWindow", "#find");
    Wait(1);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen());
}

TEST_F(EventTest, AnalyticsGetThePricePaidToFinishTheLastWorkshopOrder) {
    Begin(16);
    SetBalance("Crystals", 1000);
    LetWorkshopMake(PieceType::Soft5, 12);
    TapPanel("WorkshopEventMarker");
    Workshop::Current()->BrewFor(*Workshop::Current()->PriceOfMissing());
    const auto reports = New<Reports>();
    AnalyticsService::SetManager(reports);
    const int before = CurrencyHelper::Balance("Crystals");
    EventOf(EventGroup::Workshop)->SetState(EventGameState::Complete);
    Wait(2);
    Tap("EventAlmostWindow", "panel/content/btnBuy");
    const int paid = before - CurrencyHelper::Balance("Crystals");
    EXPECT_GT(paid, 0);
    EXPECT_EQ(reports->sold["screen_magic_workshop craft_order_offer_Soft5"],
              (std::vector<CurrencyPair>{{"Crystals", paid}}));
    EXPECT_EQ(InShips({"Soft5", 1}), 1);
    AnalyticsService::SetManager(nullptr);
}

// The game reloads while a window asks whether the player wants to pay for the rest of the time.
TEST_F(EventTest, TheWorkshopRepeatsItsOfferIfTheGameReloadsMeanwhile) {
    Begin(16);
    DeviceClock::Step(EventOf(EventGroup::Workshop)->EndTime - DateTimeExtension::GetCurrentTime() - TimeSpan::Of(60));
    Wait(1);
    CloseAll();
    SetBalance("Crystals", 1000);
    LetWorkshopMake(PieceType::Soft5, 12);
    TapPanel("WorkshopEventMarker");
    Workshop::Current()->BrewFor(*Workshop::Current()->PriceOfMissing());
    DeviceClock::Step(TimeSpan::Of(60));
    Wait(1);
    ASSERT_TRUE(UIService::Current()->IsShown("EventAlmostWindow"));
    ReloadScene("main");
    while (UIService::Current()->IsShown("MainWindow")) Wait(0.1);
    RunUntilOpen();
    Wait(1);
    CloseAll();
    TapPanel("WorkshopEventMarker");
    Tap("EventAlmostWindow", "panel/content/btnBuy");
    EXPECT_EQ(InShips({"Soft5", 1}), 1);
}

// The player leaves the game while these windows are open, and comes back when the event is over.
TEST_F(EventTest, ClosesItsWindowsWhenItIsOver) {
    constexpr auto kQuest = "S1_SeasonalPiece_SN_A";
    const auto ui = UIService::Current();
    const auto go_away_until_the_end = [&](const EventGame& event) {
        Wait(1);
        DeviceClock::Step(event.EndTime - DateTimeExtension::GetCurrentTime());
        Wait(1);
        EXPECT_FALSE(ui->IsAnyOpen()) << testing::PrintToString(ui->ShowedWindows());
        CloseAll();
    };
    Begin(3);
    EventWindows::Explain(*Rush());
    go_away_until_the_end(*Rush());
    Begin(15);
    const auto boost = EventOf(EventGroup::Short), season = EventOf(EventGroup::Seasonal);
    ui->ShowWindow(ShortEvent{boost});
    go_away_until_the_end(*boost);
    ui->ShowWindow(SeasonPieces{season});
    ui->ShowWindow(QuestTalk{.Offer = {"", {kQuest}}});
    go_away_until_the_end(*season);
    EXPECT_FALSE(GameData<QuestsDataManager>()->GetActiveQuestById(kQuest)) << "nobody could finish it";
}

TEST_F(EventTest, TheWindowOfARestingWonderClosesWhenTheRestIsOver) {
    const BoardPosition at{23, 12, 1};
    const auto board = FirstBoard();
    for (const auto& cell : BoardPosition::GetRect(at, 2, 2))
        if (board->BoardLogic()->RemovePieceAt(cell)) board->GetComponent<BoardRenderer>()->RemoveElementAt(cell, true);
    board->ActionExecutor()->AddAction(New<CreatePieceAtAction>(PieceType::AM, at));
    Wait(1);
    const auto wonder = board->BoardLogic()->GetPieceAt(at);
    const auto rest = wonder->GetComponent<MakingLifeComponent>()->TimerCooldown;
    rest->Delay = 7200;
    rest->Start();
    UIService::Current()->ShowWindow(UpgradeMonument{wonder});
    for (const bool rests : {true, false}) {
        Wait(1);
        PauseGameFor(3600);
        Wait(1);
        EXPECT_EQ(UIService::Current()->IsShown(UpgradeMonument::kWindow), rests);
    }
}

TEST_F(EventTest, DoesntCloseConversationsAboutOtherQuestsWhenItEnds) {
    Begin(15);
    UIService::Current()->ShowWindow(QuestTalk{.Offer = {"", {"21_OpenChest"}}});
    Wait(1);
    EventOf(EventGroup::Seasonal)->NextState();
    Wait(1);
    EXPECT_TRUE(UIService::Current()->IsShown(QuestTalk::kWindow));
}

TEST_F(EventTest, TheWorkshopDoesntAskToPayForAFinishedOrder) {
    const auto is_offered = [] { return UIService::Current()->IsShown("EventAlmostWindow"); };
    for (const auto& [begins, declines] : {std::pair{3600, false}, {60, false}, {60, true}}) {
        // `begins`: how many seconds before the end of the event the order begins. The order takes ten minutes.
        Begin(16);
        const auto pass = [end = EventOf(EventGroup::Workshop)->EndTime](int seconds) {
            DeviceClock::Step(end + TimeSpan::Of(seconds) - DateTimeExtension::GetCurrentTime());
            Wait(1);
        };
        pass(-begins);
        CloseAll();
        SetBalance("Crystals", 1000);
        LetWorkshopMake(PieceType::Soft5, 12);
        TapPanel("WorkshopEventMarker");
        Workshop::Current()->BrewFor(*Workshop::Current()->PriceOfMissing());
        const int had = InShips({"Soft5", 1});
        pass(0);
        EXPECT_EQ(is_offered(), begins == 60);
        // The workshop's own window stays open.
        if (declines) UIService::Current()->GetShowed("EventAlmostWindow")->Close();
        Wait(1);
        pass(600);
        EXPECT_FALSE(is_offered());
        EXPECT_EQ(InShips({"Soft5", 1}), had + 1);
        CloseAll();
    }
}

TEST_F(EventTest, TheHomeButtonShowsAMarkIfTheMarketHasAFreeParcel) {
    TravelToIsland();
    SetBalance("Energy", 0);
    Wait(2);
    const auto* way = UIService::Current()->GetShowed("ResourcePanelWindow")->Owner()->GetBelow<FlightTarget>();
    const auto* mark = way->Owner()->GetBelow<WarningMark>();
    EXPECT_TRUE(mark->IsShown());
    for (const auto& item : GameData<MarketDataManager>()->Items())
        if (item->Reward().Currency == "CH_Free") item->Take();
    Wait(2);
    EXPECT_FALSE(mark->IsShown()) << "what is free here lies here";
}

TEST_F(EventTest, TakesThePlayerHomeWithTheirGiftsWhenItsIslandCloses) {
    TravelToIsland();
    const auto island = EventOf(EventGroup::Long);
    SetBalance("EventTokenStep", 1);
    const auto gift = island->Steps[0].NormalRewards()[0];
    island->SetState(EventGameState::Complete);
    Wait(3);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen()) << "she has just closed a window";
    Wait(10);
    Tap("EventSecondWindow", "panel/content/btnShow");
    UIService::Current()->GetShowed("EventAlmostWindow")->Close();
    Wait(2);
    Tap("EventSecondWindow", "panel/content/btnShow");
    CloseAll();
    ASSERT_EQ(island->State(), EventGameState::LastChance);
    const auto button =
        UIService::Current()->GetShowed("MainWindow")->Owner()->Find("rightButtonsCanvasGroups/lastChanceCanvasGroup");
    EXPECT_TRUE(button->IsActive());
    EXPECT_TRUE(Saved<EventGameSaveComponent>()->EventGameReward) << "taken, and on its way home";

    SaveAndRestart();
    Wait(2);
    CloseAll();
    ASSERT_TRUE(EventOf(EventGroup::Long)) << "she is still there";
    EventOf(EventGroup::Long)->LastChance->Complete();
    Wait(2);
    ExpectWayHome();
    EXPECT_EQ(InShips(gift), gift.Amount);
}

TEST_F(EventTest, TakesThePlayerHomeAtOnceIfNothingWasWonOnItsIsland) {
    TravelToIsland();
    EventOf(EventGroup::Long)->SetState(EventGameState::Complete);
    Wait(13);
    Tap("EventSecondWindow", "panel/content/btnShow");
    ExpectWayHome();
}

// Offers of the player's days: when each begins, what ends it, and that what was bought is hers once.
#include <gtest/gtest.h>
#include <set>
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_type.h"
#include "bridge/notification_center.h"
#include "bridge/stand_in.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/localization.h"
#include "core/timer.h"
#include "economy/ads.h"
#include "economy/store.h"
#include "economy/workers.h"
#include "engine/app/application.h"
#include "engine/draw/drawing.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/preferences.h"
#include "fields/field_def.h"
#include "monetization/ad_facade.h"
#include "monetization/ad_gifts.h"
#include "monetization/ad_limits.h"
#include "monetization/offer_data_manager.h"
#include "monetization/purchase_facade.h"
#include "monetization/store_stand_in.h"
#include "pieces/match_definition.h"
#include "profile/user_profile.h"
#include "progress/characters.h"
#include "support/events_of.h"
#include "support/opened_game.h"
#include "support/thumb.h"
#include "trade/lottery.h"
#include "trade/market_logic.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/waiting.h"
#include "world/neighbours/islands_for_sale.h"

namespace {
class Offers : public testing::Test {
protected:
    void Open(bool store = true) {
        DeviceClock::Hold(kNoon);
        Drawing::screen = {1920, 1080};
        StoreStandIn::is_open = store;
        side->online = true;
        Native::Use(side);
        OpenGame();
        Pass(1);
    }
    Handle<EventGame> OpenWithUnicornIsland() {  // an event that has begun
        Open();
        Own("Level", 20);
        ComeToDay(7);
        Pass(1);
        const auto event = EventOf(EventGroup::Long);
        if (!event || event->EventType != EventGameType::UnicornIsland) throw std::logic_error("another event");
        while (event->State() < EventGameState::InProgress) event->NextState();
        return event;
    }
    ~Offers() override {
        EndGame();
        KVOSDK::NotificationCenter::ResetInstance();
        Native::Use(nullptr);
        StoreStandIn::is_open = false;
        DeviceClock::Release();
    }
    static void Pass(double seconds) {  // as the player watches
        for (int i = 0; i < std::lround(seconds * 60); ++i) {
            DeviceClock::Step(TimeSpan::Of(1 / 60.0));
            Frame::Step(1 / 60.0);
        }
    }
    static void Later(double hours) {
        DeviceClock::Step(TimeSpan::Of(hours * 3600));
        Pass(2);
    }
    static Handle<OfferDataManager> All() { return GameData<OfferDataManager>(); }
    static OfferSaveComponent& Past() { return *Saved<OfferSaveComponent>(); }
    static bool IsOpen(const char* window) { return UIService::Current()->IsShown(window); }
    static void Begin(const char* uid) {
        Past().Active.push_back({uid, DateTimeExtension::GetCurrentTime(), {}});
        All()->ShowPopup(uid);
        Pass(1);
    }
    static void Buy(const char* uid) {
        StoreService::Current()->Buy(All()->GetOfferDef(uid)->PurchaseKey, {}, {});
        Pass(2);
    }
    std::shared_ptr<NativeStandIn> side = std::make_shared<NativeStandIn>();
};
}  // namespace

TEST_F(Offers, NoneBeginsWithoutAStore) {
    Open(false);
    Own("Level", 30);
    Past().Complete.push_back({"energy1", kNoon - TimeSpan::Of(10 * 86400), {}});
    Pass(3);
    EXPECT_TRUE(Past().Active.empty());
}

TEST_F(Offers, WaitForTheirPrices) {
    Preferences::Delete("IAP_PRICE_CACHE_KEY");
    side->On(KVOSDK::kPurchaseClass, "startUsingService", true);  // and says nothing yet
    Open();
    Past().Active.push_back({"CompleteHero1", DateTimeExtension::GetCurrentTime(), {}});
    EndSuddenly();
    Past().Complete.push_back({"energy1", kNoon - TimeSpan::Of(10 * 86400), {}});
    Pass(3);
    EXPECT_FALSE(IsOpen(SpecialOffer::kWindow));
    EXPECT_TRUE(All()->GetCurrentFieldActiveOffers().empty());
    EXPECT_FALSE(All()->IsOfferActive("energy2"));
    SendNotice("NOTIFICATION_BILLING_INITIALIZE_SUCCEEDED", "");
    Pass(12);
    EXPECT_TRUE(IsOpen(SpecialOffer::kWindow));
    EXPECT_EQ(All()->GetCurrentFieldActiveOffers().size(), 2U);
}

TEST_F(Offers, HaveAButtonWhereThereIsNoIconForThem) {
    Open();
    const auto part = [](const char* path) {
        return UIService::Current()
            ->GetShowed("MainWindow")
            ->Where()
            ->Find(std::string("rightButtonsCanvasGroups/offerSlots/") + path);
    };
    for (const char* uid : {"starter2", "starter1a", "workers1"}) {
        EXPECT_FALSE(part("more")->IsActive());
        Past().Active.push_back({uid, DateTimeExtension::GetCurrentTime(), {}});
        All()->OnChanged();
    }
    ASSERT_TRUE(part("more")->IsActive());
    part("more")->Get<Button>()->OnClick(0);
    Pass(1);
    const auto* shown = UIService::Current()->GetShowedModel<TreasureOffer>();
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->Uid, "starter2") << "the others end sooner, and have icons";
    const int crystals = CurrencyHelper::Balance(Currency::Crystals);
    UIService::Current()->GetShowed(TreasureOffer::kWindow)->Where()->Find("#btnBuy")->Get<Button>()->OnClick(0);
    Pass(2);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), crystals + 215);
    EXPECT_FALSE(IsOpen(TreasureOffer::kWindow));
    EXPECT_FALSE(part("more")->IsActive());
}

TEST_F(Offers, ComeOneAfterTheOther) {
    Open();
    Past().Complete.push_back({"energy1", DateTimeExtension::GetCurrentTime(), {}});
    Later(71);
    EXPECT_FALSE(All()->IsOfferActive("energy2"));
    Later(2);
    ASSERT_TRUE(All()->IsOfferActive("energy2"));
    EXPECT_FALSE(IsOpen(SpecialOffer::kWindow));
    UIService::Current()->ShowWindow("SettingsWindow");
    Pass(20);
    UIService::Current()->CloseWindow("SettingsWindow");
    Pass(8);
    EXPECT_FALSE(IsOpen(SpecialOffer::kWindow)) << "right after another one";
    Pass(5);
    EXPECT_TRUE(IsOpen(SpecialOffer::kWindow));

    Later(48);                          // it waits for her answer
    All()->EndOffer("energy2", false);  // declined: five days; bought: three
    Later(119);
    EXPECT_FALSE(All()->IsOfferActive("energy2"));
    Later(2);
    ASSERT_TRUE(All()->IsOfferActive("energy2"));
    All()->BuyOffer("energy2");
    Later(73);
    EXPECT_TRUE(All()->IsOfferActive("energy2"));
}

TEST_F(Offers, DontOpenByThemselvesOnceSheHasSeenThem) {
    Open();
    BoardPart<IslandsForSale>()->SpawnPieces(1);  // the helpers there aren't hers
    const auto team = BoardPart<WorkersComponent>();
    team->InitExtra();
    team->StartExtra();
    Pass(2);
    ASSERT_TRUE(All()->IsOfferActive("workers1"));
    All()->Open("workers1");
    UIService::Current()->CloseWindow(SpecialOffer::kWindow);
    Pass(20);
    EXPECT_FALSE(IsOpen(SpecialOffer::kWindow));
}

TEST_F(Offers, HideNoLuckyCard) {
    Open();
    Own("Level", 6);
    Own("Energy", 0);
    UIService::Current()->ShowWindow("EnergyShopWindow");
    UIService::Current()->ShowWindow(EnergyLottery{});
    BoardPart<MarketLogicComponent>()->FreeEnergyClaim();  // one is turning
    Pass(3);
    EXPECT_FALSE(All()->IsOfferActive("energy1"));
    UIService::Current()->CloseWindow(EnergyLottery::kWindow);
    Pass(3);
    EXPECT_TRUE(All()->IsOfferActive("energy1"));
}

TEST_F(Offers, WaitWhileThePlayerTravels) {
    Open();
    Past().Complete.push_back({"energy1", kNoon - TimeSpan::Of(10 * 86400), {}});
    BoardService::Current()->Cleanup();  // it is gone, and the next isn't there yet
    All()->GetComponent<TimerComponent>()->OnTimeChanged();
    EXPECT_TRUE(Past().Active.empty());
}

TEST_F(Offers, OneWithATimeEndsByItself) {
    Open();
    Begin("starter1a");
    ASSERT_TRUE(IsOpen(SpecialOffer::kWindow));
    EXPECT_EQ(All()->GetCurrentFieldActiveOffers().size(), 1U);
    Later(23);
    EXPECT_TRUE(All()->IsOfferActive("starter1a"));
    Later(1.1);
    EXPECT_FALSE(All()->IsOfferActive("starter1a"));
    EXPECT_FALSE(IsOpen(SpecialOffer::kWindow));
    EXPECT_TRUE(Past().IsOver("starter1a"));
}

TEST_F(Offers, OpenAtOnceWhereTheirIconIsTapped) {
    Open();
    Past().Active.push_back({"starter1a", DateTimeExtension::GetCurrentTime(), {}});
    All()->OnChanged();
    CurrencyHelper::Grant({{"Coins", 30}})->Fly({900, 500});  // something flies: no calm moment
    Pass(0.5);
    auto* screen = UIService::Current()->GetShowed("MainWindow")->Where();
    screen->Find("rightButtonsCanvasGroups/offerSlots/offer1")->Get<Button>()->OnClick(0);
    EXPECT_TRUE(IsOpen(SpecialOffer::kWindow));
}

TEST_F(Offers, OneWithoutATimeAsksBeforeItGoes) {
    Open();
    Begin("energy1");
    Thumb::Down(0, {5, 5});  // beside it
    Thumb::Up(0, {5, 5});
    Pass(1);
    EXPECT_TRUE(IsOpen(SpecialOffer::kWindow));
    for (const bool declines : {false, true}) {
        UIService::Current()->CloseWindow(SpecialOffer::kWindow);
        Pass(2);
        const auto question = UIService::Current()->GetShowedModel<Message>();
        ASSERT_TRUE(question);
        const auto answer = declines ? question->OnAccept : question->OnCancel;
        UIService::Current()->GetShowed(Message::kWindow)->CloseNow();
        answer();
        Pass(2);
        EXPECT_EQ(All()->IsOfferActive("energy1"), !declines);
    }
}

// As for new content, or another island that she keeps: what stayed open would sell at each tap.
TEST_F(Offers, CloseWhereTheGameIsLoadedAnewAndComeAgainByThemselves) {
    Open();
    Begin("energy1");
    for (const bool was_closing : {false, true}) {
        ASSERT_TRUE(IsOpen(SpecialOffer::kWindow));
        if (was_closing) UIService::Current()->CloseWindow(SpecialOffer::kWindow);
        Pass(1);
        EXPECT_EQ(IsOpen(Message::kWindow), was_closing) << "whether she means it";
        ReloadScene("main");
        while (IsOpen("MainWindow")) Pass(1 / 60.0);
        RunUntilOpen();
        Pass(1);
        EXPECT_FALSE(IsOpen(SpecialOffer::kWindow));
        EXPECT_FALSE(IsOpen(Message::kWindow));
        Pass(14);
    }
    EXPECT_TRUE(IsOpen(SpecialOffer::kWindow)) << "nobody has declined it";
}

TEST_F(Offers, AreNowOrNeverOnlyIfTheyNeverComeAgain) {
    Open();
    for (const auto& [uid, never] :
         {std::pair("CompleteHero1", true), std::pair("energy2", false), std::pair("energy1", false)}) {
        Begin(uid);
        const auto window = UIService::Current()->GetShowed(SpecialOffer::kWindow);
        ASSERT_TRUE(window) << uid;
        EXPECT_EQ(window->Where()->Find("#oneTimeOfferTextContainer")->IsActive(), never) << uid;
        window->Close();
        Pass(2);
        const auto question = UIService::Current()->GetShowedModel<Message>();
        ASSERT_TRUE(question) << uid;
        EXPECT_EQ(question->Text == LocalizationService::Get("window.specialoffer.reject.main"), never) << uid;
        All()->EndOffer(uid, false);
        UIService::Current()->GetShowed(Message::kWindow)->CloseNow();
        Pass(2);
    }
}

TEST_F(Offers, WakeOnlyWhoStillSleeps) {
    Open();
    auto& board = *BoardService::Current()->FirstBoard();
    const auto put = [&board](int type, int count) {
        auto& logic = *board.BoardLogic();
        for (const auto& at : logic.EmptyCellsFinder()->FindNear({23, 12, 1}, count))
            logic.AddPieceToBoard(at.X, at.Y, board.CreatePieceFromType(type));
        Pass(2);
    };
    put(PieceType::NPC_D6, 2);
    EXPECT_TRUE(All()->IsOfferActive("CompleteHero1"));
    put(PieceType::NPC_D, 1);
    EXPECT_FALSE(All()->IsOfferActive("CompleteHero1"));
    put(PieceType::NPC_E, 1);
    put(PieceType::NPC_E7, 2);
    EXPECT_FALSE(All()->IsOfferActive("CompleteHero2"));
}

TEST_F(Offers, WhatWasBoughtIsHersOnceAndEndsIt) {
    Open();
    Begin("starter1a");
    const int crystals = CurrencyHelper::Balance(Currency::Crystals);
    Buy("starter1a");
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), crystals + 60);
    EXPECT_TRUE(Past().IsBought("starter1a"));
    EXPECT_FALSE(All()->IsOfferActive("starter1a"));
    EndSuddenly();
    Pass(3);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), crystals + 60);
    EXPECT_TRUE(Past().IsBought("starter1a"));
}

TEST_F(Offers, OfAFriendComeAgainThoughTheLastOneWasPaidForLate) {
    Open();
    const auto friend_id = std::to_string(PieceType::NPC_C), uid = "HeroBoost1-" + friend_id;
    const OrderedMap<std::string, std::string> shown{{friend_id, "1"}};
    Past().Complete.push_back({uid, DateTimeExtension::GetCurrentTime(), shown});
    All()->BuyOffer(uid);
    auto& board = *BoardService::Current()->FirstBoard();
    const auto chain = GameData<MatchDefinitionComponent>()->GetChain(PieceType::NPC_C);
    auto& logic = *board.BoardLogic();
    for (const auto& at : logic.EmptyCellsFinder()->FindNear({23, 12, 1}, 2))
        logic.AddPieceToBoard(at.X, at.Y, board.CreatePieceFromType(chain.at(chain.size() - 2)));
    Pass(2);
    EXPECT_TRUE(All()->IsOfferActive(uid));
}

TEST_F(Offers, AreReportedWhereTheyWereBought) {
    struct Reports : IAnalyticsManager {
        void SendPurchase(std::string_view place, std::string_view, const std::vector<CurrencyPair>&,
                          const std::vector<CurrencyPair>&) override {
            places.emplace_back(place);
        }
        std::vector<std::string> places;
    };
    Open();
    const auto reports = New<Reports>();
    AnalyticsService::SetManager(reports);
    const auto buy = [](const SceneObject* button) {
        ASSERT_TRUE(button);
        button->Get<Button>()->OnClick(0);
        Pass(2);
    };
    Past().Active.push_back({"starter1a", DateTimeExtension::GetCurrentTime(), {}});
    const auto shop = UIService::Current()->ShowWindow("HardShopWindow");
    Pass(1);
    buy(shop->Where()->Find("panel/content/inset/list/content")->Get<List>()->At<AnyListItem>(0)->Where()->Find("buy"));
    EXPECT_FALSE(IsOpen("HardShopWindow")) << "one of the things is a piece, and comes to the board";
    Pass(3);
    Begin("energy1");
    buy(UIService::Current()->GetShowed(SpecialOffer::kWindow)->Where()->Find("#btnBuy"));
    EXPECT_EQ(reports->places, (std::vector<std::string>{"shop_premium_offer", "shop_offer"}));
    AnalyticsService::SetManager(nullptr);
}

TEST_F(Offers, OfAnEventComeAgainWithTheNext) {
    Open();
    Past().Complete.push_back({"GnomeRush1", DateTimeExtension::GetCurrentTime(), {}});
    Past().Complete.push_back({"starter1a", DateTimeExtension::GetCurrentTime(), {}});
    Pass(2);
    EXPECT_FALSE(Past().IsOver("GnomeRush1"));
    EXPECT_TRUE(Past().IsOver("starter1a"));
}
TEST_F(Offers, OfAnEventComeAgainThoughSheWasAwayUntilTheNext) {
    const auto event = OpenWithUnicornIsland();
    for (const int hours : {-1, 1}) {
        Past().Complete = {{"unicorn1", event->PlayerStartTime + TimeSpan::Of(3600 * hours), {}}};
        Pass(2);
        EXPECT_EQ(Past().IsOver("unicorn1"), hours > 0);
    }
}

TEST_F(Offers, OfAnIslandAreGoneBeforeItsEvent) {
    const auto event = OpenWithUnicornIsland();
    StandOn("event1");
    PlayedFieldDef()->BuildPiece(PieceType::E1_A4);
    Later(DateTimeExtension::GetTimeLeft(event->EndTime).Seconds() / 3600 - 5);
    ASSERT_TRUE(All()->IsOfferActive("unicorn1"));
    Later(4.1);
    EXPECT_FALSE(All()->IsOfferActive("unicorn1"));
    Past().Forget("unicorn1", DateTime::Max());
    Pass(2);
    EXPECT_FALSE(All()->IsOfferActive("unicorn1")) << "it would hardly be there";
    StandOn("main");
}

// The store may take its time.
TEST_F(Offers, OfAnIslandBringEnergyForHomeOnceItIsOver) {
    const auto event = OpenWithUnicornIsland();
    const auto have = [] {
        return std::pair(CurrencyHelper::Balance(Currency::Energy), CurrencyHelper::Balance(Currency::EventEnergy));
    };
    const auto before = have();
    Buy("unicorn1");
    EXPECT_EQ(have(), std::pair(before.first, before.second + 200));
    event->SetState(EventGameState::Complete);
    Buy("unicorn1");
    EXPECT_EQ(have(), std::pair(before.first + 200, before.second + 200));
}

TEST_F(Offers, OfAPortraitBringCrystalsOnceSheIsAwake) {
    Open();
    const auto buy = [] {
        const int before = CurrencyHelper::Balance(Currency::Crystals);
        Buy("CompleteHero1");
        return CurrencyHelper::Balance(Currency::Crystals) - before;
    };
    EXPECT_EQ(buy(), 0);
    GameData<CharactersDataManager>()->UnlockNewCharacter(PieceType::NPC_D);
    EXPECT_EQ(buy(), 25 + 2 * 47);
}

TEST_F(Offers, OfAnyIslandBeginOnAny) {
    HybridConfigDataMapper::Updated = [](const std::string& path) -> std::unique_ptr<IDataMapper> {
        if (path != "configs/offers.data") return nullptr;
        return std::make_unique<JsonStringDataMapper>(
            R"([{"Uid": "energy2", "Field": "any", "PurchaseKey": "iap27"}, {"Uid": "starter1a", "Field": "main"},
                {"Uid": "workers1", "Field": "any", "PurchaseKey": "iap21",
                 "RewardsDef": [{"Currency": "Mist", "Amount": 1}]}])");
    };
    Open();
    StandOn("event1");
    Past().Complete.push_back({"energy1", kNoon - TimeSpan::Of(10 * 86400), {}});
    Past().Active.push_back({"starter1a", kNoon, {}});
    Pass(2);
    EXPECT_TRUE(All()->IsOfferActive("energy2"));
    EXPECT_EQ(All()->GetCurrentFieldActiveOffers().size(), 1U);
    EXPECT_FALSE(PaidGoods::Of("iap21")) << "she would pay for nothing";
    StandOn("main");
    HybridConfigDataMapper::Updated = nullptr;
}

TEST_F(Offers, VideosPayWhoWatchesThemToTheEnd) {
    Open();
    Own("Level", 30);
    const auto count = std::make_shared<std::pair<int, int>>();  // rewarded, closed
    const auto play = [&](double seconds) {
        ASSERT_TRUE(AdsService::IsAvailable(AdPlace::SpeedUp));
        AdsService::Current()->Play(AdPlace::SpeedUp, Always{[count] { ++count->first; }},
                                    Always{[count] { ++count->second; }});
        const double before = Clock::Now();
        Pass(seconds);
        EXPECT_LT(Clock::Now() - before, seconds) << "the game waits meanwhile";
        UIService::Current()->CloseWindow("PretendVideoWindow");
        Pass(2);
        EXPECT_GT(Clock::Delta(), 0);
        EXPECT_FALSE(AdsService::IsAvailable(AdPlace::SpeedUp));  // a pause follows
    };
    play(2);
    EXPECT_EQ(*count, std::pair(0, 1));
    Later(0.6);
    play(8);
    EXPECT_EQ(*count, std::pair(1, 2));
    for (int i = 2; i < 6; ++i) {
        Later(0.6);
        play(8);
    }
    Later(1);
    EXPECT_FALSE(AdsService::IsAvailable(AdPlace::SpeedUp));  // enough for today
    Later(12);
    EXPECT_TRUE(AdsService::IsAvailable(AdPlace::SpeedUp));
    Later(24 * 30);  // a wrong date, put right again
    play(8);
    Later(-24 * 30);
    EXPECT_TRUE(AdsService::IsAvailable(AdPlace::SpeedUp));
}

TEST_F(Offers, TellTheVideosWhoPlays) {
    std::vector<NativeValues> told;
    side->On(KVOSDK::kvoRewardedVideo::kClass, "setPlayer", [&](const NativeValues& player) {
        told.push_back(player);
        return NativeValue();
    });
    Open();
    const auto expect = [&](int level, int purchases, bool pays) {
        ASSERT_FALSE(told.empty());
        const auto since = ProfileService::Current()->CurrentProfile()->BaseInformation()->CreationTimestamp;
        EXPECT_EQ(told.back(), (NativeValues{level, since, purchases, pays}));
        told.clear();
    };
    expect(CurrencyHelper::Balance(Currency::Level), 0, false);
    Own("Level", 12);
    Begin("starter1a");
    Buy("starter1a");
    expect(12, 1, true);
    Later(91 * 24);
    Application::OnPause(false);  // she is back
    expect(12, 1, false);
}

TEST_F(Offers, OfFirefliesHelpToWakeWhoeverIsNext) {
    Open();
    const auto islanders = GameData<CharactersDataManager>();
    const auto chains = GameData<MatchDefinitionComponent>();
    std::set<int> next, given;
    for (int i = 0; i < 3; ++i) next.insert(chains->GetFirst(islanders->GetLockedCharacters()[i]));
    const auto gifts = New<AdGifts>();
    for (int i = 0; i < 500; ++i, gifts->Forget())
        for (const auto& gift : gifts->Current())
            if (const int piece = PieceType::Parse(gift.Reward.Currency);
                PieceType::Is(piece, PieceTypeFilter::Artifact))
                given.insert(piece);
    EXPECT_EQ(given, next);
}

TEST_F(Offers, OfFirefliesFollowANewTableAsSoonAsTheIslandIsLoadedAnew) {
    Open();
    HybridConfigDataMapper::Updated = [](const std::string& path) -> std::unique_ptr<IDataMapper> {
        if (path != "configs/advertising.data") return nullptr;
        return std::make_unique<JsonStringDataMapper>(
            R"([{"Uid": 1, "Description": "", "Reward": {"Currency": "Coins", "Amount": 7}}])");
    };
    ReloadScene("main");
    Pass(1);
    RunUntilOpen();
    HybridConfigDataMapper::Updated = nullptr;
    const auto gifts = FireflyGiftsService::Current()->Current();
    ASSERT_EQ(gifts.size(), 1U);
    EXPECT_EQ(gifts.front().Reward.Amount, 7);
}

static NativeValue Fails(const NativeValues&) { throw NativeError("the service has died"); }

TEST_F(Offers, KeepNobodyWaitingForVideosAsTheGameOpens) {
    constexpr auto kVideos = KVOSDK::kvoRewardedVideo::kClass;
    std::optional<bool> allows;
    side->On(KVOSDK::kvoManager::kClass, "didAcceptPolicyControl", Fails);
    side->On(kVideos, "setConsent", [&](const NativeValues& answer) {
        allows = std::get<bool>(answer.at(0));
        return NativeValue();
    });
    side->On(kVideos, "initialize", Fails);
    Open();
    EXPECT_EQ(allows, false) << "it hears that first";
    EXPECT_FALSE(AdsService::Current());
}

TEST_F(Offers, SayOnceWhyThereIsNoVideo) {
    constexpr auto kVideos = KVOSDK::kvoRewardedVideo::kClass;
    const auto fail = [&](const char* why) {
        side->On(kVideos, "show", [why](const NativeValues&) {
            for (const char* notice : {"AD_FAILED", "AD_CLOSED", "AD_FAILED", "AD_REWARDED"}) SendNotice(notice, why);
            return NativeValue();
        });
    };
    const struct {
        const char *what, *told;
        std::function<void()> happens;
    } faults[] = {
        {"it can't be shown", "something.wrong", [&] { fail("a reason"); }},
        {"there is none", "no.videos", [&] { fail("509 nothing to show"); }},
        {"too many", "no.videos", [&] { fail("524 for this place"); }},
        {"too many for her", "no.videos", [&] { fail("526 today"); }},
        {"no way to it", "no.internet", [&] { fail("520 no connection"); }},
        {"it isn't even tried", "something.wrong", [&] { side->On(kVideos, "show", Fails); }},
        {"who knows whether one is ready", "no.videos", [&] { side->On(kVideos, "isReady", Fails); }},
        {"none is ready", "no.videos", [&] { side->On(kVideos, "isReady", false); }},
        {"nobody answers", "no.internet", [&] { side->online = false; }},
    };
    Open();
    Own("Level", 30);
    for (const auto& [what, told, happens] : faults) {
        SCOPED_TRACE(what);
        happens();
        const auto count = std::make_shared<std::pair<int, int>>();  // rewarded, closed
        AdsService::Current()->Play(AdPlace::SpeedUp, Always{[count] { ++count->first; }},
                                    Always{[count] { ++count->second; }});
        Pass(1);
        EXPECT_EQ(*count, std::pair(0, 1));
        const auto* message = UIService::Current()->GetShowedModel<Message>();
        ASSERT_TRUE(message);
        EXPECT_EQ(message->Text, LocalizationService::Get(std::string("window.flyingAd.error.") + told));
        UIService::Current()->OnBackButtonPress();
        Pass(1);
        EXPECT_FALSE(UIService::Current()->IsAnyOpen());
        EXPECT_TRUE(Saved<AdSaveComponent>()->AdLimits[0].ConsumedViews == 0) << "she has seen nothing";
    }
}

TEST_F(Offers, KeepHerFromPayingForWhatAVideoBringsInAMoment) {
    side->On(KVOSDK::kvoRewardedVideo::kClass, "show");
    Open();
    Own("Level", 30);
    int rewarded = 0;
    AdsService::Current()->Play(AdPlace::SpeedUp, Always{[&] { ++rewarded; }}, {});
    for (const char* notice : {"AD_OPENED", "AD_CLOSED"}) SendNotice(notice, "");
    Pass(1);
    EXPECT_TRUE(IsOpen(Waiting::kWindow));
    SendNotice("AD_REWARDED", "");
    Pass(1);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen());
    EXPECT_EQ(rewarded, 1);
}

TEST_F(Offers, GoOnThoughTheServiceOfVideosSaysNothing) {
    side->On(KVOSDK::kvoRewardedVideo::kClass, "show");
    Open();
    Own("Level", 30);
    AdsService::Current()->Play(AdPlace::SpeedUp, {}, {});
    Pass(61);
    EXPECT_FALSE(IsOpen(Waiting::kWindow));
}

TEST_F(Offers, GoOnThoughAVideoNeverSaysThatItIsOver) {
    side->On(KVOSDK::kvoRewardedVideo::kClass, "show", [](const NativeValues&) {
        SendNotice("AD_OPENED", "");
        return NativeValue();
    });
    Open();
    Own("Level", 30);
    int rewarded = 0, closed = 0;
    AdsService::Current()->Play(AdPlace::SpeedUp, Always{[&] { ++rewarded; }}, Always{[&] { ++closed; }});
    Pass(1);
    for (const bool paused : {true, false}) Application::OnPause(paused);
    Pass(11);
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen()) << "she waits for ever";
    SendNotice("AD_REWARDED", "");
    Pass(1);
    EXPECT_EQ(rewarded, 1) << "late is better than never";

    SendNotice("AD_OPENED", "");  // one that was so slow to load that she had left it by then
    Pass(1);
    for (const bool paused : {true, false}) Application::OnPause(paused);
    Pass(11);
    EXPECT_EQ(Clock::scale, 1) << "the game stands still for ever";
}

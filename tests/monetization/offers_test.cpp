// Tests offers and video ads: when each offer begins and ends, and that the player gets each purchase exactly once.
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
#include "core/audio_service.h"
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
#include "ui/confirmation.h"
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
    Handle<EventGame> OpenWithUnicornIsland() {  // Returns the running event.
        Open();
        SetBalance("Level", 20);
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
    static void Pass(double seconds) {  // Steps frames while the player does nothing.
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
    SetBalance("Level", 30);
    Past().Complete.push_back({"energy1", kNoon - TimeSpan::Of(10 * 86400), {}});
    Pass(3);
    EXPECT_TRUE(Past().Active.empty());
}

TEST_F(Offers, AppearOnlyOnceTheStoreHasReportedPrices) {
    Preferences::Delete("IAP_PRICE_CACHE_KEY");
    side->On(KVOSDK::kPurchaseClass, "startUsingService", true);  // The store doesn't report its prices yet.
    Open();
    Past().Active.push_back({"CompleteHero1", DateTimeExtension::GetCurrentTime(), {}});
    SaveAndRestart();
    Past().Complete.push_back({"energy1", kNoon - TimeSpan::Of(10 * 86400), {}});
    Pass(3);
    EXPECT_FALSE(IsOpen(SpecialOffer::kWindow));
    EXPECT_TRUE(All()->GetCurrentFieldActiveOffers().empty());
    EXPECT_FALSE(All()->IsOfferActive("energy2"));
    SendNotification("NOTIFICATION_BILLING_INITIALIZE_SUCCEEDED", "");
    Pass(12);
    EXPECT_TRUE(IsOpen(SpecialOffer::kWindow));
    EXPECT_EQ(All()->GetCurrentFieldActiveOffers().size(), 2U);
}

TEST_F(Offers, OpenFromTheThirdButtonIfBothIconsAreTaken) {
    Open();
    const auto part = [](const char* path) {
        return UIService::Current()
            ->GetShowed("MainWindow")
            ->Owner()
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
    const auto* shown = UIService::Current()->GetShowedModel<PlainOffer>();
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->Uid, "starter2") << "the others end sooner, and have icons";
    const int crystals = CurrencyHelper::Balance(Currency::Crystals);
    UIService::Current()->GetShowed(PlainOffer::kWindow)->Owner()->Find("#btnBuy")->Get<Button>()->OnClick(0);
    Pass(2);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), crystals + 215);
    EXPECT_FALSE(IsOpen(PlainOffer::kWindow));
    EXPECT_FALSE(part("more")->IsActive());
}

TEST_F(Offers, BeginSomeDaysAfterThePreviousOneEnded) {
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

    Later(48);  // The offer has no time limit.
    // The next offer comes after five days, or after three days if this one was bought.
    All()->EndOffer("energy2", false);
    Later(119);
    EXPECT_FALSE(All()->IsOfferActive("energy2"));
    Later(2);
    ASSERT_TRUE(All()->IsOfferActive("energy2"));
    All()->BuyOffer("energy2");
    Later(73);
    EXPECT_TRUE(All()->IsOfferActive("energy2"));
}

TEST_F(Offers, DontOpenByThemselvesOnceThePlayerHasSeenThem) {
    Open();
    // This offer begins only if the player has no red-cap helper. Helpers on an island for sale don't count.
    BoardPart<IslandsForSale>()->SpawnPieces(1);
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

TEST_F(Offers, OfEnergyWaitWhileAnotherWindowCoversTheEnergyShop) {
    Open();
    SetBalance("Level", 6);
    SetBalance("Energy", 0);
    SetBalance("Coins", 0);
    const auto ui = UIService::Current();
    const auto shop = ui->ShowWindow("EnergyShopWindow");
    ui->ShowWindow(EnergyLottery{});
    BoardPart<MarketLogicComponent>()->FreeEnergyClaim();  // The player has drawn a card, which is still turning.
    Pass(3);
    EXPECT_FALSE(All()->IsOfferActive("energy1"));
    ui->GetShowed(EnergyLottery::kWindow)->CloseNow();

    // The player taps the full pack. As they have no coins, the game offers to sell them some for crystals.
    const auto cards = shop->Owner()->Find("panel/content/inset/list/content")->Get<List>();
    cards->At<AnyListItem>(1)->Owner()->Find("buy")->Get<Button>()->OnClick(0);
    Pass(3);
    ASSERT_TRUE(IsOpen(Confirmation::kWindow));
    EXPECT_FALSE(All()->IsOfferActive("energy1")) << "the question would stay open, hidden by the shop";
    ui->CloseWindow(Confirmation::kWindow);
    Pass(3);
    EXPECT_TRUE(All()->IsOfferActive("energy1"));
}

TEST_F(Offers, DontBeginWhileThePlayerTravelsToAnotherIsland) {
    Open();
    Past().Complete.push_back({"energy1", kNoon - TimeSpan::Of(10 * 86400), {}});
    // The old board is gone, and the next one isn't loaded yet.
    BoardService::Current()->Cleanup();
    All()->GetComponent<TimerComponent>()->OnTimeChanged();
    EXPECT_TRUE(Past().Active.empty());
}

TEST_F(Offers, EndByThemselvesWhenTheirTimeLimitIsOver) {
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

TEST_F(Offers, OpenAtOnceWhenTheirIconIsTapped) {
    Open();
    Past().Active.push_back({"starter1a", DateTimeExtension::GetCurrentTime(), {}});
    All()->OnChanged();
    CurrencyHelper::Grant({{"Coins", 30}})->Fly({900, 500});  // Coins fly, so the game doesn't open windows by itself.
    Pass(0.5);
    auto* screen = UIService::Current()->GetShowed("MainWindow")->Owner();
    screen->Find("rightButtonsCanvasGroups/offerSlots/offer1")->Get<Button>()->OnClick(0);
    EXPECT_TRUE(IsOpen(SpecialOffer::kWindow));
}

TEST_F(Offers, WithoutATimeLimitAskThePlayerBeforeTheyEnd) {
    Open();
    Begin("energy1");
    Thumb::Down(0, {5, 5});  // A tap beside the window must not close it.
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

// The game may be reloaded at any time, for example for new content. If the old window stayed open, each tap on its
// button would buy the product again.
TEST_F(Offers, CloseWhenTheGameReloadsAndOpenAgainAfterwards) {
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

TEST_F(Offers, AreCalledOneTimeOffersOnlyIfTheyNeverComeAgain) {
    Open();
    for (const auto& [uid, never] :
         {std::pair("CompleteHero1", true), std::pair("energy2", false), std::pair("energy1", false)}) {
        Begin(uid);
        const auto window = UIService::Current()->GetShowed(SpecialOffer::kWindow);
        ASSERT_TRUE(window) << uid;
        EXPECT_EQ(window->Owner()->Find("#oneTimeOfferTextContainer")->IsActive(), never) << uid;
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

TEST_F(Offers, OfPortraitsBeginOnlyIfTheIslanderIsStillAsleep) {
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

TEST_F(Offers, EndWhenBoughtAndGiveTheirGoodsOnce) {
    Open();
    Begin("starter1a");
    const int crystals = CurrencyHelper::Balance(Currency::Crystals);
    Buy("starter1a");
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), crystals + 60);
    EXPECT_TRUE(Past().IsBought("starter1a"));
    EXPECT_FALSE(All()->IsOfferActive("starter1a"));
    SaveAndRestart();
    Pass(3);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), crystals + 60);
    EXPECT_TRUE(Past().IsBought("starter1a"));
}

TEST_F(Offers, ForAnIslanderBeginAgainEvenIfTheLastOneWasPaidLate) {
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

TEST_F(Offers, TellAnalyticsInWhichWindowTheyWereBought) {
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
    buy(shop->Owner()->Find("panel/content/inset/list/content")->Get<List>()->At<AnyListItem>(0)->Owner()->Find("buy"));
    EXPECT_FALSE(IsOpen("HardShopWindow")) << "one of the things is a piece, and comes to the board";
    Pass(3);
    Begin("energy1");
    buy(UIService::Current()->GetShowed(SpecialOffer::kWindow)->Owner()->Find("#btnBuy"));
    EXPECT_EQ(reports->places, (std::vector<std::string>{"shop_premium_offer", "shop_offer"}));
    AnalyticsService::SetManager(nullptr);
}

TEST_F(Offers, OfAnEventComeAgainWithTheNextEvent) {
    Open();
    Past().Complete.push_back({"GnomeRush1", DateTimeExtension::GetCurrentTime(), {}});
    Past().Complete.push_back({"starter1a", DateTimeExtension::GetCurrentTime(), {}});
    Pass(2);
    EXPECT_FALSE(Past().IsOver("GnomeRush1"));
    EXPECT_TRUE(Past().IsOver("starter1a"));
}
TEST_F(Offers, OfAnEventComeAgainEvenIfThePlayerWasAwayUntilTheNextEvent) {
    const auto event = OpenWithUnicornIsland();
    for (const int hours : {-1, 1}) {
        Past().Complete = {{"unicorn1", event->PlayerStartTime + TimeSpan::Of(3600 * hours), {}}};
        Pass(2);
        EXPECT_EQ(Past().IsOver("unicorn1"), hours > 0);
    }
}

TEST_F(Offers, OfAnEventIslandEndAnHourBeforeTheEvent) {
    const auto event = OpenWithUnicornIsland();
    SetProfileIsland("event1");
    PlayedFieldDef()->BuildPiece(PieceType::E1_A4);
    Later(DateTimeExtension::GetTimeLeft(event->EndTime).Seconds() / 3600 - 5);
    ASSERT_TRUE(All()->IsOfferActive("unicorn1"));
    Later(4.1);
    EXPECT_FALSE(All()->IsOfferActive("unicorn1"));
    Past().Forget("unicorn1", DateTime::Max());
    Pass(2);
    EXPECT_FALSE(All()->IsOfferActive("unicorn1")) << "it would hardly be there";
    SetProfileIsland("main");
}

// The store may report a payment late, when the event is already over.
TEST_F(Offers, OfAnEventIslandGiveHomeEnergyIfPaidAfterTheEvent) {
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

TEST_F(Offers, OfAPortraitGiveCrystalsIfTheIslanderIsAlreadyAwake) {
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

TEST_F(Offers, ForAnyIslandAlsoBeginOnEventIslands) {
    HybridConfigDataMapper::Updated = [](const std::string& path) -> std::unique_ptr<IDataMapper> {
        if (path != "configs/offers.data") return nullptr;
        return std::make_unique<JsonStringDataMapper>(
            R"([{"Uid": "energy2", "Field": "any", "PurchaseKey": "iap27"}, {"Uid": "starter1a", "Field": "main"},
                {"Uid": "workers1", "Field": "any", "PurchaseKey": "iap21",
                 "RewardsDef": [{"Currency": "Mist", "Amount": 1}]}])");
    };
    Open();
    SetProfileIsland("event1");
    Past().Complete.push_back({"energy1", kNoon - TimeSpan::Of(10 * 86400), {}});
    Past().Active.push_back({"starter1a", kNoon, {}});
    Pass(2);
    EXPECT_TRUE(All()->IsOfferActive("energy2"));
    EXPECT_EQ(All()->GetCurrentFieldActiveOffers().size(), 1U);
    EXPECT_FALSE(PaidGoods::Of("iap21")) << "she would pay for nothing";
    SetProfileIsland("main");
    HybridConfigDataMapper::Updated = nullptr;
}

TEST_F(Offers, VideoAdsGiveTheirRewardOnlyIfWatchedToTheEnd) {
    Open();
    SetBalance("Level", 30);
    // How often each callback ran: for the reward, and for the end of the ad.
    const auto count = std::make_shared<std::pair<int, int>>();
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
        EXPECT_FALSE(AdsService::IsAvailable(AdPlace::SpeedUp));  // The next ad comes only after a pause.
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
    EXPECT_FALSE(AdsService::IsAvailable(AdPlace::SpeedUp));  // The daily limit is reached.
    Later(12);
    EXPECT_TRUE(AdsService::IsAvailable(AdPlace::SpeedUp));
    // The device has a wrong date, which the player corrects later.
    Later(24 * 30);
    play(8);
    Later(-24 * 30);
    EXPECT_TRUE(AdsService::IsAvailable(AdPlace::SpeedUp));
}

TEST_F(Offers, SendThePlayersLevelAndPurchasesToTheVideoAdService) {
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
    SetBalance("Level", 12);
    Begin("starter1a");
    Buy("starter1a");
    expect(12, 1, true);
    Later(91 * 24);
    Application::OnPause(false);  // The player returns.
    expect(12, 1, false);
}

TEST_F(Offers, OfFirefliesContainPortraitsOfTheNextThreeIslanders) {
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

TEST_F(Offers, OfFirefliesUseADownloadedTableAfterAReload) {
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

TEST_F(Offers, DontKeepTheGameFromOpeningIfTheVideoAdServiceFails) {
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

TEST_F(Offers, ExplainInOneMessageWhyAVideoAdCantBeShown) {
    constexpr auto kVideos = KVOSDK::kvoRewardedVideo::kClass;
    const auto fail = [&](const char* why) {
        side->On(kVideos, "show", [why](const NativeValues&) {
            for (const char* notice : {"AD_FAILED", "AD_CLOSED", "AD_FAILED", "AD_REWARDED"})
                SendNotification(notice, why);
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
    SetBalance("Level", 30);
    for (const auto& [what, told, happens] : faults) {
        SCOPED_TRACE(what);
        happens();
        // How often each callback ran: for the reward, and for the end of the ad.
        const auto count = std::make_shared<std::pair<int, int>>();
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

TEST_F(Offers, ShowAWaitingWindowUntilTheRewardOfAVideoAdArrives) {
    side->On(KVOSDK::kvoRewardedVideo::kClass, "show");
    Open();
    SetBalance("Level", 30);
    int rewarded = 0;
    AdsService::Current()->Play(AdPlace::SpeedUp, Always{[&] { ++rewarded; }}, {});
    for (const char* notice : {"AD_OPENED", "AD_CLOSED"}) SendNotification(notice, "");
    Pass(1);
    EXPECT_TRUE(IsOpen(Waiting::kWindow));
    SendNotification("AD_REWARDED", "");
    Pass(1);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen());
    EXPECT_EQ(rewarded, 1);
}

TEST_F(Offers, StopWaitingIfTheVideoAdServiceDoesNotRespond) {
    side->On(KVOSDK::kvoRewardedVideo::kClass, "show");
    Open();
    SetBalance("Level", 30);
    AdsService::Current()->Play(AdPlace::SpeedUp, {}, {});
    Pass(61);
    EXPECT_FALSE(IsOpen(Waiting::kWindow));
}

TEST_F(Offers, StopWaitingIfAVideoAdNeverReportsItsEnd) {
    side->On(KVOSDK::kvoRewardedVideo::kClass, "show", [](const NativeValues&) {
        SendNotification("AD_OPENED", "");
        return NativeValue();
    });
    Open();
    SetBalance("Level", 30);
    int rewarded = 0, closed = 0;
    const auto is_music_on = [] { return JxAudioService::Current()->Play(SoundId::Ambient1Music); };
    AdsService::Current()->Play(AdPlace::SpeedUp, Always{[&] { ++rewarded; }}, Always{[&] { ++closed; }});
    Pass(1);
    EXPECT_FALSE(is_music_on()) << "the ad has its own sound";
    for (const bool paused : {true, false}) Application::OnPause(paused);
    Pass(11);
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(UIService::Current()->IsAnyOpen()) << "she waits for ever";
    SendNotification("AD_REWARDED", "");
    Pass(1);
    EXPECT_EQ(rewarded, 1) << "late is better than never";

    // An ad may open so late that the game no longer waits for it. The game must not stay paused after that.
    SendNotification("AD_OPENED", "");
    Pass(1);
    for (const bool paused : {true, false}) Application::OnPause(paused);
    Pass(11);
    EXPECT_EQ(Clock::scale, 1) << "the game stands still for ever";
    EXPECT_TRUE(is_music_on());
}

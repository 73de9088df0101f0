// The whole game, played against its server over the real wire.
#include <gtest/gtest.h>
#include "board/first_board.h"
#include "bridge/facades.h"
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/shop_catalogue.h"
#include "economy/store.h"
#include "engine/app/application.h"
#include "engine/base/json.h"
#include "engine/draw/drawing.h"
#include "engine/system/bson.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/preferences.h"
#include "engine/system/resources.h"
#include "engine/ui/controls.h"
#include "events/event_definitions.h"
#include "fields/travel.h"
#include "live/promo_codes.h"
#include "live/silent_updates.h"
#include "monetization/iap_collection.h"
#include "monetization/pending_iaps.h"
#include "monetization/store_stand_in.h"
#include "online/account_islands.h"
#include "online/guest_account.h"
#include "profile/saved_part.h"
#include "profile/user_purchases.h"
#include "publisher/wickery.h"
#include "quests/quest_save.h"
#include "server/server.h"
#include "support/opened_game.h"
#include "support/texts.h"
#include "support/thumb.h"
#include "support/wire.h"
#include "trade/flights.h"
#include "tutorial/messages.h"
#include "tutorial/progress.h"
#include "ui/message.h"
#include "world/neighbours/islands_for_sale.h"

namespace {
struct WithServerTest : testing::Test {
    void SetUp() override {
        QuestDialogs::IsEnabled = false;
        Addresses::UseServer(server->Address());
    }
    void TearDown() override {
        DeviceClock::Release();
        Addresses::UseServer("");
    }
    static void Play(double seconds) {
        for (double at = 0; at < seconds; at += 1 / 60.) Frame::Step(1 / 60.);
    }
    static ApplicationInitializer& Game() {
        return *Scene::Root().Find("[ApplicationInitializer]")->Get<ApplicationInitializer>();
    }
    static void ComeBack() {  // the system tells everybody
        Game().OnApplicationPause(false);
        Application::OnPause(false);
    }
    static void GoAway(double seconds) {
        Game().OnApplicationPause(true);
        DeviceClock::Step(TimeSpan::Of(seconds));
        Game().OnApplicationPause(false);
    }
    static int PriceOfCrystals() { return GameData<ShopDataManager>()->Products("Crystals").front().Price.Amount; }
    void SellCrystalsFor777() const {  // from the next package on
        auto shop = *Resources::Read("configs/shop.data");
        const auto price = [](int amount) {
            return R"("Price":{"Currency":"Cash","Amount":)" + std::to_string(amount) + '}';
        };
        const auto old = price(PriceOfCrystals());
        server->Write("packages/1/shop.data", shop.replace(shop.find(old), old.size(), price(777)));
    }
    TempFolder folder;
    std::optional<GameServer> server{std::in_place, folder.path};
};

TEST_F(WithServerTest, TakesANewPriceWhenThePlayerComesBackAfterHalfAnHour) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1));
    BeginGame();
    WaitFor(&IsGameOpen);
    const int old = PriceOfCrystals();
    SellCrystalsFor777();
    server->Write("packages/1/eventMagicWorkshopRewards.data",
                  R"([{"Uid":"Soft4","Delay":60,"CreatePrices":[{"Currency":"Mana","Amount":7}]}])");
    GoAway(1201);  // the server is asked again
    WaitFor([] { return SilentUpdateService::Current()->ListPendingPackages() == "1"; });
    GoAway(1799);
    Play(1);
    EXPECT_EQ(PriceOfCrystals(), old) << "she was only away for a moment";
    GoAway(1800);
    WaitFor([] { return !IsGameOpen(); });
    WaitFor(&IsGameOpen);
    EXPECT_EQ(PriceOfCrystals(), 777);
    const auto& orders = GameData<EventGameDataManager>()->WorkshopOrders();
    ASSERT_EQ(orders.size(), 1U);
    EXPECT_EQ(orders[0].Lamplight(), 7);
    for (int starts = 0; starts < 4; ++starts) {
        Play(4);
        EndGame();
        ApplicationInitializer::Launch();
        WaitFor(&IsGameOpen);
    }
    EXPECT_EQ(PriceOfCrystals(), 777) << "it was played, so it stays";
}

TEST_F(WithServerTest, KeepsANewPriceThroughATunnel) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1));
    BeginGame();
    WaitFor(&IsGameOpen);
    const int old = PriceOfCrystals();
    SellCrystalsFor777();
    const std::string texts = "configs/localization.English.data";  // read before the time is known
    server->Write("packages/1/" + texts.substr(8), *Resources::Read(texts));
    GoAway(1201);
    WaitFor([] { return SilentUpdateService::Current()->ListPendingPackages() == "1"; });
    const auto start = [](std::string_view until) {
        EndGame();
        ApplicationInitializer::Launch();
        WaitFor([&] { return UIService::Current() && UIService::Current()->IsShown(until); });
    };
    const auto close = [] {
        Game().OnApplicationPause(true);
        Game().OnApplicationQuit();
    };
    for (int tries = 0; tries < 2; ++tries) {  // in haste
        start("LauncherWindow");
        close();
    }
    server->Write("misbehave", "refuse");
    for (int tries = 0; tries < 4; ++tries) {
        for (const char* key : {"MonotonicTime", "ServerTime", "LocalTime"})
            Preferences::Delete("SecuredTime_" + std::string(key));  // the device was started anew
        start("TimeSyncWindow");
        DeviceClock::Step(TimeSpan::Of(60));
        if (tries > 1) close();  // before, its battery was empty
    }
    server->Write("misbehave", "");
    for (const int price : {777, 777, old}) {  // then the game ends as soon as it stands, and the price may be why
        start("MainWindow");
        EXPECT_EQ(PriceOfCrystals(), price);
    }
}

TEST_F(WithServerTest, TellsTheTimeWhateverTheDeviceSays) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1));
    server->Write("time", "0001-02-03T04:05:06Z");
    BeginGame();
    WaitFor([&] { return server->Asked("/time") > 0 && server->Asked("/Hollowmere/time") > 0; });
    server->Write("time", "2031-02-03T04:05:06Z");  // in the end
    WaitFor(&IsGameOpen);
    EXPECT_EQ(DateTimeExtension::GetCurrentTime().Split().year, 2031);
}

TEST_F(WithServerTest, AsksForANewBuildUntilThereIsOne) {
    server->Write("versions.json", R"({"min_version": "9.0.0", "last_version": "9.0.0"})");
    BeginGame();
    WaitFor([] { return IsGameOpen() && UIService::Current()->IsShown(Message::kWindow); });
    const auto window = UIService::Current()->GetShowed(Message::kWindow);
    EXPECT_EQ(window->Where()->Find("#title")->Get<Label>()->Text(),
              LocalizationService::Get("window.forced.update.force.title"));
    window->OnBack();
    Play(1);
    EXPECT_TRUE(UIService::Current()->IsShown(Message::kWindow));

    server->Write("versions.json", R"({"min_version": "0.0.1", "last_version": "0.0.1"})");
    DeviceClock::Hold(DeviceClock::UtcNow());
    GoAway(1201);
    WaitFor([] { return !UIService::Current()->IsShown(Message::kWindow); });
}

TEST_F(WithServerTest, OpensWithoutTheAnswersOfASlowServer) {
    server->Write("misbehave", "slow 60 /v3");
    BeginGame();
    WaitFor(&IsGameOpen);
}

TEST_F(WithServerTest, PlaysOnWhenTheServerGoes) {
    BeginGame();
    WaitFor(&IsGameOpen);
    server.reset();
    DeviceClock::Hold(DeviceClock::UtcNow());
    GoAway(4000);
    Play(2);
    EXPECT_TRUE(IsGameOpen());
}

// Two devices, and one island that she plays on both. She taps what she sees.
struct TwoDevicesTest : WithServerTest {
    using Answer = StoreStandIn::Answer;
    void TearDown() override {
        if (StoreStandIn::is_open) EndGame();
        StoreStandIn::is_open = false;
        StoreStandIn::answer = Answer::Paid;
        TutorialDataManager::IsEnabled = false;
        SignInAs("");
        Native::Use(nullptr);
        WithServerTest::TearDown();
    }
    void Open(const char* device) {
        EndGame();
        Files::SetDataFolder(folder.path / device);
        Preferences::Reload();
        SignInAs("mila");
        ApplicationInitializer::Launch();
        WaitFor(&IsGameOpen);
    }
    static void OpenStore() {  // before the game starts
        StoreStandIn::is_open = true;
        const auto device = std::make_shared<NativeStandIn>();
        device->online = true;
        Native::Use(device);
    }
    static void BuyCrystals(Answer answer) {  // 30
        StoreStandIn::answer = answer;
        StoreService::Current()->Buy("iap1", {}, {});
        Play(1);
        if (answer == Answer::Paid) WaitFor([] { return !UIService::Current()->IsShown("WaitWindow"); });
    }
    static void LetTheStoreTell() { StoreStandIn::Tell(IapCollection::GetStoreId("iap1")); }
    static SceneObject& Opened(const char* window) {
        const auto ui = UIService::Current();
        WaitFor([&] { return ui->IsShown(window) && ui->GetShowed(window)->IsOpen(); });
        return *ui->GetShowed(window)->Where();
    }
    static void Tap(SceneObject& in, const char* part) { in.Find(part)->Get<Button>()->OnClick(0); }
    static void WaitForReload() {
        WaitFor([] { return !IsGameOpen(); });
        WaitFor(&IsGameOpen);
    }
    void SignInWithNewAccount() {
        LoginController::Current()->LogIn("settings");
        WaitFor([&] { return AccountIslands::IsOwnPlayed() && !Copy().empty() && IsGameOpen(); });
    }
    static std::string KeepIsland(bool of_cloud) {  // answers what she was told of the other
        const auto& islands = Opened("SaveWindow").Find("#content")->Children();
        Tap(of_cloud ? *islands.back() : *islands.front(), "#button");
        SceneObject& question = Opened("MessageWindow");
        const std::string text = question.Find("panel/message")->Get<Label>()->Text();
        Tap(question, "panel/buttonsPanel/btnCancel");  // replaces it
        WaitFor([] { return !UIService::Current()->IsShown("SaveWindow"); });
        return text;
    }
    static std::string KeepIslandOfTheCloud() {
        const auto text = KeepIsland(true);
        WaitForReload();
        return text;
    }
    void OpenPlayed(const char* device, const std::shared_ptr<UserProfile>& island = PlayedIsland()) {
        Files::SetDataFolder(folder.path / device);
        New<ProfileManager>(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID), island)->SaveNow();
        Open(device);
    }
    // On an island that one can tell from a new one.
    void PlayElsewhere(const std::shared_ptr<UserProfile>& island = PlayedIsland()) {
        OpenPlayed("first", island);
        SignInWithNewAccount();
        EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
        SendIsland();
    }
    std::string TakeItOverElsewhere() {  // answers the island as it is sent from there, with 11 coins more
        Open("second");
        LoginController::Current()->LogIn("settings");
        KeepIslandOfTheCloud();
        CurrencyHelper::Grant({{Currency::Coins, 11}});
        SendIsland();
        return Copy();
    }
    // Answers the island of the second device, of which the first one hasn't heard yet. That one lies before her.
    std::string PlayOnBoth(const std::shared_ptr<UserProfile>& island = PlayedIsland()) {
        PlayElsewhere(island);
        const auto earlier = Copy();
        auto later = TakeItOverElsewhere();
        server->Write("islands/mila.json", earlier);
        Open("first");
        return later;
    }
    void ComeBackTo(const std::string& island) const {
        server->Write("islands/mila.json", island);
        DeviceClock::Hold(DeviceClock::UtcNow());
        GoAway(60);
    }
    static void WaitForAnswer() {  // whether there is another island
        using enum ProfileSyncState;
        WaitFor([] {
            const auto sync = ProfileSyncService::Current();
            return sync && sync->GetSyncStatus() != Unknown && sync->GetSyncStatus() != Loading;
        });
    }
    static void WaitForQuestion() {  // which of the two she keeps; a window may lie before it
        WaitFor([] { return ProfileSyncService::Current()->GetSyncStatus() == ProfileSyncState::DataAvailable; });
        Play(1);
    }
    // It told of that island, and is out of reach before she has chosen one.
    void LoseTheServer(const std::string& island, const std::string& how = "refuse") const {
        ComeBackTo(island);
        WaitForQuestion();
        server->Write("misbehave", how + " /v3/user-progress");
        GoAway(60);
        Application::OnPause(false);  // a question that was open closes
    }
    void ChooseUnheard(const std::string& there, bool of_cloud) const {  // the server can't be told
        ComeBackTo(there);
        Opened("SaveWindow");
        server->Write("misbehave", "refuse /v3/user-progress/set");
        KeepIsland(of_cloud);
        if (of_cloud) WaitForReload();
        else Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
        server->Write("misbehave", "refuse /v3/user-progress");
    }
    static void WaitForCoins(int all, std::string_view currency = Currency::Coins) {
        WaitFor([&] {  // she agrees to whatever she is told meanwhile
            const auto message = UIService::Current()->GetShowed("MessageWindow");
            if (message && message->IsOpen()) Tap(*message->Where(), "panel/buttonsPanel/btnAccept");
            return CurrencyHelper::Balance(currency) == all;
        });
    }
    // That it waits until she can choose an island. She agrees to whatever else she is told before.
    static void HearWhyNothingComes() {
        const std::string why = LocalizationService::Get("window.progress.save.waits");
        for (std::string told; told != why && !HasFailure();) {
            SceneObject& message = Opened("MessageWindow");
            told = message.Find("panel/message")->Get<Label>()->Text();
            Tap(message, "panel/buttonsPanel/btnAccept");
            WaitFor([] {
                const auto window = UIService::Current()->GetShowed("MessageWindow");
                return !window || !window->IsOpen();
            });
        }
    }
    static void TouchAnything() {
        Touch::Down(1, {});
        Touch::Cancel(1);
    }
    static void LetItLieOpen() {  // for a bit more than two minutes
        DeviceClock::Hold(DeviceClock::UtcNow());
        for (int second = 0; second < 130; ++second) {
            DeviceClock::Step(TimeSpan::Of(1));
            Frame::Step(1);
        }
    }
    static double AgeOfTheIslandHere() {  // as the question shows it
        Opened("SaveWindow");
        const auto& islands = UIService::Current()->GetShowedModel<SaveWindowModel>()->Profiles;
        return islands.front().Age.value_or(TimeSpan()).Seconds();
    }
    void TwoDaysLater() const {
        const auto later = DeviceClock::UtcNow() + TimeSpan::Of(2 * 86'400);
        DeviceClock::Hold(later);
        server->Write("time", later.Iso());
    }
    std::string Copy() { return server->Read("islands/mila.json").value_or(""); }
    int CoinsOfTheCopy() {
        const auto island = ReadProfile(Bson::Write(JsonText::Parse(Copy())->at("island")));
        return (*island)->GetStorageItem(Currency::Coins).Amount;
    }
    void Leave(int seconds = 10) {  // at most, until the copy has changed; no frame runs until she is back
        const auto before = Copy();
        Game().OnApplicationPause(true);
        for (int i = 0; i < 200 * seconds && Copy() == before; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    void SendIsland() {
        bool is_there = false;  // others may still be on their way before it
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::ForceUpload,
                                                        Always{[&](const std::string&) { is_there = true; }});
        WaitFor([&] { return is_there; });
    }
    static std::size_t Pieces() {
        std::size_t all = 0;
        for (const auto& kind : *Saved<FieldDefComponent>()->Pieces) all += kind.Positions.size();
        return all;
    }
};

TEST_F(TwoDevicesTest, ShowTheSameIslandThereAndBack) {
    PlayElsewhere();
    const auto pieces = Pieces();

    Open("second");
    LoginController::Current()->LogIn("settings");
    KeepIslandOfTheCloud();
    EXPECT_EQ(Pieces(), pieces);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
    CurrencyHelper::Grant({{Currency::Coins, 11}});
    SendIsland();

    TwoDaysLater();
    Open("first");
    Opened("SaveWindow");
    const auto islands = UIService::Current()->GetShowedModel<SaveWindowModel>()->Profiles;
    EXPECT_GT(islands.front().Age.value_or(TimeSpan()).Seconds(), 86'400) << "she has only just come to it";
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, BringHerIslandBackOutOfTheFirstLesson) {
    PlayElsewhere();
    const auto pieces = Pieces();

    TutorialDataManager::IsEnabled = true;
    Open("second");
    EXPECT_NE(Pieces(), pieces);
    Tap(Opened(TutorialMessageModel::kWindow), "btnRestore");
    KeepIslandOfTheCloud();
    EXPECT_EQ(Pieces(), pieces);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

TEST_F(TwoDevicesTest, GiveWhoSignsInFromTheFirstLessonHerGift) {
    TutorialDataManager::IsEnabled = true;
    Open("first");
    Tap(Opened(TutorialMessageModel::kWindow), "btnRestore");
    WaitForReload();
    Opened(TutorialMessageModel::kWindow);  // it begins anew
    EXPECT_TRUE(AccountIslands::IsOwnPlayed());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

TEST_F(TwoDevicesTest, BringWhatShePaidForToTheIslandThatSheKeeps) {
    OpenStore();
    OpenPlayed("first");
    SignInWithNewAccount();
    BuyCrystals(Answer::Paid);
    SendIsland();
    const auto earlier = Copy();
    const auto later = TakeItOverElsewhere();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 30);

    server->Write("islands/mila.json", earlier);
    Open("first");
    server->Write("islands/mila.json", later);  // she plays on both at once
    BuyCrystals(Answer::PaidAndSilent);
    Open("first");
    KeepIslandOfTheCloud();
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 60; });
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

// A small island beside hers, which there is once. It stays where she bought it, and she keeps another one.
struct SmallIslandTest : TwoDevicesTest {
    static constexpr std::size_t kLantern = 1;
    static IslandState State() { return BoardPart<IslandsForSale>()->GetState(kLantern); }
    static void OfferIt() {
        BoardPart<IslandsForSale>()->SpawnPieces(kLantern);
        Play(3);
    }
    static void BuyIt() {
        if (State() == IslandState::Fog) OfferIt();
        StoreService::Current()->Buy("iap13", {}, {});
        WaitFor(&IsPaid);
    }
    // She agrees to whatever she is told until then. Answers how often that was.
    template <class Met>
    static int AgreeUntil(Met met) {
        int told = 0;
        WaitFor([&] {
            const auto ui = UIService::Current();
            const auto* message = ui->GetShowedModel<Message>();
            if (message && ui->GetShowed(Message::kWindow)->IsOpen()) {
                EXPECT_EQ(message->Text, LocalizationService::Get("window.restore.purchase.message"));
                ++told;
                Tap(*ui->GetShowed(Message::kWindow)->Where(), "panel/buttonsPanel/btnAccept");
            }
            return met();
        });
        return told;
    }
    static int AgreeFor(double seconds) {
        return AgreeUntil([until = Clock::RealNow() + seconds] { return Clock::RealNow() > until; });
    }
    static bool IsPaid() { return State() == IslandState::Paid; }
    static bool IsOwed() { return !Saved<PendingIapSaveComponent>()->PendingIaps.empty(); }
};
enum class Keeps { ComingBack, SigningIn, SigningOut };
struct SmallIslandThatSheBought : SmallIslandTest, testing::WithParamInterface<Keeps> {};
INSTANTIATE_TEST_SUITE_P(, SmallIslandThatSheBought,
                         testing::Values(Keeps::ComingBack, Keeps::SigningIn, Keeps::SigningOut));
TEST_P(SmallIslandThatSheBought, IsHersOnTheIslandThatSheKeeps) {
    OpenStore();
    PlayElsewhere();
    OfferIt();
    SendIsland();
    const auto other = Copy();
    if (GetParam() == Keeps::SigningIn) {
        OpenPlayed("second");
        BuyIt();
        LoginController::Current()->LogIn("settings");
        KeepIslandOfTheCloud();
    } else {
        TakeItOverElsewhere();
        BuyIt();
        SendIsland();
        const auto there = Copy();
        server->Write("islands/mila.json", other);
        if (GetParam() == Keeps::SigningOut) {
            AccountIslandsService::Current()->LogOut();
            Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
            KeepIslandOfTheCloud();
        }
        Open("first");
        if (GetParam() == Keeps::ComingBack) ComeBackTo(there);
        KeepIsland(false);
    }
    EXPECT_EQ(State(), IslandState::Offered);
    EXPECT_EQ(AgreeUntil(&IsPaid), 1) << "she would have to pay for it once more";
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
    EXPECT_FALSE(IsOwed());
}
TEST_F(SmallIslandTest, WaitsUntilItCanBeHadAndComesOnce) {
    OpenStore();
    PlayElsewhere();
    const auto other = Copy();
    TakeItOverElsewhere();
    BuyIt();
    SendIsland();
    const auto there = Copy();
    server->Write("islands/mila.json", other);
    Open("first");
    ComeBackTo(there);
    KeepIsland(false);
    WaitFor([&] { return Copy() != there; });
    Open("second");
    KeepIsland(false);
    EXPECT_EQ(AgreeFor(5), 0) << "she has it here";
    SendIsland();
    Open("first");
    KeepIsland(false);
    EXPECT_EQ(AgreeFor(5), 0) << "it can't be opened yet";
    EXPECT_TRUE(IsOwed());
    OfferIt();
    EXPECT_EQ(AgreeUntil(&IsPaid), 1);
    EXPECT_EQ(AgreeFor(5), 0);
    EXPECT_FALSE(IsOwed());
}

// The store answers while she connects.
TEST_F(TwoDevicesTest, GiveAGuestWhatShePaidForOnTheIslandOfHerAccount) {
    OpenStore();
    PlayElsewhere();
    OpenPlayed("second");
    BuyCrystals(Answer::PaidAndSilent);
    LoginController::Current()->LogIn("settings");
    LetTheStoreTell();
    KeepIslandOfTheCloud();
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

// She plays there, and comes back to this device, where the shop is open: the question which island she keeps waits
// behind it.
enum class Pays { ThenOnly, AsTheServerIsAsked, Before, BeforeItIsAsked };
struct ShopBeforeAQuestion : TwoDevicesTest, testing::WithParamInterface<Pays> {};
INSTANTIATE_TEST_SUITE_P(, ShopBeforeAQuestion,
                         testing::Values(Pays::ThenOnly, Pays::AsTheServerIsAsked, Pays::Before,
                                         Pays::BeforeItIsAsked));
TEST_P(ShopBeforeAQuestion, SellsForTheIslandThatSheKeeps) {
    OpenStore();
    const auto there = PlayOnBoth();
    UIService::Current()->ShowWindow("MarketWindow");
    Play(1);
    if (GetParam() == Pays::BeforeItIsAsked) {  // she never left: the other device has sent its island meanwhile
        server->Write("misbehave", "slow 0.3 /v3/user-progress");
        server->Write("islands/mila.json", there);
        BuyCrystals(Answer::Paid);
    } else if (GetParam() != Pays::ThenOnly) BuyCrystals(Answer::PaidAndSilent);
    if (GetParam() != Pays::BeforeItIsAsked) ComeBackTo(there);
    if (GetParam() == Pays::AsTheServerIsAsked) LetTheStoreTell();
    WaitForQuestion();
    if (GetParam() == Pays::Before) LetTheStoreTell();
    if (GetParam() == Pays::ThenOnly) BuyCrystals(Answer::Paid);
    Opened("SaveWindow");
    EXPECT_FALSE(UIService::Current()->IsShown("WaitWindow"));
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0) << "they would go with the island that she gives up";
    server->Write("misbehave", "slow 2 /v3/user-progress/get");  // longer than the shop would wait
    KeepIslandOfTheCloud();
    if (GetParam() == Pays::ThenOnly) BuyCrystals(Answer::Paid);
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, BringWhatSheIsOwedWhereTheOtherOneWasPlayedOnMeanwhile) {
    OpenStore();
    const auto there = PlayOnBoth();
    BuyCrystals(Answer::PaidAndSilent);
    Open("first");
    SceneObject& offer = Opened("MessageWindow");
    server->Write("islands/mila.json", there);
    Tap(offer, "panel/buttonsPanel/btnAccept");
    KeepIslandOfTheCloud();
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
}

// As after weeks, or where it lets in one device at a time.
struct ServerThatForgotHer : TwoDevicesTest {
    void Forget() const { server->Write("accounts/mila.json", R"({"backendToken": "new", "supportId": "1"})"); }
};
TEST_F(ServerThatForgotHer, TellsOfHerOtherIslandBeforeSheGetsAnything) {
    OpenStore();
    server->Write("islands/mila.json", PlayOnBoth());
    Forget();
    BuyCrystals(Answer::Paid);
    Opened("SaveWindow");
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0) << "they would go with the island that she gives up";
    KeepIslandOfTheCloud();
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
}
TEST_F(ServerThatForgotHer, TellsOfHerOtherIslandAsTheGameStarts) {
    server->Write("islands/mila.json", PlayOnBoth());
    Forget();
    Open("first");
    WaitForAnswer();
    EXPECT_EQ(ProfileSyncService::Current()->GetSyncStatus(), ProfileSyncState::DataAvailable);
}
TEST_F(ServerThatForgotHer, KeepsHerWaitingForNothingWhereItLetsHerInNoMore) {
    constexpr auto kSignIn = "/v3/user/create-or-update";
    OpenStore();
    OpenPlayed("first");
    SignInWithNewAccount();
    Forget();
    server->Write("misbehave", "refuse " + std::string(kSignIn));
    const int asked = server->Asked(kSignIn);
    BuyCrystals(Answer::Paid);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 30);
    Play(20);
    EXPECT_LE(server->Asked(kSignIn), asked + 3) << "it is asked on and on";
}

// What the server gives once: with a letter, or when she asks for help.
struct Present {
    const char *window, *button;
    int coins;
    friend void PrintTo(const Present& present, std::ostream* out) { *out << present.window; }
};
struct PresentBeforeAQuestion : TwoDevicesTest, testing::WithParamInterface<Present> {
    void WritePresents() const {
        server->Write("letters/gift.json",
                      R"({"title": "Pancakes", "text": "Warm", "reward": [{"Currency": "Coins", "Amount": 30}]})");
        server->Write("support/mila.json",
                      R"({"method": "fields", "data": {"currency": [{"id": 10, "action": "+", "value": 50}]}})");
    }
    static void OpenWithLetters(const char* window) {
        WickeryService::Current()->RequestMessages();
        WaitFor([] { return WickeryService::Current()->GetActualMessagesCount(false) == 1; });
        UIService::Current()->ShowWindow(window);
        Opened(window);
    }
};
INSTANTIATE_TEST_SUITE_P(, PresentBeforeAQuestion,
                         testing::Values(Present{"InboxWindow", "#buttonEnabled", 30},
                                         Present{"SettingsWindow", "#btnSupport", 50}));
TEST_P(PresentBeforeAQuestion, ComesToTheIslandThatSheKeeps) {
    const auto& [window, button, coins] = GetParam();
    const auto there = PlayOnBoth();
    WritePresents();
    OpenWithLetters(window);
    ComeBackTo(there);
    WaitForQuestion();
    Tap(Opened(window), button);
    KeepIslandOfTheCloud();
    OpenWithLetters(window);
    Tap(Opened(window), button);
    WaitForCoins(111 + coins);
}

TEST_P(PresentBeforeAQuestion, WaitsForTheServerAndComesByItself) {
    const auto& [window, button, coins] = GetParam();
    PlayElsewhere();
    WritePresents();
    OpenWithLetters(window);
    server->Write("misbehave", "slow 1 /v3/user-progress");
    ComeBackTo(Copy());
    Tap(Opened(window), button);
    Opened("WaitWindow");
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
    WaitForCoins(100 + coins);
}

TEST_P(PresentBeforeAQuestion, WaitsWhileTheServerIsSilentAndSaysSo) {
    const auto& [window, button, coins] = GetParam();
    const auto there = PlayOnBoth();
    WritePresents();
    OpenWithLetters(window);
    LoseTheServer(there);
    WaitForAnswer();
    Tap(Opened(window), button);
    HearWhyNothingComes();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100) << "it would go with the island that she gives up";
    server->Write("misbehave", "");
    LoginService::ChooseFirst(ILogin::Ask::IfUnknown, {});
    KeepIslandOfTheCloud();
    OpenWithLetters(window);
    Tap(Opened(window), button);
    WaitForCoins(111 + coins);
}

TEST_F(TwoDevicesTest, KeepAPromoCodeForTheIslandThatSheKeeps) {
    server->Write("promo/GIFT.json", R"({"reward": [{"Currency": "Coins", "Amount": 5}]})");
    const auto island = PlayedIsland();
    island->Field()->GetComponent<QuestSaveComponent>()->FinishedQuests = {"3_KillTree"};
    const auto there = PlayOnBoth(island);
    server->Write("misbehave", "slow 1 /v3/user-progress");
    ComeBackTo(there);
    OpenLink("candlewren://promocode?name=GIFT");
    KeepIslandOfTheCloud();
    Opened(PromoCodeModel::kWindow);
    UIService::Current()->OnBackButtonPress();
    WaitForCoins(116);
}

TEST_F(TwoDevicesTest, KeepAPromoCodeWhileTheServerIsSilentAndSaySoOnce) {
    server->Write("promo/GIFT.json", R"({"reward": [{"Currency": "Coins", "Amount": 5}]})");
    const auto island = PlayedIsland();
    island->Field()->GetComponent<QuestSaveComponent>()->FinishedQuests = {"3_KillTree"};
    LoseTheServer(PlayOnBoth(island));
    WaitForAnswer();
    OpenLink("candlewren://promocode?name=GIFT");
    HearWhyNothingComes();
    Play(5);
    EXPECT_FALSE(UIService::Current()->IsShown("MessageWindow"));
    server->Write("misbehave", "");
    ProfileSyncService::Current()->Check();
    KeepIslandOfTheCloud();
    Opened(PromoCodeModel::kWindow);
    UIService::Current()->OnBackButtonPress();
    WaitForCoins(116);
}

// While she is asked which island she keeps, the other device goes on.
enum class Asked { AsSheSignsIn, AsShePlays, AsSheSignsOut };
struct Choice {
    Asked when;
    bool keeps_newest;
    int coins;  // that lie before her in the end
};
struct QuestionThatGrewOld : TwoDevicesTest, testing::WithParamInterface<Choice> {};
INSTANTIATE_TEST_SUITE_P(, QuestionThatGrewOld,
                         testing::Values(Choice{Asked::AsSheSignsIn, true, 133}, Choice{Asked::AsSheSignsIn, false, 0},
                                         Choice{Asked::AsShePlays, true, 133}, Choice{Asked::AsShePlays, false, 100},
                                         Choice{Asked::AsSheSignsOut, true, 0},
                                         Choice{Asked::AsSheSignsOut, false, 0}));
TEST_P(QuestionThatGrewOld, ComesOnceMore) {
    const auto& [when, keeps_newest, coins] = GetParam();
    PlayElsewhere();
    std::vector<std::string> copies{Copy(), TakeItOverElsewhere()};
    while (copies.size() < 4) {
        CurrencyHelper::Grant({{Currency::Coins, 11}});
        SendIsland();
        copies.push_back(Copy());
    }
    const auto show = [&](int copy) { server->Write("islands/mila.json", copies[copy]); };
    show(0);
    Open(when == Asked::AsSheSignsIn ? "third" : "first");
    show(1);
    if (when == Asked::AsSheSignsIn) LoginController::Current()->LogIn("settings");
    if (when == Asked::AsShePlays) ComeBackTo(copies[1]);
    if (when == Asked::AsSheSignsOut) {
        AccountIslandsService::Current()->LogOut();
        Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    }
    Opened("SaveWindow");
    show(2);
    KeepIsland(keeps_newest);
    Opened("SaveWindow");
    EXPECT_EQ(Copy(), copies[2]) << "she hasn't seen it";
    const auto& shown = UIService::Current()->GetShowedModel<SaveWindowModel>()->Profiles.back();
    EXPECT_EQ(shown.Profile->CurrentProfile()->GetStorageItem(Currency::Coins).Amount, 122);
    show(3);
    KeepIsland(keeps_newest);
    if (keeps_newest) WaitForReload();
    else WaitFor([&] { return Copy() != copies[3] && IsGameOpen() && !UIService::Current()->IsShown("WaitWindow"); });
    EXPECT_EQ(LoginController::Current()->IsLoggedIn(), when != Asked::AsSheSignsOut);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), coins);
}

TEST_F(TwoDevicesTest, StayAsTheyAreWhereTheServerIsGoneAsSheChooses) {
    const auto there = PlayOnBoth();
    const auto choose = [&](bool of_cloud) {
        Opened("SaveWindow");
        server->Write("misbehave", "refuse /v3/user-progress");
        KeepIsland(of_cloud);
        Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
        server->Write("misbehave", "");
        EXPECT_EQ(Copy(), there);
    };
    ComeBackTo(there);
    choose(false);
    ProfileSyncService::Current()->Check();  // as the board does half a minute later
    choose(true);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);

    Open("third");
    LoginController::Current()->LogIn("settings");
    choose(true);
    EXPECT_FALSE(LoginController::Current()->IsLoggedIn());
    EXPECT_FALSE(LoginController::Current()->IsChoosing());
}

TEST_F(TwoDevicesTest, AskAgainHoweverOftenSheLooksAway) {
    const auto there = PlayOnBoth();
    server->Write("islands/mila.json", there);
    DeviceClock::Hold(DeviceClock::UtcNow());
    Open("first");
    Opened("SaveWindow");
    const auto question = UIService::Current()->GetShowed("SaveWindow");
    Tap(*question->Where()->Find("#content")->Children().front(), "#button");
    Opened("MessageWindow");
    for (int i = 0; i < 2; ++i) {
        GoAway(6);
        Application::OnPause(false);
    }
    EXPECT_FALSE(question->IsOpen()) << "it may be out of date";
    WaitFor([] { return !UIService::Current()->IsShown("MessageWindow"); });
    Opened("SaveWindow");
}

TEST_F(TwoDevicesTest, HoldBackWhatShePaidForUntilSheHasChosenThoughSheLooksAway) {
    OpenStore();
    const auto there = PlayOnBoth();
    server->Write("islands/mila.json", there);
    BuyCrystals(Answer::Paid);
    Opened("SaveWindow");
    server->Write("misbehave", "slow 2 /v3/user-progress/get");
    DeviceClock::Hold(DeviceClock::UtcNow());
    GoAway(60);
    Application::OnPause(false);  // the question closes: it may be out of date
    Play(3);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0) << "they would go with the island that she gives up";
    KeepIslandOfTheCloud();
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
}

TEST_F(TwoDevicesTest, BringWhatShePaidForThoughOnlyTheOtherOneHasTheNewGame) {
    OpenStore();
    PlayElsewhere();
    BuyCrystals(Answer::PaidAndSilent);
    server->Write("islands/mila.json", R"({"install": "other", "island": {"SystemVersion": 999999}})");
    Open("first");
    const auto told = [] { return Opened("MessageWindow").Find("panel/message")->Get<Label>()->Text(); };
    const auto why = LocalizationService::Get("sync.profile.error.client.update.required");
    EXPECT_EQ(told(), why);
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    WaitFor([] { return !UIService::Current()->IsShown("MessageWindow"); });
    EXPECT_NE(told(), why);
    WaitForCoins(30, Currency::Crystals);
}

struct SilentServer : TwoDevicesTest, testing::WithParamInterface<std::string> {
    static bool IsCharged() { return Files::Read(Files::DataFolder() / "store.json").value_or("[]") != "[]"; }
};
INSTANTIATE_TEST_SUITE_P(, SilentServer, testing::Values("refuse", "slow 7"));
TEST_P(SilentServer, HoldsBackWhatShePaidForUntilSheCanChoose) {
    OpenStore();
    const auto there = PlayOnBoth();
    UIService::Current()->ShowWindow("MarketWindow");
    BuyCrystals(Answer::PaidAndSilent);
    LoseTheServer(there, GetParam());
    LetTheStoreTell();
    HearWhyNothingComes();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0) << "they would go with the island that she gives up";
    if (GetParam() != "slow 7") {  // that is only longer than she would wait
        Open("first");
        WaitForAnswer();
        Play(5);
        EXPECT_FALSE(UIService::Current()->IsShown("MessageWindow")) << "she only plays";
        BuyCrystals(Answer::Paid);
        HearWhyNothingComes();
        EXPECT_FALSE(IsCharged()) << "for what she can't have";
        EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0);
    }
    server->Write("misbehave", "");
    ProfileSyncService::Current()->Check();  // as the board does half a minute later
    KeepIslandOfTheCloud();
    WaitForCoins(30, Currency::Crystals);
    Play(5);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 30) << "once";
}

TEST_P(SilentServer, SellsNothingUntilSheCanChoose) {
    OpenStore();
    const auto there = PlayOnBoth();
    UIService::Current()->ShowWindow("MarketWindow");
    LoseTheServer(there, GetParam());
    BuyCrystals(Answer::Paid);
    HearWhyNothingComes();
    EXPECT_FALSE(IsCharged());
    EXPECT_TRUE(Saved<PendingIapSaveComponent>()->PendingIaps.empty()) << "she has paid for what she can't have";
}

// It tells of the other island only after the crystals have come to this one.
TEST_P(SilentServer, BringsWhatShePaidForToTheIslandThatSheKeepsThoughItWasSilentAboutIt) {
    OpenStore();
    server->Write("islands/mila.json", PlayOnBoth());
    server->Write("misbehave", GetParam() + " /v3/user-progress");
    BuyCrystals(Answer::Paid);
    WaitForCoins(30, Currency::Crystals);
    server->Write("misbehave", "");
    WaitForAnswer();
    ProfileSyncService::Current()->Check();
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0);
    WaitForCoins(30, Currency::Crystals);
    WaitFor([] { return Saved<PendingIapSaveComponent>()->UnsentIaps.empty(); });
    Play(5);
    Open("first");
    EXPECT_TRUE(Saved<PendingIapSaveComponent>()->UnsentIaps.empty()) << "the server has it";
    WaitForAnswer();
    Play(5);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 30) << "once";
}

// The server takes the island that she keeps as she signs out, but can't say so. Then she keeps this one.
TEST_F(TwoDevicesTest, BringWhatShePaidForOnceThoughSheThinksBetterOfIt) {
    OpenStore();
    server->Write("islands/mila.json", PlayOnBoth());
    server->Write("misbehave", "refuse /v3/user-progress");
    BuyCrystals(Answer::Paid);
    WaitForCoins(30, Currency::Crystals);
    server->Write("misbehave", "");
    AccountIslandsService::Current()->LogOut();
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    Opened("SaveWindow");
    server->Write("misbehave", "cut /v3/user-progress/set");
    KeepIsland(true);
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    server->Write("misbehave", "");
    ProfileSyncService::Current()->Check();
    KeepIsland(false);
    WaitForAnswer();
    Play(5);
    EXPECT_FALSE(UIService::Current()->IsShown("MessageWindow")) << "nothing is missing";
    EXPECT_TRUE(Saved<PendingIapSaveComponent>()->PendingIaps.empty());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 30) << "once";
}

TEST_F(TwoDevicesTest, LeaveWhatShePaidForOnTheIslandThatSheGivesUpAsSheSignsIn) {
    OpenStore();
    PlayElsewhere();
    server->Write("misbehave", "refuse /v3/user-progress");
    BuyCrystals(Answer::Paid);
    WaitForCoins(30, Currency::Crystals);
    server->Write("misbehave", "");
    AccountIslandsService::Current()->LogOut();  // that sends it
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    WaitForReload();
    LoginController::Current()->LogIn("settings");
    KeepIsland(false);
    WaitForReload();
    EXPECT_TRUE(Saved<PendingIapSaveComponent>()->PendingIaps.empty()) << "she had it there";
}

struct ServerThatCantBeTold : TwoDevicesTest, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(, ServerThatCantBeTold, testing::Bool());
TEST_P(ServerThatCantBeTold, KeepsNobodyFromBuyingOnceSheHasChosen) {
    OpenStore();
    ChooseUnheard(PlayOnBoth(), GetParam());
    BuyCrystals(Answer::Paid);
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
}
TEST_F(TwoDevicesTest, TellTheServerLaterThatSheGoesOnWithItsIsland) {
    using enum ProfileSyncState;
    const auto there = PlayOnBoth(), another = Copy();
    ChooseUnheard(there, true);
    server->Write("misbehave", "");
    const auto answer = [&](const std::string& island) {
        server->Write("islands/mila.json", island);
        ProfileSyncService::Current()->Check();  // as the board does half a minute later
        WaitForAnswer();
        return ProfileSyncService::Current()->GetSyncStatus();
    };
    EXPECT_EQ(answer(another), DataAvailable) << "she hasn't seen it";
    EXPECT_EQ(answer(there), NoData);
    EXPECT_NE(Copy(), there);
    EXPECT_EQ(answer(there), DataAvailable) << "somebody has brought it back since";
}
TEST_F(TwoDevicesTest, AskAnewWhereTheServersIslandIsBroughtBackThoughItsAnswerWasCutOff) {
    using enum ProfileSyncState;
    const auto there = PlayOnBoth();
    ComeBackTo(there);
    server->Write("misbehave", "cut /v3/user-progress/set");
    KeepIslandOfTheCloud();
    server->Write("misbehave", "");
    for (const auto state : {Same, DataAvailable}) {
        ProfileSyncService::Current()->Check();
        WaitForAnswer();
        EXPECT_EQ(ProfileSyncService::Current()->GetSyncStatus(), state);
        server->Write("islands/mila.json", there);
    }
}
TEST_F(TwoDevicesTest, StayTwoWhereTheOneThatSheChoosesCantBeWritten) {
    ComeBackTo(PlayOnBoth());
    Opened("SaveWindow");
    std::filesystem::create_directories(folder.path / "first/Storage/user.profile.mila_replaced.bin/x");
    KeepIsland(true);
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    EXPECT_TRUE(ProfileSyncManager::IsOtherThere());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

TEST_F(TwoDevicesTest, AskOnceThoughSheLooksAwayAsTheIslandLoads) {
    const auto there = PlayOnBoth();
    ComeBackTo(there);
    KeepIsland(true);
    WaitFor([&] { return !IsGameOpen() && Copy() != there; });
    GoAway(60);
    WaitFor(&IsGameOpen);
    WaitForAnswer();
    EXPECT_EQ(ProfileSyncService::Current()->GetSyncStatus(), ProfileSyncState::Same);
}

// No frame runs on a phone while she is away, so she is back before the game hears what the server said as she left.
TEST_F(TwoDevicesTest, AskWhatShePlayedElsewhereSinceSheLeft) {
    const auto there = PlayOnBoth(), here = Copy();
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(60));
    Leave();
    EXPECT_TRUE(Copy() != here);
    server->Write("islands/mila.json", there);
    DeviceClock::Step(TimeSpan::Of(3600));
    ComeBack();
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, KnowThatSheWalkedAwayFromAnOpenGame) {
    const auto there = PlayOnBoth();
    CurrencyHelper::Grant({{Currency::Coins, 22}});
    LetItLieOpen();
    WaitFor([&] { return CoinsOfTheCopy() == 122; });
    server->Write("islands/mila.json", there);
    DeviceClock::Step(TimeSpan::Of(3600));
    TouchAnything();
    EXPECT_GE(AgeOfTheIslandHere(), 3600);
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

// Her other device has sent its island by the time the one here is to be sent, and nobody is here to be asked.
TEST_F(TwoDevicesTest, AskOnceSheIsBackAtAnOpenGame) {
    const auto there = PlayOnBoth();
    TouchAnything();
    server->Write("islands/mila.json", there);
    LetItLieOpen();
    WaitForQuestion();
    Play(3);
    EXPECT_FALSE(UIService::Current()->IsShown("SaveWindow"));
    DeviceClock::Step(TimeSpan::Of(3600));
    TouchAnything();
    EXPECT_GE(AgeOfTheIslandHere(), 3600);
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, KnowThatSheWalkedAwayFromTheQuestion) {
    const auto another = PlayOnBoth();
    TakeItOverElsewhere();
    Open("first");
    Opened("SaveWindow");
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(3600));
    server->Write("islands/mila.json", another);
    TouchAnything();
    KeepIsland(false);
    EXPECT_GE(AgeOfTheIslandHere(), 3600);
}

// With its lid closed the computer saves nothing until it is open again: then the island here looks new.
TEST_F(TwoDevicesTest, KnowSinceWhenTheLidWasClosed) {
    const auto there = PlayOnBoth();
    TouchAnything();
    server->Write("islands/mila.json", there);
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(3600));
    GoAway(0);
    Application::OnPause(false);
    EXPECT_GE(AgeOfTheIslandHere(), 3600);
}

TEST_F(TwoDevicesTest, KeepTheOtherIslandThoughSheLeavesBeforeTheServerAnswers) {
    const auto there = PlayOnBoth();
    server->Write("misbehave", "slow 9 /v3/user-progress/get");
    server->Write("islands/mila.json", there);
    Open("first");
    Leave(1);
    EXPECT_EQ(Copy(), there);
    ComeBack();
    Opened("SaveWindow");
}

// She goes on with the server's island, which can be told only as she leaves: its answer is hours old once it is heard.
TEST_F(TwoDevicesTest, WriteOverNothingThatCameWhileSheWasAway) {
    const auto there = PlayOnBoth(), another = Copy();
    ChooseUnheard(there, true);
    server->Write("misbehave", "");
    DeviceClock::Step(TimeSpan::Of(60));
    Leave(1);
    server->Write("islands/mila.json", another);
    DeviceClock::Step(TimeSpan::Of(3600));
    ComeBack();
    Opened("SaveWindow");
    EXPECT_EQ(Copy(), another);
}

// What she has played is in the account's copy as soon as she leaves, whatever went on before.
enum class Before {
    AGlanceAsTheGameLoads,
    AGlanceAfterAPurchase,
    ARefusal,
    NoAnswerYet,
    WindowsThatClose,
    TheWayToAnotherIsland
};
struct LeavingAfter : TwoDevicesTest, testing::WithParamInterface<Before> {
    void Glance(const char* misbehaviour) {
        const int asked = server->Asked("/v3/user-progress/get");
        server->Write("misbehave", misbehaviour);
        GoAway(60);
        WaitFor([&] { return server->Asked("/v3/user-progress/get") > asked; });
    }
    void Meet() {
        switch (GetParam()) {
            case Before::AGlanceAsTheGameLoads:
                EndGame();
                ApplicationInitializer::Launch();
                WaitForAnswer();
                EXPECT_FALSE(IsGameOpen());
                GoAway(3);
                return WaitFor(&IsGameOpen);
            case Before::AGlanceAfterAPurchase:
                BuyCrystals(Answer::Paid);
                WaitForAnswer();
                GoAway(3);
                return WaitForAnswer();
            case Before::ARefusal:
                Glance("refuse /v3/user-progress");
                WaitForAnswer();
                return server->Write("misbehave", "");
            case Before::NoAnswerYet:
                return Glance("slow 9 /v3/user-progress/get");
            case Before::WindowsThatClose:
                UIService::Current()->ShowWindow("MarketWindow");
                Opened("MarketWindow");
                return TravelService::GoHome();
            case Before::TheWayToAnotherIsland:
                TravelService::GoHome();
                return WaitFor([] { return !IsGameOpen(); });
        }
    }
};
INSTANTIATE_TEST_SUITE_P(, LeavingAfter,
                         testing::Values(Before::AGlanceAsTheGameLoads, Before::AGlanceAfterAPurchase, Before::ARefusal,
                                         Before::NoAnswerYet, Before::WindowsThatClose, Before::TheWayToAnotherIsland));
TEST_P(LeavingAfter, SendsWhatSheHasPlayed) {
    const bool travels = GetParam() >= Before::WindowsThatClose;
    OpenStore();
    OpenPlayed("first");
    SignInWithNewAccount();
    SendIsland();
    WaitForAnswer();
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(60));
    if (!travels) Meet();
    if (GetParam() != Before::ARefusal) DeviceClock::Step(TimeSpan::Of(7200));  // that is made up for at once
    CurrencyHelper::Grant({{Currency::Coins, 11}});
    if (travels) Meet();
    Leave();
    EXPECT_EQ(CoinsOfTheCopy(), 111);
    ComeBack();
    WaitFor(&IsGameOpen);
}

// As at the end of an event, or for new content after a while.
TEST_F(TwoDevicesTest, AskAgainWhereTheGameWasLoadedAnewAsSheSignedIn) {
    PlayElsewhere();
    Open("second");
    LoginController::Current()->LogIn("settings");
    Opened("SaveWindow");
    TravelService::GoHome();
    WaitForReload();
    KeepIslandOfTheCloud();
    EXPECT_FALSE(LoginController::Current()->IsChoosing());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

TEST_F(TwoDevicesTest, ForgetASignInThatSheThoughtBetterOfThoughTheGameIsLoadedAnew) {
    const auto device = std::make_shared<NativeStandIn>();
    device->online = true;
    device->On(KVOSDK::kvoQuor::kClass, "presentSignIn", [](const NativeValues&) {
        SendNotice("KVO_QUOR_SIGN_IN_CANCELLED", "");
        return NativeValue();
    });
    Native::Use(device);
    Open("first");
    LoginController::Current()->LogIn("settings");
    Play(1);
    TravelService::GoHome();
    WaitForReload();
    EXPECT_FALSE(LoginController::Current()->IsChoosing()) << "she could buy nothing";
}

TEST_F(TwoDevicesTest, TellHerWhenTheDeviceHasForgottenHer) {
    LoadTexts();
    OpenPlayed("first");
    SignInWithNewAccount();
    EndGame();
    QuorController::LogOut();
    Open("first");
    SceneObject& message = Opened("MessageWindow");
    EXPECT_EQ(message.Find("#title")->Get<Label>()->Text(), LocalizationService::Get("dialog.logout.hint.title"));
    Tap(message, "panel/buttonsPanel/btnAccept");
    Open("first");
    Play(5);
    EXPECT_FALSE(UIService::Current()->IsShown("MessageWindow")) << "once";
}

TEST_F(TwoDevicesTest, LetHerPlayOnWhereTheDeviceForgetsHerMeanwhile) {
    PlayElsewhere();
    const auto travel = [] {
        CurrencyHelper::Grant({{Currency::Coins, 11}});
        TravelService::GoHome();
        WaitForReload();
    };
    QuorController::LogOut();
    travel();
    travel();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 122);
    LoginController::Current()->LogIn("settings");
    KeepIsland(true);  // hers; the other is a guest's
    WaitForReload();
    EXPECT_TRUE(AccountIslands::IsOwnPlayed());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 122);
}

TEST_F(TwoDevicesTest, KeepWhatShePaidForWhileTheDeviceHadForgottenHer) {
    OpenStore();
    const auto there = PlayOnBoth();
    QuorController::LogOut();
    BuyCrystals(Answer::Paid);
    WaitForCoins(30, Currency::Crystals);
    server->Write("islands/mila.json", there);
    LoginController::Current()->LogIn("settings");
    KeepIslandOfTheCloud();
    WaitForCoins(30, Currency::Crystals);
}

TEST_F(TwoDevicesTest, PutTheIslandAwayWhenSheSignsOut) {
    Drawing::screen = {1920, 1080};
    LoadTexts();
    Open("first");
    SignInWithNewAccount();
    CurrencyHelper::Grant({{Currency::Coins, 11}});
    UIService::Current()->ShowWindow("SettingsWindow");
    Play(2.1);
    const Vec2 at = ScreenPoint(*Opened("SettingsWindow").Find("#btnLogin")->box);
    const auto tap = [&] {
        Thumb::Down(0, at);
        Thumb::Up(0, at);
        Play(0.7);
    };
    tap();
    tap();
    ASSERT_TRUE(UIService::Current()->IsShown("MessageWindow")) << "she can't have read yet what she is asked";
    Play(2.1);
    tap();
    WaitForReload();
    EXPECT_FALSE(LoginController::Current()->IsLoggedIn());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 0) << "a new game";

    LoginController::Current()->LogIn("settings");
    // Or that of the account on this device, which is the same.
    EXPECT_EQ(KeepIslandOfTheCloud(), LocalizationService::Get("window.progress.override.gone.played"));
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, ForgetTheIslandThatSheGaveUpAsSheSignedOut) {
    server->Write("islands/mila.json", PlayOnBoth());
    AccountIslandsService::Current()->LogOut();
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    KeepIslandOfTheCloud();
    EXPECT_FALSE(LoginController::Current()->IsLoggedIn());

    LoginController::Current()->LogIn("settings");
    Opened("SaveWindow");
    for (const auto& island : UIService::Current()->GetShowedModel<SaveWindowModel>()->Profiles)
        EXPECT_NE(island.SlotType, SaveWindowSlotType::Local);
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, GiveAGuestNothingOnceMoreWhenSheSignsIn) {
    server->Write("letters/gift.json",
                  R"({"title": "Pancakes", "text": "Warm", "reward": [{"Currency": "Coins", "Amount": 30}]})");
    server->Write("promo/GIFT.json", R"({"reward": [{"Currency": "Coins", "Amount": 5}]})");
    const auto letters = [] {
        const auto inbox = WickeryService::Current();
        WaitFor([&] { return inbox->IsAllProvidersInited(); });
        return inbox->GetActualMessages();
    };
    const auto redeem = [] {
        OpenLink("candlewren://promocode?name=GIFT");
        Opened(PromoCodeModel::kWindow);
        UIService::Current()->OnBackButtonPress();
        WaitFor([] { return !UIService::Current()->IsShown(PromoCodeModel::kWindow); });
    };
    const auto island = PlayedIsland();
    island->Field()->GetComponent<QuestSaveComponent>()->FinishedQuests = {"3_KillTree"};
    OpenPlayed("first", island);
    WickeryService::Current()->Consume(*letters().front());
    redeem();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 35);
    ProfileService::Current()->SaveNow();

    TwoDaysLater();
    Open("first");
    EXPECT_TRUE(letters().empty());
    SignInWithNewAccount();
    EXPECT_TRUE(letters().empty());
    redeem();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 135) << "with the gift for signing in";
}

TEST_F(TwoDevicesTest, GiveAGuestAnAccountWhileShePlays) {
    OpenPlayed("first");
    WaitFor([] { return GuestSocialUtils::Current(); });
    WaitFor([&] { return server->Read("islands/" + GuestSocialUtils::Current()->UserId + ".json"); });
    UIService::Current()->ShowWindow("SettingsWindow");
    EXPECT_TRUE(Opened("SettingsWindow").Find("#btnSupport")->IsActive());
}

TEST_F(TwoDevicesTest, GiveAGuestAnAccountWhoseSaveWasDamaged) {
    Files::SetDataFolder(folder.path / "first");
    New<ProfileManager>(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID), PlayedIsland())->SaveNow();
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID);
    for (const auto& copy : {slot->Path(), slot->BackupPath()}) ASSERT_TRUE(Files::Write(copy, "damaged"));
    Open("first");
    Tap(Opened(Message::kWindow), "panel/buttonsPanel/btnAccept");
    WaitFor([] { return GuestSocialUtils::Current(); });
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::SafeUpload);
    Play(1);
    EXPECT_FALSE(server->Read("islands/" + GuestSocialUtils::Current()->UserId + ".json"));
}

TEST_F(TwoDevicesTest, PlayOnThoughTheirServiceDiesAsSheSignsIn) {
    const auto device = std::make_shared<NativeStandIn>();
    Native::Use(device);
    Open("first");
    const auto die = [](const NativeValues&) -> NativeValue { throw NativeError("it has died"); };
    device->On(KVOSDK::kvoQuor::kClass, "presentSignIn", [&](const NativeValues& call) {
        device->On(KVOSDK::kvoQuor::kClass, "isCurrentAuthenticated", die);
        return die(call);
    });
    LoginController::Current()->LogIn("settings");
    Opened("MessageWindow");
    EXPECT_FALSE(UIService::Current()->IsShown("WaitWindow"));
    EXPECT_FALSE(LoginController::Current()->IsInProgress());
}

TEST_F(TwoDevicesTest, BringWhatHelpersPreparedWhenSheAsksForHelp) {
    std::string page;
    const auto device = std::make_shared<NativeStandIn>();
    device->open_url = [&](const std::string& url) { return !(page = url).empty(); };
    Native::Use(device);
    Open("first");
    SignInWithNewAccount();
    const auto ask = [] {
        UIService::Current()->ShowWindow("SettingsWindow");
        Tap(Opened("SettingsWindow"), "#btnSupport");
    };
    const auto hear = [](const std::string& says) {
        SceneObject& message = Opened("MessageWindow");
        EXPECT_EQ(message.Find("panel/message")->Get<Label>()->Text(), says);
        Tap(message, "panel/buttonsPanel/btnAccept");
        WaitFor([] { return !UIService::Current()->IsShown("MessageWindow"); });
    };
    server->Write("support/mila.json", R"({"method": "fields", "startMessage": "We found your coins.",
        "endMessage": "Here they are.", "data": {"currency": [{"id": 10, "action": "+", "value": 50}]}})");
    ask();
    hear("We found your coins.");
    hear("Here they are.");
    WaitForReload();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 150);

    server->Write("support/mila.json", R"({"method": "fields", "data": {"currency": [{"id": 999}]}})");
    ask();
    hear(LocalizationService::Get("dlg.client.support.before"));
    hear(Format(LocalizationService::Get("dlg.client.support.error.wrong.data"), 2));
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 150);
    WaitFor([&] { return !page.empty(); });  // where she can tell them

    server->Write("support/mila.json", R"({"method": "fields", "data": {"currency": [{"id": 999}]}})");
    ask();
    hear(LocalizationService::Get("dlg.client.support.before"));
    SceneObject& refused = Opened("MessageWindow");
    Addresses::UseServer("");  // there is no such page
    Tap(refused, "panel/buttonsPanel/btnAccept");
    Play(2);
    EXPECT_FALSE(UIService::Current()->IsShown("MessageWindow")) << "that there is no parcel, say";
    Addresses::UseServer(server->Address());

    page = "";
    ask();
    WaitFor([&] { return !page.empty(); });
    EXPECT_EQ(page, server->Address() + "/help") << "nobody has prepared anything";
    WaitFor([] { return !UIService::Current()->IsShown("WaitWindow"); });
}
}  // namespace

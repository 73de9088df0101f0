// Tests the whole game together with a small version of its server (server/server.h), over real HTTP.
#include <gtest/gtest.h>
#include "board/first_board.h"
#include "bridge/facades.h"
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "economy/ads.h"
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
#include "online/account_saves.h"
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
#include "windows/hud/quit_message.h"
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
    // The player returns. As on a device, all listeners of OnPause are notified, too.
    static void ComeBack() {
        Game().OnApplicationPause(false);
        Application::OnPause(false);
    }
    static void GoAway(double seconds) {
        Game().OnApplicationPause(true);
        DeviceClock::Step(TimeSpan::Of(seconds));
        Game().OnApplicationPause(false);
    }
    static int PriceOfCrystals() { return GameData<ShopDataManager>()->Products("Crystals").front().Price.Amount; }
    // Writes a content package with the new price.
    void SellCrystalsFor777() const {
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

TEST_F(WithServerTest, AppliesNewPricesWhenThePlayerReturnsAfterHalfAnHour) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1));
    BeginGame();
    WaitFor(&IsGameOpen);
    const int old = PriceOfCrystals();
    SellCrystalsFor777();
    server->Write("packages/1/eventMagicWorkshopRewards.data",
                  R"([{"Uid":"Soft4","Delay":60,"CreatePrices":[{"Currency":"Mana","Amount":7}]}])");
    GoAway(1201);  // So long that the game asks the server again when the player returns.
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

TEST_F(WithServerTest, KeepsNewPricesIfTheGameEndsWhileItWaitsForTheServer) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1));
    BeginGame();
    WaitFor(&IsGameOpen);
    const int old = PriceOfCrystals();
    SellCrystalsFor777();
    // The game reads this table before it knows the time. So the trial of the new package (see live/silent_updates.h)
    // begins before the game waits for a time server.
    const std::string texts = "configs/localization.English.data";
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
    // The player leaves while the game loads: this doesn't count as a failed start.
    for (int tries = 0; tries < 2; ++tries) {
        start("LauncherWindow");
        close();
    }
    server->Write("misbehave", "refuse");
    for (int tries = 0; tries < 4; ++tries) {
        for (const char* key : {"MonotonicTime", "ServerTime", "LocalTime"})
            Preferences::Delete("SecuredTime_" + std::string(key));  // As after a restart of the device.
        start("TimeSyncWindow");
        DeviceClock::Step(TimeSpan::Of(60));
        // The first two times the game ends without a notice, as with an empty battery.
        if (tries > 1) close();
    }
    server->Write("misbehave", "");
    // The game ends as soon as the board is open, which counts as a failed start. After two of these in a row, the game
    // removes the new tables.
    for (const int price : {777, 777, old}) {
        start("MainWindow");
        EXPECT_EQ(PriceOfCrystals(), price);
    }
}

TEST_F(WithServerTest, UsesTheServersTimeInsteadOfTheDevices) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1));
    server->Write("time", "0001-02-03T04:05:06Z");
    BeginGame();
    WaitFor([&] { return server->Asked("/time") > 0 && server->Asked("/Hollowmere/time") > 0; });
    server->Write("time", "2031-02-03T04:05:06Z");  // Before, the server's date was impossible.
    WaitFor(&IsGameOpen);
    EXPECT_EQ(DateTimeExtension::GetCurrentTime().Split().year, 2031);
}

TEST_F(WithServerTest, AsksForAnUpdateWhileThisVersionIsTooOld) {
    server->Write("versions.json", R"({"min_version": "9.0.0", "last_version": "9.0.0"})");
    BeginGame();
    WaitFor([] { return IsGameOpen() && UIService::Current()->IsShown(Message::kWindow); });
    const auto window = UIService::Current()->GetShowed(Message::kWindow);
    EXPECT_EQ(window->Owner()->Find("#title")->Get<Label>()->Text(),
              LocalizationService::Get("window.forced.update.force.title"));
    window->OnBack();
    Play(1);
    EXPECT_TRUE(UIService::Current()->IsShown(Message::kWindow));

    server->Write("versions.json", R"({"min_version": "0.0.1", "last_version": "0.0.1"})");
    DeviceClock::Hold(DeviceClock::UtcNow());
    GoAway(1201);
    WaitFor([] { return !UIService::Current()->IsShown(Message::kWindow); });
}

TEST_F(WithServerTest, OpensWithoutWaitingForASlowServer) {
    server->Write("misbehave", "slow 60 /v3");
    BeginGame();
    WaitFor(&IsGameOpen);
}

TEST_F(WithServerTest, ContinuesIfTheServerGoesDown) {
    BeginGame();
    WaitFor(&IsGameOpen);
    server.reset();
    DeviceClock::Hold(DeviceClock::UtcNow());
    GoAway(4000);
    Play(2);
    EXPECT_TRUE(IsGameOpen());
}

// The player "mila" has two devices, "first" and "second". Each has a data folder; the game runs on one at a time. The
// tests press the buttons that the player sees.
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
    // Call before the game starts.
    static void OpenStore() {
        StoreStandIn::is_open = true;
        const auto device = std::make_shared<NativeStandIn>();
        device->online = true;
        Native::Use(device);
    }
    // Buys 30 crystals.
    static void BuyCrystals(Answer answer, double seconds = 1) {
        StoreStandIn::answer = answer;
        StoreService::Current()->Buy("iap1", {}, {});
        Play(seconds);
        if (answer == Answer::Paid) WaitFor([] { return !UIService::Current()->IsShown("WaitWindow"); });
    }
    static void LetTheStoreTell() { StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1")); }
    static SceneObject& Opened(const char* window) {
        const auto ui = UIService::Current();
        WaitFor([&] { return ui->IsShown(window) && ui->GetShowed(window)->IsOpen(); });
        return *ui->GetShowed(window)->Owner();
    }
    static void Tap(SceneObject& in, const char* part) { in.Find(part)->Get<Button>()->OnClick(0); }
    static void WaitForReload() {
        WaitFor([] { return !IsGameOpen(); });
        WaitFor(&IsGameOpen);
    }
    void SignInWithNewAccount() {
        LoginController::Current()->LogIn("settings");
        WaitFor([&] { return AccountSaves::IsAccountSavePlayed() && !ServersIsland().empty() && IsGameOpen(); });
    }
    // Chooses a save when the game asks which one to keep: the last one in the window, which is the server's if it has
    // another one, or the first one in the window. Returns the warning about the save that will be lost.
    static std::string KeepIsland(bool of_cloud) {
        const auto& islands = Opened("SaveWindow").Find("#content")->Children();
        Tap(of_cloud ? *islands.back() : *islands.front(), "#button");
        SceneObject& question = Opened("MessageWindow");
        const std::string text = question.Find("panel/message")->Get<Label>()->Text();
        Tap(question, "panel/buttonsPanel/btnCancel");  // This button is labelled "Replace".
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
        EXPECT_TRUE(New<ProfileManager>(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID), island)->SaveNow());
        Open(device);
    }
    // Plays on the first device, signs in and uploads the save. It can be recognised by its 100 coins, the reward for
    // signing in.
    void PlayOnFirst(const std::shared_ptr<UserProfile>& island = PlayedIsland()) {
        OpenPlayed("first", island);
        SignInWithNewAccount();
        EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
        SendIsland();
    }
    // Continues the server's save on the second device, adds 11 coins and uploads the save. Returns the uploaded save.
    std::string ContinueOnSecond() {
        Open("second");
        LoginController::Current()->LogIn("settings");
        KeepIslandOfTheCloud();
        CurrencyHelper::Grant({{Currency::Coins, 11}});
        SendIsland();
        return ServersIsland();
    }
    // The player has a save with 100 coins on the first device, and has continued it on the second one, where it has
    // 111 coins. In the end, the first device is running, and the server has the first device's save. Returns the
    // second device's save, so that the test can write it to the server later.
    std::string PlayOnBoth(const std::shared_ptr<UserProfile>& island = PlayedIsland()) {
        PlayOnFirst(island);
        const auto earlier = ServersIsland();
        auto later = ContinueOnSecond();
        server->Write("islands/mila.json", earlier);
        Open("first");
        return later;
    }
    void ComeBackTo(const std::string& island) const {
        server->Write("islands/mila.json", island);
        DeviceClock::Hold(DeviceClock::UtcNow());
        GoAway(60);
    }
    // Waits until the game knows whether the server has a save from another device.
    static void WaitForAnswer() {
        using enum ProfileSyncState;
        WaitFor([] {
            const auto sync = ProfileSyncService::Current();
            return sync && sync->GetSyncStatus() != Unknown && sync->GetSyncStatus() != Loading;
        });
    }
    // Waits until the game must ask which save to keep. The question itself may still wait for a window to close.
    static void WaitForQuestion() {
        WaitFor([] { return ProfileSyncService::Current()->GetSyncStatus() == ProfileSyncState::DataAvailable; });
        Play(1);
    }
    // The server reports a save from another device. Before the player has chosen one, the server can't be reached any
    // more.
    void LoseTheServer(const std::string& island, const std::string& how = "refuse") const {
        ComeBackTo(island);
        WaitForQuestion();
        server->Write("misbehave", how + " /v3/user-progress");
        GoAway(60);
        Application::OnPause(false);  // Closes the question, if it is open.
    }
    // The player chooses a save when the game asks, but the upload fails. `there`: the server's save.
    void ChooseWithFailedUpload(const std::string& there, bool of_cloud) const {
        ComeBackTo(there);
        Opened("SaveWindow");
        server->Write("misbehave", "refuse /v3/user-progress/set");
        KeepIsland(of_cloud);
        if (of_cloud) WaitForReload();
        else Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
        server->Write("misbehave", "refuse /v3/user-progress");
    }
    static void WaitForCoins(int all, std::string_view currency = Currency::Coins) {
        // Meanwhile, the player accepts all messages.
        WaitFor([&] {
            const auto message = UIService::Current()->GetShowed("MessageWindow");
            if (message && message->IsOpen()) Tap(*message->Owner(), "panel/buttonsPanel/btnAccept");
            return CurrencyHelper::Balance(currency) == all;
        });
    }
    // Accepts all messages until one says that gifts and purchases wait, because the player can't choose a save yet.
    static void WaitForExplanation() {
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
    // Lets the game run without touches for a bit longer than two minutes: then the player counts as away.
    static void LeaveGameOpen() {
        DeviceClock::Hold(DeviceClock::UtcNow());
        for (int second = 0; second < 130; ++second) {
            DeviceClock::Step(TimeSpan::Of(1));
            Frame::Step(1);
        }
    }
    // Seconds since the player last played this device's save, as shown when they must choose one.
    static double AgeOfTheIslandHere() {
        Opened("SaveWindow");
        const auto& islands = UIService::Current()->GetShowedModel<SaveWindowModel>()->Profiles;
        return islands.front().Age.value_or(TimeSpan()).Seconds();
    }
    void TwoDaysLater() const {
        const auto later = DeviceClock::UtcNow() + TimeSpan::Of(2 * 86'400);
        DeviceClock::Hold(later);
        server->Write("time", later.Iso());
    }
    std::string ServersIsland() { return server->Read("islands/mila.json").value_or(""); }
    int CoinsOfServersIsland() {
        const auto island = ReadProfile(Bson::Write(JsonText::Parse(ServersIsland())->at("island")));
        return (*island)->GetStorageItem(Currency::Coins).Amount;
    }
    // The player leaves. Waits until the server's save has changed, but at most `seconds`. As on a phone, no frames run
    // meanwhile.
    void Leave(int seconds = 10) {
        const auto before = ServersIsland();
        Game().OnApplicationPause(true);
        for (int i = 0; i < 200 * seconds && ServersIsland() == before; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    void SendIsland() {
        // Waits for the end of this upload. The server's file isn't enough: it may come from an earlier upload.
        bool is_there = false;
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

TEST_F(TwoDevicesTest, TheSameSaveContinuesOnTheSecondDeviceAndBackOnTheFirst) {
    PlayOnFirst();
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

TEST_F(TwoDevicesTest, ThePlayerCanRestoreTheirSaveInTheFirstLesson) {
    PlayOnFirst();
    const auto pieces = Pieces();

    TutorialDataManager::IsEnabled = true;
    Open("second");
    EXPECT_NE(Pieces(), pieces);
    Tap(Opened(TutorialMessageModel::kWindow), "btnRestore");
    KeepIslandOfTheCloud();
    EXPECT_EQ(Pieces(), pieces);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

TEST_F(TwoDevicesTest, SigningInDuringTheFirstLessonIsRewarded) {
    TutorialDataManager::IsEnabled = true;
    Open("first");
    Tap(Opened(TutorialMessageModel::kWindow), "btnRestore");
    WaitForReload();
    Opened(TutorialMessageModel::kWindow);  // The first lesson begins again.
    EXPECT_TRUE(AccountSaves::IsAccountSavePlayed());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

TEST_F(TwoDevicesTest, AMissingPurchaseIsHandedOutInTheChosenSave) {
    OpenStore();
    OpenPlayed("first");
    SignInWithNewAccount();
    BuyCrystals(Answer::Paid);
    SendIsland();
    const auto earlier = ServersIsland();
    const auto later = ContinueOnSecond();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 30);

    server->Write("islands/mila.json", earlier);
    Open("first");
    // The second device uploads its save while the player uses the first one.
    server->Write("islands/mila.json", later);
    BuyCrystals(Answer::PaidAndSilent);
    Open("first");
    KeepIslandOfTheCloud();
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 60; });
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

// A small island beside the player's own, which can be bought only once. If the player has bought it on one device and
// then keeps the other device's save, they must get the small island in that save, too.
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
    // Accepts the offers of missing purchases until `met()` returns true. Returns their number.
    template <class Met>
    static int AgreeUntil(Met met) {
        int told = 0;
        WaitFor([&] {
            const auto ui = UIService::Current();
            const auto* message = ui->GetShowedModel<Message>();
            if (message && ui->GetShowed(Message::kWindow)->IsOpen()) {
                EXPECT_EQ(message->Text, LocalizationService::Get("window.restore.purchase.message"));
                ++told;
                Tap(*ui->GetShowed(Message::kWindow)->Owner(), "panel/buttonsPanel/btnAccept");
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
struct BoughtSmallIsland : SmallIslandTest, testing::WithParamInterface<Keeps> {};
INSTANTIATE_TEST_SUITE_P(, BoughtSmallIsland, testing::Values(Keeps::ComingBack, Keeps::SigningIn, Keeps::SigningOut));
TEST_P(BoughtSmallIsland, CanBeRestoredInTheSaveThatThePlayerKeeps) {
    OpenStore();
    PlayOnFirst();
    OfferIt();
    SendIsland();
    const auto other = ServersIsland();
    if (GetParam() == Keeps::SigningIn) {
        OpenPlayed("second");
        BuyIt();
        LoginController::Current()->LogIn("settings");
        KeepIslandOfTheCloud();
    } else {
        ContinueOnSecond();
        BuyIt();
        SendIsland();
        const auto there = ServersIsland();
        server->Write("islands/mila.json", other);
        if (GetParam() == Keeps::SigningOut) {
            AccountSavesService::Current()->LogOut();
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
TEST_F(SmallIslandTest, APurchaseIsRestoredOnlyWhenTheIslandIsForSaleAndOnlyOnce) {
    OpenStore();
    PlayOnFirst();
    const auto other = ServersIsland();
    ContinueOnSecond();
    BuyIt();
    SendIsland();
    const auto there = ServersIsland();
    server->Write("islands/mila.json", other);
    Open("first");
    ComeBackTo(there);
    KeepIsland(false);
    WaitFor([&] { return ServersIsland() != there; });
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
TEST_F(SmallIslandTest, APurchaseIsntCopiedToTheNextPlayerWhoSignsIn) {
    OpenStore();
    PlayOnFirst();
    BuyIt();
    SendIsland();
    OpenPlayed("second");
    LoginController::Current()->LogIn("settings");
    KeepIsland(false);
    WaitForReload();
    EXPECT_TRUE(IsOwed());
    AccountSavesService::Current()->LogOut();
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    WaitForReload();
    SignInAs("otto");
    LoginController::Current()->LogIn("settings");
    WaitForReload();
    EXPECT_EQ(ProfileSlots::ActiveSlotId(), "otto");
    EXPECT_FALSE(IsOwed());
}

// The player has bought something as a guest. The store reports the purchase during the sign-in.
TEST_F(TwoDevicesTest, AGuestsPurchaseIsHandedOutInTheAccountsSaveAfterSigningIn) {
    OpenStore();
    PlayOnFirst();
    OpenPlayed("second");
    BuyCrystals(Answer::PaidAndSilent);
    LoginController::Current()->LogIn("settings");
    LetTheStoreTell();
    KeepIslandOfTheCloud();
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

// The player has played on the other device and returns to this one, where the shop is open. The question which save to
// keep waits until the shop is closed. The values say when the player buys crystals:
// - WhileTheQuestionWaits
// - AsTheServerIsAsked: before they return, but the store reports the payment only while the game asks the server for
// another save.
// - Before: before they return, but the store reports the payment only while the question waits.
// - BeforeTheServerIsAsked: without having left this device, so that the purchase itself makes the game ask the server.
enum class Pays { WhileTheQuestionWaits, AsTheServerIsAsked, Before, BeforeTheServerIsAsked };
struct PurchaseBeforeSaveChoice : TwoDevicesTest, testing::WithParamInterface<Pays> {};
INSTANTIATE_TEST_SUITE_P(, PurchaseBeforeSaveChoice,
                         testing::Values(Pays::WhileTheQuestionWaits, Pays::AsTheServerIsAsked, Pays::Before,
                                         Pays::BeforeTheServerIsAsked));
TEST_P(PurchaseBeforeSaveChoice, IsHandedOutInTheSaveThatThePlayerKeeps) {
    OpenStore();
    const auto there = PlayOnBoth();
    UIService::Current()->ShowWindow("MarketWindow");
    Play(1);
    // The player hasn't left this device. Meanwhile, the other one has uploaded its save.
    if (GetParam() == Pays::BeforeTheServerIsAsked) {
        server->Write("misbehave", "slow 0.3 /v3/user-progress");
        server->Write("islands/mila.json", there);
        BuyCrystals(Answer::Paid);
    } else if (GetParam() != Pays::WhileTheQuestionWaits) BuyCrystals(Answer::PaidAndSilent);
    if (GetParam() != Pays::BeforeTheServerIsAsked) ComeBackTo(there);
    if (GetParam() == Pays::AsTheServerIsAsked) LetTheStoreTell();
    WaitForQuestion();
    if (GetParam() == Pays::Before) LetTheStoreTell();
    if (GetParam() == Pays::WhileTheQuestionWaits) BuyCrystals(Answer::Paid);
    Opened("SaveWindow");
    EXPECT_FALSE(UIService::Current()->IsShown("WaitWindow"));
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0) << "they would go with the island that she gives up";
    // The server responds later than a purchase waits for it. Two seconds are enough, as tests run the game faster than
    // real time.
    server->Write("misbehave", "slow 2 /v3/user-progress/get");
    KeepIslandOfTheCloud();
    if (GetParam() == Pays::WhileTheQuestionWaits) BuyCrystals(Answer::Paid);
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, AMissingPurchaseIsHandedOutEvenIfTheOtherDeviceUploadsASave) {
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

// The server rejects the player's access token, as after some weeks, or if it allows only one device at a time.
struct RejectedAccessToken : TwoDevicesTest {
    void Forget() const { server->Write("accounts/mila.json", R"({"backendToken": "new", "supportId": "1"})"); }
};
TEST_F(RejectedAccessToken, ThePlayerChoosesASaveBeforeGettingAPurchase) {
    OpenStore();
    server->Write("islands/mila.json", PlayOnBoth());
    Forget();
    BuyCrystals(Answer::Paid);
    Opened("SaveWindow");
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0) << "they would go with the island that she gives up";
    KeepIslandOfTheCloud();
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
}
TEST_F(RejectedAccessToken, TheOtherDevicesSaveIsFoundAtTheStart) {
    server->Write("islands/mila.json", PlayOnBoth());
    Forget();
    Open("first");
    WaitForAnswer();
    EXPECT_EQ(ProfileSyncService::Current()->GetSyncStatus(), ProfileSyncState::DataAvailable);
}
TEST_F(RejectedAccessToken, PurchasesDontWaitIfSigningInAgainFails) {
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

// Gifts that the server gives only once: with a letter, or when the player asks for help.
struct Present {
    const char *window, *button;
    int coins;
    friend void PrintTo(const Present& present, std::ostream* out) { *out << present.window; }
};
struct GiftBeforeSaveChoice : TwoDevicesTest, testing::WithParamInterface<Present> {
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
INSTANTIATE_TEST_SUITE_P(, GiftBeforeSaveChoice,
                         testing::Values(Present{"InboxWindow", "#buttonEnabled", 30},
                                         Present{"SettingsWindow", "#btnSupport", 50}));
TEST_P(GiftBeforeSaveChoice, IsGivenInTheSaveThatThePlayerKeeps) {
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

TEST_P(GiftBeforeSaveChoice, IsGivenAutomaticallyOnceASlowServerResponds) {
    const auto& [window, button, coins] = GetParam();
    PlayOnFirst();
    WritePresents();
    OpenWithLetters(window);
    server->Write("misbehave", "slow 1 /v3/user-progress");
    ComeBackTo(ServersIsland());
    Tap(Opened(window), button);
    Opened("WaitWindow");
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
    WaitForCoins(100 + coins);
}

TEST_P(GiftBeforeSaveChoice, WaitsWithAMessageIfTheServerDoesntRespond) {
    const auto& [window, button, coins] = GetParam();
    const auto there = PlayOnBoth();
    WritePresents();
    OpenWithLetters(window);
    LoseTheServer(there);
    WaitForAnswer();
    Tap(Opened(window), button);
    WaitForExplanation();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100) << "it would go with the island that she gives up";
    server->Write("misbehave", "");
    LoginService::ChooseFirst(ILogin::Ask::IfUnknown, {});
    KeepIslandOfTheCloud();
    OpenWithLetters(window);
    Tap(Opened(window), button);
    WaitForCoins(111 + coins);
}

TEST_F(TwoDevicesTest, APromoCodeIsRedeemedInTheSaveThatThePlayerKeeps) {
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

TEST_F(TwoDevicesTest, APromoCodeWaitsWithOneMessageIfTheServerDoesntRespond) {
    server->Write("promo/GIFT.json", R"({"reward": [{"Currency": "Coins", "Amount": 5}]})");
    const auto island = PlayedIsland();
    island->Field()->GetComponent<QuestSaveComponent>()->FinishedQuests = {"3_KillTree"};
    LoseTheServer(PlayOnBoth(island));
    WaitForAnswer();
    OpenLink("candlewren://promocode?name=GIFT");
    WaitForExplanation();
    Play(5);
    EXPECT_FALSE(UIService::Current()->IsShown("MessageWindow"));
    server->Write("misbehave", "");
    ProfileSyncService::Current()->Check();
    KeepIslandOfTheCloud();
    Opened(PromoCodeModel::kWindow);
    UIService::Current()->OnBackButtonPress();
    WaitForCoins(116);
}

// While the player is asked which save to keep, the other device uploads a newer one.
enum class Asked { AsSheSignsIn, AsShePlays, AsSheSignsOut };
struct Choice {
    Asked when;
    bool keeps_newest;
    int coins;  // Balance in the end.
};
struct OutdatedSaveChoice : TwoDevicesTest, testing::WithParamInterface<Choice> {};
INSTANTIATE_TEST_SUITE_P(, OutdatedSaveChoice,
                         testing::Values(Choice{Asked::AsSheSignsIn, true, 133}, Choice{Asked::AsSheSignsIn, false, 0},
                                         Choice{Asked::AsShePlays, true, 133}, Choice{Asked::AsShePlays, false, 100},
                                         Choice{Asked::AsSheSignsOut, true, 0},
                                         Choice{Asked::AsSheSignsOut, false, 0}));
TEST_P(OutdatedSaveChoice, IsRepeatedOnceWithTheNewerSave) {
    const auto& [when, keeps_newest, coins] = GetParam();
    PlayOnFirst();
    std::vector<std::string> copies{ServersIsland(), ContinueOnSecond()};
    while (copies.size() < 4) {
        CurrencyHelper::Grant({{Currency::Coins, 11}});
        SendIsland();
        copies.push_back(ServersIsland());
    }
    const auto show = [&](int copy) { server->Write("islands/mila.json", copies[copy]); };
    show(0);
    Open(when == Asked::AsSheSignsIn ? "third" : "first");
    show(1);
    if (when == Asked::AsSheSignsIn) LoginController::Current()->LogIn("settings");
    if (when == Asked::AsShePlays) ComeBackTo(copies[1]);
    if (when == Asked::AsSheSignsOut) {
        AccountSavesService::Current()->LogOut();
        Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    }
    Opened("SaveWindow");
    show(2);
    KeepIsland(keeps_newest);
    Opened("SaveWindow");
    EXPECT_EQ(ServersIsland(), copies[2]) << "she hasn't seen it";
    const auto& shown = UIService::Current()->GetShowedModel<SaveWindowModel>()->Profiles.back();
    EXPECT_EQ(shown.Profile->CurrentProfile()->GetStorageItem(Currency::Coins).Amount, 122);
    show(3);
    KeepIsland(keeps_newest);
    if (keeps_newest) WaitForReload();
    else
        WaitFor([&] {
            return ServersIsland() != copies[3] && IsGameOpen() && !UIService::Current()->IsShown("WaitWindow");
        });
    EXPECT_EQ(LoginController::Current()->IsLoggedIn(), when != Asked::AsSheSignsOut);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), coins);
}

TEST_F(TwoDevicesTest, BothSavesStayIfTheServerDoesntRespondToTheChoice) {
    const auto there = PlayOnBoth();
    const auto choose = [&](bool of_cloud) {
        Opened("SaveWindow");
        server->Write("misbehave", "refuse /v3/user-progress");
        KeepIsland(of_cloud);
        Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
        server->Write("misbehave", "");
        EXPECT_EQ(ServersIsland(), there);
    };
    ComeBackTo(there);
    choose(false);
    ProfileSyncService::Current()->Check();  // As the board does by itself after half a minute.
    choose(true);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);

    Open("third");
    LoginController::Current()->LogIn("settings");
    choose(true);
    EXPECT_FALSE(LoginController::Current()->IsLoggedIn());
    EXPECT_FALSE(LoginController::Current()->IsChoosing());
}

TEST_F(TwoDevicesTest, TheSaveChoiceOpensAgainAfterThePlayerLeavesAndReturns) {
    const auto there = PlayOnBoth();
    server->Write("islands/mila.json", there);
    DeviceClock::Hold(DeviceClock::UtcNow());
    Open("first");
    Opened("SaveWindow");
    const auto question = UIService::Current()->GetShowed("SaveWindow");
    Tap(*question->Owner()->Find("#content")->Children().front(), "#button");
    Opened("MessageWindow");
    for (int i = 0; i < 2; ++i) {
        GoAway(6);
        Application::OnPause(false);
    }
    EXPECT_FALSE(question->IsOpen()) << "it may be out of date";
    WaitFor([] { return !UIService::Current()->IsShown("MessageWindow"); });
    Opened("SaveWindow");
}

// If the player has bought something, the choice doesn't wait until they have closed all windows.
TEST_F(TwoDevicesTest, TheSaveChoiceCanBeConfirmedEvenIfItOpensOverAMessage) {
    const auto there = PlayOnBoth();
    AskToQuit();
    ComeBackTo(there);
    WaitForQuestion();
    EXPECT_TRUE(LoginService::ChooseNow());
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, PurchasesWaitForTheSaveChoiceEvenIfThePlayerLeavesMeanwhile) {
    OpenStore();
    const auto there = PlayOnBoth();
    server->Write("islands/mila.json", there);
    BuyCrystals(Answer::Paid);
    Opened("SaveWindow");
    server->Write("misbehave", "slow 2 /v3/user-progress/get");
    DeviceClock::Hold(DeviceClock::UtcNow());
    GoAway(60);
    Application::OnPause(false);  // Closes the question, which may be out of date.
    Play(3);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0) << "they would go with the island that she gives up";
    KeepIslandOfTheCloud();
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
}

TEST_F(TwoDevicesTest, APurchaseIsHandedOutEvenIfTheServersSaveNeedsANewerVersion) {
    OpenStore();
    PlayOnFirst();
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
TEST_P(SilentServer, DelaysPaidPurchasesUntilThePlayerCanChooseASave) {
    OpenStore();
    const auto there = PlayOnBoth();
    UIService::Current()->ShowWindow("MarketWindow");
    BuyCrystals(Answer::PaidAndSilent);
    LoseTheServer(there, GetParam());
    LetTheStoreTell();
    Play(7);  // Longer than the game waits for the server, in a few frames: on a slow machine, each takes long.
    WaitForExplanation();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0) << "they would go with the island that she gives up";
    // With "slow 7", the server does respond in the end, so that the game asks which save to keep.
    if (GetParam() != "slow 7") {
        Open("first");
        WaitForAnswer();
        Play(5);
        EXPECT_FALSE(UIService::Current()->IsShown("MessageWindow")) << "she only plays";
        BuyCrystals(Answer::Paid);
        WaitForExplanation();
        EXPECT_FALSE(IsCharged()) << "for what she can't have";
        EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 0);
    }
    server->Write("misbehave", "");
    ProfileSyncService::Current()->Check();  // As the board does by itself after half a minute.
    KeepIslandOfTheCloud();
    WaitForCoins(30, Currency::Crystals);
    Play(5);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), 30) << "once";
}

TEST_P(SilentServer, AllowsNoNewPurchasesUntilThePlayerCanChooseASave) {
    OpenStore();
    const auto there = PlayOnBoth();
    UIService::Current()->ShowWindow("MarketWindow");
    LoseTheServer(there, GetParam());
    BuyCrystals(Answer::Paid, 7);
    WaitForExplanation();
    EXPECT_FALSE(IsCharged());
    EXPECT_TRUE(Saved<PendingIapSaveComponent>()->PendingIaps.empty()) << "she has paid for what she can't have";
}

// The server reports the other device's save only when the player has got the crystals on this device already.
TEST_P(SilentServer, PurchasesAreHandedOutAgainIfThePlayerLaterChoosesAnotherSave) {
    OpenStore();
    server->Write("islands/mila.json", PlayOnBoth());
    server->Write("misbehave", GetParam() + " /v3/user-progress");
    BuyCrystals(Answer::Paid, 7);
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

// While signing out, the player chooses the server's save. The server accepts this, but its response is lost, so the
// player stays signed in. Then they choose the save on this device after all.
TEST_F(TwoDevicesTest, APurchaseIsHandedOutOnceEvenIfThePlayerChangesTheirChoice) {
    OpenStore();
    server->Write("islands/mila.json", PlayOnBoth());
    server->Write("misbehave", "refuse /v3/user-progress");
    BuyCrystals(Answer::Paid);
    WaitForCoins(30, Currency::Crystals);
    server->Write("misbehave", "");
    AccountSavesService::Current()->LogOut();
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

TEST_F(TwoDevicesTest, APurchaseInAnUploadedSaveIsntHandedOutAgainInAnotherSave) {
    OpenStore();
    PlayOnFirst();
    server->Write("misbehave", "refuse /v3/user-progress");
    BuyCrystals(Answer::Paid);
    WaitForCoins(30, Currency::Crystals);
    server->Write("misbehave", "");
    AccountSavesService::Current()->LogOut();  // This uploads the save.
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    WaitForReload();
    LoginController::Current()->LogIn("settings");
    KeepIsland(false);
    WaitForReload();
    EXPECT_TRUE(Saved<PendingIapSaveComponent>()->PendingIaps.empty()) << "she had it there";
}

struct FailedUploadOfSaveChoice : TwoDevicesTest, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(, FailedUploadOfSaveChoice, testing::Bool());
TEST_P(FailedUploadOfSaveChoice, DoesntPreventPurchases) {
    OpenStore();
    ChooseWithFailedUpload(PlayOnBoth(), GetParam());
    BuyCrystals(Answer::Paid);
    WaitFor([] { return CurrencyHelper::Balance(Currency::Crystals) == 30; });
}
TEST_F(TwoDevicesTest, AFailedUploadOfTheSaveChoiceIsRepeatedLater) {
    using enum ProfileSyncState;
    const auto there = PlayOnBoth(), another = ServersIsland();
    ChooseWithFailedUpload(there, true);
    server->Write("misbehave", "");
    const auto answer = [&](const std::string& island) {
        server->Write("islands/mila.json", island);
        ProfileSyncService::Current()->Check();  // As the board does by itself after half a minute.
        WaitForAnswer();
        return ProfileSyncService::Current()->GetSyncStatus();
    };
    EXPECT_EQ(answer(another), DataAvailable) << "she hasn't seen it";
    EXPECT_EQ(answer(there), NoData);
    EXPECT_NE(ServersIsland(), there);
    EXPECT_EQ(answer(there), DataAvailable) << "somebody has brought it back since";
}
TEST_F(TwoDevicesTest, AReplacedSaveThatReturnsIsOfferedAgainDespiteALostResponse) {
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
TEST_F(TwoDevicesTest, BothSavesStayIfTheChosenOneCantBeWritten) {
    ComeBackTo(PlayOnBoth());
    Opened("SaveWindow");
    std::filesystem::create_directories(folder.path / "first/Storage/user.profile.mila_replaced.bin/x");
    KeepIsland(true);
    Tap(Opened("MessageWindow"), "panel/buttonsPanel/btnAccept");
    EXPECT_TRUE(ProfileSyncManager::HasOtherSave());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

TEST_F(TwoDevicesTest, TheSaveChoiceIsntRepeatedIfThePlayerLeavesWhileTheSaveLoads) {
    const auto there = PlayOnBoth();
    ComeBackTo(there);
    KeepIsland(true);
    WaitFor([&] { return !IsGameOpen() && ServersIsland() != there; });
    GoAway(60);
    WaitFor(&IsGameOpen);
    WaitForAnswer();
    EXPECT_EQ(ProfileSyncService::Current()->GetSyncStatus(), ProfileSyncState::Same);
}

// On a phone, no frame runs while the player is away. So the game receives the response to its last upload only when
// the player is back.
TEST_F(TwoDevicesTest, ReturningAfterUsingTheOtherDeviceOpensTheSaveChoice) {
    const auto there = PlayOnBoth(), here = ServersIsland();
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(60));
    Leave();
    EXPECT_TRUE(ServersIsland() != here);
    server->Write("islands/mila.json", there);
    DeviceClock::Step(TimeSpan::Of(3600));
    ComeBack();
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, TheAgeOfTheSaveIncludesIdleTimeInTheOpenGame) {
    const auto there = PlayOnBoth();
    CurrencyHelper::Grant({{Currency::Coins, 22}});
    LeaveGameOpen();
    WaitFor([&] { return CoinsOfServersIsland() == 122; });
    server->Write("islands/mila.json", there);
    DeviceClock::Step(TimeSpan::Of(3600));
    TouchAnything();
    EXPECT_GE(AgeOfTheIslandHere(), 3600);
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

// The player has walked away from the open game. Before the game uploads this device's save, the other device has
// uploaded its own. The question which one to keep must wait until the player is back.
TEST_F(TwoDevicesTest, TheSaveChoiceWaitsUntilThePlayerReturnsToTheOpenGame) {
    const auto there = PlayOnBoth();
    TouchAnything();
    server->Write("islands/mila.json", there);
    LeaveGameOpen();
    WaitForQuestion();
    Play(3);
    EXPECT_FALSE(UIService::Current()->IsShown("SaveWindow"));
    DeviceClock::Step(TimeSpan::Of(3600));
    TouchAnything();
    EXPECT_GE(AgeOfTheIslandHere(), 3600);
    KeepIslandOfTheCloud();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, TheAgeOfTheSaveIncludesIdleTimeAtTheSaveChoice) {
    const auto another = PlayOnBoth();
    ContinueOnSecond();
    Open("first");
    Opened("SaveWindow");
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(3600));
    server->Write("islands/mila.json", another);
    TouchAnything();
    KeepIsland(false);
    EXPECT_GE(AgeOfTheIslandHere(), 3600);
}

// A computer with a closed lid saves the game only when the lid is opened again. This save must not look as if the
// player had just played it.
TEST_F(TwoDevicesTest, TheAgeOfTheSaveIncludesTimeWithTheLaptopClosed) {
    const auto there = PlayOnBoth();
    TouchAnything();
    server->Write("islands/mila.json", there);
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(3600));
    GoAway(0);
    Application::OnPause(false);
    EXPECT_GE(AgeOfTheIslandHere(), 3600);
}

TEST_F(TwoDevicesTest, LeavingBeforeTheServerRespondsDoesntOverwriteItsSave) {
    const auto there = PlayOnBoth();
    server->Write("misbehave", "slow 9 /v3/user-progress/get");
    server->Write("islands/mila.json", there);
    Open("first");
    Leave(1);
    EXPECT_EQ(ServersIsland(), there);
    ComeBack();
    Opened("SaveWindow");
}

// The player has chosen the server's save. The upload that tells the server about this choice succeeds only when the
// player leaves. The game receives the response an hour later, when the server has yet another save.
TEST_F(TwoDevicesTest, ASaveUploadedWhileThePlayerWasAwayIsntOverwritten) {
    const auto there = PlayOnBoth(), another = ServersIsland();
    ChooseWithFailedUpload(there, true);
    server->Write("misbehave", "");
    DeviceClock::Step(TimeSpan::Of(60));
    Leave(1);
    server->Write("islands/mila.json", another);
    DeviceClock::Step(TimeSpan::Of(3600));
    ComeBack();
    Opened("SaveWindow");
    EXPECT_EQ(ServersIsland(), another);
}

// When the player leaves, the server must get the save at once, whatever has happened just before. "Glance": the player
// has left the game for a moment.
enum class Before {
    AGlanceAsTheGameLoads,
    AGlanceAfterAPurchase,
    ARefusal,
    NoAnswerYet,
    WindowsThatClose,
    TheWayToAnotherIsland
};
struct LeavingTheGame : TwoDevicesTest, testing::WithParamInterface<Before> {
    void Glance(const char* misbehaviour) {
        const int asked = server->Asked("/v3/user-progress/get");
        server->Write("misbehave", misbehaviour);
        GoAway(60);
        WaitFor([&] { return server->Asked("/v3/user-progress/get") > asked; });
    }
    void Prepare() {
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
INSTANTIATE_TEST_SUITE_P(, LeavingTheGame,
                         testing::Values(Before::AGlanceAsTheGameLoads, Before::AGlanceAfterAPurchase, Before::ARefusal,
                                         Before::NoAnswerYet, Before::WindowsThatClose, Before::TheWayToAnotherIsland));
TEST_P(LeavingTheGame, UploadsTheSaveWhateverHappenedJustBefore) {
    const bool travels = GetParam() >= Before::WindowsThatClose;
    OpenStore();
    OpenPlayed("first");
    SignInWithNewAccount();
    SendIsland();
    WaitForAnswer();
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(60));
    if (!travels) Prepare();
    // The game skips an upload right after another one, except after a refused one.
    if (GetParam() != Before::ARefusal) DeviceClock::Step(TimeSpan::Of(7200));
    CurrencyHelper::Grant({{Currency::Coins, 11}});
    if (travels) Prepare();
    Leave();
    EXPECT_EQ(CoinsOfServersIsland(), 111);
    ComeBack();
    WaitFor(&IsGameOpen);
}

// The game is reloaded during a sign-in, as at the end of an event or for new content.
TEST_F(TwoDevicesTest, TheSaveChoiceOpensAgainIfTheGameReloadsDuringSignIn) {
    PlayOnFirst();
    Open("second");
    LoginController::Current()->LogIn("settings");
    Opened("SaveWindow");
    TravelService::GoHome();
    WaitForReload();
    KeepIslandOfTheCloud();
    EXPECT_FALSE(LoginController::Current()->IsChoosing());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 100);
}

TEST_F(TwoDevicesTest, ACancelledSignInDoesntBlockPurchasesAfterAReload) {
    const auto device = std::make_shared<NativeStandIn>();
    device->online = true;
    device->On(KVOSDK::kvoQuor::kClass, "presentSignIn", [](const NativeValues&) {
        SendNotification("KVO_QUOR_SIGN_IN_CANCELLED", "");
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

TEST_F(TwoDevicesTest, ThePlayerIsToldOnceIfTheDeviceHasSignedThemOut) {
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

TEST_F(TwoDevicesTest, ThePlayerCanContinueIfTheDeviceSignsThemOutDuringTheGame) {
    PlayOnFirst();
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
    // Keeps the account's save. The other one is the guest's.
    KeepIsland(true);
    WaitForReload();
    EXPECT_TRUE(AccountSaves::IsAccountSavePlayed());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 122);
}

TEST_F(TwoDevicesTest, PurchasesMadeWhileTheDeviceWasSignedOutAreKeptAtSignIn) {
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

TEST_F(TwoDevicesTest, SigningOutKeepsTheSaveForTheNextSignIn) {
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
    // The last save in the window is the account's save on this device. The server has the same one, which isn't shown
    // again.
    EXPECT_EQ(KeepIslandOfTheCloud(), LocalizationService::Get("window.progress.override.gone.played"));
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 111);
}

TEST_F(TwoDevicesTest, ASaveGivenUpAtSignOutIsntOfferedAtTheNextSignIn) {
    server->Write("islands/mila.json", PlayOnBoth());
    AccountSavesService::Current()->LogOut();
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

TEST_F(TwoDevicesTest, SigningInDoesntRepeatGiftsThatTheGuestHasReceived) {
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
    EXPECT_TRUE(ProfileService::Current()->SaveNow());

    TwoDaysLater();
    Open("first");
    EXPECT_TRUE(letters().empty());
    SignInWithNewAccount();
    EXPECT_TRUE(letters().empty());
    redeem();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 135) << "with the gift for signing in";
}

TEST_F(TwoDevicesTest, NewPricesWaitWhileAVideoAdIsOpen) {
    OpenStore();
    DeviceClock::Hold(DateTime::Of(2026, 5, 1));
    BeginGame();
    WaitFor(&IsGameOpen);
    const int old = PriceOfCrystals();
    SellCrystalsFor777();
    GoAway(1201);
    WaitFor([] { return SilentUpdateService::Current()->ListPendingPackages() == "1"; });
    // The reward is for something on the board, such as a building site. It would be lost if the board were reloaded.
    bool is_rewarded = false;
    AdsService::Current()->Play(AdPlace::SpeedUp, {FirstBoard().Get(), [&] { is_rewarded = true; }}, {});
    Play(1);
    GoAway(1800);
    Play(8);
    ASSERT_TRUE(is_rewarded);
    EXPECT_EQ(PriceOfCrystals(), old);
    GoAway(1800);
    WaitForReload();
    EXPECT_EQ(PriceOfCrystals(), 777);
}

TEST_F(TwoDevicesTest, AGuestAutomaticallyGetsAnAccountOnTheServer) {
    OpenPlayed("first");
    WaitFor([] { return GuestSocialUtils::Current(); });
    WaitFor([&] { return server->Read("islands/" + GuestSocialUtils::Current()->UserId + ".json"); });
    UIService::Current()->ShowWindow("SettingsWindow");
    EXPECT_TRUE(Opened("SettingsWindow").Find("#btnSupport")->IsActive());
}

TEST_F(TwoDevicesTest, AGuestGetsAnAccountButNoUploadAfterADamagedSave) {
    Files::SetDataFolder(folder.path / "first");
    EXPECT_TRUE(
        New<ProfileManager>(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID), PlayedIsland())->SaveNow());
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID);
    for (const auto& copy : {slot->Path(), slot->BackupPath()}) ASSERT_TRUE(Files::Write(copy, "damaged"));
    Open("first");
    Tap(Opened(Message::kWindow), "panel/buttonsPanel/btnAccept");
    WaitFor([] { return GuestSocialUtils::Current(); });
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::SafeUpload);
    Play(1);
    EXPECT_FALSE(server->Read("islands/" + GuestSocialUtils::Current()->UserId + ".json"));
}

TEST_F(TwoDevicesTest, TheGameContinuesIfTheSignInServiceFails) {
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

TEST_F(TwoDevicesTest, AskingForHelpGivesWhatTheSupportTeamPrepared) {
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
    // The help page opens, where the player can write to the support team.
    WaitFor([&] { return !page.empty(); });

    server->Write("support/mila.json", R"({"method": "fields", "data": {"currency": [{"id": 999}]}})");
    ask();
    hear(LocalizationService::Get("dlg.client.support.before"));
    SceneObject& refused = Opened("MessageWindow");
    Addresses::UseServer("");  // Without a server, there is no help page.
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

// Tests purchases for real money. Wherever the game ends between the tap and the save, the player must have the goods
// after the next start, and only once.
#include <gtest/gtest.h>
#include <algorithm>
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "bridge/notification_center.h"
#include "bridge/stand_in.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/store.h"
#include "economy/workers.h"
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/preferences.h"
#include "monetization/buyers.h"
#include "monetization/iap_collection.h"
#include "monetization/pending_iaps.h"
#include "monetization/purchase_facade.h"
#include "monetization/store_stand_in.h"
#include "online/purchase_transfer.h"
#include "profile/base_information.h"
#include "render/queued_camera.h"
#include "support/opened_game.h"
#include "support/signed_in.h"
#include "support/watcher.h"
#include "ui/message.h"
#include "world/neighbours/islands_for_sale.h"

namespace {
using Answer = StoreStandIn::Answer;
namespace fs = std::filesystem;

template <class Part>
Handle<Part> OnBoard() {
    return BoardService::Current()->FirstBoard()->GetComponent<Part>();
}

// Copies the game's files before and after each call to the store. Tests start the game again from each copy.
class Device : public NativeStandIn {
public:
    explicit Device(std::vector<std::unique_ptr<TempFolder>>* snapshots = nullptr) : snapshots_(snapshots) {
        online = true;
    }
    NativeValue Call(const std::string& type, const std::string& method, const NativeValues& arguments) override {
        if (method == failing_method) throw NativeError("the store's service has died");
        if (!forgets && method == "consumePurchase") return {};
        const bool matters = snapshots_ && type == KVOSDK::kPurchaseClass && !arguments.empty() &&
                             std::get<std::string>(arguments[0]) == store_id && method != "productInformation";
        if (matters) TakeSnapshot();
        auto result = NativeStandIn::Call(type, method, arguments);
        if (matters) TakeSnapshot();
        return result;
    }
    void TakeSnapshot() {
        // Otherwise files may disappear while they are copied.
        if (const auto played = ProfileService::Current()) played->FinishSaving();
        snapshots_->push_back(std::make_unique<TempFolder>());
        fs::copy(Files::DataFolder(), snapshots_->back()->path,
                 fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    }
    std::string store_id;
    // False: the store keeps purchases although the game has consumed them.
    bool forgets = true;
    std::string failing_method;  // Calls of this method throw an error.

private:
    std::vector<std::unique_ptr<TempFolder>>* snapshots_;
};

struct Goods {
    const char* product;
    std::function<int()> have;
    int amount;
    Answer answer = Answer::Paid;
};
const Goods kKinds[] = {
    {"iap1", [] { return CurrencyHelper::Balance("Crystals"); }, 30},
    {"iap1", [] { return CurrencyHelper::Balance("Crystals"); }, 30, Answer::PaidAndSilent},
    {"iap19", [] { return CurrencyHelper::Balance("Crystals"); }, 60},  // The product of an offer.
    {"iap15", [] { return CurrencyHelper::Balance("WorkerLimit"); }, 1},
    {"iap13", [] { return OnBoard<IslandsForSale>()->GetState(1) == IslandState::Paid ? 1 : 0; }, 1},
};

class Purchases : public testing::Test {
protected:
    Purchases() {
        Drawing::screen = {1920, 1080};
        StoreStandIn::is_open = true;
        Native::Use(device = std::make_shared<Device>(&snapshots));
        OpenGame();
        Wait(1);
        OnBoard<IslandsForSale>()->SpawnPieces(1);
        Wait(3);
    }
    ~Purchases() override {
        End();
        StoreStandIn::is_open = false;
        StoreStandIn::answer = Answer::Paid;
        Native::Use(nullptr);
    }
    static void End() {
        EndGame();
        KVOSDK::NotificationCenter::ResetInstance();
    }
    void StartFrom(const fs::path& disk, const std::function<void()>& meanwhile = {}) {
        End();
        fs::remove_all(Files::DataFolder());
        fs::copy(disk, Files::DataFolder(), fs::copy_options::recursive);
        Preferences::Reload();
        const auto before = device;
        Native::Use(device = std::make_shared<Device>(&snapshots));
        device->store_id = before->store_id;
        device->forgets = before->forgets;
        device->failing_method = before->failing_method;
        snapshots.clear();
        if (meanwhile) meanwhile();
        ApplicationInitializer::Launch();
        RunUntilOpen();
    }
    // Closes all windows, so that the player gets the pending purchases. Returns how many the game reported as found.
    static int TakeWhatIsFound() {
        int found = 0;
        for (int second = 0; second < 20 && (second < 2 || !Saved<PendingIapSaveComponent>()->PendingIaps.empty());
             ++second) {
            Wait(1);
            const auto ui = UIService::Current();
            const auto* message = ui->GetShowedModel<Message>();
            found += message && message->Title == "Found it!";
            EXPECT_TRUE(!message || message->Text != LocalizationService::Get("window.restore.purchase.twice"));
            if (ui->IsAnyOpen()) ui->OnBackButtonPress();
        }
        return found;
    }
    void Buy(const char* product) {
        device->store_id = IapCollection::GetStoreId(product);
        answers.clear();
        StoreService::Current()->Buy(product, {}, {this_object.get(), [this](bool paid) { answers.push_back(paid); }});
    }
    void Restart() {
        device->TakeSnapshot();
        const auto disk = std::move(snapshots.back());
        StartFrom(disk->path);
    }
    // From now on the store has only this purchase: as if the player had paid on another device, where the game ended
    // before the store reported it.
    static void LetTheStoreRemember(const std::string& product) {
        ASSERT_TRUE(
            Files::Write(Files::DataFolder() / "store.json", "[\"" + IapCollection::GetStoreId(product) + "\"]"));
    }
    static std::size_t Bought() {
        return ProfileService::Current()->CurrentProfile()->BaseInformation()->IapsList.size();
    }

    std::vector<std::unique_ptr<TempFolder>> snapshots;
    std::shared_ptr<Device> device;
    std::shared_ptr<Object> this_object = New<Object>();
    std::vector<bool> answers;
};

TEST_F(Purchases, ArriveExactlyOnceWhereverTheGameIsInterrupted) {
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    const TempFolder start;
    fs::copy(Files::DataFolder(), start.path, fs::copy_options::recursive);
    for (const auto& kind : kKinds) {
        SCOPED_TRACE(kind.product);
        StartFrom(start.path);
        Wait(1);
        const int before = kind.have();
        snapshots.clear();
        StoreStandIn::answer = kind.answer;
        Buy(kind.product);
        Wait(kind.answer == Answer::Paid ? 1 : 12);
        device->TakeSnapshot();
        EXPECT_EQ(kind.have(), before + kind.amount);
        const auto moments = std::exchange(snapshots, {});
        // Index of the first snapshot after the payment. Earlier ones: two at canStartPurchase, one before
        // startPurchase.
        constexpr std::size_t kPaidFrom = 3;
        ASSERT_GT(moments.size(), kPaidFrom + 2);
        for (std::size_t i = 0; i < moments.size(); ++i) {
            SCOPED_TRACE("moment " + std::to_string(i));
            const bool is_paid = i >= kPaidFrom;
            const auto is_right = [&] {
                TakeWhatIsFound();
                EXPECT_EQ(kind.have(), before + (is_paid ? kind.amount : 0));
                EXPECT_EQ(Bought(), is_paid ? 1U : 0U);
            };
            StartFrom(moments[i]->path);
            is_right();
            if (i != kPaidFrom) continue;
            device->TakeSnapshot();
            for (const auto& again : std::exchange(snapshots, {})) {
                StartFrom(again->path);
                SCOPED_TRACE("ended while the game looked for what it owes");
                is_right();
            }
        }
    }
}

// The player has bought something and then chooses another save. The store may still have the purchase at that time, or
// have forgotten it already.
TEST_F(Purchases, MoveToAnotherSaveWhereverTheGameIsInterrupted) {
    BsonStringDataMapper data;
    const auto other = dynamic_cast<ProfileManager&>(*ProfileService::Current()).Save(data);
    ASSERT_TRUE(other);
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    device->TakeSnapshot();
    const auto start = std::move(snapshots.back());
    constexpr std::size_t kPaidFrom = 3;
    for (const auto& kind : {kKinds[0], kKinds[4]}) {
        SCOPED_TRACE(kind.product);
        StartFrom(start->path);
        Wait(1);
        snapshots.clear();
        LoginService::SetManager(New<SignedIn>(std::string(ProfileSlots::DEFAULT_SLOT_ID)));
        const int before = kind.have();
        Buy(kind.product);
        Wait(1);
        EXPECT_EQ(kind.have(), before + kind.amount);
        device->TakeSnapshot();
        const auto moments = std::exchange(snapshots, {});
        ASSERT_GT(moments.size(), kPaidFrom + 2);
        // `is_noted` is false if the game ended after the save, but before the device noted the payment id.
        for (const bool is_noted : {true, false})
            for (std::size_t i = kPaidFrom; i < moments.size(); ++i) {
                SCOPED_TRACE("moment " + std::to_string(i) + (is_noted ? "" : ", not noted"));
                StartFrom(moments[i]->path, [&] {
                    if (!is_noted) Preferences::Delete("IAP_PROVIDED_UIDS");
                    const auto kept = ProfileSlots::Load(std::make_shared<BsonStringDataMapper>(*other)).manager;
                    PurchaseTransfer::CopyPurchases(ProfileSlots::DEFAULT_SLOT_ID, *kept->CurrentProfile());
                    BsonStringDataMapper bson;
                    ASSERT_TRUE(ProfileSlots::Replace(ProfileSlots::DEFAULT_SLOT_ID, *kept->Save(bson)));
                });
                EXPECT_EQ(kind.have(), before);
                Wait(1);
                EXPECT_EQ(TakeWhatIsFound(), 1);
                EXPECT_EQ(kind.have(), before + kind.amount);
                EXPECT_EQ(Bought(), 1U);
            }
    }
}

// Each time the player gives up a save that had the goods, the payment id gets another '+'.
TEST(PendingIaps, ContainEachPaymentOnceWhicheverSaveItCameFrom) {
    const auto island = New<PendingIapSaveComponent>();
    island->ProvidedUids = {"had+"};
    for (const char* number : {"owed", "owed++", "owed+", "had", "had++"}) island->AddPending("iap1", {"", {}, number});
    ASSERT_EQ(island->PendingIaps.size(), 1U);
    EXPECT_EQ(island->PendingIaps.begin()->second.Uid, "owed++") << "the device may know the others as handed out";
}

// The player buys the same product three times: first here, then on another device, whose save they keep, and then here
// again.
TEST_F(Purchases, AllArriveIfThePlayerKeepsTheSaveOfAnotherDevice) {
    const int before = CurrencyHelper::Balance("Crystals");
    Buy("iap1");
    Wait(1);
    const auto save = Saved<PendingIapSaveComponent>();
    save->AddPending("iap1", {IapCollection::GetStoreId("iap1"), {}, "of the other device"});
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    device->TakeSnapshot();
    const auto there = std::move(snapshots.back());
    save->PendingIaps.clear();
    StoreStandIn::answer = Answer::PaidAndSilent;
    Buy("iap1");
    device->TakeSnapshot();
    const auto here = std::move(snapshots.back());
    fs::copy(there->path / "Storage", here->path / "Storage",
             fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    StartFrom(here->path);
    TakeWhatIsFound();
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 90);
}

// The store reports only the product, not the payment. It may be a payment whose goods the player has already, one that
// they still wait for, or one from another device.
TEST_F(Purchases, ArriveHereIfPaidOnAnotherDeviceButNeverTwice) {
    const int before = CurrencyHelper::Balance("Crystals");
    device->forgets = false;
    Buy("iap1");
    for (int starts = 0; starts < 2; ++starts) {
        Wait(5);
        Restart();
        EXPECT_EQ(TakeWhatIsFound(), 0);
        EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 30) << "the store has still to forget it";
    }
    device->forgets = true;
    Wait(9);
    LetTheStoreRemember("iap1");
    Restart();
    TakeWhatIsFound();
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 60);

    for (int payments = 0; payments < 2; ++payments) {
        // While a window is open, the game can't tell the player about the purchase.
        UIService::Current()->ShowWindow("SettingsWindow");
        LetTheStoreRemember("iap1");
        StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));
        Wait(5);
    }
    TakeWhatIsFound();
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 120);
}

TEST_F(Purchases, SucceedOrFailAsTheStoreReportsAndArriveOnce) {
    const auto crystals = [] { return CurrencyHelper::Balance("Crystals"); };
    const int before = crystals();
    for (const auto no : {Answer::Cancelled, Answer::Declined}) {
        StoreStandIn::answer = no;
        Buy("iap1");
        Wait(1);
        EXPECT_EQ(answers, std::vector{false});
        EXPECT_TRUE(UIService::Current()->IsShown("MessageWindow"));
        UIService::Current()->OnBackButtonPress();
        Wait(1);
        EXPECT_TRUE(Buyers::Forget("iap1")) << "what others pay for would come to her";
    }
    EXPECT_EQ(crystals(), before);

    StoreStandIn::answer = Answer::PaidAndSilent;
    Buy("iap1");
    Wait(5);
    EXPECT_EQ(crystals(), before);
    for (const double pause : {0.5, 2.5, 0.5}) {
        StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));
        Wait(pause);
    }
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_EQ(crystals(), before + 30) << "told late, and again and again";
    EXPECT_FALSE(UIService::Current()->IsAnyOpen()) << "she still waits";
}

TEST_F(Purchases, ArriveEvenIfTheStoreDeclinedThemFirst) {
    const int before = CurrencyHelper::Balance("Crystals");
    StoreStandIn::answer = Answer::Declined;
    Buy("iap1");
    LetTheStoreRemember("iap1");
    Wait(0.5);
    EXPECT_EQ(answers, std::vector{false});
    UIService::Current()->OnBackButtonPress();
    EXPECT_EQ(TakeWhatIsFound(), 1);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 30);
}

TEST_F(Purchases, ArriveEvenIfTheStoreReportsNoPrices) {
    const int before = CurrencyHelper::Balance("Crystals");
    device->failing_method = "acquireProductInformationForProducts";
    LetTheStoreRemember("iap1");
    Restart();
    Wait(12);
    EXPECT_EQ(TakeWhatIsFound(), 1);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 30);
}

// The store says that the product isn't owned, for example because it is offline. But at the next start it reports the
// same purchase again.
TEST_F(Purchases, ArriveOnceEvenIfTheStoreDeniesThemForAWhile) {
    const int before = CurrencyHelper::Balance("Crystals");
    device->forgets = false;
    Buy("iap1");
    device->On(KVOSDK::kPurchaseClass, "restorePurchase", [](const NativeValues& asked) {
        SendNotification("NOTIFICATION_RESTORE_FAILED", std::get<std::string>(asked[0]));
        return NativeValue();
    });
    Wait(5);
    Restart();
    EXPECT_EQ(TakeWhatIsFound(), 0);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 30);
}

TEST_F(Purchases, DontKeepThePlayerWaitingIfACallToTheStoreFails) {
    for (const std::string method : {"setupService", "startUsingService", "productInformation", "canStartPurchase",
                                     "startPurchase", "consumePurchase", "restorePurchase"}) {
        SCOPED_TRACE(method);
        const int before = CurrencyHelper::Balance("Crystals");
        device->failing_method = method;
        Restart();  // The game must open even if the store fails.
        Wait(1);
        Buy("iap1");
        Wait(1);
        EXPECT_EQ(answers.size(), 1U);
        EXPECT_FALSE(UIService::Current()->IsShown("WaitWindow"));
        device->failing_method = "";
        Wait(40);
        TakeWhatIsFound();
        const bool was_paid = answers == std::vector{true};
        EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + (was_paid ? 30 : 0));
        EXPECT_TRUE(Buyers::Payment("iap1").empty()) << "the next one would be taken for it";
    }
    device->On(KVOSDK::kPurchaseClass, "startPurchase", NativeValue());
    Buy("iap1");
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));  // The store reports the previous purchase again.
    Wait(50);
    EXPECT_TRUE(answers.empty()) << "she looks for her card";
    Wait(12);
    EXPECT_EQ(answers, std::vector{false});
    EXPECT_FALSE(UIService::Current()->IsShown("WaitWindow"));
}

// The player has returned from the store, which stays silent. After ten seconds the game must stop waiting, so that
// they can buy something else.
TEST_F(Purchases, StopWaitingTenSecondsAfterThePlayerIsBackFromTheStore) {
    const int before = CurrencyHelper::Balance("Crystals");
    StoreStandIn::answer = Answer::PaidAndSilent;
    device->On(KVOSDK::kPurchaseClass, "restorePurchase", NativeValue());
    for (const bool says_no : {false, true}) {
        Buy("iap1");
        Application::OnFocus(false);
        Wait(100);
        Application::OnFocus(true);
        Wait(5);
        EXPECT_FALSE(UIService::Current()->IsAnyOpen());
        Application::OnPause(true);
        Wait(100);
        EXPECT_TRUE(answers.empty()) << "she is at her bank";
        Application::OnPause(false);
        Wait(8);
        EXPECT_TRUE(answers.empty()) << "it may still say so";
        if (says_no) SendNotification("NOTIFICATION_PURCHASE_FAILED", device->store_id);
        Wait(says_no ? 0.1 : 4);
        EXPECT_EQ(answers, std::vector{false});
        Wait(70);
        EXPECT_FALSE(UIService::Current()->IsAnyOpen()) << "she plays";
        // The store forgets the purchase, so that the product can be bought again.
        ASSERT_TRUE(Files::Write(Files::DataFolder() / "store.json", "[]"));
    }
    device->On(KVOSDK::kPurchaseClass, "restorePurchase", [](const NativeValues& asked) {
        SendNotification("NOTIFICATION_RESTORE_SUCCEEDED", std::get<std::string>(asked[0]));
        return NativeValue();
    });
    StoreStandIn::ReportPaid(device->store_id);
    Wait(60);
    EXPECT_EQ(TakeWhatIsFound(), 1);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 30);
}

TEST_F(Purchases, AreFoundWhenThePlayerRestoresThem) {
    const int before = CurrencyHelper::Balance("Crystals");
    const auto restore = [&] {
        answers.clear();
        StoreService::Current()->Restore({this_object.get(), [this](bool found) { answers.push_back(found); }});
        EXPECT_TRUE(answers.empty()) << "the store was not heard yet";
        Wait(1);
    };
    restore();
    EXPECT_EQ(answers, std::vector{false});
    StoreStandIn::answer = Answer::PaidAndSilent;
    Buy("iap1");
    Wait(1);
    restore();
    EXPECT_EQ(answers, (std::vector{true, true})) << "of the purchase, and of the search";
    TakeWhatIsFound();
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 30);
    restore();
    EXPECT_EQ(answers, std::vector{false});
}

TEST_F(Purchases, ShowAnErrorIfTheStoreDoesNotRespondToARestore) {
    const auto hear = [&](const std::string& title) {
        answers.clear();
        StoreService::Current()->Restore({this_object.get(), [this](bool found) { answers.push_back(found); }});
        Wait(12);
        const auto* message = UIService::Current()->GetShowedModel<Message>();
        EXPECT_EQ(message ? message->Title : "", LocalizationService::Get(title));
        EXPECT_TRUE(answers.empty());
        UIService::Current()->OnBackButtonPress();
        Wait(1);
    };
    device->On(KVOSDK::kPurchaseClass, "restorePurchase", [](const NativeValues&) { return NativeValue(); });
    hear("iap.init.failed.title");
    Wait(30);
    device->On(KVOSDK::kPurchaseClass, "restorePurchase", [](const NativeValues& asked) {
        const auto product = std::get<std::string>(asked[0]);
        if (product == IapCollection::GetStoreId("iap1")) throw NativeError("it has died");
        SendNotification("NOTIFICATION_RESTORE_FAILED", product);
        return NativeValue();
    });
    hear("iap.init.failed.title");
    Wait(30);
    // The store is offline, so it knows of no purchases.
    device->On(KVOSDK::kPurchaseClass, "canStartPurchase", false);
    device->On(KVOSDK::kPurchaseClass, "restorePurchase", [](const NativeValues& asked) {
        SendNotification("NOTIFICATION_RESTORE_FAILED", std::get<std::string>(asked[0]));
        return NativeValue();
    });
    hear("iap.init.failed.title");
    device->online = false;
    hear("common.message.no.internet.title");
}

// The player has bought a builder and a small island, and has paid for both on another device, too. The second builder
// can come when the first one has left. The small island can't come twice.
TEST_F(Purchases, ThatCantBeDeliveredNowAreNotReportedAsFound) {
    const auto ask = [&](const char* text) {
        answers.clear();
        StoreService::Current()->Restore({this_object.get(), [this](bool found) { answers.push_back(found); }});
        Wait(3);
        const auto* message = UIService::Current()->GetShowedModel<Message>();
        EXPECT_EQ(message ? message->Text : "", *text ? LocalizationService::Get(text) : "");
        UIService::Current()->OnBackButtonPress();
        Wait(1);
    };
    for (const auto* product : {"iap15", "iap13"}) {
        Buy(product);
        Wait(3);
        LetTheStoreRemember(product);
    }
    ask("window.restore.purchase.twice");
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_EQ(OnBoard<IslandsForSale>()->GetState(1), IslandState::Paid);
    LetTheStoreRemember("iap15");
    ask("iap.failed.message");
    EXPECT_TRUE(answers.empty());
    OnBoard<WorkersComponent>()->Extra->Complete();
    Wait(2);
    UIService::Current()->CloseWindow(ExtraWorkerOffer::kWindow);  // The window in which the builder says goodbye.
    TakeWhatIsFound();
    EXPECT_TRUE(OnBoard<WorkersComponent>()->Extra->IsStarted);
    ask("");
    EXPECT_EQ(answers, std::vector{false});
}

TEST_F(Purchases, DontConsumeANewerPurchaseOfAnotherDevice) {
    const int before = CurrencyHelper::Balance("Crystals");
    // While a window is open, the game can't tell the player about the purchase.
    UIService::Current()->ShowWindow("SettingsWindow");
    LetTheStoreRemember("iap1");
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));
    Wait(5);
    LetTheStoreRemember("iap1");
    TakeWhatIsFound();
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 30);
    Restart();
    TakeWhatIsFound();
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), before + 60);
}

// Nothing can be saved, for example because the disk is full: first when the player taps the button, then between the
// payment and the goods.
TEST_F(Purchases, AreNotLostIfTheGameCantBeSaved) {
    const auto crystals = [] { return CurrencyHelper::Balance("Crystals"); };
    const auto saves = Files::DataFolder() / "Storage", aside = Files::DataFolder() / "aside";
    const auto block = [&] {
        // Otherwise a save that is still running would create the folder again.
        ProfileService::Current()->FinishSaving();
        fs::rename(saves, aside);
        ASSERT_TRUE(Files::Write(saves, "in the way"));
    };
    const auto free = [&] {
        fs::remove(saves);
        fs::rename(aside, saves);
    };
    const int before = crystals();
    block();
    Buy("iap1");
    EXPECT_EQ(answers, std::vector{false});
    EXPECT_EQ(std::ranges::count(device->native_calls, "startPurchase", &NativeStandIn::NativeCall::method), 0);
    free();
    TakeWhatIsFound();

    StoreStandIn::answer = Answer::PaidAndSilent;
    Buy("iap1");
    block();
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));
    Wait(0.2);
    EXPECT_EQ(crystals(), before + 30);
    free();
    snapshots.clear();
    device->TakeSnapshot();
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    device->TakeSnapshot();
    for (const auto& disk : std::exchange(snapshots, {})) {
        StartFrom(disk->path);
        TakeWhatIsFound();
        EXPECT_EQ(crystals(), before + 30);
    }
    StoreStandIn::answer = Answer::Paid;
    Buy("iap1");
    Wait(0.2);
    EXPECT_EQ(crystals(), before + 60) << "the next one";
    LogBook::errors = 0;  // The failed saves have logged errors.
}

TEST_F(Purchases, OfTwoProductsAtTheSameTimeAreNotMixedUp) {
    const int crystals = CurrencyHelper::Balance("Crystals"), builders = CurrencyHelper::Balance("WorkerLimit");
    StoreStandIn::answer = Answer::PaidAndSilent;
    Buy("iap1");
    Wait(0.5);
    Buy("iap15");
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));
    Wait(0.5);
    EXPECT_EQ(answers, std::vector{false}) << "of the crystals; she waits for a builder";
    EXPECT_EQ(CurrencyHelper::Balance("WorkerLimit"), builders);
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap15"));
    Wait(0.5);
    EXPECT_EQ(answers, (std::vector{false, true}));
    EXPECT_EQ(CurrencyHelper::Balance("WorkerLimit"), builders + 1);
    EXPECT_EQ(TakeWhatIsFound(), 1);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals + 30);
}

TEST_F(Purchases, MoveTheCameraToABoughtIsland) {
    const auto board = BoardService::Current()->FirstBoard()->BoardDef();
    const auto island = GameData<IslandsDataManager>()->Islands()[1].GetCenter();
    const auto is_seen = [&] {
        const Vec2 at = board->ViewCamera->ToScreen(board->GetPiecePosition(island.X, island.Y));
        return at.x > 0 && at.y > 0 && at.x < Drawing::screen.x && at.y < Drawing::screen.y;
    };
    QueuedCamera::CameraMove(0, BoardPosition{28, 12});
    Wait(3);
    ASSERT_FALSE(is_seen());
    LetTheStoreRemember("iap13");
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap13"));  // The purchase is from an earlier run of the game.
    EXPECT_EQ(TakeWhatIsFound(), 1);
    Wait(3);
    EXPECT_TRUE(is_seen());
}

TEST_F(Purchases, ArriveEvenIfTheGameReloadsMeanwhile) {
    const int crystals = CurrencyHelper::Balance("Crystals");
    StoreStandIn::answer = Answer::PaidAndSilent;
    Buy("iap1");
    ReloadScene("main");
    while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));
    RunUntilOpen();
    Wait(2);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals + 30);
}

TEST_F(Purchases, WaitUntilThePlayerHasChosenASave) {
    const int crystals = CurrencyHelper::Balance("Crystals");
    const auto who = New<SignedIn>(std::string(ProfileSlots::DEFAULT_SLOT_ID));
    LoginService::SetManager(who);
    StoreStandIn::answer = Answer::PaidAndSilent;
    Buy("iap1");
    who->chooses = true;
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));
    Wait(2);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals);
    who->chooses = false;
    Wait(2);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals + 30);
}

// Responds only when Answer() is called. Before the game hands out a purchase, it asks the server whether the player
// has another save.
struct SlowServer : SignedIn {
    using SignedIn::SignedIn;
    bool WillChoose() const override { return !asked.empty(); }
    void ChooseFirst(Ask, Later<bool> done) override { asked.push_back(std::move(done)); }
    void Answer() {
        for (const auto& done : std::exchange(asked, {})) done(true);
    }
    std::vector<Later<bool>> asked;
};
TEST_F(Purchases, WaitForTheGameServerWithoutATimeout) {
    const int crystals = CurrencyHelper::Balance("Crystals");
    const auto server = New<SlowServer>(std::string(ProfileSlots::DEFAULT_SLOT_ID));
    LoginService::SetManager(server);
    Buy("iap1");
    Wait(0.2);
    for (int i = 0; i < 2; ++i) StoreStandIn::ReportPaid(device->store_id);
    SendNotification("NOTIFICATION_PURCHASE_FAILED", device->store_id);
    Wait(8);
    EXPECT_TRUE(answers.empty()) << "she has paid, and whoever asks the server knows how long";
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals);
    server->Answer();
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals + 30);

    Saved<PendingIapSaveComponent>()->AddPending("iap1", {device->store_id, {}, "of another device"});
    Buy("iap1");
    Wait(62);
    EXPECT_TRUE(answers.empty()) << "she doesn't wait for the store";
    server->Answer();
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals + 60);
}

// The player buys three products. The store reports one of them at the next start, and the others while another player
// is playing. During the last report, the first player's save can't be written. All must wait for the first player.
TEST_F(Purchases, WaitForThePlayerWhoPaidWhileAnotherOnePlays) {
    const int crystals = CurrencyHelper::Balance("Crystals");
    StoreStandIn::answer = Answer::PaidAndSilent;
    Buy("iap1");
    Buy("iap2");
    Buy("iap3");
    Wait(0.5);
    LetTheStoreRemember("iap1");
    New<ProfileManager>(ProfileSlots::GetDataMapper("otto"), PlayedIsland())
        ->UploadCurrentProfile(BackendUploadMode::NoUpload);
    const auto play = [&](std::shared_ptr<ILogin> who) {
        End();
        LoginService::SetManager(who);
        if (who) ProfileSlots::SetActiveSlotId(who->UserId());
        Native::Use(device = std::make_shared<Device>(&snapshots));
        ApplicationInitializer::Launch();
        RunUntilOpen();
        Wait(1);
    };
    play(New<SignedIn>("otto"));
    const int ottos = CurrencyHelper::Balance("Crystals");
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap2"));
    EXPECT_EQ(TakeWhatIsFound(), 0);
    const auto in_the_way = Files::DataFolder() / "Storage/user.profile.bin.new";
    fs::create_directories(in_the_way / "folder");
    LetTheStoreRemember("iap3");
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap3"));
    EXPECT_EQ(TakeWhatIsFound(), 0);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), ottos);
    fs::remove_all(in_the_way);
    LogBook::errors = 0;  // The failed save has logged an error.
    play(nullptr);
    EXPECT_EQ(TakeWhatIsFound(), 3);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals + 30 + 80 + 170);
}

TEST_F(Purchases, GoToThePlayerWhoPaidEvenIfAnotherOneBeganToBuyTheSame) {
    const int crystals = CurrencyHelper::Balance("Crystals");
    LetTheStoreRemember("iap1");
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));
    Wait(0.2);
    New<ProfileManager>(ProfileSlots::GetDataMapper("otto"), PlayedIsland())
        ->UploadCurrentProfile(BackendUploadMode::NoUpload);
    ProfileSlots::SetActiveSlotId("otto");
    // Otto has begun to buy the same product, but doesn't pay.
    Buyers::Remember("iap1");
    ProfileSlots::SetActiveSlotId(ProfileSlots::DEFAULT_SLOT_ID);
    Buy("iap1");
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals + 30);
}

TEST_F(Purchases, ArriveInOnlyOneOfTwoCopiesOfASave) {
    const int crystals = CurrencyHelper::Balance("Crystals");
    LetTheStoreRemember("iap1");
    StoreStandIn::ReportPaid(IapCollection::GetStoreId("iap1"));  // The purchase is from an earlier run of the game.
    Wait(0.2);
    const auto copy = Saved<PendingIapSaveComponent>()->PendingIaps;
    ASSERT_EQ(copy.size(), 1U);
    EXPECT_EQ(TakeWhatIsFound(), 1);
    Saved<PendingIapSaveComponent>()->PendingIaps = copy;
    EXPECT_EQ(TakeWhatIsFound(), 0);
    EXPECT_EQ(CurrencyHelper::Balance("Crystals"), crystals + 30);
}

TEST_F(Purchases, ChargeNothingForProductsThatArentAvailable) {
    for (const std::string product : {"", "iap7", "iap14", "iap17", "iap1 offline"}) {
        SCOPED_TRACE(product);
        device->online = !product.ends_with("offline");
        Buy(product.substr(0, product.find(' ')).c_str());
        Wait(1);
        EXPECT_EQ(answers, std::vector{false});
        UIService::Current()->OnBackButtonPress();
        Wait(1);
    }
    EXPECT_EQ(std::ranges::count(device->native_calls, "startPurchase", &NativeStandIn::NativeCall::method), 0);
    StoreStandIn::ReportPaid("com.somebody.else");
    Wait(1);
    EXPECT_TRUE(Saved<PendingIapSaveComponent>()->PendingIaps.empty());
}
}  // namespace

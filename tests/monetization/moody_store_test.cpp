// Tests purchases with a store that is slow or silent, gives wrong responses or crashes, while the game itself may end
// at any moment. The player must get each purchase exactly once.
#include <gtest/gtest.h>
#include <algorithm>
#include <cmath>
#include <set>
#include "bridge/notification_center.h"
#include "bridge/stand_in.h"
#include "economy/currency_helper.h"
#include "economy/store.h"
#include "engine/app/application.h"
#include "engine/draw/drawing.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/preferences.h"
#include "engine/system/random.h"
#include "monetization/iap_collection.h"
#include "monetization/purchase_facade.h"
#include "monetization/store_stand_in.h"
#include "support/opened_game.h"
#include "ui/message.h"
#include "ui/waiting.h"

namespace {
namespace fs = std::filesystem;
constexpr auto kProduct = "iap1";
constexpr int kCrystals = 30;

// Sells one product, with random faults. Works without faults once `is_calm` is true.
class MoodyStore {
public:
    explicit MoodyStore(int seed) : dice(seed) {}

    // Call when the game starts. Reports for the previous run are lost.
    std::shared_ptr<NativeStandIn> BeginRun() {
        ++run_;
        is_reported_ = false;
        auto device = std::make_shared<NativeStandIn>();
        device->online = true;
        const auto on = [&](const char* method, const std::function<NativeValue()>& answer) {
            device->On(KVOSDK::kPurchaseClass, method,
                       [=, this, usual = NativeStandIn()](const NativeValues& a) mutable {
                           if (a.empty() || std::get<std::string>(a[0]) != id_)
                               return usual.Call(KVOSDK::kPurchaseClass, method, a);
                           if (Happens(0.1)) throw NativeError("the store has died");
                           return answer();
                       });
        };
        on("canStartPurchase", [this] { return is_reached_ && !is_paid_ && (!is_busy_ || Happens(0.5)); });
        on("startPurchase", [this] {
            if (is_busy_) Refuse();
            else Sell();
            return NativeValue();
        });
        on("consumePurchase", [this] {
            if (is_reported_ && !Happens(0.1))
                In(UpTo(6), [this, payment = payments] {
                    if (payment == payments) is_paid_ = false;
                });
            return NativeValue();
        });
        on("restorePurchase", [this] {
            if (Happens(0.1)) return NativeValue();
            In(UpTo(6), [this, run = run_] {
                if (run == run_) Say(UpTo(6), is_reached_ && is_paid_ ? "RESTORE_SUCCEEDED" : "RESTORE_FAILED");
            });
            return NativeValue();
        });
        return device;
    }
    void Pass(double seconds) {
        now_ += seconds;
        if (Happens(seconds / 10)) is_reached_ = !is_reached_;
        if (is_calm) is_reached_ = true;
        const auto next = [this] {
            return std::ranges::find_if(later_, [this](const auto& one) { return one.first <= now_; });
        };
        for (auto due = next(); due != later_.end(); due = next()) {
            const auto happen = std::move(due->second);
            later_.erase(due);
            happen();
        }
    }
    bool Happens(double chance) { return !is_calm && dice.Part() < chance; }
    // A random delay, most often a short one.
    double UpTo(double seconds) { return is_calm ? 0 : std::pow(dice.Part(), 3) * seconds; }

    Random dice;
    int payments = 0;
    bool is_calm = false;
    // True if a purchase was refused because another one was still running. The game may then stop asking about both
    // until its next start.
    bool has_refused = false;

private:
    void Refuse() {
        has_refused = true;
        Say(UpTo(3), "PURCHASE_FAILED");
    }
    void Sell() {
        is_busy_ = true;
        // Some purchases take minutes, for example if a child needs the permission of a parent.
        const double until = UpTo(Happens(0.2) ? 300 : 20);
        if (Happens(0.2)) {
            In(until, [this] { is_busy_ = false; });
            if (Happens(0.7)) Say(until, "PURCHASE_CANCELLED");
            return;
        }
        In(until, [this] {
            is_busy_ = is_reported_ = false;
            is_paid_ = true;
            ++payments;
        });
        if (Happens(0.3)) Say(until + UpTo(3), "PURCHASE_FAILED");
        for (const double chance : {0.3, 0.7})
            if (!Happens(chance)) Say(until + UpTo(5), "PURCHASE_SUCCEEDED");
    }
    void In(double seconds, std::function<void()> happen) { later_.emplace_back(now_ + seconds, std::move(happen)); }
    void Say(double seconds, const std::string& what) {
        In(seconds, [this, what, run = run_] {
            if (run != run_) return;
            is_reported_ = is_reported_ || what.ends_with("SUCCEEDED");
            SendNotification("NOTIFICATION_" + what, id_);
        });
    }

    const std::string id_ = IapCollection::GetStoreId(kProduct);
    double now_ = 0;
    int run_ = 0;
    bool is_paid_ = false, is_busy_ = false, is_reached_ = true;
    // True if this run of the game knows of the payment. Only then can the purchase be consumed.
    bool is_reported_ = false;
    std::vector<std::pair<double, std::function<void()>>> later_;
};

class MoodyStores : public testing::TestWithParam<int> {
protected:
    MoodyStores() {
        Drawing::screen = {1920, 1080};
        StoreStandIn::is_open = true;
        Native::Use(store.BeginRun());
        OpenGame();
    }
    ~MoodyStores() override {
        End();
        StoreStandIn::is_open = false;
        Native::Use(nullptr);
    }
    static void End() {
        EndGame();
        KVOSDK::NotificationCenter::ResetInstance();
    }
    void Wait(double seconds) {
        constexpr double kStep = 0.1;
        for (double time = 0; time < seconds; time += kStep) {
            store.Pass(kStep);
            Frame::Step(kStep);
            const auto ui = UIService::Current();
            if (ui->GetShowedModel<Message>() && store.dice.Part() < 0.1) ui->OnBackButtonPress();
        }
    }
    void EndSuddenly() {
        ProfileService::Current()->FinishSaving();
        const TempFolder disk;
        fs::copy(Files::DataFolder(), disk.path, fs::copy_options::recursive);
        End();
        fs::remove_all(Files::DataFolder());
        fs::copy(disk.path, Files::DataFolder(), fs::copy_options::recursive);
        Preferences::Reload();
        Native::Use(store.BeginRun());
        ApplicationInitializer::Launch();
        RunUntilOpen();
    }
    MoodyStore store{GetParam()};
};

TEST_P(MoodyStores, DeliverEachPurchaseExactlyOnce) {
    const int before = CurrencyHelper::Balance("Crystals");
    const auto had = [&] { return (CurrencyHelper::Balance("Crystals") - before) / kCrystals; };
    std::set<int> answered;
    for (int purchase = 0; purchase < 5; ++purchase) {
        Wait(store.UpTo(30));
        // As if the player had been in another app, which closes the waiting window.
        Waiting::Hide();
        Wait(1);
        StoreService::Current()->Buy(kProduct, {}, Always{[&, purchase](bool) { answered.insert(purchase); }});
        if (store.Happens(0.5)) {
            Application::OnFocus(false);  // The system opens the store.
            Wait(store.UpTo(100));
            Application::OnFocus(true);
            Wait(12);
            EXPECT_TRUE(answered.contains(purchase)) << "she can't buy anything else";
        } else Wait(store.UpTo(100));
        EXPECT_LE(had(), store.payments);
        if (store.Happens(0.3)) EndSuddenly();
    }
    store.is_calm = true;
    Wait(400);
    if (store.has_refused) EndSuddenly();
    Wait(20);
    EXPECT_EQ(had(), store.payments);
}
INSTANTIATE_TEST_SUITE_P(Any, MoodyStores, testing::Range(1, 9));
}  // namespace

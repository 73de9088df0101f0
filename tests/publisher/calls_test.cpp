// Tests calls to the publisher's services, mostly calls that the game itself doesn't make, so no other test covers
// them. Each call must pass its name and arguments of the right types, and return the result.
#include <fmt/format.h>
#include <gtest/gtest.h>
#include "bridge/facades.h"
#include "engine/draw/drawing.h"
#include "engine/system/native_stand_in.h"
#include "monetization/purchase_facade.h"
#include "publisher/reporting.h"
#include "publisher/start_steps.h"

using namespace KVOSDK;

namespace {
struct Written {
    std::string operator()(std::monostate) const { return "none"; }
    std::string operator()(bool value) const { return value ? "true" : "false"; }
    std::string operator()(std::int32_t value) const { return std::to_string(value); }
    std::string operator()(std::int64_t value) const { return std::to_string(value) + "L"; }
    std::string operator()(float value) const { return fmt::format("{}f", value); }
    std::string operator()(double value) const { return fmt::format("{:.2f}", value); }
    std::string operator()(const std::string& value) const { return value; }
    template <class T>
    std::string operator()(const std::vector<T>& values) const {
        std::string all;
        for (const auto& value : values) all += (all.empty() ? "" : " ") + (*this)(value);
        return "[" + all + "]";
    }
};

struct Service : NativeStandIn {
    NativeValue Call(const std::string& type, const std::string& method, const NativeValues& arguments) override {
        std::string all;
        for (const auto& one : arguments) all += (all.empty() ? "" : ", ") + std::visit(Written(), one);
        heard += type + "." + method + "(" + all + ")";
        return answer;
    }
    std::string heard;
    NativeValue answer;
};

template <class F>
NativeValue ResultOf(F call) {
    using Result = decltype(call());
    if constexpr (std::is_void_v<Result>) return call(), NativeValue();
    else if constexpr (std::is_same_v<Result, Text>) {
        const auto text = call();
        return text ? NativeValue(*text) : NativeValue();
    } else return NativeValue(std::in_place_type<Result>, call());
}
struct Try {
    template <class F>
    Try(std::string method, NativeValue answer, F call)
        : method(std::move(method)), answer(std::move(answer)), call([call] { return ResultOf(call); }) {}
    std::string method;
    NativeValue answer;
    std::function<NativeValue()> call;
};

struct PublisherCalls : testing::Test {
    PublisherCalls() { Native::Use(service); }
    ~PublisherCalls() override {
        NotificationCenter::ResetInstance();
        Native::Use(nullptr);
    }
    std::shared_ptr<Service> service = std::make_shared<Service>();
};

TEST_F(PublisherCalls, PassTheRightNameAndArgumentsAndReturnTheResult) {
    Drawing::screen = {1080, 1920};
    const NativeValue none, yes = true, text = std::string("text"), number = std::int64_t{7};
    const std::pair<std::string, std::vector<Try>> classes[]{
        {"kvoManagerTolmWrapper",
         {{"sessionCount()", number, kvoManager::sessionCount},
          {"isInitialLaunch()", yes, kvoManager::isInitialLaunch},
          {"showMoreGames()", none, kvoManager::showMoreGames},
          {"showWebBrowser(page)", none, [] { kvoManager::showWebBrowser("page"); }},
          {"removeWebBrowser()", none, kvoManager::removeWebBrowser},
          {"checkForInternetConnection()", yes, kvoManager::checkForInternetConnection},
          {"startBranding()", yes, kvoManager::startBranding},
          {"launchSDKByURLScheme(link)", yes, [] { return kvoManager::launchSDKByURLScheme("link"); }},
          {"createCcsButtonBounds(0.25f, LEFT, BOTTOM)", std::vector{10.F, 20.F, 30.F, 40.F},
           [] {
               const auto at = kvoManager::createCcsButtonBounds(0.25F, kvoUtils::LEFT, kvoUtils::BOTTOM);
               return std::vector{at.x, at.y, at.w, at.h};
           }},
          {"showCcsButton([1f 2f 3f 4f])", none, [] { kvoManager::showCcsButton({1, 2, 3, 4}); }},
          {"showCcsButton([1f 2f 3f 4f], map)", none, [] { kvoManager::showCcsButtonWithPixels(1, 2, 3, 4, "map"); }},
          {"showCcsButton([0f 0f 1080f 960f], map)", none,
           [] { kvoManager::showCcsButtonWithPercent(0, 0, 1, 0.5F, "map"); }},
          {"hideCcsButton()", none, kvoManager::hideCcsButton},
          {"isShowingCcsButton()", yes, kvoManager::isShowingCcsButton}}},
        {"kvoQuorTolmWrapper",
         {{"isCurrentAuthenticated()", yes, kvoQuor::isAuthenticated},
          {"isCurrentGuest()", yes, kvoQuor::isCurrentGuest},
          {"isCurrentPersonalized()", yes, kvoQuor::isCurrentPersonalized},
          {"lastQuorId()", text, kvoQuor::lastQuorId},
          {"isLastGuest()", yes, kvoQuor::isLastGuest},
          {"presentSignInWithOrigin(shop)", none, [] { kvoQuor::presentSignInWithOrigin("shop"); }},
          {"presentProfileWithOrigin(shop)", none, [] { kvoQuor::presentProfileWithOrigin("shop"); }},
          {"presentNewsletterSignup()", none, kvoQuor::presentNewsletterSignup},
          {"presentNewsletterSignupWithOrigin(shop)", none, [] { kvoQuor::presentNewsletterSignupWithOrigin("shop"); }},
          {"performCrossAppLogin()", none, kvoQuor::performCrossAppLogin},
          {"changeQuorDisplayName(Mila)", none, [] { kvoQuor::changeQuorDisplayName("Mila"); }},
          {"fetchCurrentAppDataKey()", none, kvoQuor::fetchCurrentAppDataKey},
          {"selectQuorAppDataKey(key)", none, [] { kvoQuor::selectQuorAppDataKey("key"); }}}},
        {"kvoSettingsTolmWrapper",
         {{"getBoolean(key, false)", yes, [] { return kvoSettings::getBoolean("key", false); }},
          {"getInteger(key, 1)", 7, [] { return kvoSettings::getInteger("key", 1); }},
          {"getLong(key, 1L)", number, [] { return kvoSettings::getLong("key", 1); }},
          {"getDouble(key, 0.50)", 0.25, [] { return kvoSettings::getDouble("key", 0.5); }}}},
        {"kvoUtilsTolmWrapper", {{"kvoUDID()", none, kvoUtils::kvoUDID}}},
        {"kvoReportingTolmWrapper", {{"getQuorId()", text, kvoReporting::getQuorId}}},
        {"kvoRatingTolmWrapper",
         {{"canShowMainMenuRateButton()", yes, kvoRating::canShowMainMenuRateButton},
          {"mainMenuGiveFeedback()", none, kvoRating::mainMenuGiveFeedback},
          {"mainMenuRateApp()", none, kvoRating::mainMenuRateApp},
          {"userDidSignificantEvent()", none, kvoRating::userDidSignificantEvent},
          {"enableRatingsPrompt()", none, kvoRating::enableRatingsPrompt},
          {"disableRatingsPrompt()", none, kvoRating::disableRatingsPrompt}}},
        {"kvoAgeGateTolmWrapper",
         {{"ageRequirementHasBeenMet(true)", none, [] { kvoAgeGate::ageRequirementHasBeenMet(true); }}}},
        {"kvoCrossSellButtonWrapper",
         {{"getCsbButtonInfo()", text, kvoCrossSellButton::getCsbButtonInfo},
          {"csbButtonShownWithGameLocation(map)", none,
           [] { kvoCrossSellButton::csbButtonShownWithGameLocation("map"); }},
          {"csbButtonRemoved()", none, kvoCrossSellButton::csbButtonRemoved},
          {"csbButtonClicked()", none, kvoCrossSellButton::csbButtonClicked}}},
        {"kvoDiskUtilsTolmWrapper", {{"availableDiskSpace()", number, kvoDiskUtils::availableDiskSpace}}},
        {"kvoLocalNotificationManagerTolmWrapper",
         {{"scheduleNotification(title, text, 0, 5L, true)", number,
           [] { return kvoLocalNotificationManager::scheduleNotification("title", "text", 0, 5, true); }}}},
        {"kvoGameReportingTolmWrapper",
         {{"logCustomEvent(name, 1L, 2L, a, none, none, {\"b\":\"3\"})", yes,
           [] { return kvoGameReporting::logCustomEvent("name", 1, 2, "a", {}, {}, Details{{"b", "3"}}); }},
          {"logCustomEvent(name, 1L, 2L, none, none, none, none)", yes,
           [] { return kvoGameReporting::logCustomEvent("name", 1, 2, {}, {}, {}, {}); }},
          {"preloadCustomPlacement(shop)", none, [] { kvoGameReporting::preloadCustomPlacement("shop"); }},
          {"logRewardedVideoSeenWithProvider(ads)", none,
           [] { kvoGameReporting::logRewardedVideoSeenWithProvider("ads"); }},
          {"logMobileAppTrackingCustomEvent(name)", none,
           [] { kvoGameReporting::logMobileAppTrackingCustomEvent("name"); }},
          {"setPlayerSpend(0.99f)", none, [] { kvoGameReporting::setPlayerSpend(0.99F); }},
          {"setLastLevelPlayed(6)", none, [] { kvoGameReporting::setLastLevelPlayed("6"); }},
          {"setCustomData([5L 9L], [x y])", none, [] { kvoGameReporting::setCustomData({5, 9}, {"x", "y"}); }},
          {"logMainMenuShown()", none, kvoGameReporting::logMainMenuShown},
          {"logRateMenuCanceled()", none, kvoGameReporting::logRateMenuCanceled},
          {"logOptionsShown()", none, kvoGameReporting::logOptionsShown},
          {"logPurchaseMainMenuShown()", none, kvoGameReporting::logPurchaseMainMenuShown},
          {"logPurchaseMainMenuClosed()", none, kvoGameReporting::logPurchaseMainMenuClosed},
          {"logPurchasePayWallShown(id)", none, [] { kvoGameReporting::logPurchasePayWallShown("id"); }},
          {"logPurchasePayWallClosed(id)", none, [] { kvoGameReporting::logPurchasePayWallClosed("id"); }},
          {"logIAPbuttontapped(2)", none, [] { kvoGameReporting::logIAPbuttontapped(2); }},
          {"logLevelStart(6)", none, [] { kvoGameReporting::logLevelStart("6"); }},
          {"logLevelFinished(6)", none, [] { kvoGameReporting::logLevelFinished("6"); }},
          {"logMiniGameStart(id)", none, [] { kvoGameReporting::logMiniGameStart("id"); }},
          {"logMiniGameSkipped(id)", none, [] { kvoGameReporting::logMiniGameSkipped("id"); }},
          {"logMiniGameFinished(id)", none, [] { kvoGameReporting::logMiniGameFinished("id"); }},
          {"logAchievementEarned(id)", none, [] { kvoGameReporting::logAchievementEarned("id"); }},
          {"logGameHintRequested()", none, kvoGameReporting::logGameHintRequested},
          {"logGameCompleted()", none, kvoGameReporting::logGameCompleted}}},
        {"kvoPurchaseTolmWrapper",
         {{"startService()", yes, kvoPurchase::startService},
          {"acquireProductInformation()", yes, [] { return kvoPurchase::acquireProductInformation(); }},
          {"acquireProductInformation(id)", yes, [] { return kvoPurchase::acquireProductInformation("id"); }},
          {"productInformation()", text, [] { return kvoPurchase::productInformation(); }},
          {"canStartPurchase()", yes, [] { return kvoPurchase::canStartPurchase(); }},
          {"startPurchase()", none, [] { kvoPurchase::startPurchase(); }},
          {"startPurchase(id, a, b, none, {})", none,
           [] { kvoPurchase::startPurchase("id", "a", "b", {}, Details()); }},
          {"isPurchaseActive()", yes, [] { return kvoPurchase::isPurchaseActive(); }},
          {"isPurchaseActive(id)", yes, [] { return kvoPurchase::isPurchaseActive("id"); }},
          {"isRestoreActive()", yes, kvoPurchase::isRestoreActive},
          {"purchaseActivityInProgress()", yes, kvoPurchase::purchaseActivityInProgress},
          {"finishPurchase(id)", none, [] { kvoPurchaseAndroid::finishPurchase("id"); }},
          {"getAppstoreName()", text, kvoPurchaseAndroid::getAppstoreName},
          {"getCurrentUser()", text, kvoPurchaseAndroid::getCurrentUser},
          {"setCurrentUser(Mila)", none, [] { kvoPurchaseAndroid::setCurrentUser("Mila"); }},
          {"beginPurchase()", yes, [] { return kvoPurchaseAndroid::beginPurchase(); }},
          {"beginPurchase(id)", yes, [] { return kvoPurchaseAndroid::beginPurchase("id"); }},
          {"completePurchase(id, more)", yes, [] { return kvoPurchaseAndroid::completePurchase("id", "more"); }},
          {"restorePurchase()", none, [] { kvoPurchaseAndroid::restorePurchase(); }},
          {"restorePurchase(a)com.ostrivane.kvotolmandroid.kvoPurchaseTolmWrapper.restorePurchase(b)", none,
           [] { kvoPurchaseAndroid::restorePurchase(std::vector<std::string>{"a", "b"}); }},
          {"getVolatileInventory()", text, kvoPurchaseAndroid::getVolatileInventory},
          {"postCurrentInventory()", yes, kvoPurchaseAndroid::postCurrentInventory},
          {"defineConsumableSKUs([\"a\",\"b\"])", none, [] { kvoPurchaseAndroid::defineConsumableSKUs({"a", "b"}); }},
          {"defineConsumableSKUs([])", none, [] { kvoPurchaseAndroid::defineConsumableSKUs({}); }},
          {"reportPurchaseCompletedSuccessfully(receipt)", none,
           [] { kvoPurchaseAndroid::reportPurchaseCompletedSuccessfully("receipt"); }}}}};
    for (const auto& [name, calls] : classes)
        for (const auto& one : calls) {
            service->heard.clear();
            service->answer = one.answer;
            EXPECT_TRUE(one.call() == one.answer) << one.method;
            EXPECT_EQ(service->heard, "com.ostrivane.kvotolmandroid." + name + "." + one.method);
        }
    service->heard.clear();
    EXPECT_THROW(kvoManager::showCcsButtonWithPercent(0, 0, 1.5F, 1, "map"), std::invalid_argument);
    EXPECT_EQ(service->heard, "");
}

struct Listener : Object {
    void WillShow(const std::string&) {}
    void OnCompleted(const std::string&) { ++completed; }
    int completed = 0;
};
TEST_F(PublisherCalls, RemovedPolicyListenersArentNotified) {
    const auto listener = New<Listener>();
    const NotificationHandler will_show(listener.get(), &Listener::WillShow),
        completed(listener.get(), &Listener::OnCompleted);
    const auto raise = [] {
        NotificationCenter::Instance().RaiseNativeMessageToHandlerSet(
            R"({"name":"KVO_POLICY_LISTENER_ONPOLICIESCOMPLETED","arg":""})");
    };
    kvoManager::addPolicyListener(will_show, completed);
    raise();
    for (int i = 0; i < 2; ++i) kvoManager::removePolicyListener(will_show, completed);
    raise();
    EXPECT_EQ(listener->completed, 1);
    EXPECT_TRUE(service->heard.ends_with("kvoManagerTolmWrapper.removePolicyListener()"));
}

// The publisher's services may show an intro at the start. The game must wait until the intro has ended.
TEST_F(PublisherCalls, GameStartWaitsUntilThePublishersIntroHasEnded) {
    service->answer = true;
    const auto start = New<AsyncInitManager>();
    start->Add<KvoSdkBrandingInitComponent>();
    start->Run();
    EXPECT_FALSE(start->IsAllComponentsInited());
    NotificationCenter::Instance().RaiseNativeMessageToHandlerSet(
        R"({"name":"KVOBRANDING_NOTIFICATION_COMPLETED","arg":"any"})");
    EXPECT_TRUE(start->IsAllComponentsInited());
}
}  // namespace

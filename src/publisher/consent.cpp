#include "publisher/consent.h"
#include "bridge/facades.h"
#include "bridge/message_pump.h"
#include "core/internet_monitor.h"
#include "economy/ads.h"
#include "monetization/start_steps.h"
#include "publisher/start_steps.h"

using namespace KVOSDK;

void InternetMonitorInitComponent::Execute() {
    InternetMonitorService::SetManager(
        New<InternetMonitor>([] { return kvoManager::checkForInternetConnectionAndAlert(false); }));
    Complete();
}
void KvoSdkTolmMessageHandlerInitComponent::Execute() {
    TolmMessageHandler::Create();
    Complete();
}

void KvoSdkGdprInitComponent::Execute() {
    auto* object = Scene::Add("[KvoSdkGdprListener]");
    object->stays = true;
    object->Add<KvoSdkGdprListener>();
    Complete();
}

void KvoSdkBrandingInitComponent::Execute() {
    NotificationCenter::Instance().AddObserver({this, &KvoSdkBrandingInitComponent::OnBrandingCompleteNotification},
                                               "KVOBRANDING_NOTIFICATION_COMPLETED");
    kvoManager::startBranding();
}

void KvoSdkGdprListener::OnStart() {
    kvoManager::addPolicyListener({this, &KvoSdkGdprListener::OnWillShowPolicies},
                                  {this, &KvoSdkGdprListener::OnPoliciesCompleted});
    ProcessConsent();
}

void KvoSdkGdprListener::ProcessConsent() {
    const bool accepted = kvoManager::didAcceptPolicyControl(kvoCommon::THIRDPARTYTARGETEDADVERTISING);
    try {
        kvoManager::setLimitEventAndDataUsage(!accepted);
    } catch (const NativeError&) {}
    // If the start-up step of the ads hasn't run yet, they don't need this call: the step reads the consent itself.
    const auto start = AsyncInitService::Current();
    if (const auto ads = AdsService::Current(); ads && start && start->IsCompleted<AdvertisingInitComponent>())
        ads->SetConsent();
}

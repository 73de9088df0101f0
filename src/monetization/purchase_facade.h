// The stores of devices, through the publisher's services. Products have the store's own ids here.
#pragma once
#include "bridge/facades.h"

namespace KVOSDK {
inline constexpr auto kPurchaseClass = "com.ostrivane.kvotolmandroid.kvoPurchaseTolmWrapper";

struct kvoPurchase : Facade<kvoPurchase> {
    static constexpr auto kClass = kPurchaseClass;
    // A list, as the text of a JSON array.
    static bool acquireProductInformationForProducts(const std::string& products) {
        return Call<bool>("acquireProductInformationForProducts", products);
    }
    static Text productInformation(const std::string& product) { return Call<Text>("productInformation", product); }
    static bool canStartPurchase(const std::string& product) { return Call<bool>("canStartPurchase", product); }
    static void startPurchase(const std::string& product) { Call("startPurchase", product); }
};

struct kvoPurchaseAndroid : Facade<kvoPurchaseAndroid> {
    static constexpr auto kClass = kPurchaseClass;
    static void setupService() { Call("setupService"); }
    static bool startUsingService() { return Call<bool>("startUsingService"); }
    static void stopUsingService() { Call("stopUsingService"); }
    static void resumeUsingService() { Call("resumeUsingService"); }
    static void cleanupService() { Call("cleanupService"); }
    static void completePurchase(const std::string& product) { Call("completePurchase", product); }
    static void consumePurchase(const std::string& product) { Call("consumePurchase", product); }
    static void restorePurchase(const std::string& product) { Call("restorePurchase", product); }
};
}  // namespace KVOSDK

// The device's store, through the publisher's services. Products are given by store id (iap_collection.h).
#pragma once
#include "bridge/facades.h"

namespace KVOSDK {
inline constexpr auto kPurchaseClass = "com.ostrivane.kvotolmandroid.kvoPurchaseTolmWrapper";

struct kvoPurchase : Facade<kvoPurchase> {
    static constexpr auto kClass = kPurchaseClass;
    static bool startService() { return Call<bool>("startService"); }
    static bool acquireProductInformation() { return Call<bool>("acquireProductInformation"); }
    static bool acquireProductInformation(const std::string& product) {
        return Call<bool>("acquireProductInformation", product);
    }
    // `products`: a JSON array of store ids.
    static bool acquireProductInformationForProducts(const std::string& products) {
        return Call<bool>("acquireProductInformationForProducts", products);
    }
    static Text productInformation() { return Call<Text>("productInformation"); }  // As JSON.
    static Text productInformation(const std::string& product) { return Call<Text>("productInformation", product); }
    static bool canStartPurchase() { return Call<bool>("canStartPurchase"); }
    static bool canStartPurchase(const std::string& product) { return Call<bool>("canStartPurchase", product); }
    static void startPurchase() { Call("startPurchase"); }
    static void startPurchase(const std::string& product) { Call("startPurchase", product); }
    static void startPurchase(const std::string& product, const Text& details1, const Text& details2,
                              const Text& details3, const std::optional<Details>& more) {
        Call("startPurchase", product, details1, details2, details3, ToJson(more));
    }
    static bool isPurchaseActive() { return Call<bool>("isPurchaseActive"); }
    static bool isPurchaseActive(const std::string& product) { return Call<bool>("isPurchaseActive", product); }
    static bool isRestoreActive() { return Call<bool>("isRestoreActive"); }
    static bool purchaseActivityInProgress() { return Call<bool>("purchaseActivityInProgress"); }
    static void finishPurchase(const std::string& product) { Call("finishPurchase", product); }
};

struct kvoPurchaseAndroid : kvoPurchase {
    static void setupService() { Call("setupService"); }
    static bool startUsingService() { return Call<bool>("startUsingService"); }
    static void stopUsingService() { Call("stopUsingService"); }
    static void resumeUsingService() { Call("resumeUsingService"); }
    static void cleanupService() { Call("cleanupService"); }
    static Text getAppstoreName() { return Call<Text>("getAppstoreName"); }
    static Text getCurrentUser() { return Call<Text>("getCurrentUser"); }
    static void setCurrentUser(const std::string& id) { Call("setCurrentUser", id); }
    static bool beginPurchase() { return Call<bool>("beginPurchase"); }
    static bool beginPurchase(const std::string& product) { return Call<bool>("beginPurchase", product); }
    static void completePurchase(const std::string& product) { Call("completePurchase", product); }
    static bool completePurchase(const std::string& product, const std::string& payload) {
        return Call<bool>("completePurchase", product, payload);
    }
    static void consumePurchase(const std::string& product) { Call("consumePurchase", product); }
    static void restorePurchase() { Call("restorePurchase"); }
    static void restorePurchase(const std::string& product) { Call("restorePurchase", product); }
    static void restorePurchase(const std::vector<std::string>& products) {
        for (const auto& product : products) restorePurchase(product);
    }
    static Text getVolatileInventory() { return Call<Text>("getVolatileInventory"); }  // As JSON.
    static bool postCurrentInventory() { return Call<bool>("postCurrentInventory"); }
    static void defineConsumableSKUs(const std::vector<std::string>& products) {
        Call("defineConsumableSKUs", ToJson(products));
    }
    static void reportPurchaseCompletedSuccessfully(const std::string& receipt) {
        Call("reportPurchaseCompletedSuccessfully", receipt);
    }
};
}  // namespace KVOSDK

#include "monetization/start_steps.h"
#include "monetization/ad_player.h"
#include "monetization/iap_manager.h"

void AdvertisingInitComponent::Execute() {
    if (auto player = New<AdPlayer>(); player->Start()) AdsService::SetManager(std::move(player));
    Complete();
}
void IapInitComponent::Execute() {
    auto device = New<PurchaseController>();
    auto store = New<IapManager>(device);
    if (device->StartService()) StoreService::SetManager(std::move(store));
    Complete();
}
void IapRestoreInitComponent::Execute() {
    if (const auto store = StoreService::Current()) {
        auto* object = Scene::Add("[RestoredPurchasesProvider]");
        object->stays = true;
        object->Add<RestoredPurchasesProvider>(static_cast<IapManager*>(store.Get()));
    }
    Complete();
}

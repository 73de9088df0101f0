#include "monetization/start_steps.h"
#include "monetization/iap_manager.h"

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

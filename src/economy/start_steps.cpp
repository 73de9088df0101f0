#include "economy/start_steps.h"
#include "economy/purse.h"

void ShopServiceInitComponent::Execute() {
    PurseService::SetManager(New<Purse>());
    Complete();
}

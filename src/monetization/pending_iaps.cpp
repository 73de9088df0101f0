#include "monetization/pending_iaps.h"
#include <algorithm>

static const InRecords<PendingIapSaveComponent> registered("PendingIapSaveComponent");

void PendingIapSaveComponent::AddPending(std::string_view product, const PendingIap& payment) {
    const auto is_same = [&](std::string_view number) { return PaymentOf(number) == PaymentOf(payment.Uid); };
    if (std::ranges::any_of(ProvidedUids, is_same)) return;
    for (auto& [key, known] : PendingIaps)
        // Compare the products, too: purchases without a payment id all have the same zeros.
        if (ProductOf(key) == product && is_same(known.Uid)) {
            // Keep the id with more '+' signs: this device may have recorded the other one as handed out.
            known.Uid = std::max(known.Uid, payment.Uid);
            return;
        }
    std::string key(product);
    while (PendingIaps.contains(key)) key += '+';
    PendingIaps.emplace(std::move(key), payment);
}

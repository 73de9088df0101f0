#include "monetization/pending_iaps.h"
#include <algorithm>

static const InRecords<PendingIapSaveComponent> registered("PendingIapSaveComponent");

void PendingIapSaveComponent::Owe(std::string_view product, const PendingIap& payment) {
    const auto is_same = [&](std::string_view number) { return PaymentOf(number) == PaymentOf(payment.Uid); };
    if (std::ranges::any_of(ProvidedUids, is_same)) return;
    for (auto& [key, known] : PendingIaps)
        if (ProductOf(key) == product && is_same(known.Uid)) {  // those of old saves have no numbers
            known.Uid = std::max(known.Uid, payment.Uid);  // the longer: the device may know the other as handed out
            return;
        }
    std::string key(product);
    while (PendingIaps.contains(key)) key += '+';
    PendingIaps.emplace(std::move(key), payment);
}

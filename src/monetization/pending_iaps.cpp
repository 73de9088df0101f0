#include "monetization/pending_iaps.h"
#include <algorithm>
#include "engine/base/holds.h"

static const InRecords<PendingIapSaveComponent> registered("PendingIapSaveComponent");

void PendingIapSaveComponent::Owe(std::string_view product, const PendingIap& payment) {
    const auto is_known = [&](const auto& other) {  // those of old saves have no numbers
        return other.second.Uid == payment.Uid && ProductOf(other.first) == product;
    };
    if (Holds(ProvidedUids, payment.Uid) || std::ranges::any_of(PendingIaps, is_known)) return;
    std::string key(product);
    while (PendingIaps.contains(key)) key += '+';
    PendingIaps.emplace(std::move(key), payment);
}

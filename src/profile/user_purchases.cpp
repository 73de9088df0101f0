#include "profile/user_purchases.h"
#include <array>
#include "core/currency.h"
#include "engine/system/plain_text.h"

namespace {
const InRecords<UserPurchasesComponent> registered("UserPurchasesComponent");
}

std::string StorageItem::Serialize() const {
    const auto* def = Currency::GetCurrencyDef(Currency);
    std::string text = std::to_string(def ? def->Id : -1);
    for (const int n : {Amount, SpentAmount, BoughtAmount, EarnedAmount}) text += "," + std::to_string(n);
    return text;
}
bool StorageItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ',', Empty::Drop);
    std::array<int, 5> numbers{};
    if (parts.size() < numbers.size()) return false;
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        const auto number = ReadInt(parts[i]);
        if (!number) return false;
        numbers[i] = *number;
    }
    const auto* def = Currency::GetCurrencyDef(numbers[0]);
    if (def) *this = {std::string(def->Name), numbers[1], numbers[2], numbers[3], numbers[4]};
    return true;
}

StorageItem& UserPurchasesComponent::GetStorageItem(std::string_view currency) {
    auto found = items_.find(currency);
    if (found == items_.end()) {
        found = items_.emplace(std::string(currency), std::make_unique<StorageItem>()).first;
        found->second->Currency = currency;
    }
    return *found->second;
}

void UserPurchasesComponent::Describe(Members& m) {
    std::vector<StorageItem> list;
    for (auto& [name, item] : items_)
        if (Currency::GetCurrencyDef(name)) list.push_back(*item);
    m("Purchases", list);
    if (!m.Reading()) return;
    for (auto& item : list)
        if (!item.Currency.empty()) GetStorageItem(item.Currency) = item;
}

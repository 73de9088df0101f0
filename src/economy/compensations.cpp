#include "economy/compensations.h"
#include <algorithm>
#include "engine/system/plain_text.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

namespace {
const InRecords<CompensationsComponent> registered("CompensationsComponent");
}

std::string Compensation::Serialize() const {
    std::string text = Uid + ";";
    for (const auto& [currency, amount] : Rewards) text += currency + ":" + std::to_string(amount) + ";";
    return text;
}
bool Compensation::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    if (parts.empty()) return true;  // owes nothing
    Uid = parts[0];
    for (std::size_t i = 1; i < parts.size(); ++i)
        if (const auto pair = Split(parts[i], ':', Empty::Drop); !pair.empty())
            Rewards.push_back({std::string(pair[0]), pair.size() > 1 ? ReadInt(pair[1]).value_or(0) : 0});
    return true;
}

void CompensationsComponent::Offer() const {
    const auto ui = UIService::Current();
    if (!ui || !ui->Exists(Compensation::kWindow)) return;
    for (const auto& owed : Owed)
        if (!owed.Uid.empty())
            DefaultSafeQueueBuilder::BuildAndRun("ShowCompensationWindow_" + owed.Uid,
                                                 SafeQueuePriority::COMPENSATION_SCREEN, true,
                                                 Always{[owed] { UIService::Current()->ShowWindow(owed); }});
}
std::vector<CurrencyPair> CompensationsComponent::Claim(std::string_view uid) {
    const auto found = std::ranges::find(Owed, uid, &Compensation::Uid);
    if (found == Owed.end()) return {};
    auto rewards = std::move(found->Rewards);
    Owed.erase(found);
    SomethingToSave();
    return rewards;
}

#include "economy/compensations.h"
#include <algorithm>
#include "core/currency.h"
#include "economy/constants_data_manager.h"
#include "engine/system/plain_text.h"
#include "profile/current_profile.h"
#include "profile/user_profile.h"
#include "profile/user_settings.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

namespace {
const InRecords<CompensationsComponent> registered("CompensationsComponent");

// Returns the saved flag that is true while the player is owed a compensation for replaced pieces. Null without a
// profile.
bool* ForReplacedPieces() {
    const auto profile = CurrentProfile();
    const auto settings = profile ? profile->GetComponent<UserSettingsComponent>() : nullptr;
    return settings ? &settings->ReplaceCompensationAccepted : nullptr;
}
std::vector<CurrencyPair> WorthOfReplacedPieces() {
    const auto constants = GameData<ConstantsDataManager>();
    return {{Currency::Crystals, constants ? constants->ReplacePiecesReward : 0}};
}
}  // namespace

std::string Compensation::Serialize() const {
    std::string text = Uid + ";";
    for (const auto& [currency, amount] : Rewards) text += currency + ":" + std::to_string(amount) + ";";
    return text;
}
bool Compensation::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    if (parts.empty()) return true;  // An empty text means that there is no compensation.
    Uid = parts[0];
    for (std::size_t i = 1; i < parts.size(); ++i)
        if (const auto pair = Split(parts[i], ':', Empty::Drop); !pair.empty())
            Rewards.push_back({std::string(pair[0]), pair.size() > 1 ? ReadInt(pair[1]).value_or(0) : 0});
    return true;
}

void CompensationsComponent::Offer() const {
    const auto ui = UIService::Current();
    if (!ui || !ui->Exists(Compensation::kWindow)) return;
    const auto offer = [](const Compensation& owed, int priority) {
        DefaultSafeQueueBuilder::BuildAndRun("ShowCompensationWindow_" + owed.Uid, priority, true,
                                             Always{[owed] { UIService::Current()->ShowWindow(owed); }});
    };
    for (const auto& owed : Owed)
        if (!owed.Uid.empty()) offer(owed, SafeQueuePriority::COMPENSATION_SCREEN);
    if (const bool* owed = ForReplacedPieces(); owed && *owed)
        offer({"", WorthOfReplacedPieces()}, SafeQueuePriority::DEFAULT);
}
std::vector<CurrencyPair> CompensationsComponent::Claim(std::string_view uid) {
    if (uid.empty()) {
        bool* owed = ForReplacedPieces();
        if (!owed || !std::exchange(*owed, false)) return {};
        MarkUnsaved();
        return WorthOfReplacedPieces();
    }
    const auto found = std::ranges::find(Owed, uid, &Compensation::Uid);
    if (found == Owed.end()) return {};
    auto rewards = std::move(found->Rewards);
    Owed.erase(found);
    MarkUnsaved();
    return rewards;
}

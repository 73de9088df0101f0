#include "live/presents.h"
#include <algorithm>
#include <climits>
#include <cmath>
#include "board/pending_changes.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "events/event_save.h"

namespace {
std::string NameOf(const Json& one) { return LooseJson::Text(LooseJson::Member(one, "Currency")); }
bool IsKnown(const std::string& name) {
    return Currency::GetCurrencyDef(name) || PieceType::GetDefById(PieceType::Parse(name)).Id != PieceType::None;
}
}  // namespace

std::vector<CurrencyPair> Presents::Read(const Json& payload) {
    std::vector<CurrencyPair> reward;
    const Json& all = LooseJson::Member(payload, "reward");
    if (!all.is_array()) return reward;
    for (const auto& one : all) {
        const std::string name = NameOf(one);
        const double amount = std::trunc(LooseJson::Number(LooseJson::Member(one, "Amount")));
        if (CurrencyHelper::CanGrant({{name, 1}}) && amount >= 1 && amount <= INT_MAX)
            reward.push_back({name, static_cast<int>(amount)});
    }
    return reward;
}
bool Presents::KnowsAll(const Json& payload) {
    const Json& all = LooseJson::Member(payload, "reward");
    return !all.is_array() || std::ranges::all_of(all, [](const Json& one) { return IsKnown(NameOf(one)); });
}

std::string Presents::Write(const std::vector<CurrencyPair>& presents) {
    Json all = Json::array();
    for (const auto& one : presents) all.push_back({{"Currency", one.Currency}, {"Amount", one.Amount}});
    return JsonText::Write({{"reward", all}});
}

std::shared_ptr<EarnedRewards> Presents::Give(std::vector<CurrencyPair> presents) {
    const auto waiting = Saved<EventGameSaveComponent>();
    if (waiting && ProfileService::Current()->CurrentProfile()->PlayedFieldName() != GameFieldNames::MAIN_FIELD_NAME)
        std::erase_if(presents, [&](const CurrencyPair& one) {
            if (Currency::GetCurrencyDef(one.Currency)) return false;
            waiting->AddReward(one);
            return true;
        });
    return CurrencyHelper::Grant(presents);
}

void Presents::Save(Later<std::string> on_done) {
    const auto profile = ProfileService::Current();
    if (!profile) return on_done("no save is loaded");
    PendingChanges::Finish();
    profile->UploadCurrentProfile(BackendUploadMode::NoUpload, std::move(on_done));
}

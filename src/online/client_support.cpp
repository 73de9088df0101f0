#include "online/client_support.h"
#include <algorithm>
#include <limits>
#include <utility>
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/game_data.h"
#include "core/settings.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/plain_text.h"
#include "online/account_saves.h"
#include "online/backend.h"
#include "online/purchase_transfer.h"
#include "online/social_save.h"
#include "profile/air_ships.h"
#include "profile/profile_slots.h"
#include "profile/user_purchases.h"
#include "progress/levels.h"

namespace {
using enum ProfileError::Code;
using Wrong = std::optional<ProfileError>;

ProfileError Issue(const char* text, std::vector<std::string> arguments) {
    const std::string key = std::string("dlg.client.support.") + text;
    return {SupportIssue, key, key, std::move(arguments)};
}
ProfileError Broken(std::string why) {
    return {BrokenFile, std::move(why), "dlg.client.support.error.wrong.data", {"2"}};
}

void Set(StorageItem& balance, std::int64_t amount) {
    balance.Amount = static_cast<int>(std::clamp<std::int64_t>(amount, 0, std::numeric_limits<int>::max()));
}

// ChangeCurrency and SendAirShip return an error message, or "" on success.
std::string ChangeCurrency(const Json& change, UserProfile& of) {
    const std::int64_t id = LooseJson::Long(LooseJson::Member(change, "id"));
    const Json& amount = LooseJson::Member(change, "value");
    const std::int64_t value = std::clamp<std::int64_t>(LooseJson::Long(amount), std::numeric_limits<int>::min(),
                                                        std::numeric_limits<int>::max());
    const std::string action = LooseJson::Text(LooseJson::Member(change, "action"));
    const auto* currency = std::in_range<int>(id) ? Currency::GetCurrencyDef(static_cast<int>(id)) : nullptr;
    if (!currency) return "Unknown currency id '" + std::to_string(id) + "'";
    if (!ReadDouble(LooseJson::Text(amount))) return "No value for currency id '" + std::to_string(id) + "'";
    auto& balance = of.GetStorageItem(currency->Name);
    // Changes the experience instead of the level: the game then raises the level and gives the rewards.
    if (currency->Name == Currency::Level) {
        auto& experience = of.GetStorageItem(Currency::Experience);
        const std::int64_t level = balance.Amount, target = action == "+" ? level + value : value;
        Set(experience, experience.Amount + GameData<LevelsDataManager>()->PriceOf(level, target));
    } else if (action == "+") Set(balance, balance.Amount + value);
    else if (action == "=") Set(balance, value);
    else return "Unknown action '" + action + "'";
    return "";
}
std::string SendAirShip(const std::string& pieces, UserProfile& to) {
    AirShipSaveItem ship;  // Without a position, the ship appears where there is room.
    for (const auto part : Split(pieces, ',', Empty::Drop)) {
        const int piece = PieceType::Parse(Trimmed(part));
        if (!PieceType::CanBeGiven(piece)) return "Unknown piece uid '" + std::string(part) + "'";
        ++ship.Payload[piece];
    }
    if (ship.Payload.empty()) return "";
    to.ToggleField("main");
    to.Field()->GetComponent<AirShipSaveComponent>()->Items.push_back(std::move(ship));
    return "";
}

Wrong Replace(ProfileManager& manager) {
    manager.CurrentProfile()->GetComponent<SocialSaveComponent>()->Support.reset();
    const auto data = std::make_shared<BsonStringDataMapper>();
    if (const auto saved = manager.Save(*data); !saved) return Broken(saved.error());
    return ProfileSlots::SafeReplaceCurrentProfile(data);
}
Wrong ApplyChangesForFullMode(const Json& config) {
    const auto save = JsonText::Parse(LooseJson::Text(LooseJson::Member(config, "data")));
    if (!save || !save->is_object()) return Broken(save ? "the data isn't a save" : save.error());
    const auto loaded = ProfileSlots::Load(std::make_shared<BsonStringDataMapper>(Bson::Write(*save)));
    if (loaded.error) return loaded.error;
    auto& profile = *loaded.manager->CurrentProfile();
    PurchaseTransfer::CopyPurchases(ProfileSlots::ActiveSlotId(), profile);
    // Keeps this device's id. Otherwise the server would take the save for one from another device.
    profile.ClientID = ProfileService::Current()->CurrentProfile()->ClientID;
    return Replace(*loaded.manager);
}
Wrong ApplyChangesForFieldsMode(const Json& config) {
    const auto loaded = ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId()));
    if (loaded.error) return loaded.error;
    auto& profile = *loaded.manager->CurrentProfile();
    const Json& data = LooseJson::Member(config, "data");
    for (const auto& change : LooseJson::Member(data, "currency"))
        if (auto wrong = ChangeCurrency(change, profile); !wrong.empty()) return Broken(std::move(wrong));
    if (auto wrong = SendAirShip(LooseJson::Text(LooseJson::Member(data, "airship")), profile); !wrong.empty())
        return Broken(std::move(wrong));
    return Replace(*loaded.manager);
}
Wrong ApplyChangesToConfig(const std::string& patch) try {
    const auto json = JsonText::Parse(patch);
    if (!json) return Issue("error.wrong.data", {"2"});
    const Json& config = LooseJson::Member(*json, "configUpdate");
    const std::string method = LooseJson::Text(LooseJson::Member(config, "method"));
    if (method == "full") return ApplyChangesForFullMode(config);
    if (method == "fields") return ApplyChangesForFieldsMode(config);
    return Broken("Unknown mode for update config: " + method);
} catch (const std::exception& e) { return Broken(e.what()); }

Wrong Apply(const ClientSupportDef& patch) {
    if (const auto saved = AccountSaves::SavePlayed(); !saved) return ProfileError{Internal, saved.error()};
    auto wrong = ApplyChangesToConfig(patch.Data);
    if (wrong) LogBook::Warning("The support team's patch " + patch.Id + " can't be applied: " + wrong->ToString());
    // If the patched save can't be written now, keep the patch: the server won't send it again.
    if (wrong && wrong->ErrorCode == Internal) return wrong;
    if (const auto save = Saved<SocialSaveComponent>()) save->Support.reset();
    MarkUnsaved();
    return wrong;
}
}  // namespace

void ClientSupport::Get(const std::string& userId, Later<const std::optional<ClientSupportDef>&> done) {
    if (userId.empty()) return done({});
    const auto answered = [done](const BackendResponse& r) {
        const auto save = Saved<SocialSaveComponent>();
        if (!r.IsOk) return done({});
        if (r.ResultAsText == "ok empty") {
            auto opened = save ? save->Support : std::nullopt;
            if (opened) opened->IsConsumed = true;
            return done(opened);
        }
        const Json &patch = r.ResultAsJson(), &data = LooseJson::Member(patch, "data");
        const Json& config = LooseJson::Member(data, "configUpdate");
        if (data.is_null()) return done({});
        done(ClientSupportDef{LooseJson::Text(LooseJson::Member(patch, "id")), JsonText::Write(data),
                              LooseJson::Text(LooseJson::Member(config, "startMessage")),
                              LooseJson::Text(LooseJson::Member(config, "endMessage")),
                              LooseJson::Text(LooseJson::Member(config, "version"))});
    };
    Backend::Send({.Endpoint = "client-support/get", .Fields = {{"user_id", userId}}, .TimeOut = 10}, Always{answered});
}

void ClientSupport::ConsumeAndApplyDef(const ClientSupportDef& patch, Later<const std::optional<ProfileError>&> done) {
    if (patch.IsConsumed) return done(Apply(patch));
    const std::string ours = QvVersion::Get().CurrentVersion();
    // If the patch is for another version, don't use it up: the support team can correct it on the server.
    if (patch.Version != "*" && patch.Version != ours)
        return done(Issue("incorrect.version.error", {ours, patch.Version}));
    const auto refused = Issue("consume.error", {patch.Id});
    const auto save = Saved<SocialSaveComponent>();
    if (patch.Id.empty() || !save) return done(refused);
    save->Support = patch;
    if (const auto saved = AccountSaves::SavePlayed(); !saved) {
        save->Support.reset();
        return done(ProfileError{Internal, saved.error()});
    }
    const auto answered = [patch, refused, done](const BackendResponse& r) {
        if (r.IsOk && r.ResultAsText == "ok") return done(Apply(patch));
        // False if there was no response. The server may have marked the patch as used all the same, so keep the saved
        // patch.
        const bool says_no = r.IsOk || !r.ErrorAsText.empty();
        if (const auto save = Saved<SocialSaveComponent>(); save && says_no) save->Support.reset();
        MarkUnsaved();
        done(refused);
    };
    Backend::Post("client-support/consume", {{"client_support_id", patch.Id}}, Always{answered});
}

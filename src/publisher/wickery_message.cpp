#include "publisher/wickery_message.h"
#include <fmt/format.h>
#include <algorithm>
#include "core/localization.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/native.h"
#include "engine/system/plain_text.h"
#include "live/presents.h"

namespace {
constexpr std::string_view kUnsupported[]{"OPEN_INTERNAL_URL",     "OPEN_REFERRAL_URL", "OPEN_APPSTORE",
                                          "OPEN_TRIGGER_PURCHASE", "OPEN_DEEPLINK",     "OPEN_OPEN_SURVEY"};

// The service's codes for languages. Those for Chinese are its own: "sv" isn't Swedish here.
constexpr std::pair<std::string_view, std::string_view> kLanguages[]{
    {"English", "en"},          {"German", "de"},  {"Spanish", "es"}, {"French", "fr"},
    {"Portuguese", "pt"},       {"Italian", "it"}, {"Russian", "ru"}, {"Japanese", "ja"},
    {"Turkish", "tr"},          {"Korean", "ko"},  {"Dutch", "nl"},   {"ChineseTraditional", "zh"},
    {"ChineseSimplified", "sv"}};

std::string TextOf(const Json& object, std::string_view member) {
    return LooseJson::Text(LooseJson::Member(object, member));
}
std::string Unquoted(std::string text) {
    if (text.size() > 1 && text.starts_with('"') && text.ends_with('"')) text = text.substr(1, text.size() - 2);
    return text == "null" ? "" : text;
}
// On phones, a link may also open the store or another app, such as "market://details?id=...".
bool MayOpen(std::string_view url) {
    const auto end = url.find(':');
    if (end == url.npos) return false;
    const auto kind = url.substr(0, end);
    if (EqualIgnoringCase(kind, "http") || EqualIgnoringCase(kind, "https")) return true;
    const std::string device = Native::Side().Facts().platform;
    return (device == "Android" || device == "iOS") && !EqualIgnoringCase(kind, "file");
}
}  // namespace

std::string WickeryMessageSaveItem::Serialize() const {
    const std::string taken = TakenBy.empty() ? "" : fmt::format(";{};{}", TakenUntil, Codecs::UrlEncode(TakenBy));
    return fmt::format("{};{};{};{};{}{}", Id, ProviderId, static_cast<int>(State), ReceivedTimestamp, ViewedTimestamp,
                       taken);
}
bool WickeryMessageSaveItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    if (parts.size() < 5) return false;
    const auto provider = ReadInt(parts[1]), state = ReadInt(parts[2]);
    const auto received = ReadLong(parts[3]), viewed = ReadLong(parts[4]);
    if (!provider || !state || *state < 0 || *state > static_cast<int>(WickeryMessageState::Consumed) || !received ||
        !viewed)
        return false;
    Id = parts[0];
    ProviderId = *provider;
    State = static_cast<WickeryMessageState>(*state);
    ReceivedTimestamp = *received;
    ViewedTimestamp = *viewed;
    if (parts.size() > 6) {
        TakenUntil = ReadLong(parts[5]).value_or(0);
        TakenBy = Codecs::UrlDecode(parts[6]);
    }
    return true;
}

tl::expected<std::shared_ptr<WickeryMessageDef>, std::string> WickeryMessageDef::Create(const Json& message) {
    auto def = New<WickeryMessageDef>();
    def->Id = TextOf(message, "id");
    constexpr std::size_t kLongestId = 200;  // Limited because the id is saved.
    if (def->Id.empty() || def->Id.size() > kLongestId || def->Id.find(';') != std::string::npos)
        return tl::unexpected<std::string>("invalid id");
    def->endTimestamp = LooseJson::Long(LooseJson::Member(message, "endTimestamp"));
    def->rawjson = JsonText::WriteAsTexts(message);
    for (const auto& asset : LooseJson::Member(message, "assets"))
        def->assets.emplace(TextOf(asset, "id"), TextOf(asset, "url"));
    for (const auto& content : LooseJson::Member(message, "messageContents")) {
        const Json& button = LooseJson::Member(LooseJson::Member(content, "messagePayload"), "action");
        def->messageContents.push_back({TextOf(content, "languageCode"), TextOf(content, "header"),
                                        TextOf(content, "body"), Unquoted(TextOf(button, "data"))});
    }
    if (def->messageContents.empty()) return tl::unexpected<std::string>("it has no text");
    if (auto wrong = def->ReadActions(LooseJson::Member(message, "messageActions")); !wrong.empty())
        return tl::unexpected(std::move(wrong));
    return def;
}

std::string WickeryMessageDef::ReadActions(const Json& actions) {
    if (!actions.is_array() || actions.size() < 2 || actions.size() > 3) return "Can't detect action type";
    int payloads = 0;
    for (const auto& action : actions) {
        if (!action.is_object()) return "an action isn't an object";
        const Json& payload = LooseJson::Member(action, "customPayload");
        const std::string type = TextOf(action, "type");
        messageActions.push_back({TextOf(action, "id"), type});
        if (type == "OPEN") ParseCustomPayloadOpen(payload);
        if (type == "OPEN" || type == "IMPRESSION") continue;
        if (payload.is_object() && !payload.empty() && ++payloads > 1) return "it has more than one payload";
        if (ActionType != WickeryActionType::Info) continue;  // Only the first link or present counts.
        if (auto wrong = ReadCallToAction(type, action); !wrong.empty()) return wrong;
    }
    return "";
}
std::string WickeryMessageDef::ReadCallToAction(const std::string& type, const Json& action) {
    if (Holds(kUnsupported, type)) return "Unsupported action type: " + type;
    if (type == "OPEN_EXTERNAL_URL") {
        ActionType = WickeryActionType::ExternalUrl;
        if (const Json& all = LooseJson::Member(action, "triggerURL"); all.is_object())
            for (const auto& [language, platforms] : all.items()) urls.emplace(language, TextOf(platforms, "play"));
    }
    if (type == "PROCESS_PAYLOAD") {
        const Json& payload = LooseJson::Member(action, "customPayload");
        if (!payload.is_object() || payload.empty()) return "Invalid payload for PROCESS_PAYLOAD action";
        if (TextOf(payload, "type") != "gift")
            return "Unknown payload '" + JsonText::Write(LooseJson::Member(payload, "type")) +
                   "' for PROCESS_PAYLOAD action";
        if (!Presents::KnowsAll(payload)) return "this version of the game doesn't know its present";
        ActionType = WickeryActionType::Gift;
        Gift = Presents::Read(payload);
    }
    return "";
}

void WickeryMessageDef::ParseCustomPayloadOpen(const Json& payload) {
    Timer = LooseJson::Truth(LooseJson::Member(payload, "timer"));
    AllowNonLocalized = LooseJson::Truth(LooseJson::Member(payload, "allowNonLocalized"));
    const std::string versions = TextOf(payload, "versions");
    for (const auto version : Split(Trimmed(versions), ',', Empty::Drop)) TargetVersions.emplace_back(version);
    if (const Json& lessons = LooseJson::Member(payload, "requireCompleteTutorial"); lessons.is_array())
        for (const auto& lesson : lessons)
            RequireCompleteTutorial.push_back(static_cast<int>(std::clamp(LooseJson::Number(lesson), -1e9, 1e9)));
    SenderIco = Picture(LooseJson::Member(payload, "senderIco"));
    Image = Picture(LooseJson::Member(payload, "image"));
}
std::string WickeryMessageDef::Picture(const Json& name) const {
    const std::string text = LooseJson::Text(name);
    if (!text.starts_with("ASSET")) return text;
    const auto asset = assets.find(text);
    return asset == assets.end() ? "" : asset->second;
}

bool WickeryMessageDef::HasCallToAction() const {
    return std::ranges::any_of(messageActions, [](const Action& action) {
        return action.type == "OPEN_EXTERNAL_URL" || action.type == "PROCESS_PAYLOAD" ||
               Holds(kUnsupported, action.type);
    });
}

std::string WickeryMessageDef::GetIsoLocale() {
    const auto texts = LocalizationService::Current();
    const auto* known = std::ranges::find(kLanguages, texts ? texts->CurrentLocalization() : "",
                                          [](auto& one) { return std::string(one.first); });
    return std::string(known == std::end(kLanguages) ? "en" : known->second);
}
const WickeryMessageDef::Content* WickeryMessageDef::InLanguage(std::string_view language) const {
    const auto found = std::ranges::find(messageContents, language, &Content::languageCode);
    return found == messageContents.end() ? nullptr : &*found;
}
const WickeryMessageDef::Content* WickeryMessageDef::Localized() const {
    const auto* mine = InLanguage(GetIsoLocale());
    return mine || !AllowNonLocalized ? mine : InLanguage("en");
}
std::string WickeryMessageDef::GetLocalizedHeader() const { return Localized() ? Localized()->header : ""; }
std::string WickeryMessageDef::GetLocalizedBody() const { return Localized() ? Localized()->body : ""; }
std::string WickeryMessageDef::GetLocalizedCTA() const {
    const auto* mine = Localized();
    if ((!mine || mine->cta.empty()) && AllowNonLocalized) mine = InLanguage("en");
    return mine ? mine->cta : "";
}
std::string WickeryMessageDef::GetUrl() const {
    const auto url = urls.find(GetIsoLocale());
    return url != urls.end() && MayOpen(url->second) ? url->second : "";
}

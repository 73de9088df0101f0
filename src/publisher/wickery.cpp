#include "publisher/wickery.h"
#include <algorithm>
#include "bridge/facades.h"
#include "core/addresses.h"
#include "core/game_time.h"
#include "core/internet_monitor.h"
#include "core/lessons.h"
#include "core/settings.h"
#include "engine/base/holds.h"
#include "engine/scene/tween.h"
#include "engine/system/native.h"
#include "live/presents.h"
#include "online/account_saves.h"
#include "publisher/start_steps.h"

namespace {
const InRecords<WickerySaveComponent> registered("WickerySaveComponent");
constexpr double kDay = 86'400;

std::int64_t Now() { return DateTimeExtension::ConvertToUnixTime(DateTimeExtension::GetCurrentTime()); }

// News expire one day after the player has read them.
bool IsReadAndOld(const WickeryMessageDef& letter) {
    return letter.ActionType == WickeryActionType::Info && letter.State == WickeryMessageState::Viewed &&
           DateTimeExtension::GetTime(DateTime::OfUnix(letter.ViewedTimestamp)).Seconds() > kDay;
}
// True if the letter was used less than a day ago. Its state must be kept: a delayed response may contain the letter
// once more.
bool IsJustUsed(const WickeryMessageSaveItem& item) {
    return item.State == WickeryMessageState::Consumed &&
           Now() - std::max(item.ReceivedTimestamp, item.ViewedTimestamp) < kDay;
}
std::string PlayerId() {  // Empty if unknown.
    try {
        return KVOSDK::kvoQuor::currentQuorId().value_or("");
    } catch (const NativeError&) { return ""; }
}
bool IsForThisVersion(const WickeryMessageDef& letter) {
    const auto& versions = letter.TargetVersions;
    return versions.empty() || Holds(versions, QvVersion::Get().ProductionVersion());
}
bool IsActual(const WickeryMessageDef& letter) {
    return letter.State != WickeryMessageState::Consumed && IsForThisVersion(letter) &&
           Now() < letter.endTimestamp / 1000 && !IsReadAndOld(letter) && !letter.GetLocalizedHeader().empty() &&
           std::ranges::all_of(letter.RequireCompleteTutorial, TutorialProgressService::IsCompeted);
}
}  // namespace

void WickerySaveComponent::Describe(Members& m) {
    std::vector<std::string> texts;
    for (const auto& item : Items) texts.push_back(item.Serialize());
    m("Items", texts);
    if (!m.Reading()) return;
    Items.clear();
    for (const auto& text : texts)
        if (WickeryMessageSaveItem item; item.Deserialize(text)) Items.push_back(std::move(item));
}
void WickerySaveComponent::Collect() {
    if (const auto inbox = WickeryService::Current()) Items = inbox->GetItemsForSave();
}

void WickeryInitComponent::Execute() {
    WickeryService::SetManager(nullptr);
    if (!Addresses::Get().Inbox.empty()) {
        const auto inbox = New<WickeryManager>();
        WickeryService::SetManager(inbox);
        inbox->AddProvider(LettersOfPublisher());
        if (AccountSaves::IsAccountSavePlayed()) inbox->AddProvider(LettersOfFriends());
        inbox->Init();
    }
    Complete();
}

void WickeryManager::AddProvider(std::shared_ptr<WickeryDataProvider> provider) {
    auto* from = provider.get();
    from->OnReceived = {this, [this, from](const auto& letters) { OnMessagesReceived(*from, letters); }};
    from->OnRequestFailed = {this, [this, from](const auto& error) { OnMessageRequestFailed(*from, error); }};
    from->OnReportFailed = {this, [from](const auto& error) { OnReportActionFailed(*from, error); }};
    providers_.push_back(std::move(provider));
}
void WickeryManager::Init() {
    if (const auto save = Saved<WickerySaveComponent>())
        for (const auto& item : save->Items) unlisted_states_.emplace(item.Id, item);
    AllowRefresh = true;
    // Checks the clock every second. A tween of five minutes would take longer on slow devices.
    Tween(this).Call([this] { RestoredFromBackground(); }).Wait(1).Loop();
}

void WickeryManager::RequestMessages() {
    if (!AllowRefresh) return;
    last_request_ = DateTimeExtension::GetCurrentTime();
    internet_.Stop();
    if (InternetMonitorService::IsOffline()) {
        internet_ = InternetMonitorService::Current()->OnStateChange.Connect(this, [this] { RequestMessages(); });
        return;
    }
    for (const auto& provider : providers_) RequestData(*provider);
}
void WickeryManager::RequestData(WickeryDataProvider& from) {
    try {
        from.RequestData();
    } catch (const NativeError& error) { OnMessageRequestFailed(from, error.what()); }
}
WickeryDataProvider& WickeryManager::SourceOf(const WickeryMessageDef& letter) const {
    return **std::ranges::find(providers_, letter.ProviderId, &WickeryDataProvider::ProviderId);
}
void WickeryManager::RestoredFromBackground() {
    if (DateTimeExtension::GetTime(last_request_).Seconds() > REFRESH_INTERVAL) RequestMessages();
}

void WickeryManager::OnMessageRequestFailed(const WickeryDataProvider& from, const std::string& error) {
    LogBook::Info("The letters can't be loaded: " + error);
    SettleClaims(from, nullptr);
    OnRequestMessageComplete(false);
}
void WickeryManager::OnMessagesReceived(WickeryDataProvider& from, const WickeryDataProvider::Letters& letters) {
    SettleClaims(from, &letters);
    if (AllowRefresh) RevalidateMessages(from, letters);
    OnRequestMessageComplete(true);
}

void WickeryManager::RevalidateMessages(WickeryDataProvider& from, const WickeryDataProvider::Letters& incoming) {
    letters_owner_ = PlayerId();
    for (const auto& [id, letter] : incoming)
        if (letter) AddLetter(letter);
    const auto is_from = [&](const WickeryMessageSaveItem& one) { return one.ProviderId == from.ProviderId; };
    for (auto one = messages_.begin(); one != messages_.end();) {
        const bool is_gone = is_from(*one->second) && !incoming.contains(one->first);
        if (is_gone) unlisted_states_[one->first] = *one->second;
        one = is_gone ? messages_.erase(one) : one + 1;
    }
    for (auto one = unlisted_states_.begin(); one != unlisted_states_.end();) {
        auto& item = one->second;
        // If this version can't show the letter, keep its state for a later version.
        if (incoming.contains(one->first) && !messages_.contains(one->first)) {
            ++one;
            continue;
        }
        const bool is_old = is_from(item) && !IsJustUsed(item),
                   is_taken = !item.TakenBy.empty() && Now() < item.TakenUntil;
        // Keep TakenBy and TakenUntil: if a sign-in gives the player another id, they must not take the present again.
        // If the service sends the letter to the same player id again, the letter counts as new.
        if (is_old && is_taken) item.State = WickeryMessageState::New;
        const bool is_over = is_from(item) && (incoming.contains(one->first) || (is_old && !is_taken));
        one = is_over ? unlisted_states_.erase(one) : one + 1;
    }
    // True if this is the provider's first response. All states then come from the save file, so they can be reported
    // without another save.
    const bool is_saved = !std::exchange(from.IsInited, true);
    if (std::exchange(from.HasMissingReports, false))
        for (const auto& [id, letter] : messages_)
            if (is_from(*letter) && letter->State == WickeryMessageState::Consumed)
                is_saved ? ReportCTA(*letter) : SaveAndReport(letter);
    ConsumeOldNews();
    // The inbox is ready as soon as the publisher's letters are there. Don't wait for those of friends.
    if (providers_.front()->IsInited && !std::exchange(inited_, true)) OnAllProvidersInited();
    OnMessagesListUpdated();
}
void WickeryManager::AddLetter(const Letter& letter) {
    const auto known = messages_.find(letter->Id);
    const auto saved = unlisted_states_.find(letter->Id);
    letter->ReceivedTimestamp = Now();
    if (known != messages_.end()) static_cast<WickeryMessageSaveItem&>(*letter) = *known->second;
    else if (saved != unlisted_states_.end()) static_cast<WickeryMessageSaveItem&>(*letter) = saved->second;
    if (!letter->TakenBy.empty() && letter->TakenBy != PlayerId()) letter->State = WickeryMessageState::Consumed;
    messages_[letter->Id] = letter;
}
void WickeryManager::ConsumeOldNews() {
    for (const auto& [id, letter] : messages_) {
        if (!IsReadAndOld(*letter)) continue;
        letter->State = WickeryMessageState::Consumed;
        MarkUnsaved();
        ReportCTA(*letter);
    }
}

std::vector<WickeryManager::Letter> WickeryManager::GetActualMessages() const {
    std::vector<Letter> actual;
    for (const auto& [id, letter] : messages_)
        if (IsActual(*letter)) actual.push_back(letter);
    return actual;
}
int WickeryManager::GetActualMessagesCount(bool unread_only) const {
    return static_cast<int>(std::ranges::count_if(
        GetActualMessages(), [&](const auto& letter) { return !unread_only || letter->IsUnread(); }));
}
std::vector<WickeryMessageSaveItem> WickeryManager::GetItemsForSave() const {
    std::vector<WickeryMessageSaveItem> items;
    for (const auto& [id, letter] : messages_) items.push_back(*letter);
    for (const auto& [id, item] : unlisted_states_) items.push_back(item);
    return items;
}

void WickeryManager::ReportAction(const WickeryMessageDef& letter, bool (*which)(const std::string& type)) {
    const auto action = std::ranges::find_if(letter.messageActions, which, &WickeryMessageDef::Action::type);
    if (action == letter.messageActions.end()) return;
    auto& to = SourceOf(letter);
    try {
        to.ReportMessageAction(letter, action->id);
    } catch (const NativeError& error) { OnReportActionFailed(to, error.what()); }
}
void WickeryManager::OnReportActionFailed(WickeryDataProvider& to, const std::string& error) {
    LogBook::Info("The sender of a letter wasn't notified: " + error);
    to.HasMissingReports = true;
}
void WickeryManager::ReportImpression(const WickeryMessageDef& letter) {
    if (letter.IsUnread()) ReportAction(letter, [](const std::string& type) { return type == "IMPRESSION"; });
}
void WickeryManager::MarkViewed(WickeryMessageDef& letter) {
    if (letter.State > WickeryMessageState::New) return;
    letter.State = WickeryMessageState::Viewed;
    letter.ViewedTimestamp = Now();
    MarkUnsaved();
    ReportAction(letter, [](const std::string& type) { return type == "OPEN"; });
}

std::shared_ptr<EarnedRewards> WickeryManager::Consume(WickeryMessageDef& letter) {
    if (letter.State == WickeryMessageState::Consumed) return nullptr;
    letter.State = WickeryMessageState::Consumed;
    if (letter.ProviderId == providers_.front()->ProviderId) {
        letter.TakenBy = PlayerId();
        letter.TakenUntil = letter.endTimestamp / 1000;
    }
    MarkUnsaved();
    auto present = Presents::Give(letter.Gift);
    SaveAndReport(Share(&letter));
    return present;
}
void WickeryManager::Claim(const WickeryMessageDef& letter, Later<std::shared_ptr<EarnedRewards>> done) {
    constexpr double kTimeout = 5;  // In seconds.
    claims_[letter.Id] = std::move(done);
    Tween(this).RealTime().Wait(kTimeout).Call([this, id = letter.Id] { Settle(id, true); });
    RequestData(SourceOf(letter));
}
void WickeryManager::SettleClaims(const WickeryDataProvider& from, const WickeryDataProvider::Letters* letters) {
    for (const auto& [id, done] : std::map(claims_))
        if (const auto letter = messages_.find(id);
            letter == messages_.end() || letter->second->ProviderId == from.ProviderId)
            Settle(id, !letters || letters->contains(id));
}
void WickeryManager::Settle(const std::string& id, bool is_there) {
    const auto claim = claims_.extract(id);
    const auto letter = messages_.find(id);
    if (claim.empty()) return;
    std::shared_ptr<EarnedRewards> present;
    // Don't mark the letter as used if the service has answered for another player.
    if (letter != messages_.end() && (is_there || letters_owner_ == PlayerId())) {
        if (is_there) present = Consume(*letter->second);
        letter->second->State = WickeryMessageState::Consumed;
        MarkUnsaved();
    }
    claim.mapped()(present);
}
// Reports only after a successful save: the service then deletes the letter, so an unsaved present would be lost.
void WickeryManager::SaveAndReport(const Letter& letter) {
    Presents::Save({this, [this, letter](const std::string& error) {
                        if (error.empty()) ReportCTA(*letter);
                        else OnReportActionFailed(SourceOf(*letter), "the game can't be saved: " + error);
                    }});
}
void WickeryManager::ReportCTA(const WickeryMessageDef& letter) {
    ReportAction(letter, [](const std::string& type) { return type != "OPEN" && type != "IMPRESSION"; });
}

#include "publisher/wickery.h"
#include <algorithm>
#include <set>
#include "core/addresses.h"
#include "core/game_time.h"
#include "core/internet_monitor.h"
#include "core/lessons.h"
#include "core/settings.h"
#include "engine/base/json.h"
#include "engine/scene/tween.h"
#include "engine/system/json_text.h"
#include "live/presents.h"
#include "publisher/start_steps.h"
#include "publisher/wickery_service.h"

using KVOSDK::Wickery;

namespace {
const InRecords<WickerySaveComponent> registered("WickerySaveComponent");
constexpr double kDay = 86'400;

std::int64_t Now() { return DateTimeExtension::ConvertToUnixTime(DateTimeExtension::GetCurrentTime()); }

// News go a day after they were read.
bool IsReadAndOld(const WickeryMessageDef& letter) {
    return letter.ActionType == WickeryActionType::Info && letter.State == WickeryMessageState::Viewed &&
           DateTimeExtension::GetTime(DateTime::OfUnix(letter.ViewedTimestamp)).Seconds() > kDay;
}
bool IsForThisVersion(const WickeryMessageDef& letter) {
    const auto& versions = letter.TargetVersions;
    return versions.empty() || std::ranges::find(versions, QvVersion::Get().ProductionVersion()) != versions.end();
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
        WickeryService::SetManager(New<WickeryManager>());
        WickeryService::Current()->Init();
    }
    Complete();
}

void WickeryManager::Init() {
    Native::Receive(Wickery::kReceiver, Wickery::kReceived, {this, &WickeryManager::OnMessagesReceived});
    Native::Receive(Wickery::kReceiver, Wickery::kFailed, {this, &WickeryManager::OnMessageRequestFailed});
    Native::Receive(Wickery::kReceiver, Wickery::kReported, {this, [](const std::string&) {}});
    Native::Receive(Wickery::kReceiver, Wickery::kNotReported, {this, &WickeryManager::OnReportActionFailed});
    if (const auto save = Saved<WickerySaveComponent>())
        for (const auto& item : save->Items) from_save_.emplace(item.Id, item);
    AllowRefresh = true;
    Tween(this).Call([this] { RequestMessages(); }).Wait(REFRESH_INTERVAL).Loop();
}

void WickeryManager::RequestMessages() {
    if (!AllowRefresh) return;
    last_request_ = DateTimeExtension::GetCurrentTime();
    const auto internet = InternetMonitorService::Current();
    internet_.Stop();
    if (internet && !internet->IsInternetAvailable()) {
        internet_ = internet->OnStateChange.Connect(this, [this] { RequestMessages(); });
        return;
    }
    try {
        Wickery::requestMessages();
    } catch (const NativeError& error) { OnMessageRequestFailed(error.what()); }
}
void WickeryManager::RestoredFromBackground() {
    if (DateTimeExtension::GetTime(last_request_).Seconds() > REFRESH_INTERVAL) RequestMessages();
}

void WickeryManager::OnMessageRequestFailed(const std::string& error) {
    LogBook::Info("No letters: " + error);
    OnRequestMessageComplete(false);
}
void WickeryManager::OnMessagesReceived(const std::string& json) {
    const auto letters = JsonText::Parse(json);
    if (!letters || !letters->is_array() || !std::ranges::all_of(*letters, [](auto& one) { return one.is_object(); }))
        return OnMessageRequestFailed(letters ? "that is no list of them" : letters.error());
    if (AllowRefresh) RevalidateMessages(*letters);
    OnRequestMessageComplete(true);
}

void WickeryManager::RevalidateMessages(const Json& incoming) {
    std::set<std::string> received;
    for (const auto& message : incoming) {
        const std::string id = Loose::Text(Loose::Member(message, "id"));
        if (!received.insert(id).second) continue;
        if (auto letter = WickeryMessageDef::Create(message)) TakeUp(*letter);
        else LogBook::Info("The letter " + id + " can't be shown: " + letter.error());
    }
    for (auto one = messages_.begin(); one != messages_.end();)
        one = received.contains(one->first) ? one + 1 : messages_.erase(one);
    from_save_.clear();
    if (std::exchange(untold_, false))
        for (const auto& [id, letter] : messages_)
            if (letter->State == WickeryMessageState::Consumed) inited_ ? SaveAndReport(letter) : ReportCTA(*letter);
    ConsumeOldNews();
    if (!std::exchange(inited_, true)) OnAllProvidersInited();
    OnMessagesListUpdated();
}
void WickeryManager::TakeUp(const Letter& letter) {
    const auto known = messages_.find(letter->Id);
    const auto saved = from_save_.find(letter->Id);
    letter->ReceivedTimestamp = Now();
    if (known != messages_.end()) static_cast<WickeryMessageSaveItem&>(*letter) = *known->second;
    else if (saved != from_save_.end()) static_cast<WickeryMessageSaveItem&>(*letter) = saved->second;
    messages_[letter->Id] = letter;
}
void WickeryManager::ConsumeOldNews() {
    for (const auto& [id, letter] : messages_) {
        if (!IsReadAndOld(*letter)) continue;
        letter->State = WickeryMessageState::Consumed;
        SomethingToSave();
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
    for (const auto& [id, item] : from_save_) items.push_back(item);
    return items;
}

void WickeryManager::ReportAction(const WickeryMessageDef& letter, bool (*which)(const std::string& type)) {
    const auto action = std::ranges::find_if(letter.messageActions, which, &WickeryMessageDef::Action::type);
    if (action == letter.messageActions.end()) return;
    try {
        Wickery::reportMessageAction(letter.rawjson, action->id);
    } catch (const NativeError& error) { OnReportActionFailed(error.what()); }
}
void WickeryManager::OnReportActionFailed(const std::string& error) {
    LogBook::Info("The service wasn't told about a letter: " + error);
    untold_ = true;
}
void WickeryManager::ReportImpression(const WickeryMessageDef& letter) {
    if (letter.IsUnread()) ReportAction(letter, [](const std::string& type) { return type == "IMPRESSION"; });
}
void WickeryManager::MarkViewed(WickeryMessageDef& letter) {
    if (letter.State > WickeryMessageState::New) return;
    letter.State = WickeryMessageState::Viewed;
    letter.ViewedTimestamp = Now();
    SomethingToSave();
    ReportAction(letter, [](const std::string& type) { return type == "OPEN"; });
}

std::shared_ptr<Earned> WickeryManager::Consume(WickeryMessageDef& letter) {
    if (letter.State == WickeryMessageState::Consumed) return nullptr;
    letter.State = WickeryMessageState::Consumed;
    SomethingToSave();
    auto present = Presents::Give(letter.Gift);
    SaveAndReport(Share(&letter));
    return present;
}
// The service forgets the letter when it hears of that: what it brought must be safe before.
void WickeryManager::SaveAndReport(const Letter& letter) {
    Presents::Save({this, [this, letter](const std::string& error) {
                        if (error.empty()) ReportCTA(*letter);
                        else OnReportActionFailed("it isn't saved: " + error);
                    }});
}
void WickeryManager::ReportCTA(const WickeryMessageDef& letter) {
    ReportAction(letter, [](const std::string& type) { return type != "OPEN" && type != "IMPRESSION"; });
}

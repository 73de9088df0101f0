#include "online/profile_sync.h"
#include "core/localization.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/codecs.h"
#include "engine/system/plain_text.h"
#include "monetization/pending_iaps.h"
#include "online/install_id.h"
#include "online/kept_answers.h"
#include "online/login_controller.h"
#include "profile/profile_archive.h"
#include "profile/profile_slots.h"
#include "ui/message.h"

namespace {
constexpr double kTimeout = 10, kPause = 10;  // seconds

bool HasPassed(const std::optional<DateTime>& since) {  // a clock that was set back counts, too
    return !since || std::abs((DeviceClock::UtcNow() - *since).Seconds()) >= kPause;
}

// Of the island that is this player's here; another one for each question when there is none.
std::string OwnInstallId() {
    const std::string user = LoginService::Current()->UserId();
    const auto played = ProfileService::Current();
    const bool is_own = ProfileSlots::ActiveSlotId() == user && played && !played->ReadOnly();  // not given up just now
    if (is_own) return InstallId(played->CurrentProfile()->ClientID);
    if (const auto slot = ProfileSlots::GetDataMapper(user); slot && slot->IsDataExists())
        if (const auto own = ProfileSlots::Load(slot); !own.error)
            return InstallId(own.manager->CurrentProfile()->ClientID);
    return InstallId(Codecs::NewGuid());
}

std::optional<std::string> ReadCopy(const std::string& archive) try {
    auto data = ProfileZipHelper::ExtractZipFileAsRawData(archive);
    if (!data || data->bytes.empty()) return {};
    if (data->isBinary) return std::move(data->bytes);
    const auto json = JsonText::Parse(data->bytes);
    if (!json || !json->is_object()) return {};
    return Bson::Write(*json);
} catch (const std::exception& e) {
    LogBook::Warning("The copy at the server can't be read: " + std::string(e.what()));
    return {};
}
PendingProgress Failed(const BackendResponse& response, std::string key) {
    return {.Error = ProfileRequestError{response.IsConnectionError, std::move(key)}};
}
PendingProgress Other(const Json& answer) {
    const std::string data = Loose::Text(Loose::Member(answer, "data")),
                      archive = Codecs::FromBase64(data).value_or(data);
    const auto age = ReadInt(Loose::Text(Loose::Member(answer, "timestamp")));
    return {.RawData = ReadCopy(archive).value_or(archive), .Age = TimeSpan::Of(std::max(age.value_or(0), 0))};
}
bool Brings(const BackendResponse& response, const std::string& island) {
    return !island.empty() && Other(response.ResultAsJson()).RawData == island;
}

// The server has this island. What she has paid for since it was sent goes with the next one.
void ForgetUnsent(const std::string& island) {
    const auto paid = Saved<PendingIapSaveComponent>();
    if (!paid || paid->UnsentIaps.empty()) return;
    const auto sent = ReadProfile(island);
    if (!sent) return;
    const auto& there = (*sent)->GetComponent<PendingIapSaveComponent>()->UnsentIaps;
    if (std::erase_if(paid->UnsentIaps, [&](const auto& one) { return Holds(there, one); }) > 0) SomethingToSave();
}
}  // namespace

void ProfileSyncManager::SetState(ProfileSyncState state) {
    if (std::exchange(state_, state) != state) OnSyncStatusChangedEvent(state);
    if (state_ == ProfileSyncState::Loading) return;
    for (const auto& known : std::exchange(on_known_, {})) known();
}
void ProfileSyncManager::Settle(ProfileSyncState state, PendingProgress pending) {
    pending_ = std::move(pending);
    if (state == ProfileSyncState::DataAvailable) {
        KeptAnswers::Keep<std::string>(KeptAnswers::kOtherIsland, LoginService::Current()->UserId(), {});
        Preferences::Flush();
    } else if (state != ProfileSyncState::Error) {
        ForgetOther();
        taken_ = {};
    }
    std::exchange(is_late_, false) ? Ask() : SetState(state);
}

bool ProfileSyncManager::IsOtherThere() {
    constexpr double kWeek = 7 * 86'400;
    const auto login = LoginService::Current();
    return login && KeptAnswers::Find<std::string>(KeptAnswers::kOtherIsland, login->UserId(), kWeek);
}
void ProfileSyncManager::ForgetOther() {
    if (!Preferences::Has(KeptAnswers::kOtherIsland)) return;
    KeptAnswers::Drop(KeptAnswers::kOtherIsland);
    Preferences::Flush();
}

// Once more with a new token, if the device has lost hers or the server no longer knows it.
void ProfileSyncManager::Send(const BackendRequest& request, const Backend::Done& done) {
    const auto login = LoginController::Current();
    const bool may_renew = login && !login->IsInProgress();
    const auto renew = [this, login, request, done, number = request_] {
        const auto renewed = [this, request, done, number](const std::string& error) {
            if (error.empty() && number == request_) Backend::Send(request, done);
            else done(BackendResponse::Parse({}));  // no connection
        };
        login->LoginToBackend({this, renewed});
    };
    if (may_renew && !login->BackendToken()) return renew();
    Backend::Send(request, {this, [may_renew, renew, done](const BackendResponse& response) {
                                if (may_renew && response.IsNotSignedIn()) renew();
                                else done(response);
                            }});
}

void ProfileSyncManager::Check() {
    if (state_ != ProfileSyncState::Loading) Ask();
}
void ProfileSyncManager::Ask() {
    if (!LoginService::IsAnybodyIn()) return SetState(ProfileSyncState::NoData);
    asked_ = DeviceClock::UtcNow();
    const auto request = ++request_;
    SetState(ProfileSyncState::Loading);
    Send({.Endpoint = "user-progress/get", .Fields = {{"install_id", OwnInstallId()}}, .TimeOut = kTimeout},
         {this, [this, request](const BackendResponse& response) {
              if (request == request_) OnChecked(response);
          }});
}
void ProfileSyncManager::CheckAnew(Later<> on_known) {
    on_known_.push_back(std::move(on_known));
    Check();
}
void ProfileSyncManager::OnChecked(const BackendResponse& r) {
    using enum ProfileSyncState;
    const std::string status = Loose::Text(Loose::Member(r.ResultAsJson(), "status"));
    if (!r.IsOk) return Settle(Error, Failed(r, "sync.profile.error.network.error.message"));
    if (status == "ok empty") return Settle(NoData, {});
    if (status == "ok same") return Settle(Same, {});
    if (!is_late_ && Brings(r, taken_.copy)) return Upload(taken_.clientId, taken_.bson, UploadMode::InPlace);
    auto other =
        status == "ok available" ? Other(r.ResultAsJson()) : Failed(r, "sync.profile.error.wrong.server.response");
    const bool is_there = !other.Error;
    Settle(is_there ? DataAvailable : Error, std::move(other));
}

void ProfileSyncManager::Upload(const std::string& clientId, std::string bson, UploadMode mode,
                                Later<UploadStatus> on_complete) {
    if (!LoginService::IsAnybodyIn()) return on_complete(UploadStatus::Cancelled);
    if (mode == UploadMode::WhenDue) {
        if (state_ == ProfileSyncState::DataAvailable || uploads_ > 0 || !HasPassed(was_due_))
            return on_complete(UploadStatus::Cancelled);
        was_due_ = DeviceClock::UtcNow();
    }
    if (clientId == taken_.clientId) taken_.bson = bson;
    auto archive = ProfileZipHelper::Archive({bson, true});
    ++uploads_;
    const auto request = ++request_;
    SetState(ProfileSyncState::Loading);
    const bool replaces = mode == UploadMode::InPlace;
    const auto answered = [=, this](const BackendResponse& response) {
        --uploads_;
        if (request != request_) return on_complete(UploadStatus::Cancelled);
        if (!replaces && !is_late_ && Brings(response, taken_.copy))
            return Upload(clientId, bson, UploadMode::InPlace, on_complete);
        const auto status = OnUploaded(response);
        if (status == UploadStatus::Ok) ForgetUnsent(bson);
        on_complete(status);
    };
    const BackendRequest island{.Endpoint = "user-progress/set",
                                .Fields = {{"install_id", InstallId(clientId)}, {"force", replaces ? "true" : "false"}},
                                .RawData = std::move(archive),
                                .TimeOut = kTimeout};
    if (replaces) Backend::Send(island, {this, answered});  // once: later there may be one that she hasn't seen
    else Send(island, {this, answered});
}
ProfileSyncManager::UploadStatus ProfileSyncManager::OnUploaded(const BackendResponse& r) {
    using enum ProfileSyncState;
    const std::string status = Loose::Text(Loose::Member(r.ResultAsJson(), "status"));
    if (!r.IsOk) {
        was_due_.reset();  // and still is
        Settle(Error, Failed(r, "sync.network.error.message"));
        return UploadStatus::Fail;
    }
    if (status == "ok created" || status == "ok updated") {
        Settle(NoData, {});
        return UploadStatus::Ok;
    }
    auto other = status == "conflict" ? Other(r.ResultAsJson()) : Failed(r, "sync.error.wrong.server.response");
    const bool is_there = !other.Error;
    Settle(is_there ? DataAvailable : Error, std::move(other));
    return is_there ? UploadStatus::Conflict : UploadStatus::Fail;
}

void ProfileSyncManager::OnLogin() {
    OnLogout();
    Check();
}
void ProfileSyncManager::OnGoToForeground() {
    using enum ProfileSyncState;
    const bool is_open = state_ == DataAvailable || state_ == Error;  // and the question may have closed just now
    if (!is_open && !HasPassed(asked_)) return;
    if (state_ == Loading) is_late_ = true;  // it was asked before she left, perhaps hours ago
    else Ask();
}
void ProfileSyncManager::OnLogout() {
    ++request_;  // answers that are still to come are another player's
    on_known_.clear();
    is_late_ = false;
    Settle(ProfileSyncState::Unknown, {});
}

void ProfileSyncManager::ShowMessageForLastError(std::string_view out_of_reach) const {
    const auto text = [](std::string_view key) { return LocalizationService::Get(key, key); };
    const bool known = pending_.Error && !pending_.Error->IsConnectionError;
    Message{.Title = text("cloud.button.error.title"),
            .Text = text(known ? pending_.Error->LocalizedErrorKey : out_of_reach),
            .OnAccept = Message::Nothing()}
        .Show();
}

#include "online/profile_sync.h"
#include "core/localization.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/codecs.h"
#include "engine/system/plain_text.h"
#include "monetization/pending_iaps.h"
#include "online/install_id.h"
#include "online/login_controller.h"
#include "online/response_cache.h"
#include "profile/profile_archive.h"
#include "profile/profile_slots.h"
#include "ui/message.h"

namespace {
constexpr double kTimeout = 10, kPause = 10;  // In seconds.

// True if `since` is empty or at least kPause ago, or if the clock was set back.
bool HasPassed(const std::optional<DateTime>& since) {
    return !since || std::abs((DeviceClock::UtcNow() - *since).Seconds()) >= kPause;
}

// The install id of the account's save on this device. If there is none, a new random id, which matches no save on the
// server.
std::string OwnInstallId() {
    const std::string user = LoginService::Current()->UserId();
    const auto played = ProfileService::Current();
    // A read-only profile doesn't count: the player may have just given up this save.
    const bool is_own = ProfileSlots::ActiveSlotId() == user && played && !played->ReadOnly();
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
    LogBook::Warning("The save on the server can't be read: " + std::string(e.what()));
    return {};
}
PendingProgress Failed(const BackendResponse& response, std::string key) {
    return {.Error = ProfileRequestError{response.IsConnectionError, std::move(key)}};
}
PendingProgress Other(const Json& answer) {
    const std::string data = LooseJson::Text(LooseJson::Member(answer, "data")),
                      archive = Codecs::FromBase64(data).value_or(data);
    const auto age = ReadInt(LooseJson::Text(LooseJson::Member(answer, "timestamp")));
    return {.RawData = ReadCopy(archive).value_or(archive), .Age = TimeSpan::Of(std::max(age.value_or(0), 0))};
}
bool Brings(const BackendResponse& response, const std::string& save) {
    return !save.empty() && Other(response.ResultAsJson()).RawData == save;
}

// Call when the server has received this save. Removes its purchases from the list of unsent ones; purchases made since
// then stay in the list for the next upload.
void ForgetUnsent(const std::string& save) {
    const auto paid = Saved<PendingIapSaveComponent>();
    if (!paid || paid->UnsentIaps.empty()) return;
    const auto sent = ReadProfile(save);
    if (!sent) return;
    const auto& there = (*sent)->GetComponent<PendingIapSaveComponent>()->UnsentIaps;
    if (std::erase_if(paid->UnsentIaps, [&](const auto& one) { return Holds(there, one); }) > 0) MarkUnsaved();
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
        ResponseCache::Keep<std::string>(ResponseCache::kOtherSave, LoginService::Current()->UserId(), {});
        Preferences::Flush();
    } else if (state != ProfileSyncState::Error) {
        ForgetOtherSave();
        taken_ = {};
    }
    std::exchange(must_check_again_, false) ? Ask() : SetState(state);
}

bool ProfileSyncManager::HasOtherSave() {
    constexpr double kWeek = 7 * 86'400;
    const auto login = LoginService::Current();
    return login && ResponseCache::Find<std::string>(ResponseCache::kOtherSave, login->UserId(), kWeek);
}
void ProfileSyncManager::ForgetOtherSave() {
    if (!Preferences::Has(ResponseCache::kOtherSave)) return;
    ResponseCache::Drop(ResponseCache::kOtherSave);
    Preferences::Flush();
}

// Requests a new access token if the device has none. If the server rejects the token, requests a new one and sends the
// request again.
void ProfileSyncManager::Send(const BackendRequest& request, const Backend::Done& done) {
    const auto login = LoginController::Current();
    const bool may_renew = login && !login->IsInProgress();
    const auto renew = [this, login, request, done, number = request_] {
        const auto renewed = [this, request, done, number](const std::string& error) {
            if (error.empty() && number == request_) Backend::Send(request, done);
            else done(BackendResponse::Parse({}));  // Reports a connection error.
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
    if (!LoginService::IsLoggedIn()) return SetState(ProfileSyncState::NoData);
    last_check_ = DeviceClock::UtcNow();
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
    const std::string status = LooseJson::Text(LooseJson::Member(r.ResultAsJson(), "status"));
    if (!r.IsOk) return Settle(Error, Failed(r, "sync.profile.error.network.error.message"));
    if (status == "ok empty") return Settle(NoData, {});
    if (status == "ok same") return Settle(Same, {});
    if (!must_check_again_ && Brings(r, taken_.copy))
        return Upload(taken_.clientId, taken_.bson, UploadMode::Overwrite);
    auto other =
        status == "ok available" ? Other(r.ResultAsJson()) : Failed(r, "sync.profile.error.wrong.server.response");
    const bool is_there = !other.Error;
    Settle(is_there ? DataAvailable : Error, std::move(other));
}

void ProfileSyncManager::Upload(const std::string& clientId, std::string bson, UploadMode mode,
                                Later<UploadStatus> on_complete) {
    if (!LoginService::IsLoggedIn()) return on_complete(UploadStatus::Cancelled);
    if (mode == UploadMode::WhenDue) {
        if (state_ == ProfileSyncState::DataAvailable || running_uploads_ > 0 || !HasPassed(last_due_upload_))
            return on_complete(UploadStatus::Cancelled);
        last_due_upload_ = DeviceClock::UtcNow();
    }
    if (clientId == taken_.clientId) taken_.bson = bson;
    auto archive = ProfileZipHelper::Archive({bson, true});
    ++running_uploads_;
    const auto request = ++request_;
    SetState(ProfileSyncState::Loading);
    const bool replaces = mode == UploadMode::Overwrite;
    const auto answered = [=, this](const BackendResponse& response) {
        --running_uploads_;
        if (request != request_) return on_complete(UploadStatus::Cancelled);
        if (!replaces && !must_check_again_ && Brings(response, taken_.copy))
            return Upload(clientId, bson, UploadMode::Overwrite, on_complete);
        const auto status = OnUploaded(response);
        if (status == UploadStatus::Ok) ForgetUnsent(bson);
        on_complete(status);
    };
    const BackendRequest upload{.Endpoint = "user-progress/set",
                                .Fields = {{"install_id", InstallId(clientId)}, {"force", replaces ? "true" : "false"}},
                                .RawData = std::move(archive),
                                .TimeOut = kTimeout};
    // If the upload replaces the server's save, don't repeat it with a new access token: by then, the server may have a
    // save that the player hasn't seen.
    if (replaces) Backend::Send(upload, {this, answered});
    else Send(upload, {this, answered});
}
ProfileSyncManager::UploadStatus ProfileSyncManager::OnUploaded(const BackendResponse& r) {
    using enum ProfileSyncState;
    const std::string status = LooseJson::Text(LooseJson::Member(r.ResultAsJson(), "status"));
    if (!r.IsOk) {
        last_due_upload_.reset();  // Don't let the next upload wait for kPause.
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
    // If the server has another save, or the last request failed, always check again: the window to choose a save may
    // just have closed by itself.
    const bool is_open = state_ == DataAvailable || state_ == Error;
    if (!is_open && !HasPassed(last_check_)) return;
    // If a request is running, it was sent before the player left, perhaps hours ago: check again after its response.
    if (state_ == Loading) must_check_again_ = true;
    else Ask();
}
void ProfileSyncManager::OnLogout() {
    ++request_;  // Responses that are still to come belong to the previous player.
    on_known_.clear();
    must_check_again_ = false;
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

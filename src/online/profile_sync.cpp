#include "online/profile_sync.h"
#include "core/localization.h"
#include "core/login.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/codecs.h"
#include "engine/system/plain_text.h"
#include "online/install_id.h"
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
    if (ProfileSlots::ActiveSlotId() == user && ProfileService::Current())
        return InstallId(ProfileService::Current()->CurrentProfile()->ClientID);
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
    return {.Error = ProfileRequestError{response.IsConnectionError, std::move(key), response.IsNotSignedIn()}};
}
PendingProgress Other(const Json& answer) {
    const std::string data = Loose::Text(Loose::Member(answer, "data")),
                      archive = Codecs::FromBase64(data).value_or(data);
    const auto age = ReadInt(Loose::Text(Loose::Member(answer, "timestamp")));
    return {.RawData = ReadCopy(archive).value_or(archive), .Age = TimeSpan::Of(std::max(age.value_or(0), 0))};
}
}  // namespace

void ProfileSyncManager::SetState(ProfileSyncState state) {
    if (std::exchange(state_, state) != state) OnSyncStatusChangedEvent(state);
    if (state_ == ProfileSyncState::Loading) return;
    for (const auto& known : std::exchange(on_known_, {})) known();
}
void ProfileSyncManager::Settle(ProfileSyncState state, PendingProgress pending, bool local_valid) {
    pending_ = std::move(pending);
    local_valid_ = local_valid;
    SetState(state);
}

void ProfileSyncManager::Check() {
    if (!LoginService::IsAnybodyIn()) return SetState(ProfileSyncState::NoData);
    if (checked_ || state_ == ProfileSyncState::Loading) return;
    if (state_ != ProfileSyncState::Error && !HasPassed(downloaded_)) return;
    downloaded_ = DeviceClock::UtcNow();
    const auto request = ++request_;
    SetState(ProfileSyncState::Loading);
    Backend::Send({.Endpoint = "user-progress/get", .Fields = {{"install_id", OwnInstallId()}}, .TimeOut = kTimeout},
                  {this, [this, request](const BackendResponse& response) {
                       if (request == request_) OnChecked(response);
                   }});
}
void ProfileSyncManager::CheckAnew(Later<> on_known) {
    on_known_.push_back(std::move(on_known));
    OnAutoRetry();
}
void ProfileSyncManager::OnChecked(const BackendResponse& r) {
    using enum ProfileSyncState;
    const std::string status = Loose::Text(Loose::Member(r.ResultAsJson(), "status"));
    checked_ = r.IsOk;
    if (!r.IsOk) return Settle(Error, Failed(r, "sync.profile.error.network.error.message"), local_valid_);
    if (status == "ok empty") return Settle(NoData, {}, true);
    if (status == "ok same") return Settle(Same, {}, true);
    auto other =
        status == "ok available" ? Other(r.ResultAsJson()) : Failed(r, "sync.profile.error.wrong.server.response");
    checked_ = !other.Error;
    Settle(checked_ ? DataAvailable : Error, std::move(other), false);
}

void ProfileSyncManager::Upload(const std::string& clientId, std::string bson, UploadMode mode,
                                Later<UploadStatus> on_complete) {
    if (!LoginService::IsAnybodyIn()) return on_complete(UploadStatus::Cancelled);
    if (mode == UploadMode::WhenDue) {
        if (!checked_) Check();
        if (!checked_ || !local_valid_ || uploads_ > 0 || !HasPassed(uploaded_))
            return on_complete(UploadStatus::Cancelled);
    }
    auto archive = ProfileZipHelper::Archive({std::move(bson), true});
    uploaded_ = DeviceClock::UtcNow();
    ++uploads_;
    const auto request = ++request_;
    SetState(ProfileSyncState::Loading);
    const auto answered = [this, request, on_complete](const BackendResponse& response) {
        --uploads_;
        on_complete(request == request_ ? OnUploaded(response) : UploadStatus::Cancelled);
    };
    Backend::Send(
        {.Endpoint = "user-progress/set",
         .Fields = {{"install_id", InstallId(clientId)}, {"force", mode == UploadMode::InPlace ? "true" : "false"}},
         .RawData = std::move(archive),
         .TimeOut = kTimeout},
        {this, answered});
}
ProfileSyncManager::UploadStatus ProfileSyncManager::OnUploaded(const BackendResponse& r) {
    using enum ProfileSyncState;
    const std::string status = Loose::Text(Loose::Member(r.ResultAsJson(), "status"));
    // What stands there now isn't known after a failure: it is asked again before the next upload.
    checked_ = r.IsOk;
    if (!r.IsOk) {
        Settle(Error, Failed(r, "sync.network.error.message"), false);
        return UploadStatus::Fail;
    }
    if (status == "ok created" || status == "ok updated") {
        Settle(NoData, {}, true);
        return UploadStatus::Ok;
    }
    auto other = status == "conflict" ? Other(r.ResultAsJson()) : Failed(r, "sync.error.wrong.server.response");
    checked_ = !other.Error;
    Settle(checked_ ? DataAvailable : Error, std::move(other), false);
    return checked_ ? UploadStatus::Conflict : UploadStatus::Fail;
}

void ProfileSyncManager::OnLogin() {
    OnLogout();
    Check();
}
void ProfileSyncManager::OnAutoRetry() {
    downloaded_.reset();
    checked_ = false;
    Check();
}
void ProfileSyncManager::OnGoToForeground() {
    const bool is_asked = state_ == ProfileSyncState::DataAvailable;  // and the question may have closed just now
    if (!is_asked && !HasPassed(came_back_)) return;
    came_back_ = DeviceClock::UtcNow();
    if (uploads_ > 0) return;  // its answer tells the same
    checked_ = local_valid_ = false;
    Check();
}
void ProfileSyncManager::OnLogout() {
    ++request_;  // answers that are still to come are another player's
    on_known_.clear();
    downloaded_.reset();
    checked_ = false;
    Settle(ProfileSyncState::Unknown, {}, false);
}

void ProfileSyncManager::ShowMessageForLastError(std::string_view out_of_reach) const {
    const auto text = [](std::string_view key) { return LocalizationService::Get(key, key); };
    const bool known = pending_.Error && !pending_.Error->IsConnectionError;
    Message{.Title = text("cloud.button.error.title"),
            .Text = text(known ? pending_.Error->LocalizedErrorKey : out_of_reach),
            .OnAccept = Message::Nothing()}
        .Show();
}

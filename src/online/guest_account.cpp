#include "online/guest_account.h"
#include "board/pending_changes.h"
#include "bridge/facades.h"
#include "core/login.h"
#include "engine/base/json.h"
#include "engine/scene/tween.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"
#include "online/backend.h"
#include "online/install_id.h"
#include "profile/profile_archive.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "ui/safe_queue.h"

namespace {
constexpr std::string_view BACKEND_IS_LOGGED_IN = "BACKEND_IS_LOGGED_IN", BACKEND_USER_ID = "BACKEND_USER_ID",
                           BACKEND_TOKEN = "BACKEND_TOKEN", BACKEND_SUPPORT_ID = "BACKEND_SUPPORT_ID";
}  // namespace

std::optional<GuestSocialUtils::GuestSessionUser> GuestSocialUtils::Current() {
    const auto token = Preferences::Secret(BACKEND_TOKEN);
    if (!Preferences::Bool(BACKEND_IS_LOGGED_IN) || !token) return {};
    return GuestSessionUser{Preferences::Text(BACKEND_USER_ID, ""), *token, Preferences::Text(BACKEND_SUPPORT_ID, "")};
}
void GuestSocialUtils::Logout() {
    for (const auto key : {BACKEND_IS_LOGGED_IN, BACKEND_USER_ID, BACKEND_TOKEN, BACKEND_SUPPORT_ID})
        Preferences::Delete(key);
}

void GuestSocialUtils::LogIn(const std::string& installId, Later<> on_done) {
    is_request_in_progress_ = true;
    const auto answered = [this, installId, on_done](const BackendResponse& r) {
        is_request_in_progress_ = false;
        const std::string token = LooseJson::Text(LooseJson::Member(r.ResultAsJson(), "backendToken"));
        if (!r.IsOk || token.empty()) {
            Logout();
            return End();
        }
        const std::string support = LooseJson::Text(LooseJson::Member(r.ResultAsJson(), "supportId"));
        Preferences::SetSecret(BACKEND_TOKEN, token);
        Preferences::Set(BACKEND_SUPPORT_ID, support);
        Preferences::Set(BACKEND_USER_ID, installId);
        Preferences::Set(BACKEND_IS_LOGGED_IN, true);
        if (const auto id = ReadLong(support)) Guarded([&] { KVOSDK::kvoManager::setUserID(*id); });
        on_done();
    };
    Backend::Send(
        {.Endpoint = "user/create-or-update",
         .Fields = {{"user_id", installId}, {"name", "Guest_" + Native::Side().Facts().model}, {"is_guest", "true"}},
         .TimeOut = 10},
        {this, answered});
}

void GuestSocialUtils::SignUp(const std::string& clientId) {
    if (!is_request_in_progress_) LogIn(InstallId(clientId), {});
}
void GuestSocialUtils::End() {
    for (const auto& done : std::exchange(on_done_, {})) done();
}

void GuestSocialUtils::ArchiveAndSend(const std::string& clientId, std::string bson, Later<> on_done) {
    if (on_done) on_done_.push_back(std::move(on_done));
    if (is_request_in_progress_) return;
    const auto guest = Current();
    if (!guest)
        return LogIn(InstallId(clientId),
                     {this, [this, clientId, bson] { Current() ? ArchiveAndSend(clientId, bson) : End(); }});
    auto archive = ProfileZipHelper::Archive({std::move(bson), true});
    is_request_in_progress_ = true;
    Backend::Send({.Endpoint = "user-progress/set",
                   .Fields = {{"install_id", InstallId(clientId)}, {"force", "true"}},
                   .RawData = std::move(archive),
                   .Headers = {{"X-User-Id", guest->UserId}, {"X-User-Token", guest->BackendToken}},
                   .TimeOut = 10},
                  {this, [this](const BackendResponse& response) {
                       is_request_in_progress_ = false;
                       if (response.IsNotSignedIn()) Logout();  // The next upload creates a new account.
                       End();
                   }});
}

void GuestAccountComponent::OnRegisterEntity(ECSEntity&) {
    if (Backend::HasAddress()) Ask();
}
void GuestAccountComponent::Ask() {
    if (LoginService::IsLoggedIn() || GuestSocialUtils::Current()) return;
    const auto send = [this] {
        PendingChanges::Finish();
        const auto sent = [this] {
            if (!GuestSocialUtils::Current()) guest_->SignUp(ProfileService::Current()->CurrentProfile()->ClientID);
        };
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::SafeUpload, {this, sent});
        Tween(this).RealTime().Wait(RETRY_DELAY).Call([this] { Ask(); });
    };
    DefaultSafeQueueBuilder::BuildAndRun("GuestAccount", SafeQueuePriority::DEFAULT, true, {this, send});
}

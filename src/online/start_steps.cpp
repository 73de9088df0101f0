#include "online/start_steps.h"
#include "engine/base/holds.h"
#include "engine/scene/tween.h"
#include "online/account_saves.h"
#include "online/guest_account.h"
#include "online/install_id.h"
#include "online/requests_delivery.h"
#include "profile/profile_archive.h"
#include "profile/profile_slots.h"

namespace {
// Uploads saves to the server. During a sign-in, nothing is uploaded: the loaded save is still the guest's, not the
// account's.
class ProfileCloud : public IProfileCloud {
public:
    void Upload(std::string clientId, std::string bson, bool force, Later<std::string> on_done) override {
        using enum ProfileSyncManager::UploadMode;
        const auto done = Always{[on_done] { on_done(""); }};
        if (!LoginService::IsLoggedIn()) guest_->ArchiveAndSend(clientId, std::move(bson), done);
        else if (AccountSaves::IsAccountSavePlayed())
            ProfileSyncService::Current()->Upload(clientId, std::move(bson), force ? Now : WhenDue, done);
        else on_done("");
    }

private:
    std::shared_ptr<GuestSocialUtils> guest_ = New<GuestSocialUtils>();
};

class GiftClaims : public IRequestsDelivery {
public:
    bool TryAddRequestToQueue(const RequestsDeliveryDef& request, const Queue& queue) override {
        return !Holds(queue, request.RequestData, &RequestsDeliveryDef::RequestData);
    }
    void PerformRequest(const RequestsDeliveryDef& request, Later<bool> on_complete) override {
        SocialService::Current()->GiftConsumeAsync(
            {request.RequestData}, {this, [on_complete](const GiftConsumeResponse& r) { on_complete(r.IsOk()); }});
    }
};

class TarnwickProfileSnapshotManager : public IProfileSnapshotManager {
public:
    void UploadSnapshot(std::string bson, const std::string& clientId, int profileVersion, int systemVersion) override {
        using Text = std::optional<std::string>;
        const auto login = LoginService::Current();
        const auto guest = GuestSocialUtils::Current();
        const bool known = login && login->IsLoggedIn();
        if (!known && !guest) return;
        Backend::Send({.Endpoint = "snapshot/set",
                       .Fields = {{"install_id", InstallId(clientId)},
                                  {"profile_version", std::to_string(profileVersion)},
                                  {"system_version", std::to_string(systemVersion)},
                                  {"user_id", known ? login->UserId() : guest->UserId},
                                  {"support_id", known ? login->SupportId() : guest->SupportId},
                                  {"user_token", known ? login->BackendToken() : Text(guest->BackendToken)}},
                       .RawData = ProfileZipHelper::Archive({std::move(bson), true})},
                      {});
    }
};
}  // namespace

void SocialServiceInitComponent::Execute() {
    if (!Backend::HasAddress() || !QuorController::IsAvailable()) return Complete();
    LoginService::SetManager(New<LoginController>());
    AccountSavesService::SetManager(New<AccountSaves>(LoginController::Current()));
    SocialService::SetManager(New<SocialManager>());
    RequestsDeliveryService::SetManager(New<RequestsDeliveryManager>());
    RequestsDeliveryService::Current()->RegisterTransport(RequestsDeliveryIds::ClaimGift, New<GiftClaims>());
    AskDevice(0);
}
void SocialServiceInitComponent::AskDevice(double waited) {
    constexpr double kPause = 0.15;
    const bool guest = ProfileSlots::ActiveSlotId() == ProfileSlots::DEFAULT_SLOT_ID;
    if (!QuorController::IsInitialized() && !(guest && waited > kPatience)) {
        Tween(this).RealTime().Wait(kPause).Call([this, waited] { AskDevice(waited + kPause); });
        return;
    }
    AccountSavesService::Current()->RepairInterrupted();
    Complete();
}

void SnapshotServiceInitComponent::Execute() {
    if (Backend::HasAddress()) ProfileSnapshotService::SetManager(New<TarnwickProfileSnapshotManager>());
    Complete();
}
void SyncServiceInitComponent::Execute() {
    if (Backend::HasAddress()) {
        ProfileSyncService::SetManager(New<ProfileSyncManager>());
        ProfileCloudService::SetManager(New<ProfileCloud>());
        if (const auto saves = AccountSavesService::Current()) saves->NoteLastPlayed();
        ProfileSyncService::Current()->Check();
    }
    Complete();
}

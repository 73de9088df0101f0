#include "online/account_saves.h"
#include "board/pending_changes.h"
#include "core/analytics.h"
#include "core/async_init.h"
#include "core/currency.h"
#include "core/internet_monitor.h"
#include "core/localization.h"
#include "core/queue.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"
#include "engine/system/codecs.h"
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"
#include "engine/ui/touch.h"
#include "fields/travel.h"
#include "monetization/buyers.h"
#include "online/forced_sync.h"
#include "online/purchase_transfer.h"
#include "online/social_save.h"
#include "profile/profile_slots.h"
#include "profile/saved_part.h"
#include "profile/user_purchases.h"
#include "ui/message.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "ui/waiting.h"

namespace {
constexpr auto kGuest = ProfileSlots::DEFAULT_SLOT_ID;
// In seconds. After a shorter break, the player counts as still playing.
constexpr int kMoment = 60;
// Preference: set until the player has been told that they were signed out.
constexpr auto kSignedOutMeanwhile = "SIGNED_OUT_MEANWHILE";
// For errors after which the game doesn't retry by itself: asks the player to try again.
constexpr std::string_view kTryAgain = "common.network.error.message";
using enum SaveWindowSlotType;

std::string Text(std::string_view key) { return LocalizationService::Get(key, key); }

std::int64_t LastSaved(const ProfileManager& manager) {  // In Unix seconds.
    return ReadLong(manager.CurrentProfile()->Timestamp).value_or(DeviceClock::Unix());
}
TimeSpan Since(std::int64_t time) {
    return TimeSpan::Of(static_cast<double>(std::max<std::int64_t>(DeviceClock::Unix() - time, 0)));
}
bool IsDamaged(const ProfileError& error) {
    return error.ErrorCode != ProfileError::Code::Internal &&
           error.ErrorCode != ProfileError::Code::ClientUpdateRequired;
}

std::string DeviceOf(const std::string& copy) {
    return ProfileSlots::Load(std::make_shared<BsonStringDataMapper>(copy)).manager->CurrentProfile()->ClientID;
}
bool HasSave(const std::string& user) {
    const auto slot = ProfileSlots::GetDataMapper(user);
    return slot && slot->IsDataExists();
}

Message SignedOut() {
    return {.Title = Text("dialog.logout.hint.title"),
            .Text = Text("dialog.logout.hint.message"),
            .OnAccept = Message::Nothing()};
}
void ReportGift() { AnalyticsService::Current()->SendPurchase("screen_login", "login", {}, LoginReward()); }

// Adds the sign-in reward to the guest's last save, unless the player has the reward already. Needed while a lesson has
// put saving on hold, as a reward given on the island would not be saved. Writes the guest's slot, too, so that the
// reward isn't lost if the game ends during the sign-in.
Done AddRewardToSave(ProfileManager& manager) {
    const auto profile = manager.CurrentProfile();
    if (std::exchange(profile->GetComponent<SocialSaveComponent>()->LoginRewardObtained, true)) return {};
    for (const auto& [currency, amount] : LoginReward()) profile->GetStorageItem(currency).Amount += amount;
    auto saved = manager.SaveNow();
    if (saved) ReportGift();
    return saved;
}
}  // namespace

AccountSaves::AccountSaves(Handle<LoginController> login) : login_(login) {
    login->OnSignedIn.Connect(this, &AccountSaves::OnSignedIn);
    login->OnSignedOut.Connect(this, &AccountSaves::OnSignedOut);
    Application::OnPause.Connect(this, [this](bool paused) {
        if (!paused) NoteLastPlayed();
    });
    Touch::OnDown.Connect(this, &AccountSaves::OnTouched);
}

bool AccountSaves::IsAccountSavePlayed() {
    return LoginService::IsLoggedIn() && ProfileSlots::ActiveSlotId() == LoginService::Current()->UserId();
}
Done AccountSaves::SavePlayed() {
    PendingChanges::Finish();
    const auto played = ProfileService::Current();
    return played && !played->ReadOnly() ? played->SaveNow() : Done();
}

// If the player is signed in, but the account's slot isn't the active one, the game ended during a sign-in: signs the
// player out. Also records whether the device has signed the player out since the last run, for TellSignedOut().
void AccountSaves::RepairInterrupted() {
    const std::string slot = ProfileSlots::ActiveSlotId();
    if (login_->IsInProgress()) ProfileSlots::SetActiveSlotId(kGuest);
    if (!IsAccountSavePlayed() && slot != kGuest && !ProfileSlots::IsDeveloperSlot(slot))
        Preferences::Set(kSignedOutMeanwhile, true);
    if (login_->IsLoggedIn() && !IsAccountSavePlayed()) login_->SignOut();
    else login_->Finish();
}

void AccountSaves::OnSignedIn() {
    const auto sync = ProfileSyncService::Current();
    state_changed_ = sync->OnSyncStatusChangedEvent.Connect(this, &AccountSaves::ProcessSyncStatus);
    sync->OnLogin();
}
void AccountSaves::ProcessSyncStatus(ProfileSyncState state) {
    using enum ProfileSyncState;
    if (state == Loading || state == Unknown) return;
    state_changed_.Stop();
    if (!login_->IsLoggedIn()) {
        login_->SignOut();
        Waiting::Hide();
        return Message::TellNoInternet();
    }
    if (state == Error) {
        login_->SignOut();
        Waiting::Hide();
        Message{.Title = Text("common.message.no.internet.title"),
                .Text = Text("sync.error.after.successful.login.message"),
                .OnAccept = Message::Nothing()}
            .Show();
    } else if (state == DataAvailable || HasSave(login_->UserId())) Offer(Occasion::LogIn);
    else MoveIn();
}

// Call if the account has no save yet. Gives the guest's save to the account, and the sign-in reward to the player.
void AccountSaves::MoveIn() {
    const auto move = [this] {
        auto slot = Load(Guest);
        if (!slot) return Tell(slot.error(), Occasion::LogIn);
        if (const auto saved = AddRewardToSave(*slot->Profile); !saved) return Tell(saved.error(), Occasion::LogIn);
        asked_ = {};  // Otherwise, purchases could come from the save of the previous account.
        SwitchProfileSlot(*slot, Occasion::LogIn, ProfileSyncManager::UploadMode::Now);
    };
    const auto save = Saved<SocialSaveComponent>();
    if (!save || save->LoginRewardObtained || ProfileService::Current()->ReadOnly()) return move();
    save->LoginRewardObtained = true;
    const auto gift = CurrencyHelper::Grant(LoginReward());
    ReportGift();
    gift->Fly(Application::Size() * 0.5, {this, move});
}

void AccountSaves::NoteLastPlayed() {
    visit_start_ = last_played_ = DeviceClock::Unix();
    if (const auto played = ProfileService::Current())
        last_played_ = ReadLong(played->CurrentProfile()->Timestamp).value_or(visit_start_);
    // The last save may be later than the last touch: the game also saves while the player is away.
    if (touched_ > 0) last_played_ = std::min(last_played_, touched_);
}
bool AccountSaves::IsAway() const {
    constexpr double kAwayAfter = 120;  // In seconds.
    return Since(std::max(touched_, visit_start_)).Seconds() >= kAwayAfter;
}
// If the player touches the game after a break, checks the server: they may have played on another device meanwhile.
void AccountSaves::OnTouched() {
    // Touches while the player chooses a save don't count as playing.
    const bool was_away = IsAway(), plays = !login_->IsChoosing();
    const auto now = DeviceClock::Unix(), before = plays ? std::exchange(touched_, now) : touched_;
    if (!was_away) return;
    if (before > visit_start_) last_played_ = before;
    visit_start_ = now;
    if (const auto sync = ProfileSyncService::Current(); sync && plays) sync->OnGoToForeground();
}
// Time since the player last played the loaded save; null if they are playing now. During the first minute of a visit,
// the end of the previous visit counts. The time of the last save can't be used, as the game also saves by itself.
std::optional<TimeSpan> AccountSaves::AgeOfPlayed() const {
    const bool is_new_here = Since(visit_start_).Seconds() < kMoment;
    const auto age = Since(last_played_);
    return is_new_here && age.Seconds() >= kMoment ? std::optional(age) : std::nullopt;
}

tl::expected<SaveSlot, ProfileError> AccountSaves::Load(SaveWindowSlotType type) {
    SaveSlot slot{.SlotType = type};
    const std::string id = type == Guest ? std::string(kGuest) : login_->UserId();
    slot.IsPlayed = type != Cloud && id == ProfileSlots::ActiveSlotId();
    if (slot.IsPlayed)
        if (const auto saved = SavePlayed(); !saved)
            return tl::unexpected(ProfileError{ProfileError::Code::Internal, saved.error()});
    std::shared_ptr<IProfileDataMapper> data = ProfileSlots::GetDataMapper(id);
    const auto& copy = ProfileSyncService::Current()->Pending();
    if (type == Cloud) data = std::make_shared<BsonStringDataMapper>(copy.RawData);
    auto loaded = ProfileSlots::Load(data);
    // True for a new game: it has no save yet, as nothing is saved during the first lessons.
    const bool begins = type == Guest && !loaded.dataExists;
    if (!loaded.error || begins) slot.Profile = std::move(loaded.manager);
    else if (loaded.IsDamaged()) slot.Profile = ProfileSlots::LoadWhatIsLeft(data);
    else if (type != Cloud && loaded.IsNewer()) loaded.error->LocalizedMessageKey = "common.message.newer.save.message";
    if (!slot.Profile) return tl::unexpected(*loaded.error);
    slot.Old = std::move(loaded.old);
    slot.Age = type == Cloud ? copy.Age : slot.IsPlayed ? AgeOfPlayed() : Since(LastSaved(*slot.Profile));
    return slot;
}

std::vector<SaveWindowSlotType> AccountSaves::SavesToOffer(Occasion occasion) const {
    if (occasion != Occasion::LogIn) return {Local, Cloud};
    std::vector types{Guest};
    // Also offer the account's save on this device, as it may be newer than the other two.
    if (HasSave(login_->UserId())) types.push_back(Local);
    if (ProfileSyncService::Current()->GetSyncStatus() == ProfileSyncState::DataAvailable) types.push_back(Cloud);
    return types;
}
void AccountSaves::Offer(Occasion occasion, bool again) {
    const char* question = again                          ? "window.progress.save.changed"
                           : occasion == Occasion::LogOut ? "window.progress.save.on.logout.message"
                                                          : "window.progress.save.message";
    const auto choose = [this, occasion](const SaveSlot& chosen) {
        Waiting{}.Show();
        ProfileSyncService::Current()->CheckAnew({this, [this, occasion, chosen] { Choose(chosen, occasion); }});
    };
    SaveWindowModel choice{.Message = Text(question),
                           .ShouldAutoCloseOnAppUnpause = occasion == Occasion::Sync,
                           .OnAccept = {this, choose}};
    std::optional<ProfileError> damaged;
    for (const auto type : SavesToOffer(occasion)) {
        auto slot = Load(type);
        if (slot) choice.Profiles.push_back(*std::move(slot));
        else if (IsDamaged(slot.error())) damaged = slot.error();
        else return Tell(slot.error(), occasion);
    }
    if (choice.Profiles.empty()) return Tell(*damaged, occasion);
    if (damaged) choice.Message = Text("window.progress.save.broken");
    asked_ = {login_->UserId(), ProfileSyncService::Current()->Pending().RawData, again};
    Waiting::Hide();
    // Close an open message: the player confirms the choice in a message, too, which would wait for the hidden one.
    UIService::Current()->CloseWindow(Message::kWindow);
    UIService::Current()->ShowWindow(std::move(choice));
}
void AccountSaves::ShowSyncDialog() {
    const auto sync = ProfileSyncService::Current();
    if (IsAccountSavePlayed() && sync && sync->GetSyncStatus() == ProfileSyncState::DataAvailable)
        Offer(Occasion::Sync);
}
bool AccountSaves::WaitsForUpdate() const {
    const auto& copy = ProfileSyncService::Current()->Pending().RawData;
    return was_told_of_newer_ && ProfileSlots::Load(std::make_shared<BsonStringDataMapper>(copy)).IsNewer();
}

// Tells the player why a save can't be used. No save has been changed by then. During a sign-in, also signs the player
// out.
void AccountSaves::Tell(const ProfileError& error, Occasion occasion) {
    LogBook::Warning("The save wasn't changed: " + error.ToString());
    Waiting::Hide();
    if (occasion == Occasion::LogIn) login_->SignOut();
    if (error.ErrorCode == ProfileError::Code::ClientUpdateRequired) was_told_of_newer_ = true;
    Message{.Title = Text("sync.profile.error.title"),
            .Text = SyncProfileErrorsParser::GetLocalizedMessage(error),
            .AcceptLabel = Text("sync.profile.error.button"),
            .OnAccept = Message::Nothing()}
        .Show();
}

// Carries out the player's choice. The save that they keep also gets the purchases of the others.
void AccountSaves::Choose(SaveSlot chosen, Occasion occasion) {
    using enum ProfileSyncManager::UploadMode;
    // Stop if the player has signed out or changed the account since the question was shown.
    if (!login_->IsLoggedIn() || login_->UserId() != asked_.user) return Tell("another player is signed in", occasion);
    if (!IsStillAsAsked(chosen, occasion)) return;
    if (const auto kept = KeepDamaged(); !kept) return Tell(kept.error(), occasion);
    const bool keeps_local = chosen.SlotType == Local;
    const bool is_server_empty = ProfileSyncService::Current()->GetSyncStatus() == ProfileSyncState::NoData;
    switch (occasion) {
        case Occasion::LogIn:
            // If the server had no save, the upload must not overwrite one that another device has sent since then.
            return SwitchProfileSlot(chosen, occasion, is_server_empty ? Now : Overwrite);
        case Occasion::Sync:
            return keeps_local ? KeepPlayed(chosen, occasion) : SwitchProfileSlot(chosen, occasion, Overwrite);
        case Occasion::LogOut:
            if (keeps_local) return KeepPlayed(chosen, occasion);
            // If the server's save is gone by now, the one on this device stays.
            return is_server_empty ? FinishLogOut() : GiveUpPlayed(chosen);
    }
}

// Call after the server was checked again. Returns true if the player's choice can be carried out. If the server's save
// isn't the one that the player saw, asks again: otherwise a save could be lost that the player hasn't seen. If the
// same device keeps changing the server's save, the player is asked only once more.
bool AccountSaves::IsStillAsAsked(SaveSlot& chosen, Occasion occasion) {
    const auto sync = ProfileSyncService::Current();
    const auto state = sync->GetSyncStatus();
    const std::string copy = sync->Pending().RawData;
    if (state == ProfileSyncState::Error) {
        Waiting::Hide();
        if (occasion == Occasion::LogIn) ProcessSyncStatus(state);
        else sync->ShowMessageForLastError(kTryAgain);
        return false;
    }
    if (state != ProfileSyncState::DataAvailable || copy == asked_.copy) return true;
    if (!asked_.again || DeviceOf(copy) != DeviceOf(asked_.copy)) {
        Offer(occasion, true);
        return false;
    }
    asked_.copy = copy;
    if (chosen.SlotType != Cloud) return true;
    auto newest = Load(Cloud);
    if (newest) chosen = *std::move(newest);
    else Tell(newest.error(), occasion);
    return newest.has_value();
}

Done AccountSaves::KeepDamaged() const {
    const auto slot = ProfileSlots::GetDataMapper(asked_.user);
    if (ProfileSlots::Load(slot).IsDamaged())
        if (auto kept = slot->CopyAside(); !kept) return kept;
    const bool is_copy_damaged = ProfileSlots::Load(std::make_shared<BsonStringDataMapper>(asked_.copy)).IsDamaged();
    return is_copy_damaged ? slot->KeepAside(asked_.copy) : Done();
}

// Makes `chosen` the account's save on this device, uploads it and loads it. The order matters: wherever the game ends,
// no save and no purchase may be lost.
void AccountSaves::SwitchProfileSlot(const SaveSlot& chosen, Occasion occasion, ProfileSyncManager::UploadMode upload) {
    Waiting{}.Show();  // Stays until the game has reloaded.
    if (const auto start = AsyncInitService::Current(); start && !start->IsAllComponentsInited())
        return Tell("another save is being loaded", occasion);
    const std::string user = login_->UserId();
    const auto profile = chosen.Profile->CurrentProfile();
    if (const auto snapshots = ProfileSnapshotService::Current(); snapshots && chosen.Old)
        snapshots->UploadSnapshot(chosen.Old->bson, profile->ClientID, chosen.Old->Version, chosen.Old->SystemVersion);
    // With a new id, the save belongs to this device: the server then refuses uploads from the device that had it
    // before.
    if (chosen.SlotType == Cloud) profile->ClientID = Codecs::NewGuid();

    // 1. Add the purchases of the other saves, so that they are written together with this one. The guest's purchases
    // move to the account if the guest is its owner: the guest's save was loaded until now, or is the one to keep.
    const bool is_guest = chosen.SlotType == Guest || ProfileSlots::ActiveSlotId() == kGuest;
    const auto played = ProfileService::Current();
    if (played) played->FinishSaving();
    if (chosen.SlotType != Cloud) PurchaseTransfer::CopyServersPurchases(asked_.copy, *profile);
    if (chosen.SlotType != Local) PurchaseTransfer::CopyPurchases(user, *profile);
    if (is_guest) PurchaseTransfer::CopyPurchases(kGuest, *profile);

    // 2. Write the save. If this fails, nothing else has changed yet.
    BsonStringDataMapper data;
    const auto bson = chosen.Profile->Save(data);
    const Done written = !bson                      ? Done(tl::unexpected(bson.error()))
                         : chosen.SlotType == Local ? ProfileSlots::GetDataMapper(user)->Save(*bson)
                                                    : ProfileSlots::Replace(user, *bson);
    if (!written) return Tell(written.error(), occasion);
    if (played) played->SetReadOnly();      // Another save replaces it, so it must not be written again.
    ProfileSyncManager::ForgetOtherSave();  // Writes the preferences, so it can't be part of the next step.

    // 3. Switch to the account's slot. Finish() writes these changes together: if the game ends before, the next start
    // undoes the sign-in.
    ProfileSlots::SetActiveSlotId(user);
    if (is_guest) Buyers::Move(kGuest, user);
    login_->Finish();

    // 4. Remove the guest's pending purchases. This can't be done earlier: if the sign-in is undone, the game continues
    // with the guest's save.
    if (is_guest) PurchaseTransfer::ClearPendingPurchases(kGuest);

    // 5. Upload the save and load it.
    const auto sync = ProfileSyncService::Current();
    if (chosen.SlotType == Cloud) sync->NoteTaken(profile->ClientID);
    sync->Upload(profile->ClientID, *bson, upload);
    TravelService::Current()->To(profile->NextFieldName());
}

// The player keeps the save on this device, which is already loaded: it only has to be uploaded.
void AccountSaves::KeepPlayed(const SaveSlot& chosen, Occasion occasion) {
    const auto played = ProfileService::Current();
    PurchaseTransfer::CopyServersPurchases(asked_.copy, *played->CurrentProfile());
    if (played->ReadOnly()) {  // Saving is on hold, so the last save will be uploaded: it needs the purchases, too.
        PurchaseTransfer::CopyServersPurchases(asked_.copy, *chosen.Profile->CurrentProfile());
        if (const auto saved = chosen.Profile->SaveNow(); !saved) return Tell(saved.error(), occasion);
    }
    Waiting{}.Show();
    const auto slot = Load(Local);
    if (!slot) return Tell(slot.error(), occasion);
    // The player has chosen: the server's other save must not block purchases any longer, even if the upload fails.
    ProfileSyncManager::ForgetOtherSave();
    UploadKept(*slot, occasion);
}
// The player signs out and keeps the server's save. If this device's save has purchases that the server's save lacks,
// adds them there and uploads it: the player may play on another device next.
void AccountSaves::GiveUpPlayed(const SaveSlot& chosen) {
    const auto profile = chosen.Profile->CurrentProfile();
    if (!PurchaseTransfer::CopyPurchases(asked_.user, *profile)) return FinishLogOut(true);
    // Without a new id, the device that uploaded this save could overwrite it, and the added purchases would be lost.
    profile->ClientID = Codecs::NewGuid();
    UploadKept(chosen, Occasion::LogOut);
}
void AccountSaves::UploadKept(const SaveSlot& kept, Occasion occasion) {
    const auto sent = [this, occasion, given_up = kept.SlotType == Cloud](ProfileSyncManager::UploadStatus status) {
        Waiting::Hide();
        if (status != ProfileSyncManager::UploadStatus::Ok)
            ProfileSyncService::Current()->ShowMessageForLastError(kTryAgain);
        else if (occasion == Occasion::LogOut) FinishLogOut(given_up);
    };
    Send(kept, ProfileSyncManager::UploadMode::Overwrite, occasion, {this, sent});
}

void AccountSaves::LogOut() {
    // If the account's save isn't loaded, the device has signed the player in by itself: there is nothing to upload.
    if (!IsAccountSavePlayed()) return login_->SignOut();
    Message{.Title = Text("dialog.logout.confirmation.title"),
            .Text = Text("dialog.logout.confirmation.message"),
            .AcceptLabel = Text("common.button.ok"),
            .CancelLabel = Text("common.button.cancel"),
            .OnAccept = {this, &AccountSaves::SendBeforeLogOut},
            .OnCancel = Message::Nothing()}
        .Show();
}
void AccountSaves::Send(const SaveSlot& slot, ProfileSyncManager::UploadMode mode, Occasion occasion,
                        Later<ProfileSyncManager::UploadStatus> on_sent) {
    BsonStringDataMapper data;
    const auto bson = slot.Profile->Save(data);
    if (!bson) return Tell(bson.error(), occasion);
    ProfileSyncService::Current()->Upload(slot.Profile->CurrentProfile()->ClientID, *bson, mode, std::move(on_sent));
}
void AccountSaves::SendBeforeLogOut() {
    if (InternetMonitorService::IsOffline()) return Message::TellNoInternet();
    if (!IsAccountSavePlayed()) return;
    Waiting{}.Show();
    const auto slot = Load(Local);
    if (!slot) return Tell(slot.error(), Occasion::LogOut);
    Send(*slot, ProfileSyncManager::UploadMode::Now, Occasion::LogOut, {this, &AccountSaves::OnSentBeforeLogOut});
}
void AccountSaves::OnSentBeforeLogOut(ProfileSyncManager::UploadStatus status) {
    using enum ProfileSyncManager::UploadStatus;
    if (status == Ok) return FinishLogOut();
    if (status == Conflict) return Offer(Occasion::LogOut);
    Waiting::Hide();
    ProfileSyncService::Current()->ShowMessageForLastError(kTryAgain);
}

// Signs the player out. The account's save stays on this device and on the server. `given_up`: the player has chosen
// the server's save, so the one on this device is removed. Then a new game begins. If the guest's save has purchases
// that weren't handed out yet, that save is loaded instead of a new game.
void AccountSaves::FinishLogOut(bool given_up) {
    Waiting{}.Show();
    if (const auto saved = SavePlayed(); !saved) LogBook::Warning(saved.error());
    if (!PurchaseTransfer::HasPendingPurchases(kGuest))
        if (const auto emptied = ProfileSlots::Empty(kGuest); !emptied) LogBook::Warning(emptied.error());
    SwitchToGuest();
    if (given_up)  // Remove the save only after SwitchToGuest(): before that, the game could have written it again.
        if (const auto emptied = ProfileSlots::Empty(asked_.user); !emptied) LogBook::Warning(emptied.error());
    login_->SignOut();
    TravelService::GoHome();
}

// Called after a sign-out on the publisher's profile screen, where the game can't ask anything. The game continues with
// the guest's save, as it was before the sign-in.
void AccountSaves::OnSignedOut() {
    if (ProfileSlots::ActiveSlotId() == kGuest) return;
    if (const auto saved = SavePlayed(); !saved) LogBook::Warning(saved.error());
    SwitchToGuest();
    Message message = SignedOut();
    message.OnAccept = Always{&TravelService::GoHome};
    message.IsHardAccept = true;
    message.Show();
}
void AccountSaves::TellSignedOut() {
    if (!Preferences::Bool(kSignedOutMeanwhile)) return;
    DefaultSafeQueueBuilder::BuildAndRun("SignedOut", SafeQueuePriority::DEFAULT, true, Always{[] {
                                             Preferences::Delete(kSignedOutMeanwhile);
                                             Preferences::Flush();
                                             if (!LoginService::IsLoggedIn()) SignedOut().Show();
                                         }});
}
void AccountSaves::GoOnSigningIn() {
    if (!login_->IsInProgress() || !login_->BackendToken()) return;
    const auto go_on = [this] {
        if (!login_->IsInProgress()) return;
        Waiting{}.Show();
        OnSignedIn();
    };
    DefaultSafeQueueBuilder::BuildAndRun("SigningIn", SafeQueuePriority::COMPENSATION_SCREEN, true, {this, go_on},
                                         WaitForRest::No);
}
void AccountSaves::SwitchToGuest() {
    if (const auto played = ProfileService::Current()) played->SetReadOnly();
    ProfileSlots::SetActiveSlotId(kGuest);
    if (const auto queue = QueueService::Current()) queue->RemoveAction(ForceProfileSyncComponent::QUEUE_ID);
}

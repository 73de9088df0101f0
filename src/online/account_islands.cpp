#include "online/account_islands.h"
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
#include "online/island_change.h"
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
constexpr int kMoment = 60;                                             // seconds
constexpr auto kForgotten = "SIGNED_OUT_MEANWHILE";                     // she wasn't told yet
constexpr std::string_view kTryAgain = "common.network.error.message";  // nobody signs out later by himself
using enum SaveWindowSlotType;

std::string Text(std::string_view key) { return LocalizationService::Get(key, key); }

std::int64_t LastSaved(const ProfileManager& island) {  // Unix seconds
    return ReadLong(island.CurrentProfile()->Timestamp).value_or(DeviceClock::Unix());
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
bool HasIsland(const std::string& user) {
    const auto slot = ProfileSlots::GetDataMapper(user);
    return slot && slot->IsDataExists();
}

Message SignedOut() {
    return {.Title = Text("dialog.logout.hint.title"),
            .Text = Text("dialog.logout.hint.message"),
            .OnAccept = Message::Nothing()};
}
void ReportGift() { AnalyticsService::Current()->SendPurchase("screen_login", "login", {}, LoginReward()); }

// In lessons that hold saving the gift goes to the island as it was saved before them. It is written there first: if
// the game ends now, she finds it in whichever island she chooses then.
Done GiveWhereNothingIsSaved(ProfileManager& island) {
    const auto profile = island.CurrentProfile();
    if (std::exchange(profile->GetComponent<SocialSaveComponent>()->LoginRewardObtained, true)) return {};
    for (const auto& [currency, amount] : LoginReward()) profile->GetStorageItem(currency).Amount += amount;
    auto saved = island.SaveNow();
    if (saved) ReportGift();
    return saved;
}
}  // namespace

AccountIslands::AccountIslands(Handle<LoginController> login) : login_(login) {
    login->OnSignedIn.Connect(this, &AccountIslands::OnSignedIn);
    login->OnSignedOut.Connect(this, &AccountIslands::OnSignedOut);
    Application::OnPause.Connect(this, [this](bool paused) {
        if (!paused) NoteLastPlayed();
    });
    Touch::OnDown.Connect(this, &AccountIslands::OnTouched);
}

bool AccountIslands::IsOwnPlayed() {
    return LoginService::IsAnybodyIn() && ProfileSlots::ActiveSlotId() == LoginService::Current()->UserId();
}

// Signed in with nobody's island, or with another's: the game ended in the middle of it.
void AccountIslands::RepairInterrupted() {
    const std::string slot = ProfileSlots::ActiveSlotId();
    if (login_->IsInProgress()) ProfileSlots::SetActiveSlotId(kGuest);
    if (!IsOwnPlayed() && slot != kGuest && !ProfileSlots::IsMakersSlot(slot)) Preferences::Set(kForgotten, true);
    if (login_->IsLoggedIn() && !IsOwnPlayed()) login_->SignOut();
    else login_->Finish();
}

void AccountIslands::OnSignedIn() {
    const auto sync = ProfileSyncService::Current();
    state_changed_ = sync->OnSyncStatusChangedEvent.Connect(this, &AccountIslands::ProcessSyncStatus);
    sync->OnLogin();
}
void AccountIslands::ProcessSyncStatus(ProfileSyncState state) {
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
    } else if (state == DataAvailable) Offer(WithCloud(Occasion::LogIn), Occasion::LogIn);
    else if (HasIsland(login_->UserId())) Offer({Guest, Local}, Occasion::LogIn);
    else MoveIn();
}

// The first time: the island that she plays becomes that of the account, with a gift.
void AccountIslands::MoveIn() {
    const auto move = [this] {
        auto island = Load(Guest);
        if (!island) return Tell(island.error(), Occasion::LogIn);
        if (const auto saved = GiveWhereNothingIsSaved(*island->Profile); !saved)
            return Tell({ProfileError::Code::Internal, saved.error()}, Occasion::LogIn);
        SwitchProfileSlot(*island, ProfileSyncManager::UploadMode::Now);
    };
    const auto save = Saved<SocialSaveComponent>();
    if (!save || save->LoginRewardObtained || ProfileService::Current()->ReadOnly()) return move();
    save->LoginRewardObtained = true;
    const auto gift = CurrencyHelper::Grant(LoginReward());
    ReportGift();
    gift->Fly(Application::Size() * 0.5, {this, move});
}

void AccountIslands::NoteLastPlayed() {
    came_ = last_played_ = DeviceClock::Unix();
    if (const auto played = ProfileService::Current())
        last_played_ = ReadLong(played->CurrentProfile()->Timestamp).value_or(came_);
    if (touched_ > 0) last_played_ = std::min(last_played_, touched_);  // it is saved also while she is elsewhere
}
bool AccountIslands::IsAway() const {
    constexpr double kThinks = 120;  // seconds without a touch
    return Since(std::max(touched_, came_)).Seconds() >= kThinks;
}
// Who left an open game lying there may have played on another device since.
void AccountIslands::OnTouched() {
    const bool was_away = IsAway(), plays = !login_->IsChoosing();  // to answer is not to play
    const auto now = DeviceClock::Unix(), before = plays ? std::exchange(touched_, now) : touched_;
    if (!was_away) return;
    if (before > came_) last_played_ = before;
    came_ = now;
    if (const auto sync = ProfileSyncService::Current(); sync && plays) sync->OnGoToForeground();
}
// Until she has been there for a moment the island is as old as it was when she came: the game saves it by itself.
std::optional<TimeSpan> AccountIslands::AgeOfPlayed() const {
    const bool is_new_here = Since(came_).Seconds() < kMoment;
    const auto age = Since(last_played_);
    return is_new_here && age.Seconds() >= kMoment ? std::optional(age) : std::nullopt;
}

tl::expected<SaveSlot, ProfileError> AccountIslands::Load(SaveWindowSlotType type) {
    SaveSlot slot{.SlotType = type};
    const std::string id = type == Guest ? std::string(kGuest) : login_->UserId();
    slot.IsPlayed = type != Cloud && id == ProfileSlots::ActiveSlotId();
    if (slot.IsPlayed)
        if (const auto saved = IslandChange::SavePlayed(); !saved)
            return tl::unexpected(ProfileError{ProfileError::Code::Internal, saved.error()});
    std::shared_ptr<IProfileDataMapper> data = ProfileSlots::GetDataMapper(id);
    const auto& copy = ProfileSyncService::Current()->Pending();
    if (type == Cloud) data = std::make_shared<BsonStringDataMapper>(copy.RawData);
    auto loaded = ProfileSlots::Load(data);
    const bool begins = type == Guest && !loaded.dataExists;  // in the first lessons nothing is saved yet
    if (!loaded.error || begins) slot.Profile = std::move(loaded.manager);
    else if (loaded.IsDamaged()) slot.Profile = ProfileSlots::LoadWhatIsLeft(data);
    else if (type != Cloud && loaded.IsNewer()) loaded.error->LocalizedMessageKey = "common.message.newer.save.message";
    if (!slot.Profile) return tl::unexpected(*loaded.error);
    slot.Old = std::move(loaded.old);
    slot.Age = type == Cloud ? copy.Age : slot.IsPlayed ? AgeOfPlayed() : Since(LastSaved(*slot.Profile));
    return slot;
}

std::vector<SaveWindowSlotType> AccountIslands::WithCloud(Occasion occasion) const {
    if (occasion != Occasion::LogIn) return {Local, Cloud};
    // What was played on this device as that account may be newer than either.
    return HasIsland(login_->UserId()) ? std::vector{Guest, Local, Cloud} : std::vector{Guest, Cloud};
}
void AccountIslands::Offer(const std::vector<SaveWindowSlotType>& types, Occasion occasion, bool again) {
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
    for (const auto type : types) {
        auto slot = Load(type);
        if (slot) choice.Profiles.push_back(*std::move(slot));
        else if (IsDamaged(slot.error())) damaged = slot.error();
        else return Tell(slot.error(), occasion);
    }
    if (choice.Profiles.empty()) return Tell(*damaged, occasion);
    if (damaged) choice.Message = Text("window.progress.save.broken");
    asked_ = {login_->UserId(), ProfileSyncService::Current()->Pending().RawData, again};
    Waiting::Hide();
    UIService::Current()->ShowWindow(std::move(choice));
}
void AccountIslands::ShowSyncDialog() {
    const auto sync = ProfileSyncService::Current();
    if (IsOwnPlayed() && sync && sync->GetSyncStatus() == ProfileSyncState::DataAvailable)
        Offer({Local, Cloud}, Occasion::Sync);
}
bool AccountIslands::WaitsForUpdate() const {
    const auto& copy = ProfileSyncService::Current()->Pending().RawData;
    return was_told_of_newer_ && ProfileSlots::Load(std::make_shared<BsonStringDataMapper>(copy)).IsNewer();
}

// An island can't be read or written. Nothing has changed, and whoever was signing in is a guest again.
void AccountIslands::Tell(const ProfileError& error, Occasion occasion) {
    LogBook::Warning("No island was changed: " + error.ToString());
    Waiting::Hide();
    if (occasion == Occasion::LogIn) login_->SignOut();
    if (error.ErrorCode == ProfileError::Code::ClientUpdateRequired) was_told_of_newer_ = true;
    Message{.Title = Text("sync.profile.error.title"),
            .Text = SyncProfileErrorsParser::GetLocalizedMessage(error),
            .AcceptLabel = Text("sync.profile.error.button"),
            .OnAccept = Message::Nothing()}
        .Show();
}

void AccountIslands::Choose(SaveSlot chosen, Occasion occasion) {
    using enum ProfileSyncManager::UploadMode;
    const auto sync = ProfileSyncService::Current();
    if (!login_->IsLoggedIn() ||
        login_->UserId() != asked_.user)  // signed out meanwhile: these islands are nobody's to change
        return Tell({ProfileError::Code::Internal, "another player is signed in"}, occasion);
    if (!IsStillAsAsked(chosen, occasion)) return;
    if (const auto kept = KeepDamaged(); !kept) return Tell({ProfileError::Code::Internal, kept.error()}, occasion);
    const bool empty = sync->GetSyncStatus() == ProfileSyncState::NoData;
    const auto copy = std::make_shared<BsonStringDataMapper>(asked_.copy);
    if (occasion == Occasion::LogIn) {  // where nothing was, another device may have put something meanwhile
        if (chosen.SlotType != Cloud) IslandChange::BringPaid(copy, *chosen.Profile->CurrentProfile());
        return SwitchProfileSlot(chosen, empty ? Now : InPlace);
    }
    if (occasion == Occasion::Sync && chosen.SlotType == Cloud) return SwitchProfileSlot(chosen, InPlace);

    const auto sent = [this, occasion, gives_up = chosen.SlotType == Cloud](ProfileSyncManager::UploadStatus status) {
        Waiting::Hide();
        if (status != ProfileSyncManager::UploadStatus::Ok)
            ProfileSyncService::Current()->ShowMessageForLastError(kTryAgain);
        else if (occasion == Occasion::LogOut) FinishLogOut(gives_up);
    };
    if (occasion == Occasion::LogOut && chosen.SlotType == Cloud) {  // she may play it on another device next
        const auto profile = chosen.Profile->CurrentProfile();
        if (empty || !IslandChange::BringPaid(asked_.user, *profile)) return FinishLogOut(!empty);
        profile->ClientID = Codecs::NewGuid();  // or the device that plays it would write over what came
        return Send(chosen, InPlace, occasion, {this, sent});
    }
    const auto played = ProfileService::Current();
    IslandChange::BringPaid(copy, *played->CurrentProfile());
    if (played->ReadOnly()) {  // a lesson holds saving: to the island as it was before, too
        IslandChange::BringPaid(copy, *chosen.Profile->CurrentProfile());
        if (const auto saved = chosen.Profile->SaveNow(); !saved)
            return Tell({ProfileError::Code::Internal, saved.error()}, occasion);
    }
    Send(InPlace, occasion, {this, sent});
}

// The server was just asked again. If another island is there than the one that she saw, one of them would go unseen,
// whichever she chose: she is asked anew. Once is enough while the other device plays on.
bool AccountIslands::IsStillAsAsked(SaveSlot& chosen, Occasion occasion) {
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
        Offer(WithCloud(occasion), occasion, true);
        return false;
    }
    asked_.copy = copy;
    if (chosen.SlotType != Cloud) return true;
    auto newest = Load(Cloud);
    if (newest) chosen = *std::move(newest);
    else Tell(newest.error(), occasion);
    return newest.has_value();
}

Done AccountIslands::KeepDamaged() const {
    const auto slot = ProfileSlots::GetDataMapper(asked_.user);
    if (ProfileSlots::Load(slot).IsDamaged())
        if (auto kept = slot->CopyAside(); !kept) return kept;
    const bool is_copy_damaged = ProfileSlots::Load(std::make_shared<BsonStringDataMapper>(asked_.copy)).IsDamaged();
    return is_copy_damaged ? slot->KeepAside(asked_.copy) : Done();
}

void AccountIslands::SwitchProfileSlot(const SaveSlot& chosen, ProfileSyncManager::UploadMode upload) {
    Waiting{}.Show();  // the reload ends it
    const auto occasion = IsOwnPlayed() ? Occasion::Sync : Occasion::LogIn;
    if (const auto start = AsyncInitService::Current(); start && !start->IsAllComponentsInited())
        return Tell({ProfileError::Code::Internal, "another island is being loaded"}, occasion);
    const std::string user = login_->UserId();
    const auto profile = chosen.Profile->CurrentProfile();
    if (const auto snapshots = ProfileSnapshotService::Current(); snapshots && chosen.Old)
        snapshots->UploadSnapshot(chosen.Old->bson, profile->ClientID, chosen.Old->Version, chosen.Old->SystemVersion);
    if (chosen.SlotType == Cloud) profile->ClientID = Codecs::NewGuid();  // from now on it is this device's
    const auto played = ProfileService::Current();
    if (played) played->FinishSaving();
    if (chosen.SlotType != Local) IslandChange::BringPaid(user, *profile);
    // Whoever signs in from a guest's island, or keeps it, is that guest.
    const bool is_guest = chosen.SlotType == Guest || ProfileSlots::ActiveSlotId() == kGuest;
    if (is_guest) IslandChange::BringPaid(kGuest, *profile);
    BsonStringDataMapper data;
    const auto bson = chosen.Profile->Save(data);
    const Done written = !bson                      ? Done(tl::unexpected(bson.error()))
                         : chosen.SlotType == Local ? ProfileSlots::GetDataMapper(user)->Save(*bson)
                                                    : ProfileSlots::Replace(user, *bson);
    if (!written) return Tell({ProfileError::Code::Internal, written.error()}, occasion);
    ProfileSyncManager::ForgetOther();
    if (played) played->SetReadOnly();
    ProfileSlots::SetActiveSlotId(user);
    if (is_guest) Buyers::Move(kGuest, user);
    login_->Finish();
    if (is_guest) IslandChange::ForgetPaid(kGuest);  // it moved along
    const auto sync = ProfileSyncService::Current();
    if (chosen.SlotType == Cloud) sync->NoteTaken(profile->ClientID);
    sync->Upload(profile->ClientID, *bson, upload);
    TravelService::Current()->To(profile->NextFieldName());
}

void AccountIslands::LogOut() {
    if (!IsOwnPlayed()) return login_->SignOut();  // the device signed her in by itself: nothing was played as her
    Message{.Title = Text("dialog.logout.confirmation.title"),
            .Text = Text("dialog.logout.confirmation.message"),
            .AcceptLabel = Text("common.button.ok"),
            .CancelLabel = Text("common.button.cancel"),
            .OnAccept = {this, &AccountIslands::SendBeforeLogOut},
            .OnCancel = Message::Nothing()}
        .Show();
}
void AccountIslands::Send(ProfileSyncManager::UploadMode mode, Occasion occasion,
                          Later<ProfileSyncManager::UploadStatus> on_sent) {
    Waiting{}.Show();
    auto island = Load(Local);
    if (!island) return Tell(island.error(), occasion);
    // Else she is kept from buying where the server can't be told.
    if (mode == ProfileSyncManager::UploadMode::InPlace) ProfileSyncManager::ForgetOther();
    Send(*island, mode, occasion, std::move(on_sent));
}
void AccountIslands::Send(const SaveSlot& island, ProfileSyncManager::UploadMode mode, Occasion occasion,
                          Later<ProfileSyncManager::UploadStatus> on_sent) {
    BsonStringDataMapper data;
    const auto bson = island.Profile->Save(data);
    if (!bson) return Tell({ProfileError::Code::Internal, bson.error()}, occasion);
    ProfileSyncService::Current()->Upload(island.Profile->CurrentProfile()->ClientID, *bson, mode, std::move(on_sent));
}
void AccountIslands::SendBeforeLogOut() {
    if (InternetMonitorService::IsOffline()) return Message::TellNoInternet();
    if (!IsOwnPlayed()) return;
    Send(ProfileSyncManager::UploadMode::Now, Occasion::LogOut, {this, &AccountIslands::OnSentBeforeLogOut});
}
void AccountIslands::OnSentBeforeLogOut(ProfileSyncManager::UploadStatus status) {
    using enum ProfileSyncManager::UploadStatus;
    if (status == Ok) return FinishLogOut();
    if (status == Conflict) return Offer({Local, Cloud}, Occasion::LogOut);
    Waiting::Hide();
    ProfileSyncService::Current()->ShowMessageForLastError(kTryAgain);
}

// The account's island stays in its slot and at the server, unless she gave up the one here; who plays next begins
// anew.
void AccountIslands::FinishLogOut(bool given_up) {
    Waiting{}.Show();
    if (const auto saved = IslandChange::SavePlayed(); !saved) LogBook::Warning(saved.error());
    if (!IslandChange::IsPaid(kGuest))
        if (const auto emptied = ProfileSlots::Empty(kGuest); !emptied) LogBook::Warning(emptied.error());
    LeaveIsland();
    if (given_up)
        if (const auto emptied = ProfileSlots::Empty(asked_.user); !emptied) LogBook::Warning(emptied.error());
    login_->SignOut();
    TravelService::GoHome();
}

// At the publisher, where nobody could ask her. A guest goes on as she was when somebody signed in.
void AccountIslands::OnSignedOut() {
    if (ProfileSlots::ActiveSlotId() == kGuest) return;
    if (const auto saved = IslandChange::SavePlayed(); !saved) LogBook::Warning(saved.error());
    LeaveIsland();
    Message message = SignedOut();
    message.OnAccept = Always{&TravelService::GoHome};
    message.IsHardAccept = true;
    message.Show();
}
void AccountIslands::TellSignedOut() {
    if (!Preferences::Bool(kForgotten)) return;
    DefaultSafeQueueBuilder::BuildAndRun("SignedOut", SafeQueuePriority::DEFAULT, true, Always{[] {
                                             Preferences::Delete(kForgotten);
                                             Preferences::Flush();
                                             if (!LoginService::IsAnybodyIn()) SignedOut().Show();
                                         }});
}
void AccountIslands::GoOnSigningIn() {
    if (!login_->IsInProgress() || !login_->BackendToken()) return;
    const auto go_on = [this] {
        if (!login_->IsInProgress()) return;
        Waiting{}.Show();
        OnSignedIn();
    };
    DefaultSafeQueueBuilder::BuildAndRun("SigningIn", SafeQueuePriority::COMPENSATION_SCREEN, true, {this, go_on},
                                         Hands::MayPlay);
}
void AccountIslands::LeaveIsland() {
    if (const auto played = ProfileService::Current()) played->SetReadOnly();
    ProfileSlots::SetActiveSlotId(kGuest);
    if (const auto queue = QueueService::Current()) queue->RemoveAction(ForceProfileSyncComponent::QUEUE_ID);
}

#include "online/login_controller.h"
#include "board/first_board.h"
#include "board/pending_changes.h"
#include "bridge/facades.h"
#include "core/internet_monitor.h"
#include "core/localization.h"
#include "core/queue.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"
#include "online/fb_token.h"
#include "online/forced_sync.h"
#include "online/guest_account.h"
#include "online/profile_sync.h"
#include "online/response_cache.h"
#include "online/save_choice.h"
#include "online/social_log.h"
#include "profile/profile_service.h"
#include "profile/profile_slots.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "ui/waiting.h"

namespace {
constexpr std::string_view kInProgress = "LOGIN_IN_PROGRESS_KEY", kUser = "CachedSessionUser";

SocialResponse Told(SocialCode code, const std::string& error) { return {code, SocialResponse::kTold, error}; }
SocialResponse TellOffline() {
    Message::TellNoInternet();
    return Told(SocialCode::ConnectionError, "No internet connection");
}
LoginController::Answered Logged(const char* method, const LoginController::Answered& done) {
    return Always{[method, done](const SocialResponse& response) {
        SocialLog::RegisterResponse(method, response.ToText());
        done(response);
    }};
}
// Returns the player's name at the publisher. If there is none, returns `at_facebook`.
std::string NameOr(const std::string& at_facebook) {
    const auto name = QuorController::CurrentQuorDisplayName();
    return name.empty() ? at_facebook : name;
}
}  // namespace

LoginController::LoginController() {
    if (const auto json = JsonText::Parse(Preferences::Secret(kUser).value_or("{}"))) (void)ReadRecord(*json, user_);
}

std::string LoginController::SupportId() const { return user_.UserId == UserId() ? user_.SupportId : ""; }
std::optional<std::string> LoginController::BackendToken() const {
    if (user_.BackendToken.empty() || user_.UserId != UserId()) return {};
    return user_.BackendToken;
}
std::string LoginController::DisplayName() const {
    constexpr std::size_t kMost = 50;
    auto units = ToUtf16(NameOr(user_.UserId == UserId() ? user_.Name : ""));
    if (units.size() <= kMost) return ToUtf8(units);
    const bool splits = units[kMost - 1] >= 0xD800 && units[kMost - 1] < 0xDC00;
    return ToUtf8(std::u16string_view(units).substr(0, kMost - splits)) + "...";
}

bool LoginController::IsInProgress() const { return Preferences::Bool(kInProgress); }
void LoginController::Finish() {
    Preferences::Delete(kInProgress);
    Preferences::Flush();
}
void LoginController::SignOut() {
    QuorController::LogOut();
    user_ = {};
    Preferences::Delete(kUser);
    ResponseCache::DropAll();
    // Write the preferences before Finish(): if the game ends in between, the next start still undoes the sign-in.
    Preferences::Flush();
    if (const auto sync = ProfileSyncService::Current()) sync->OnLogout();
    Finish();
}
// True while the player chooses which save to keep, and until the server has been checked after the choice.
static bool IsQuestionOpen() {
    const auto ui = UIService::Current();
    const auto sync = ProfileSyncService::Current();
    return (ui && ui->IsShown(SaveWindowModel::kWindow)) || (sync && sync->IsCheckedAnew());
}
bool LoginController::IsChoosing() const { return IsInProgress() || IsQuestionOpen(); }
bool LoginController::WillChoose() const {
    const auto sync = ProfileSyncService::Current();
    if (!IsLoggedIn() || !sync) return false;
    const auto state = sync->GetSyncStatus();
    const auto queue = QueueService::Current();
    return state == ProfileSyncState::Unknown || state == ProfileSyncState::Loading || IsChoiceBlocked() ||
           (queue && queue->IsActionScheduled(ForceProfileSyncComponent::QUEUE_ID));
}
bool LoginController::HasAnotherSave() const { return IsLoggedIn() && ProfileSyncManager::HasOtherSave(); }
bool LoginController::IsChoiceBlocked() const {
    const auto sync = ProfileSyncService::Current();
    return sync && sync->GetSyncStatus() == ProfileSyncState::Error && HasAnotherSave();
}
bool LoginController::ChooseNow() {
    const auto queue = QueueService::Current();
    const auto waiting = queue ? queue->GetActionById(ForceProfileSyncComponent::QUEUE_ID) : nullptr;
    if (!waiting || ProfileSlots::ActiveSlotId() != UserId()) return false;
    // If no window is open, the question appears by itself at the next calm moment.
    if (!UIService::Current()->IsAnyOpen()) return true;
    const auto question = Share(waiting.Get());
    queue->RemoveAction(ForceProfileSyncComponent::QUEUE_ID);
    question->Perform();
    return true;
}

void LoginController::ChooseFirst(Ask ask, Later<bool> done) {
    if (IsQuestionOpen() || ChooseNow()) return done(false);
    // During a sign-in, don't wait: the sign-in itself asks which save to keep, and purchases made now are handed out
    // after that.
    if (IsInProgress()) return done(true);
    const bool is_offline = InternetMonitorService::IsOffline();
    if (is_offline && IsChoiceBlocked()) {
        Message::TellNoInternet();
        return done(false);
    }
    if ((ask == Ask::Anew || IsChoiceBlocked()) && IsLoggedIn() && !is_offline) ProfileSyncService::Current()->Check();
    const auto board = BoardPart<ForceProfileSyncComponent>();
    if (board && WillChoose()) board->WaitForAnswer(std::move(done));
    else done(true);
}

void LoginController::LogIn(std::string_view, Answered done) {
    done = Logged("LogIn", done);
    if (InternetMonitorService::IsOffline()) return done(TellOffline());
    if (!QuorController::IsInitialized()) {
        Message::TellError(LocalizationService::Get("dlg.quor.init.error.message"));
        return done(Told(SocialCode::Error, "not ready"));
    }
    if (IsLoggedIn()) {
        const auto answer = [done] { done({SocialCode::Success}); };
        return SocialManager::IsLoggedIn() && !IsInProgress() ? ManageProfile({this, answer}) : answer();
    }
    logged_in_ = std::move(done);
    Waiting{}.Show();
    Preferences::Set(kInProgress, true);
    Preferences::Flush();
    quor_->LogIn({this, &LoginController::OnAnswered});
}
void LoginController::OnAnswered(QuorController::Result result, const std::string& why) {
    if (result == QuorController::Result::Canceled) {
        Waiting::Hide();
        Finish();
        return logged_in_.Once({SocialCode::Canceled});
    }
    if (result == QuorController::Result::Error) return Refuse(why);
    const std::string user = UserId();
    if (user == ProfileSlots::DEFAULT_SLOT_ID || !ProfileSlots::GetDataMapper(user))
        return Refuse("");  // This user id can't be used as the name of a save slot.
    LoginToBackend({this, &LoginController::OnKnown});
}

// Signs in at the game's server, and sends it the player's Facebook id, so that gifts from friends reach the player.
// Where Facebook is blocked, as in many schools, uses the id from the device, unless another person is signed in to
// Facebook there.
void LoginController::LoginToBackend(Later<std::string> done) {
    if (!SocialManager::IsLoggedIn()) return LoginToBackend(SocialUser{}, std::move(done));
    SocialService::Current()->GetSessionUserAsync(
        {this, [this, done, user = UserId()](const SessionUserResponse& known) {
             if (user != UserId()) return done("timeout");
             if (known.IsOk()) return LoginToBackend(known.User, done);
             SocialUser friendly;
             const auto token = FbTokenHelper::SyncTolmFbWithNative();
             if (token && token->UserId == QuorController::CurrentFacebookId()) friendly.SocialId = token->UserId;
             LoginToBackend(friendly, done);
         }});
}
void LoginController::LoginToBackend(const SocialUser& friendly, Later<std::string> done) {
    const auto guest = GuestSocialUtils::Current();
    const auto name = friendly.Name.empty() && user_.UserId == UserId() ? user_.Name : friendly.Name;
    const auto answered = [this, user = UserId(), name, done](const BackendResponse& r) {
        if (user != UserId()) return done("timeout");  // The player has signed out meanwhile.
        const Json& reply = r.ResultAsJson();
        const std::string token = LooseJson::Text(LooseJson::Member(reply, "backendToken"));
        if (!r.IsOk || token.empty())
            return done(r.IsConnectionError || r.ErrorAsText.empty() ? "timeout" : r.ErrorAsText);
        user_ = {user, token, LooseJson::Text(LooseJson::Member(reply, "supportId")), name};
        Json json;
        WriteRecord(user_, json);
        Preferences::SetSecret(kUser, JsonText::Write(json));
        if (const auto id = ReadLong(user_.SupportId)) Guarded([&] { KVOSDK::kvoManager::setUserID(*id); });
        done("");
    };
    using Value = HttpHeaders::Value;
    const auto known = [](const std::string& text) { return text.empty() ? Value() : Value(text); };
    Backend::Send({.Endpoint = "user/create-or-update",
                   .Fields = {{"user_id", UserId()},
                              {"name", NameOr(name)},
                              {"social_id", known(friendly.SocialId)},
                              {"social_token", ""},
                              {"social_network", "facebook"},
                              {"email", known(friendly.Email)},
                              {"platform", Native::Side().Facts().platform},
                              {"is_guest", "false"}},
                   .Headers = {{"X-User-Id", guest ? Value(guest->UserId) : Value()},
                               {"X-User-Token", guest ? Value(guest->BackendToken) : Value()}},
                   .TimeOut = 10},
                  {this, answered});
}
void LoginController::OnKnown(const std::string& error) {
    if (!error.empty()) return Refuse(error);
    GuestSocialUtils::Logout();
    OnSignedIn();
    logged_in_.Once({SocialCode::Success});
}

void LoginController::ConnectFacebook(Answered done) {
    done = Logged("ConnectFacebook", done);
    if (!IsLoggedIn()) return done({SocialCode::AuthError, -1, "not signed in"});
    const auto fail = [done](const std::string& why) {
        TellWhy(why);
        done(Told(SocialCode::Error, why));
    };
    const auto known = [done, fail](const std::string& error) {
        error.empty() ? done({SocialCode::Success}) : fail(error);
    };
    const auto connected = [this, known, fail](QuorController::Result result, const std::string& why) {
        result == QuorController::Result::Successful ? LoginToBackend({this, known}) : fail(why);
    };
    quor_->ConnectFacebook({this, connected});
}

void LoginController::ManageProfile(Later<> done) {
    if (InternetMonitorService::IsOffline()) {
        Message::TellNoInternet();
        return done();
    }
    Waiting{}.Show();
    PendingChanges::Finish();
    const auto open = [this, done, user = UserId()] {
        quor_->ManageProfile({this, [this, done, user] { OnProfileClosed(user, done); }});
    };
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::SafeUpload, {this, open});
}
void LoginController::OnProfileClosed(const std::string& user, const Later<>& done) {
    Waiting::Hide();
    const bool stays = IsLoggedIn() && UserId() == user;
    const bool connects =
        stays && !FbTokenHelper::SyncTolmFbWithNative() && !QuorController::CurrentFacebookId().empty();
    SocialLog::RegisterResponse("ManageProfile", connects ? "connected Facebook"
                                                 : stays  ? "still signed in"
                                                          : "signed out");
    if (connects) return ConnectFacebook({this, [done] { done(); }});
    if (!stays) {
        SignOut();
        OnSignedOut();
    }
    done();
}

void LoginController::ShareUrl(const FeedPost& link, std::string_view from, Answered done) {
    const auto answer = Logged("ShareUrl", done);
    if (InternetMonitorService::IsOffline()) return answer(TellOffline());
    if (FbTokenHelper::SyncTolmFbWithNative())
        return SocialService::Current()->PostAsync(
            link, Always{[answer](const SpamSocialResponse& posted) { answer(posted); }});
    const auto in = [this, link, from = std::string(from), done, answer](const SocialResponse& response) {
        if (response.IsOk()) ShareUrl(link, from, done);
        else answer(response);
    };
    IsLoggedIn() ? ConnectFacebook({this, in}) : LogIn(from, {this, in});
}

void LoginController::Refuse(const std::string& why) {
    SignOut();
    Waiting::Hide();
    TellWhy(why);
    logged_in_.Once(Told(SocialCode::Error, why));
}
void LoginController::TellWhy(const std::string& why) {
    std::string small = why;
    std::ranges::transform(small, small.begin(),
                           [](char c) { return static_cast<char>(c >= 'A' && c <= 'Z' ? c + 32 : c); });
    const auto says = [&](std::string_view word) { return small.find(word) != small.npos; };
    if (says("cancelled") || says("canceled")) return;
    if (small.empty() || says("timeout") || says("connection_failure")) Message::TellNoInternet();
    else Message::TellError(why);
}

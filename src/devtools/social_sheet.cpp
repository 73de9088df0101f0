// Tool window to test sign-in, friends, gifts and posts by hand. It also shows the log of earlier responses.
#include "core/addresses.h"
#include "core/currency.h"
#include "core/localization.h"
#include "devtools/choices.h"
#include "economy/currency_helper.h"
#include "online/account_saves.h"
#include "online/fb_token.h"
#include "online/social.h"
#include "online/social_log.h"
#include "ui/window.h"

namespace {
std::string Names(const std::vector<SocialUser>& users) {
    std::string names;
    for (const auto& user : users) names += user.Name + " (" + user.SocialId + ")  ";
    return names;
}
std::string Names(const std::vector<UserPositionItem>& positions) {
    std::string names;
    for (const auto& one : positions) names += one.SocialId + " " + one.Level + "  ";
    return names;
}
std::string Names(const std::vector<GiftItem>& gifts) {
    std::string names;
    for (const auto& gift : gifts)
        names +=
            Format("{0} {1} {2} {3}  ", gift.Amount, gift.ItemType, gift.IsRequest ? "for" : "from", gift.SocialIdFrom);
    return names;
}

class SocialTestWindow : public Popup {
public:
    static void Describe(Fields<SocialTestWindow>& f) { f.Bind("#Content", &SocialTestWindow::rows_); }
    void OnShow() override {
        SetTitle("Social");
        Say("");
        ShowLog(std::ssize(SocialLog::ResponseLogs) - 1);
    }

private:
    static constexpr int kWorld = 1;

    void Fill() {
        const auto login = LoginController::Current();
        const auto social = SocialService::Current();
        if (!login || !social)
            return rows_->Fill<ChoicesRow>({{"To sign in, start ./play --server ADDRESS --player NAME", {}}});
        const bool here = login->IsLoggedIn();
        // The Facebook token is secret: show only whether there is one.
        const auto who = Format("Signed in: {0}, known to the server: {1}\n{2} {3}\nFacebook token: {4}",
                                here ? "yes" : "-", login->BackendToken() ? "yes" : "-", login->DisplayName(),
                                login->UserId(), FbTokenHelper::SyncTolmFbWithNative() ? "yes" : "-");
        const std::string store = Addresses::Get().Store, picture = store.empty() ? "" : store + "/picture.png";
        const FeedPost link{store, "Candlewren", "An island where everything grows when it meets its like"};
        FeedPost with_picture = link;
        with_picture.Picture = picture;
        rows_->Fill<ChoicesRow>(
            {{who,
              {{"Log in", here, [this, login] { login->LogIn("test", {this, &SocialTestWindow::Tell}); }},
               {"Facebook", SocialManager::IsLoggedIn(),
                [this, login] { login->ConnectFacebook({this, &SocialTestWindow::Tell}); }},
               {"Profile", false, [this, login] { login->ManageProfile({this, &SocialTestWindow::Fill}); }},
               {"Log out", !here, [] { AccountSavesService::Current()->LogOut(); }}}},
             {"Posts",
              {{"Publish", false, [this] { Say("No sign-in needed: Facebook asks the player at each post"); }},
               {"Picture", false, [this, with_picture] { Post(with_picture); }},
               {"Link", false, [this, link] { Post(link); }},
               {"Empty", false, [this] { Post(FeedPost()); }},
               {"Request", false, [this] { Post(AppRequest{"Vt Request Message", "Vt Dialog Title", "Vt Data"}); }},
               {"Invite", false, [this, social] { social->InviteAsync({this, &SocialTestWindow::Tell}); }},
               {"Share", false,
                [this, login, link] { login->ShareUrl(link, "test", {this, &SocialTestWindow::Tell}); }}}},
             {"Friends",
              {{"Who am I", false,
                [this, social] {
                    social->GetSessionUserAsync(
                        {this, [this](const SessionUserResponse& r) { TellAll(r, std::vector{r.User}); }});
                }},
               {"Friends", false,
                [this, social] {
                    social->GetFriendsAsync({this, [this](const GetFriendsResponse& r) { TellAll(r, r.Friends); }});
                }},
               {"Gifts", false,
                [this, social] {
                    social->GiftGetAsync({this, [this](const GiftGetResponse& r) { TellAll(r, r.Items); }});
                }},
               {"Set level", false,
                [this, social] {
                    const auto level = std::to_string(CurrencyHelper::Balance(Currency::Level));
                    social->UserPositionSetAsync(kWorld, level, {this, &SocialTestWindow::Tell});
                }},
               {"Levels", false,
                [this, social] {
                    social->UserPositionGetAsync(
                        kWorld, {this, [this](const UserPositionGetResponse& r) { TellAll(r, r.Items); }});
                }}}},
             {answer_,
              {{"<", false, [this] { ShowLog(log_index_ - 1); }}, {">", false, [this] { ShowLog(log_index_ + 1); }}}}});
    }

    void Say(const std::string& answer) {
        answer_ = answer;
        Fill();
    }
    void Tell(const SocialResponse& response) { Say(response.ToText()); }
    template <class T>
    void TellAll(const SocialResponse& response, const std::vector<T>& found) {
        Say(!response.IsOk() ? response.ToText() : found.empty() ? "none" : Names(found));
    }
    template <class What>
    void Post(const What& what) {
        SocialService::Current()->PostAsync(what, {this, [this](const SpamSocialResponse& posted) {
                                                       Say(posted.ToText() + "\nid: " + posted.RequestId);
                                                   }});
    }
    void ShowLog(std::ptrdiff_t at) {
        const auto& log = SocialLog::ResponseLogs;
        if (at < 0 || at >= std::ssize(log)) return;
        log_index_ = at;
        const auto& [method, response] = log[static_cast<std::size_t>(at)];
        Say(Format("--log => {0}: {1}\n{2}", at, method, response));
    }

    Handle<List> rows_;
    std::string answer_;
    std::ptrdiff_t log_index_ = 0;
};
const InTemplates<SocialTestWindow, Popup> registered("SocialTestWindow");
}  // namespace

// Signing in, friends and gifts, asked by hand.
#include "core/localization.h"
#include "devtools/choices.h"
#include "online/account_islands.h"
#include "online/fb_token.h"
#include "online/social.h"
#include "ui/window.h"

namespace {
std::string Names(const std::vector<SocialUser>& users) {
    std::string names;
    for (const auto& user : users) names += user.Name + " (" + user.SocialId + ")  ";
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
        answer_.clear();
        Fill();
    }

private:
    void Fill() {
        const auto login = LoginController::Current();
        if (!login || !SocialService::Current())
            return rows_->Fill<ChoicesRow>({{"Nobody can sign in: ./play --server ADDRESS --player NAME", {}}});
        const bool here = login->IsLoggedIn();
        const auto who =
            Format("Signed in: {0}\n{1} {2}\nFacebook token: {3}", here ? "yes" : "-", login->DisplayName(),
                   login->UserId(), FbTokenHelper::SyncTolmFbWithNative() ? "yes" : "-");  // never itself
        rows_->Fill<ChoicesRow>({{who,
                                  {{"Log in", here, [login] { login->LogIn("test"); }},
                                   {"Facebook", SocialManager::IsLoggedIn(), [login] { login->ConnectFacebook(); }},
                                   {"Log out", !here, [] { AccountIslandsService::Current()->LogOut(); }}}},
                                 {answer_,
                                  {{"Who am I", false, [this] { AskWho(); }},
                                   {"Friends", false, [this] { AskFriends(); }},
                                   {"Gifts", false, [this] { AskGifts(); }}}}});
    }
    void Tell(const SocialResponse& response, const std::string& text) {
        answer_ = response.IsOk() ? text.empty() ? "none" : text
                                  : Format("error {0}, {1}: {2}", static_cast<int>(response.Code), response.SubCode,
                                           response.Error);
        Fill();
    }
    void AskWho() {
        SocialService::Current()->GetSessionUserAsync(
            {this, [this](const SessionUserResponse& r) { Tell(r, Names({r.User})); }});
    }
    void AskFriends() {
        SocialService::Current()->GetFriendsAsync(
            {this, [this](const GetFriendsResponse& r) { Tell(r, Names(r.Friends)); }});
    }
    void AskGifts() {
        SocialService::Current()->GiftGetAsync({this, [this](const GiftGetResponse& r) { Tell(r, Names(r.Items)); }});
    }

    Handle<List> rows_;
    std::string answer_;
};
const InTemplates<SocialTestWindow, Popup> registered("SocialTestWindow");
}  // namespace

#include "windows/hud/help.h"
#include "bridge/facades.h"
#include "core/addresses.h"
#include "core/localization.h"
#include "core/login.h"
#include "fields/travel.h"
#include "online/client_support.h"
#include "online/guest_account.h"
#include "ui/message.h"
#include "ui/waiting.h"

namespace {
// By which the server knows her, and by which its people do. Both may be empty: nobody does yet.
std::pair<std::string, std::string> Ids() {
    if (const auto login = LoginService::Current(); login && login->IsLoggedIn())
        return {login->UserId(), login->SupportId()};
    const auto guest = GuestSocialUtils::Current().value_or(GuestSocialUtils::GuestSessionUser());
    return {guest.UserId, guest.SupportId};
}
bool OpenHelpPage() {  // false: there is none
    if (Addresses::Get().Support.empty()) return false;
    KVOSDK::kvoManager::showSupport();
    return true;
}
void ShowWhereToAsk() {
    const std::string number = Ids().second;
    if (OpenHelpPage()) return;
    if (number.empty()) Message::TellNoInternet();
    else Message::Tell(Format(LocalizationService::Get("dlg.client.support.nothing"), number));
}
std::string Say(const std::string& theirs, const char* ours) {
    return theirs.empty() ? LocalizationService::Get(ours, ours) : theirs;
}

void OnApplied(const std::string& says, const std::optional<ProfileError>& wrong) {
    Waiting::Hide();
    if (wrong) return Message::TellError(SyncProfileErrorsParser::GetLocalizedMessage(*wrong), Always{&OpenHelpPage});
    Message{.Title = LocalizationService::Get("dlg.client.support.title"),
            .Text = Say(says, "dlg.client.support.after"),
            .OnAccept = Always{TravelService::GoHome},
            .IsHardAccept = true}
        .Show();
}
void OnFound(const std::optional<ClientSupportDef>& patch) {
    Waiting::Hide();
    if (!patch || patch->Data.empty()) return ShowWhereToAsk();
    const auto open = [patch](bool may) {
        if (!may) return;
        Waiting{}.Show();
        ClientSupport::ConsumeAndApplyDef(
            *patch, Always{[says = patch->EndMessage](const auto& wrong) { OnApplied(says, wrong); }});
    };
    Message{.Title = LocalizationService::Get("dlg.client.support.title"),
            .Text = Say(patch->StartMessage, "dlg.client.support.before"),
            .OnAccept = Always{[open] {  // she may have been away since
                LoginService::ChooseFirst(ILogin::Ask::IfUnknown, Always{open});
            }}}
        .Show();
}
}  // namespace

void AskForHelp() {
    const auto look = [](bool may) {
        if (!may) return;
        Waiting{}.Show();
        ClientSupport::Get(Ids().first, Always{&OnFound});
    };
    // Who can't reach her other island may need it most. What helpers have prepared is opened once she has chosen.
    if (LoginService::IsKeptFromChoosing()) look(true);
    else LoginService::ChooseFirst(ILogin::Ask::IfUnknown, Always{look});
}

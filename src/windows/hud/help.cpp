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
// Returns the player's id on the server, and their id for the support team. Both are empty until the player has an
// account.
std::pair<std::string, std::string> Ids() {
    if (const auto login = LoginService::Current(); login && login->IsLoggedIn())
        return {login->UserId(), login->SupportId()};
    const auto guest = GuestSocialUtils::Current().value_or(GuestSocialUtils::GuestSessionUser());
    return {guest.UserId, guest.SupportId};
}
bool OpenHelpPage() {  // Returns false if there is no support page.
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
std::string TextOrDefault(const std::string& text, const char* default_key) {
    return text.empty() ? LocalizationService::Get(default_key, default_key) : text;
}

void OnApplied(const std::string& says, const std::optional<ProfileError>& wrong) {
    Waiting::Hide();
    if (wrong) return Message::TellError(SyncProfileErrorsParser::GetLocalizedMessage(*wrong), Always{&OpenHelpPage});
    Message{.Title = LocalizationService::Get("dlg.client.support.title"),
            .Text = TextOrDefault(says, "dlg.client.support.after"),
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
            .Text = TextOrDefault(patch->StartMessage, "dlg.client.support.before"),
            // Check again: while this message was open, the player may have played on another device.
            .OnAccept = Always{[open] { LoginService::ChooseFirst(ILogin::Ask::IfUnknown, Always{open}); }}}
        .Show();
}
}  // namespace

void AskForHelp() {
    const auto look = [](bool may) {
        if (!may) return;
        Waiting{}.Show();
        ClientSupport::Get(Ids().first, Always{&OnFound});
    };
    // If the server has another save but can't be reached, the player can't choose between the saves yet. These players
    // may need help most, so request a patch anyway. OnFound() lets them choose before the patch is applied.
    if (LoginService::IsChoiceBlocked()) look(true);
    else LoginService::ChooseFirst(ILogin::Ask::IfUnknown, Always{look});
}

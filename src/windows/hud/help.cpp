#include "windows/hud/help.h"
#include "bridge/facades.h"
#include "core/localization.h"
#include "core/login.h"
#include "fields/travel.h"
#include "online/client_support.h"
#include "online/guest_account.h"
#include "ui/message.h"
#include "ui/waiting.h"

namespace {
std::string UserId() {  // empty: no server knows her
    if (LoginService::IsAnybodyIn()) return LoginService::Current()->UserId();
    const auto guest = GuestSocialUtils::Current();
    return guest ? guest->UserId : "";
}
std::string Say(const std::string& theirs, const char* ours) {
    return theirs.empty() ? LocalizationService::Get(ours, ours) : theirs;
}

void OnApplied(const std::string& says, const std::optional<ProfileError>& wrong) {
    Waiting::Hide();
    if (wrong) return Message::TellError(SyncProfileErrorsParser::GetLocalizedMessage(*wrong));
    Message{.Title = LocalizationService::Get("dlg.client.support.title"),
            .Text = Say(says, "dlg.client.support.after"),
            .OnAccept = Always{TravelService::GoHome},
            .IsHardAccept = true}
        .Show();
}
void OnFound(const std::optional<ClientSupportDef>& patch) {
    Waiting::Hide();
    if (!patch || patch->Data.empty()) return KVOSDK::kvoManager::showSupport();
    const auto open = [patch] {
        Waiting{}.Show();
        ClientSupport::ConsumeAndApplyDef(
            *patch, Always{[says = patch->EndMessage](const auto& wrong) { OnApplied(says, wrong); }});
    };
    Message{.Title = LocalizationService::Get("dlg.client.support.title"),
            .Text = Say(patch->StartMessage, "dlg.client.support.before"),
            .OnAccept = Always{open}}
        .Show();
}
}  // namespace

void AskForHelp() {
    Waiting{}.Show();
    ClientSupport::Get(UserId(), Always{&OnFound});
}

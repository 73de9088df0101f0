#include "windows/hud/version_message.h"
#include <algorithm>
#include "core/localization.h"
#include "core/login.h"
#include "core/settings.h"
#include "live/silent_updates.h"
#include "online/guest_account.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "ui/message.h"

namespace {
std::string SupportId() {  // by which helpers find her island; empty: no server knows her
    if (LoginService::IsAnybodyIn()) return LoginService::Current()->SupportId();
    const auto guest = GuestSocialUtils::Current();
    return guest ? guest->SupportId : "";
}
}  // namespace

void TellVersion() {
    const auto text = [](const std::string& part) { return LocalizationService::Get("window.version." + part); };
    const auto profile = ProfileService::Current();
    std::string install = profile ? profile->CurrentProfile()->ClientID : "";
    std::erase(install, '-');
    const auto& version = QvVersion::Get();
    std::string game = version.CurrentVersion();
    while (game.ends_with('.')) game.pop_back();  // of no known revision
    const auto updates = SilentUpdateService::Current();
    const std::pair<const char*, std::string> lines[] = {
        {"support.id", SupportId()},
        {"game", game},
        {"assets", std::to_string(version.BuildNumber)},
        {"install.id", install},
        {"patches.installed", updates ? updates->ListInstalledPackages() : ""},
        {"patches.pending", updates ? updates->ListPendingPackages() : ""}};
    std::string all;
    for (const auto& [name, value] : lines)
        if (!value.empty())
            all += (all.empty() ? "" : "\n") + ("<size=30><color=#A8703A>" + text(name)) + "</color></size>\n" + value;
    Message{.Title = text("title"), .Text = all, .OnAccept = Message::Nothing()}.Show();
}

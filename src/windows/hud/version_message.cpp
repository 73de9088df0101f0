#include "windows/hud/version_message.h"
#include <algorithm>
#include "core/addresses.h"
#include "core/localization.h"
#include "core/login.h"
#include "core/settings.h"
#include "engine/base/utf8.h"
#include "engine/system/http.h"
#include "engine/system/plain_text.h"
#include "live/silent_updates.h"
#include "online/backend.h"
#include "online/guest_account.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "ui/message.h"
#include "ui/waiting.h"

namespace {
// The player's id for the support team. Empty if they have no account on the server.
std::string SupportId() {
    if (LoginService::IsLoggedIn()) return LoginService::Current()->SupportId();
    const auto guest = GuestSocialUtils::Current();
    return guest ? guest->SupportId : "";
}
std::string VersionText(const std::string& part) { return LocalizationService::Get("window.version." + part); }

// Returns a text such as "game.example.com (doesn't answer)". If the server responds, its response is in brackets,
// without "ok".
std::string ServerLine(const HttpResponse& answer) {
    constexpr std::size_t kLongest = 40;
    std::string address = Addresses::Get().Backend, says;
    if (const auto scheme = address.find("://"); scheme != std::string::npos) address.erase(0, scheme + 3);
    if (answer.outcome != HttpResponse::Outcome::Answered || answer.status != 200) {
        says = VersionText("server.silent");
    } else {
        std::u32string words;
        for (const char32_t c : Characters(std::string_view(answer.body).substr(0, 4 * kLongest)))
            if (c != '-' && c != '\n')
                words += c == '<' ? '(' : c < 128 ? std::tolower(static_cast<int>(c)) : c;  // '<' would begin a tag.
        for (std::size_t ok = 0; (ok = words.find(U"ok")) != std::u32string::npos;) words.erase(ok, 2);
        says = Trimmed(Utf8(words.substr(0, kLongest)));
    }
    return address + (says.empty() ? "" : " (" + says + ")");
}

void Tell(const std::string& server) {
    const auto profile = ProfileService::Current();
    std::string install = profile ? profile->CurrentProfile()->ClientID : "";
    std::erase(install, '-');
    const auto& version = QvVersion::Get();
    std::string game = version.CurrentVersion();
    while (game.ends_with('.')) game.pop_back();  // The version ends with a dot if the revision is unknown.
    const auto updates = SilentUpdateService::Current();
    const std::pair<const char*, std::string> lines[] = {
        {"support.id", SupportId()},
        {"game", game},
        {"assets", std::to_string(version.BuildNumber)},
        {"install.id", install},
        {"server", server},
        {"patches.installed", updates ? updates->ListInstalledPackages() : ""},
        {"patches.pending", updates ? updates->ListPendingPackages() : ""}};
    std::string all;
    for (const auto& [name, value] : lines)
        if (!value.empty())
            all += (all.empty() ? "" : "\n") + ("<size=30><color=#A8703A>" + VersionText(name)) + "</color></size>\n" +
                   value;
    Message{.Title = VersionText("title"), .Text = all, .OnAccept = Message::Nothing()}.Show();
}
}  // namespace

void TellVersion() {
    if (!Backend::HasAddress()) return Tell("");
    Waiting{}.Show();
    Http::Get(Addresses::Get().Backend + "/", Always{[](const HttpResponse& answer) {
                  Waiting::Hide();
                  Tell(ServerLine(answer));
              }},
              10);
}

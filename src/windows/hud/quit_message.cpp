#include "windows/hud/quit_message.h"
#include "board/pending_changes.h"
#include "core/async_init.h"
#include "core/localization.h"
#include "engine/app/application.h"
#include "profile/profile_service.h"
#include "ui/message.h"
#include "ui/waiting.h"

void LeaveGame() {
    static bool leaves = false;
    const auto start = AsyncInitService::Current();
    if (!ProfileCloudService::Current() || !start || !start->IsAllComponentsInited() || std::exchange(leaves, true))
        return Application::Quit();
    Waiting{.Text = LocalizationService::Get("quit.sync.message")}.Show();
    PendingChanges::Finish();
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::ForceUpload,
                                                    Always{[](const std::string&) { Application::Quit(); }});
}

void AskToQuit() {
    PendingChanges::Finish();
    const auto profile = ProfileService::Current();
    (void)profile->SaveNow();  // If changes stay unsaved, the message below says so.
    const auto text = [](const std::string& key) { return LocalizationService::Get(key, key); };
    const std::string says = profile->AnythingToSave() ? "common.message.not.saved." : "window.quit.";
    Message{.Title = text(says + "title"),
            // During some lessons the game can't be saved, so neither text would be true: one says that the island is
            // saved, the other that it will be soon.
            .Text = profile->ReadOnly() ? "" : text(says + "message"),
            .AcceptLabel = text("window.quit.accept"),
            .CancelLabel = text("window.quit.cancel"),
            .AcceptColor = ButtonColor::Red,
            .CancelColor = ButtonColor::Green,
            .OnAccept = Always{LeaveGame},
            .OnCancel = Message::Nothing()}
        .Show();
}

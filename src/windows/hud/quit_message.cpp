#include "windows/hud/quit_message.h"
#include "board/whole_save.h"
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
    WholeSave::Finish();
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::ForceUpload,
                                                    Always{[](const std::string&) { Application::Quit(); }});
}

void AskToQuit() {
    WholeSave::Finish();
    const auto profile = ProfileService::Current();
    profile->SaveNow();
    const auto text = [](const std::string& key) { return LocalizationService::Get(key, key); };
    const std::string says = profile->AnythingToSave() ? "common.message.not.saved." : "window.quit.";
    Message{.Title = text(says + "title"),
            .Text = profile->ReadOnly() ? "" : text(says + "message"),  // amid a lesson nothing is saved, or wrong
            .AcceptLabel = text("window.quit.accept"),
            .CancelLabel = text("window.quit.cancel"),
            .AcceptColor = ButtonColor::Red,
            .CancelColor = ButtonColor::Green,
            .OnAccept = Always{LeaveGame},
            .OnCancel = Message::Nothing()}
        .Show();
}

#include "windows/hud/quit_message.h"
#include "board/whole_save.h"
#include "core/async_init.h"
#include "core/localization.h"
#include "engine/app/application.h"
#include "profile/profile_service.h"
#include "ui/message.h"
#include "ui/waiting.h"

namespace {
std::string Text(const char* key) { return LocalizationService::Get(key, key); }
}  // namespace

void LeaveGame() {
    static bool leaves = false;
    const auto start = AsyncInitService::Current();
    if (!ProfileCloudService::Current() || !start || !start->IsAllComponentsInited() || std::exchange(leaves, true))
        return Application::Quit();
    Waiting{.Text = Text("quit.sync.message")}.Show();
    WholeSave::Finish();
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::ForceUpload,
                                                    Always{[](const std::string&) { Application::Quit(); }});
}

void AskToQuit() {
    WholeSave::Finish();
    const auto profile = ProfileService::Current();
    profile->SaveNow();
    const bool is_saved = !profile->AnythingToSave();
    Message{.Title = Text(is_saved ? "window.quit.title" : "common.message.not.saved.title"),
            .Text = Text(is_saved ? "window.quit.message" : "common.message.not.saved.message"),
            .AcceptLabel = Text("window.quit.accept"),
            .CancelLabel = Text("window.quit.cancel"),
            .AcceptColor = ButtonColor::Red,
            .CancelColor = ButtonColor::Green,
            .OnAccept = Always{LeaveGame},
            .OnCancel = Message::Nothing()}
        .Show();
}

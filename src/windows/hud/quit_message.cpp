#include "windows/hud/quit_message.h"
#include "core/localization.h"
#include "engine/app/application.h"
#include "ui/message.h"

void AskToQuit() {
    const auto text = [](const char* key) { return LocalizationService::Get(key, key); };
    Message{.Title = text("window.quit.title"),
            .Text = text("window.quit.message"),
            .AcceptLabel = text("window.quit.accept"),
            .CancelLabel = text("window.quit.cancel"),
            .AcceptColor = ButtonColor::Red,
            .CancelColor = ButtonColor::Green,
            .OnAccept = Always{[] { Application::Quit(); }},
            .OnCancel = Message::Nothing()}
        .Show();
}

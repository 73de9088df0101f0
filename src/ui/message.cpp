#include "ui/message.h"
#include "core/localization.h"
#include "ui/ui_manager.h"

namespace {
std::string Text(const char* key) { return LocalizationService::Get(key, key); }
}  // namespace

void Message::Show() const {
    if (const auto ui = UIService::Current()) ui->ShowWindow(*this);
}
Later<> Message::Nothing() {
    return Always{[] {}};
}

void Message::Tell(std::string text, Later<> on_accept) {
    Message{.Title = ::Text("common.message.message"),
            .Text = std::move(text),
            .OnAccept = on_accept ? std::move(on_accept) : Nothing()}
        .Show();
}
void Message::TellError(std::string text, Later<> on_accept, Later<> on_close) {
    Message{.Title = ::Text("common.title.error"),
            .Text = std::move(text),
            .OnAccept = on_accept ? std::move(on_accept) : Nothing(),
            .OnClose = std::move(on_close)}
        .Show();
}
void Message::TellNoInternet() {
    Message{.Title = ::Text("common.message.no.internet.title"),
            .Text = ::Text("common.message.no.internet.message"),
            .OnAccept = Nothing()}
        .Show();
}

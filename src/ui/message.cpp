#include "ui/message.h"
#include "core/currency.h"
#include "core/localization.h"
#include "ui/ui_manager.h"

namespace {
std::string Text(std::string_view key) { return LocalizationService::Get(key, key); }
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
void Message::TellNeedCurrency(std::string_view currency, int missing) {
    std::string key(currency);
    for (char& c : key) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    const std::string amount = "<sprite name=icon_" + std::string(currency) + ">" + std::to_string(missing);
    Message{.Title = ::Text("window.notHave.title." + key),
            .Text = Format(::Text("window.notHave.message." + key), amount),
            .Content = currency == Currency::Mana ? "NotHaveMana" : "",
            .OnAccept = Nothing()}
        .Show();
}
void Message::TellNoInternet() {
    Message{.Title = ::Text("common.message.no.internet.title"),
            .Text = ::Text("common.message.no.internet.message"),
            .OnAccept = Nothing()}
        .Show();
}

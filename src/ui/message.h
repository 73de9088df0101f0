// Messages: whatever the player must be told or asked, in one window with up to two buttons. Each waits its turn.
//
//     Message{.Title = title, .Text = question, .OnAccept = {this, &Shop::Buy}, .OnCancel = Message::Nothing()}.Show();
//
// A button is there when it has something to do. What it does comes after the window has gone; the calls named Now come
// at once.
#pragma once
#include "engine/base/later.h"
#include "ui/button_look.h"

class SceneObject;
class TimerComponent;

struct Message {
    static constexpr auto kWindow = "MessageWindow";
    static constexpr bool kWaits = true;

    std::string Title = {}, Text = {};
    bool IsTopMessage = false;                       // the text stands above the picture
    std::string Image = {};                          // an icon's id
    std::string Content = {};                        // a template that is shown as the picture
    Later<SceneObject&> OnContent = {};              // to fill it
    bool IsShine = false;                            // light behind it,
    float ShineSize = 700;                           // as wide as this
    Handle<TimerComponent> Timer = {};               // its time is shown; as it ends, the window closes
    std::string AcceptLabel = {}, CancelLabel = {};  // "": All right, No
    ButtonColor AcceptColor = ButtonColor::Green, CancelColor = ButtonColor::Red;
    bool IsAcceptLeft = false;
    bool IsBuy = false;  // to accept is to pay
    Later<> OnAccept = {}, OnCancel = {};
    Later<> OnAcceptNow = {}, OnCancelNow = {};
    Later<> OnClose = {};                      // closed without a button
    Later<> OnClosePermanent = {};             // closed, however
    bool IsHardAccept = false;                 // every way of closing it accepts
    bool ProhibitClose = false;                // nothing closes it, its buttons neither
    bool ProhibitCloseAndAllowAccept = false;  // only its buttons do

    void Show() const;

    static Later<> Nothing();  // for a button that only closes
    // With one button, All right.
    static void Tell(std::string text, Later<> on_accept = {});
    static void TellError(std::string text, Later<> on_accept = {}, Later<> on_close = {});
    static void TellNoInternet();
    static void TellNeedCurrency(std::string_view currency, int missing);
};

// Messages and questions to the player, with up to two buttons. Several messages are shown one after another.
//
//     Message{.Title = title, .Text = question, .OnAccept = {this, &Shop::Buy}, .OnCancel = Message::Nothing()}.Show();
//
// A button is visible only if it has a callback. OnAcceptNow and OnCancelNow are called at the click, the other
// callbacks after the window has closed.
#pragma once
#include "engine/base/later.h"
#include "ui/button_look.h"

class SceneObject;
class TimerComponent;

struct Message {
    static constexpr auto kWindow = "MessageWindow";
    static constexpr bool kQueued = true;

    std::string Title = {}, Text = {};
    bool IsTopMessage = false;           // True: the text is above the picture.
    std::string Image = {};              // Id of an icon.
    std::string Content = {};            // Id of a template or icon to show, see ui/icon.h.
    Later<SceneObject&> OnContent = {};  // Called with the copy of the template `Content`, to fill it.
    bool IsShine = false;                // Shows rays of light behind `Content`.
    float ShineSize = 700;               // Width of the rays of light.
    // If set, the message shows the remaining time of this timer, and closes when the timer ends.
    Handle<TimerComponent> Timer = {};
    std::string AcceptLabel = {}, CancelLabel = {};  // Empty: "All right" and "No".
    ButtonColor AcceptColor = ButtonColor::Green, CancelColor = ButtonColor::Red;
    bool IsAcceptLeft = false;
    bool IsBuy = false;  // True: accepting costs something, so the button is blue.
    Later<> OnAccept = {}, OnCancel = {};
    Later<> OnAcceptNow = {}, OnCancelNow = {};
    Later<> OnClose = {};                      // Called if the window closes without a click on a button.
    Later<> OnClosePermanent = {};             // Called whenever the window has closed, after the other callbacks.
    bool IsHardAccept = false;                 // True: OnAccept is called, however the window closes.
    bool ProhibitClose = false;                // True: neither the player nor `Timer` can close the window.
    bool ProhibitCloseAndAllowAccept = false;  // True: only the buttons and `Timer` close the window.

    void Show() const;

    static Later<> Nothing();  // A callback that does nothing, for buttons that only close the window.
    // Messages with one button, "All right".
    static void Tell(std::string text, Later<> on_accept = {});
    static void TellError(std::string text, Later<> on_accept = {}, Later<> on_close = {});
    static void TellNoInternet();
    static void TellNeedCurrency(std::string_view currency, int missing);
};

// Replaces the platform on desktops and in tests. Stores, ads and sign-in aren't real: their methods return prepared
// results. The device, browser and clipboard are real, unless replaced by the members below.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include "engine/base/json_fwd.h"
#include "engine/system/native.h"

class NativeStandIn : public NativeSide {
public:
    using Method = std::function<NativeValue(const NativeValues& arguments)>;

    // A Part defines the results of some native methods. Write it next to the code that calls these methods. Every
    // NativeStandIn begins with the results of all Parts:
    //     const NativeStandIn::Part kShop([](NativeStandIn& side) { side.On("a.Shop", "isOpen", true); });
    struct Part {
        explicit Part(void (*add)(NativeStandIn& to));
    };
    NativeStandIn();

    // Adds methods from a table: {"class": {"method": result}}. A method can also send messages, which arrive in the
    // next frame. `$1` in their text is replaced by the first argument:
    //   {"class": {"method": {"result": true, "sends": [["object", "method", "text with $1"]]}}}
    // Numbers are int or double; for other types write {"long": 5} or {"float": 0.5}. Throws NativeError if the table
    // is invalid.
    void Add(const Json& table);
    void On(const std::string& type, const std::string& method, Method answer);
    void On(const std::string& type, const std::string& method, NativeValue answer = {});

    struct NativeCall {
        std::string type, method;
        NativeValues arguments;
    };
    // The last 1000 calls, oldest first. Leaves out methods named Flush..., as they are called in every frame.
    std::deque<NativeCall> native_calls;
    std::optional<bool> online;                                                      // Null: the real state.
    std::function<bool(const std::string&)> open_url;                                // Null: the real browser.
    std::optional<std::string> clipboard;                                            // Null: the real clipboard.
    std::function<bool(const std::string& text, const std::string& subject)> share;  // Null: sharing fails.
    std::function<void(Haptic)> vibrate;                                             // Null: no vibration.
    // Null: the desktop's notification service.
    std::function<void(const std::string& title, const std::string& text)> notice;

    NativeValue Call(const std::string& type, const std::string& method, const NativeValues& arguments) override;
    DeviceFacts Facts() const override;
    bool Online() const override;
    bool OpenUrl(const std::string& url) override;
    std::string Clipboard() const override;
    void SetClipboard(const std::string& text) override;
    bool Share(const std::string& text, const std::string& subject) override { return share && share(text, subject); }
    void Vibrate(Haptic kind) override {
        if (vibrate) vibrate(kind);
    }
    void ShowNotice(const std::string& title, const std::string& text);  // Shows a desktop notification.

private:
    std::map<std::string, std::map<std::string, Method>> methods_;  // By class, then by method.
};

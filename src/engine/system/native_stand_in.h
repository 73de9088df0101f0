// Stands in for the platform where there is none: on the desktop it plays the parts of stores, ads and sign-in by a
// table, in tests by what the test says. Device, browser and clipboard are the real ones unless told otherwise.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include "engine/base/json_fwd.h"
#include "engine/system/native.h"

class NativeStandIn : public NativeSide {
public:
    using Method = std::function<NativeValue(const NativeValues& arguments)>;

    // Who calls native methods says beside it what they answer here. Every stand-in begins with all of these:
    //     const NativeStandIn::Part kShop([](NativeStandIn& side) { side.On("a.Shop", "isOpen", true); });
    struct Part {
        explicit Part(void (*add)(NativeStandIn& to));
    };
    NativeStandIn();

    // {"class": {"method": result}}, or in place of the result what the method does:
    //   {"result": true, "sends": [["object", "method", "text with $1"]]}      $1: the first argument
    // Messages arrive on the next frame. A whole number is an int, one with a fraction a double; {"long": 5} and
    // {"float": 0.5} say otherwise. Throws NativeError for a table that isn't so.
    void Add(const Json& table);
    void On(const std::string& type, const std::string& method, Method answer);
    void On(const std::string& type, const std::string& method, NativeValue answer = {});

    struct Made {
        std::string type, method;
        NativeValues arguments;
    };
    std::deque<Made> made;  // the latest calls, the oldest first; without those of each frame, whose names are Flush...
    std::optional<bool> online;                                                      // none: as it is
    std::function<bool(const std::string&)> open_url;                                // none: the real browser
    std::optional<std::string> clipboard;                                            // none: the real one
    std::function<bool(const std::string& text, const std::string& subject)> share;  // none: there is nobody
    std::function<void(Haptic)> vibrate;                                             // none: nothing moves
    std::function<void(const std::string& title, const std::string& text)> notice;   // none: the desktop's own service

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
    void ShowNotice(const std::string& title, const std::string& text);  // beside the game, at once

private:
    std::map<std::string, std::map<std::string, Method>> methods_;  // by class
};

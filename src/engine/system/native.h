// The native bridge: the one door to what only the platform can do, such as stores, ads, sign-in and notifications.
// The game calls static methods by class and method name. What takes time comes back as a message: one text for a
// method of a named object, handed over by the frame, never inside the call that caused it. Behind the door stands the
// platform, or the stand-in of native_stand_in.h.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>
#include "engine/base/later.h"

// Methods are chosen by the kinds of their arguments, so 1, 1.0f and 1.0 differ. None: no result, or an absent text.
using NativeValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, float, double, std::string,
                                 std::vector<float>, std::vector<std::int64_t>, std::vector<std::string>>;
using NativeValues = std::vector<NativeValue>;

struct NativeError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
struct NoNativeClass : NativeError {  // this build of the game came without that library
    using NativeError::NativeError;
};

struct DeviceFacts {
    std::string name, model;       // as its owner calls it, as its maker does
    std::string id;                // the same for this game at every start, another for other games
    std::string platform, system;  // "Linux", "Linux 6.1.0 x86_64"
    int processors = 0;
    int memory_mb = 0, used_mb = 0;  // all it has, what the game takes now
    bool touch = false;              // has a touch screen
};

enum class Haptic { Selection, Light, Medium, Heavy, Success, Warning, Failure };  // what a finger can feel

// What a platform implements. Called on the main thread only.
class NativeSide {
public:
    virtual ~NativeSide() = default;
    virtual NativeValue Call(const std::string& type, const std::string& method, const NativeValues& arguments) = 0;
    virtual DeviceFacts Facts() const = 0;
    virtual bool Online() const = 0;                   // a network is there; says nothing about any server
    virtual bool OpenUrl(const std::string& url) = 0;  // in the browser, or in the app it belongs to
    virtual std::string Clipboard() const = 0;
    virtual void SetClipboard(const std::string& text) = 0;
    virtual bool Share(const std::string& text, const std::string& subject) = 0;  // lets the player choose with whom
    virtual void Vibrate(Haptic kind) = 0;                                        // where something can
};

class Native {
public:
    // Throws NativeError when the platform has no such class or method, or the method fails.
    // A result of std::optional<std::string> may be absent.
    template <class Result = void, class... A>
    static Result Call(const std::string& type, const std::string& method, const A&... arguments) {
        NativeValue result = Side().Call(type, method, {ToValue(arguments)...});
        if constexpr (!std::is_void_v<Result>) {
            if constexpr (std::is_same_v<Result, std::optional<std::string>>)
                if (std::holds_alternative<std::monostate>(result)) return {};
            using Kind = std::conditional_t<std::is_same_v<Result, std::optional<std::string>>, std::string, Result>;
            if (auto* value = std::get_if<Kind>(&result)) return std::move(*value);
            throw NativeError(type + "." + method + " answers another kind of value");
        }
    }

    // Messages from the platform, from any thread. Nobody there to take one: it is logged and dropped.
    static void Send(std::string object, std::string method, std::string text);
    // One receiver for each method of an object: the latest that lives.
    static void Receive(const std::string& object, const std::string& method, Later<const std::string&> receiver);

    static NativeSide& Side();
    static void Use(std::shared_ptr<NativeSide> side);  // none: a stand-in that knows no method

private:
    static NativeValue ToValue(const NativeValue& value) { return value; }
    static NativeValue ToValue(const char* text) { return text ? NativeValue(std::string(text)) : NativeValue(); }
    static NativeValue ToValue(std::nullptr_t) { return {}; }
    static NativeValue ToValue(const std::optional<std::string>& text) {
        return text ? NativeValue(*text) : NativeValue();
    }
    template <class T>
    static NativeValue ToValue(const T& value) {
        return NativeValue(std::in_place_type<T>, value);
    }
};

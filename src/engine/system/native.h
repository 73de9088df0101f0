// The native bridge: calls the platform's own functions, for example for stores, ads, sign-in and notifications. The
// game calls static methods by class and method name. Slow functions send their result later, as a message: a text, and
// the names of the object and method that receive it. Messages arrive at the start of a frame, never inside Call().
// Without a platform, NativeStandIn takes its place.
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

// An argument or result. The argument types select the method, so 1, 1.0f and 1.0 may call different methods.
// std::monostate: no result, or null instead of a text.
using NativeValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, float, double, std::string,
                                 std::vector<float>, std::vector<std::int64_t>, std::vector<std::string>>;
using NativeValues = std::vector<NativeValue>;

struct NativeError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
struct NoNativeClass : NativeError {  // The class belongs to a library that this build doesn't include.
    using NativeError::NativeError;
};

struct DeviceFacts {
    std::string name, model;       // `name` is chosen by the device's owner, `model` by the manufacturer.
    std::string id;                // Identifies the device. Always the same in this game; other games get another id.
    std::string platform, system;  // For example "Linux" and "Linux 6.1.0 x86_64".
    int processors = 0;
    int memory_mb = 0, used_mb = 0;  // Total memory, and memory used by the game.
    bool touch = false;              // True if there is a touch screen.
};

enum class Haptic { Selection, Light, Medium, Heavy, Success, Warning, Failure };  // Kinds of vibration.

// Implemented for each platform. Called on the main thread only.
class NativeSide {
public:
    virtual ~NativeSide() = default;
    virtual NativeValue Call(const std::string& type, const std::string& method, const NativeValues& arguments) = 0;
    virtual DeviceFacts Facts() const = 0;
    // True if connected to a network, even if no server can be reached.
    virtual bool Online() const = 0;
    virtual bool OpenUrl(const std::string& url) = 0;  // In the browser, or in the app that the link belongs to.
    virtual std::string Clipboard() const = 0;
    virtual void SetClipboard(const std::string& text) = 0;
    // Lets the player choose an app or a person to send the text to.
    virtual bool Share(const std::string& text, const std::string& subject) = 0;
    virtual void Vibrate(Haptic kind) = 0;  // Does nothing if the device can't vibrate.
};

class Native {
public:
    // Calls a method of the platform. Throws NativeError if the class or method doesn't exist, or if the method fails.
    // Use the result type std::optional<std::string> if the text may be null.
    template <class Result = void, class... A>
    static Result Call(const std::string& type, const std::string& method, const A&... arguments) {
        NativeValue result = Side().Call(type, method, {ToValue(arguments)...});
        if constexpr (!std::is_void_v<Result>) {
            if constexpr (std::is_same_v<Result, std::optional<std::string>>)
                if (std::holds_alternative<std::monostate>(result)) return {};
            using Kind = std::conditional_t<std::is_same_v<Result, std::optional<std::string>>, std::string, Result>;
            if (auto* value = std::get_if<Kind>(&result)) return std::move(*value);
            throw NativeError(type + "." + method + " returned a value of another type");
        }
    }

    // Sends a message to the game. Called by the platform, on any thread. A message without a receiver is logged and
    // dropped.
    static void Send(std::string object, std::string method, std::string text);
    // Sets the callback for messages to this method of this object. Replaces an earlier callback.
    static void Receive(const std::string& object, const std::string& method, Later<const std::string&> receiver);

    static NativeSide& Side();
    static void Use(std::shared_ptr<NativeSide> side);  // Sets the platform. Null: a new NativeStandIn.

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

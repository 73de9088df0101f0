// Calls to the social service on the device. Each is defined by one line, for example:
//
//     static constexpr Get<QuorGift(Id gift)> GetGiftById{"QuorGiftsManagerGetGiftById"};      // Returns the result.
//     static constexpr Ask<Completion(Id gift)> AcceptGiftId{"QuorGiftsManagerAcceptGiftId"};  // Calls back later.
//     AcceptGiftId("7", {this, [](const std::string& error) { ... }});
//
// An Ask call also tells the service which method receives the response, and the id of the callback. The response
// begins with this id. Responses that have an unknown id or can't be parsed are logged and dropped.
#pragma once
#include <algorithm>
#include <functional>
#include <map>
#include "bridge/quor_text.h"
#include "core/service.h"
#include "engine/system/native.h"

namespace QUORSDK {
template <std::size_t N>
struct Literal {
    char text[N];
    constexpr Literal(const char (&literal)[N]) { std::copy_n(literal, N, text); }
};

// A type of response: the method that receives it, and the types of its parts.
template <Literal method, class... Part>
struct Reply {
    static constexpr const char* kMethod = method.text;
    static constexpr bool kIsKept = false, kIsForAll = false;
    using Callback = Later<const Part&...>;

    // parts[0] is the callback's id.
    static void Tell(const Callback& callback, const std::vector<std::string>& parts) {
        if (parts.size() <= sizeof...(Part)) throw std::runtime_error("too few parts");
        std::tuple<Part...> all;
        std::size_t at = 1;
        std::apply([&](Part&... part) { (Take(parts[at++], part), ...); }, all);
        std::apply(callback, all);
    }

private:
    static void Take(const std::string& text, std::string& part) { part = text; }
    template <class T>
    static void Take(const std::string& text, T& part) {
        part = QuorText::Read<T>(text);
    }
};
// A response that can arrive many times, until DeleteCallback().
template <Literal method, class... Part>
struct News : Reply<method, Part...> {
    static constexpr bool kIsKept = true;
};

template <Literal method, class... Part>
struct ToAll : News<method, Part...> {  // One callback receives all responses, whatever their id.
    static constexpr bool kIsForAll = true;
};

class QuorCallbackManager : public Object {
public:
    static constexpr auto kModule = "QuorSocialManager", NO_CALLBACK = "NO_CALLBACK";

    template <class Kind>
    static std::string SetCallback(const typename Kind::Callback& callback) {
        if (!callback) return NO_CALLBACK;
        return Here().Add(Kind::kMethod,
                          {Kind::kIsKept, [callback](const auto& parts) { Kind::Tell(callback, parts); }},
                          Kind::kIsForAll);
    }
    static void DeleteCallback(const std::string& pid);

private:
    struct Waiting {
        bool is_kept;
        std::function<void(const std::vector<std::string>& parts)> call;
    };
    static QuorCallbackManager& Here();
    std::string Add(const std::string& method, Waiting waiting, bool for_all);
    void OnReply(const std::string& method, const std::string& text);
    // Callbacks that wait for a response, by method and id. The id kForAll stands for any id.
    std::map<std::string, std::map<std::string, Waiting>> waiting_;
};
class QuorCallbackService : public QvService<QuorCallbackManager> {};

// Native classes with the service's methods. Most methods are in kStatics.
inline constexpr auto kStatics = "com.ostrivane.kvotolmandroid.CustomQuorSocialStatics",
                      kMakersStatics = "co.quorsocial.tolm.OstrivanStatics";

template <class T>
auto ToNative(const T& argument) {
    if constexpr (std::is_enum_v<T>) return static_cast<float>(argument);
    else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, float>) return argument;
    else return QuorText::Write(argument);
}

template <class Signature>
struct Get;
template <class Result, class... A>
struct Get<Result(A...)> {
    const char* method;
    const char* of = kStatics;
    Result operator()(const A&... arguments) const {
        if constexpr (std::is_void_v<Result> || std::is_same_v<Result, bool>)
            return Native::Call<Result>(of, method, ToNative(arguments)...);
        else return QuorText::Read<Result>(Native::Call<Text>(of, method, ToNative(arguments)...));
    }
};

// Where an Ask call passes the receiving method and the callback's id: after the other arguments, or before them.
enum Asker { kAskerLast, kAskerFirst };
template <class Signature>
struct Ask;
template <class Kind, class... A>
struct Ask<Kind(A...)> {
    const char* method;
    Asker asker = kAskerLast;
    const char* of = kStatics;
    // Calls the service. Returns the callback's id, for DeleteCallback().
    std::string operator()(const A&... arguments, const typename Kind::Callback& done) const {
        auto pid = QuorCallbackManager::SetCallback<Kind>(done);
        constexpr auto kTo = QuorCallbackManager::kModule;
        if (asker == kAskerFirst) Native::Call(of, method, kTo, Kind::kMethod, pid, ToNative(arguments)...);
        else Native::Call(of, method, ToNative(arguments)..., kTo, Kind::kMethod, pid);
        return pid;
    }
};
}  // namespace QUORSDK

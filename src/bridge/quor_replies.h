// Questions to the social service on the device, and its replies. What it can be asked is a list of such lines:
//
//     static constexpr Get<QuorGift(Id gift)> GetGiftById{"QuorGiftsManagerGetGiftById"};            // answers at once
//     static constexpr Ask<Completion(Id gift)> AcceptGiftId{"QuorGiftsManagerAcceptGiftId"};        // takes its time
//     AcceptGiftId("7", {this, [](const std::string& error) { ... }});
//
// A question says where the reply is to go: to a method for its kind, with an id by which it finds who asked. What
// comes without an asker, or can't be read, is logged and dropped.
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

// A kind of reply: the method that it comes to, and its parts. A text at its end is the error, "" if there is none.
template <Literal method, class... Part>
struct Reply {
    static constexpr const char* kMethod = method.text;
    static constexpr bool kIsKept = false, kIsForAll = false;
    using Callback = Later<const Part&...>;

    static void Tell(const Callback& callback, const std::vector<std::string>& parts) {  // the first is the id
        if (parts.size() <= sizeof...(Part)) throw std::runtime_error("it is too short");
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
template <Literal method, class... Part>
struct News : Reply<method, Part...> {  // comes again and again, until its id is deleted
    static constexpr bool kIsKept = true;
};

template <Literal method, class... Part>
struct ToAll : News<method, Part...> {  // one listener hears it, whoever asked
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
    std::map<std::string, std::map<std::string, Waiting>> waiting_;  // by method, by id; under kForAll whoever asked
};
class QuorCallbackService : public QvService<QuorCallbackManager> {};

// The service's own class, and that of its maker.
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

enum Asker { kAskerLast, kAskerFirst };  // some methods want to know first who asks
template <class Signature>
struct Ask;
template <class Kind, class... A>
struct Ask<Kind(A...)> {
    const char* method;
    Asker asker = kAskerLast;
    const char* of = kStatics;
    std::string operator()(const A&... arguments, const typename Kind::Callback& done) const {  // the question's id
        auto pid = QuorCallbackManager::SetCallback<Kind>(done);
        constexpr auto kTo = QuorCallbackManager::kModule;
        if (asker == kAskerFirst) Native::Call(of, method, kTo, Kind::kMethod, pid, ToNative(arguments)...);
        else Native::Call(of, method, ToNative(arguments)..., kTo, Kind::kMethod, pid);
        return pid;
    }
};
}  // namespace QUORSDK

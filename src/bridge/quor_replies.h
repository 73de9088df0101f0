// Questions to the social service on the device, and its replies. A question says where the reply is to go: to a method
// for its kind, with an id by which it finds who asked. Some replies come again and again, until their id is deleted.
//
//     static void UpdateGifts(QuorCompletionCallback done) {
//         Ask("QuorGiftsManagerUpdateGifts", kCompletion, done);
//     }
//
// What comes without an asker, or can't be read, is logged and dropped.
#pragma once
#include <functional>
#include <map>
#include "bridge/facades.h"
#include "bridge/quor_text.h"
#include "core/service.h"

namespace QUORSDK {
template <class... Part>
struct Reply {
    const char* method;
    bool is_kept = false;
    using Callback = Later<const Part&...>;
};

class QuorCallbackManager : public Object {
public:
    static constexpr auto kModule = "QuorSocialManager", NO_CALLBACK = "NO_CALLBACK";

    template <class... Part>
    static std::string SetCallback(const Reply<Part...>& reply, const typename Reply<Part...>::Callback& callback) {
        if (!callback) return NO_CALLBACK;
        return Here().Add(reply.method, {reply.is_kept, [callback](const std::vector<std::string>& parts) {
                                             CallWith<Part...>(callback, parts, std::index_sequence_for<Part...>());
                                         }});
    }
    static void DeleteCallback(const std::string& pid);

private:
    struct Waiting {
        bool is_kept;
        std::function<void(const std::vector<std::string>& parts)> call;
    };
    template <class Part>
    static Part ReadPart(const std::string& text) {
        if constexpr (std::is_same_v<Part, std::string>) return text;
        else return QuorText::Read<Part>(text);
    }
    template <class... Part, std::size_t... I>
    static void CallWith(const typename Reply<Part...>::Callback& callback, const std::vector<std::string>& parts,
                         std::index_sequence<I...>) {
        if (parts.size() <= sizeof...(Part)) throw std::runtime_error("it is too short");
        callback(ReadPart<Part>(parts[I + 1])...);
    }
    static QuorCallbackManager& Here();
    std::string Add(const std::string& method, Waiting waiting);
    void OnReply(const std::string& method, const std::string& text);
    std::map<std::string, std::map<std::string, Waiting>> waiting_;  // by method, by id
};
class QuorCallbackService : public QvService<QuorCallbackManager> {};

// What the classes of the service have in common.
template <class Self>
struct QuorStatics : KVOSDK::Facade<Self> {
protected:
    using KVOSDK::Facade<Self>::Call;
    template <class T, class... A>
    static T Get(const char* method, const A&... arguments) {
        return QuorText::Read<T>(KVOSDK::Facade<Self>::template Call<Text>(method, arguments...));
    }
    // Answers the id of the question.
    template <class... Part, class... A>
    static std::string Ask(const char* method, const Reply<Part...>& reply,
                           const typename Reply<Part...>::Callback& callback, const A&... arguments) {
        auto pid = QuorCallbackManager::SetCallback(reply, callback);
        Call(method, arguments..., QuorCallbackManager::kModule, reply.method, pid);
        return pid;
    }
    // Some methods want to know first who asks.
    template <class... Part, class... A>
    static void AskFrom(const char* method, const Reply<Part...>& reply,
                        const typename Reply<Part...>::Callback& callback, const A&... arguments) {
        const auto pid = QuorCallbackManager::SetCallback(reply, callback);
        Call(method, QuorCallbackManager::kModule, reply.method, pid, arguments...);
    }
};

inline constexpr Reply<std::string> kCompletion{"ParseQuorCompletionCallback"};  // the error
template <auto& reply>
using Done = typename std::remove_cvref_t<decltype(reply)>::Callback;
using Completion = Done<kCompletion>;
struct QuorManager : QuorStatics<QuorManager> {
    static constexpr auto kClass = "com.ostrivane.kvotolmandroid.CustomQuorSocialStatics";

protected:
    template <class... A>
    static void Do(const char* method, const Completion& done, const A&... arguments) {
        Ask(method, kCompletion, done, arguments...);
    }
};
}  // namespace QUORSDK

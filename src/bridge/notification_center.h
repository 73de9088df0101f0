// What the publisher's services on the device report: notices with a name and one text. The centre tells each to all
// who observe its name. A name is registered with the platform while it has observers; they end with their owner.
//
//     KVOSDK::NotificationCenter::Instance().AddObserver({this, &Shop::OnPaid}, "NOTIFICATION_PURCHASE_SUCCEEDED");
#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/base/later.h"

namespace KVOSDK {

// A method of an object. Two that name the same are the same handler, however often they are written down.
class NotificationHandler {
public:
    template <class O, class F>
    requires std::is_member_function_pointer_v<F> NotificationHandler(O* owner, F operation)
        : call_(owner, operation), target_(std::make_shared<Method<O, F>>(owner->Id(), operation)) {}
    void operator()(const std::string& argument) const { call_(argument); }
    explicit operator bool() const { return static_cast<bool>(call_); }  // its object still lives
    friend bool operator==(const NotificationHandler& a, const NotificationHandler& b) {
        return a.target_->Same(*b.target_);
    }

private:
    struct Target {
        virtual ~Target() = default;
        virtual bool Same(const Target& other) const = 0;
    };
    template <class O, class F>
    struct Method : Target {
        Method(ObjectId owner, F operation) : owner(owner), operation(operation) {}
        bool Same(const Target& other) const override {
            const auto* method = dynamic_cast<const Method*>(&other);
            return method && method->owner == owner && method->operation == operation;
        }
        ObjectId owner;
        F operation;
    };
    Later<const std::string&> call_;
    std::shared_ptr<const Target> target_;
};

class NotificationCenter {
public:
    static NotificationCenter& Instance();
    static void ResetInstance();

    // Once for each name, however often it is added. Throws NativeError when the platform refuses a new name: then
    // nothing was added.
    void AddObserver(const NotificationHandler& handler, const std::string& name);
    void RemoveObserver(const NotificationHandler& handler, const std::string& name);
    bool HasObserver(const NotificationHandler& handler, const std::string& name) const;

    // One notice as the platform sends it: {"name": "...", "arg": text or object}. A handler that adds to those of the
    // same name, or takes one away, is the last to hear of it.
    void RaiseNativeMessageToHandlerSet(const std::string& message);

private:
    struct HandlerSet {
        std::vector<NotificationHandler> handlers;
        int changes = 0;
    };
    std::map<std::string, std::shared_ptr<HandlerSet>, std::less<>> sets_;
};
}  // namespace KVOSDK

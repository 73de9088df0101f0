// Delivers notifications from the publisher's services on the device. A notification has a name and one text, and goes
// to all observers of this name. Observers aren't called after their object is destroyed.
//
//     KVOSDK::NotificationCenter::Instance().AddObserver({this, &Shop::OnPaid}, "NOTIFICATION_PURCHASE_SUCCEEDED");
#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/base/later.h"

namespace KVOSDK {

// A method of an object. Two handlers are equal if they have the same object and method.
class NotificationHandler {
public:
    template <class O, class F>
        requires std::is_member_function_pointer_v<F>
    NotificationHandler(O* owner, F operation)
        : call_(owner, operation), target_(std::make_shared<Method<O, F>>(owner->Id(), operation)) {}
    void operator()(const std::string& argument) const { call_(argument); }
    explicit operator bool() const { return static_cast<bool>(call_); }  // False once the object is destroyed.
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

    // From now on, calls the handler for every notification with this name. Does nothing if the handler was added
    // before. The first handler registers the name with the platform. If this fails, throws NativeError, and the
    // handler isn't added.
    void AddObserver(const NotificationHandler& handler, const std::string& name);
    void RemoveObserver(const NotificationHandler& handler, const std::string& name);
    bool HasObserver(const NotificationHandler& handler, const std::string& name) const;

    // Calls the observers of one notification, given as the platform sends it: {"name": "...", "arg": text or object}.
    // If a handler adds or removes an observer of the same name, the handlers after it aren't called.
    void RaiseNativeMessageToHandlerSet(const std::string& message);

private:
    struct HandlerSet {
        std::vector<NotificationHandler> handlers;
        int changes = 0;
    };
    std::map<std::string, std::shared_ptr<HandlerSet>, std::less<>> sets_;
};
}  // namespace KVOSDK

// Signing in, to fetch an island that is saved elsewhere. Nobody can until there is a service for it.
#pragma once
#include <optional>
#include <string>
#include "core/service.h"
#include "engine/base/later.h"

class ILogin : public Object {
public:
    virtual bool IsLoggedIn() const = 0;
    virtual std::string UserId() const = 0;                       // empty: none yet
    virtual std::string SupportId() const = 0;                    // by which she is helped
    virtual std::optional<std::string> BackendToken() const = 0;  // lets her in at the game's server; never logged
    virtual void LogIn(std::string_view from) = 0;                // `from`: in reports
    // Islands lie before her, of which she keeps one, or may in a moment, as she signs in. What came to the others now
    // would go with them.
    virtual bool IsChoosing() const { return false; }
    virtual bool WillChoose() const { return false; }          // or may, once the server has answered
    virtual bool HasAnother() const { return false; }          // island, by the server's latest word
    virtual bool IsKeptFromChoosing() const { return false; }  // it told of another island, and is out of reach since
    // Before she gets what comes only once: if that question waits for a calm moment, it comes now. False: none waits.
    virtual bool ChooseNow() { return false; }
    // The same as soon as the server has answered, for which she sees the game wait, some seconds at most. `done` hears
    // whether she may have it: false while she has another island to choose. If she can't yet, she has read why.
    enum class Ask { IfUnknown, Anew };  // Anew: another device may have sent its island since the last answer
    virtual void ChooseFirst(Ask, Later<bool> done) { done(true); }
};
class LoginService : public QvService<ILogin> {
public:
    static bool IsOffered() { return Current() && !Current()->IsLoggedIn(); }
    static bool IsChoosing() { return Current() && Current()->IsChoosing(); }
    static bool WillChoose() { return Current() && Current()->WillChoose(); }
    static bool HasAnother() { return Current() && Current()->HasAnother(); }
    static bool IsKeptFromChoosing() { return Current() && Current()->IsKeptFromChoosing(); }
    static bool ChooseNow() { return Current() && Current()->ChooseNow(); }
    static void ChooseFirst(ILogin::Ask ask, Later<bool> done) {
        Current() ? Current()->ChooseFirst(ask, std::move(done)) : done(true);
    }
    static bool IsAnybodyIn() { return Current() && Current()->IsLoggedIn(); }
};

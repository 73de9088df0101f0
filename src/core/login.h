// Sign-in to the player's account. If the player has also played on another device, the server has another save, and
// the player must choose which one to keep. LoginService::Current() is null if the device has no sign-in, or the game
// has no server.
#pragma once
#include <optional>
#include <string>
#include "core/service.h"
#include "engine/base/later.h"

class ILogin : public Object {
public:
    virtual bool IsLoggedIn() const = 0;
    virtual std::string UserId() const = 0;                       // Empty if not signed in.
    virtual std::string SupportId() const = 0;                    // The player's id for support. May be empty.
    virtual std::optional<std::string> BackendToken() const = 0;  // Access token for the game's server. Never log it.
    virtual void LogIn(std::string_view from) = 0;                // `from`: the calling screen; unused so far.
    // True during a sign-in, and while the player chooses between saves. Don't give the player anything during this
    // time: it would be lost if the player then chooses the other save.
    virtual bool IsChoosing() const { return false; }
    // True if the player may soon have to choose: the question is queued, or the server hasn't responded yet.
    virtual bool WillChoose() const { return false; }
    // True if the server had another save when it last responded.
    virtual bool HasAnotherSave() const { return false; }
    // True if the server has another save, but can't be reached: the player can't choose yet.
    virtual bool IsChoiceBlocked() const { return false; }
    // Shows the queued question which save to keep, without waiting until all windows are closed. Returns false if no
    // question is queued.
    virtual bool ChooseNow() { return false; }
    // When to ask the server whether it has another save.
    // IfUnknown: only if the server hasn't responded yet.
    // Anew: always, because another device may have uploaded a save since the last response.
    enum class Ask { IfUnknown, Anew };
    // Call before the player gets something that is given only once. If needed, waits a few seconds for the server's
    // response.
    // Calls `done(true)` if the player may get it now.
    // Calls `done(false)` if the player must choose a save first. If the player can't choose yet, a message has
    // explained why.
    virtual void ChooseFirst(Ask, Later<bool> done) { done(true); }
};
class LoginService : public QvService<ILogin> {
public:
    static bool IsOffered() { return Current() && !Current()->IsLoggedIn(); }
    static bool IsChoosing() { return Current() && Current()->IsChoosing(); }
    static bool WillChoose() { return Current() && Current()->WillChoose(); }
    static bool HasAnotherSave() { return Current() && Current()->HasAnotherSave(); }
    static bool IsChoiceBlocked() { return Current() && Current()->IsChoiceBlocked(); }
    static bool ChooseNow() { return Current() && Current()->ChooseNow(); }
    static void ChooseFirst(ILogin::Ask ask, Later<bool> done) {
        Current() ? Current()->ChooseFirst(ask, std::move(done)) : done(true);
    }
    static bool IsLoggedIn() { return Current() && Current()->IsLoggedIn(); }
};

// Signing in, to fetch an island that is saved elsewhere. Nobody can until there is a service for it.
#pragma once
#include "core/service.h"

class ILogin : public Object {
public:
    virtual bool IsLoggedIn() const = 0;
    virtual void LogIn(std::string_view from) = 0;  // `from`: in reports
};
class LoginService : public QvService<ILogin> {
public:
    static bool IsOffered() { return Current() && !Current()->IsLoggedIn(); }
};

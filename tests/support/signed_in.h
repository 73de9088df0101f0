// Replaces the login service by one where this player is always signed in.
//     LoginService::SetManager(New<SignedIn>("mila"));
#pragma once
#include "core/login.h"

struct SignedIn : ILogin {
    explicit SignedIn(std::string who) : id(std::move(who)) {}
    bool IsLoggedIn() const override { return true; }
    std::string UserId() const override { return id; }
    std::string SupportId() const override { return "5"; }
    std::optional<std::string> BackendToken() const override { return "key"; }
    void LogIn(std::string_view) override {}
    bool IsChoosing() const override { return chooses; }
    std::string id;
    bool chooses = false;
};

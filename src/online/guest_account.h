// Who plays without signing in has an account at the game's server, too: her island is kept there for those who help
// players. It is made with the first upload. One request runs at a time, and what comes meanwhile is dropped: the next
// save sends the whole island again.
#pragma once
#include "engine/system/http.h"

class GuestSocialUtils : public Object {
public:
    struct GuestSessionUser {
        std::string UserId, BackendToken, SupportId;
    };
    static std::optional<GuestSessionUser> Current();
    static void Logout();

    void ArchiveAndSend(const std::string& clientId, std::string bson);

private:
    void LogIn(const std::string& installId, Later<> on_done);
    bool is_request_in_progress_ = false;
};

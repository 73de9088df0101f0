// Who plays without signing in has an account at the game's server, too: her island is kept there for those who help
// players. It is made with the first upload, at a calm moment of her first game. One request runs at a time, and what
// comes meanwhile is dropped: the next save sends the whole island again.
#pragma once
#include "core/entity.h"
#include "engine/system/http.h"

class GuestSocialUtils : public Object {
public:
    struct GuestSessionUser {
        std::string UserId, BackendToken, SupportId;
    };
    static std::optional<GuestSessionUser> Current();
    static void Logout();

    void SignUp(const std::string& clientId);  // for the account alone
    // on_done: whether or not it arrived.
    void ArchiveAndSend(const std::string& clientId, std::string bson, Later<> on_done = {});

private:
    void LogIn(const std::string& installId, Later<> on_done);
    void End();
    bool is_request_in_progress_ = false;
    std::vector<Later<>> on_done_;
};

// Stands on the board of a guest without an account. Who plays in place of a damaged save gets one, too, though her
// island isn't sent: its copy there may be better.
class GuestAccountComponent : public Component<GuestAccountComponent> {
public:
    static constexpr double RETRY_DELAY = 300;  // seconds
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void Ask();
    std::shared_ptr<GuestSocialUtils> guest_ = New<GuestSocialUtils>();
};

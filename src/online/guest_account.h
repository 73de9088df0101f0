// Accounts on the game's server for guests (players who aren't signed in). The server keeps a copy of the guest's save
// for the support team. The account is created with the first upload, at a calm moment of the first game. Only one
// request runs at a time. Uploads that are requested meanwhile are dropped, as the next upload contains the whole save
// again.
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

    void SignUp(const std::string& clientId);  // Creates the account, without an upload.
    // Uploads the save. `on_done` is called whether or not the upload succeeds.
    void ArchiveAndSend(const std::string& clientId, std::string bson, Later<> on_done = {});

private:
    void LogIn(const std::string& installId, Later<> on_done);
    void End();
    bool is_request_in_progress_ = false;
    std::vector<Later<>> on_done_;
};

// Board component that creates the guest's account if there is none. If a new game has replaced a damaged save, only
// the account is created. Nothing is uploaded then, as the server's save may be better.
class GuestAccountComponent : public Component<GuestAccountComponent> {
public:
    static constexpr double RETRY_DELAY = 300;  // In seconds.
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void Ask();
    std::shared_ptr<GuestSocialUtils> guest_ = New<GuestSocialUtils>();
};

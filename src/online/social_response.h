// The result of a request about the player or their friends: to Facebook, the game's server or the device.
#pragma once
#include <string>
#include "online/backend.h"

enum class SocialCode { NotSet = -1, Success, Canceled, Error, ConnectionError, AuthError, ExceptionError };

// Facebook's error codes. All codes from 200 to 299 mean that the player hasn't given a permission. Codes that aren't
// listed become Undefined.
struct SocialResponseCodes {
    enum Code {
        Undefined = -2,
        FBAPIUnknown = 1,
        FBAPIService = 2,
        FBAPITooManyCalls = 4,
        FBAPIPermissionDenied = 10,
        FBAPIUserTooManyCalls = 17,
        FBAPISession = 102,
        FBAccessTokenExpired = 190,
        FBPermissionDenied = 200,
        FBApplicationLimitReached = 341,
        FBTemporarilyBlocked = 368,
        FBAppNotInstalled = 458,
        FBUserCheckpointed = 459,
        FBPasswordChanged = 460,
        FBExpiredLogin = 463,
        FBUnconfirmedUser = 464,
        FBInvalidAccessToken = 467,
        FBDuplicatePost = 506,
        FBErrorPostingLink = 1609005
    };
    static Code GetCode(int code);
};

struct SocialResponse {
    static constexpr int kTold = -2;  // Value of SubCode if the player has already seen an error message.

    SocialCode Code = SocialCode::NotSet;
    int SubCode = -1;  // Error code from Facebook or the game's server, or kTold.
    std::string Error{};
    bool IsOk() const { return Code == SocialCode::Success && Error.empty(); }

    static SocialResponse Parse(const BackendResponse& answer);
    // For a response from Facebook. `reply` receives its JSON.
    static SocialResponse Parse(const HttpResponse& answer, Json& reply);
    // For the result of a window that Facebook opened.
    static SocialResponse ParseDialog(const std::string& error, bool closed, Json reply);
    void Tell() const;           // Shows an error message, unless the player has cancelled or has already seen one.
    std::string ToText() const;  // For the log. Access tokens are removed.

private:
    void ReadError(const Json& reply);
};

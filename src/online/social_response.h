// How a question about the player and her friends ended, whoever was asked: Facebook, the game's server, or the device.
#pragma once
#include <string>
#include "online/backend.h"

enum class SocialCode { NotSet = -1, Success, Canceled, Error, ConnectionError, AuthError, ExceptionError };

// Why Facebook refuses. What isn't here is Undefined; all from 200 to 299 is a permission that she hasn't given.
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
    static constexpr int kTold = -2;  // the player knows what went wrong

    SocialCode Code = SocialCode::NotSet;
    int SubCode = -1;  // of who refused
    std::string Error{};
    bool IsOk() const { return Code == SocialCode::Success && Error.empty(); }

    static SocialResponse Parse(const BackendResponse& answer);
    static SocialResponse Parse(const HttpAnswer& answer, Json& reply);                    // of Facebook
    static SocialResponse ParseDialog(const std::string& error, bool closed, Json reply);  // that Facebook opened
    void Tell() const;           // the player; what she stopped herself she knows
    std::string ToText() const;  // for the game's makers; never with what lets her in

private:
    void ReadError(const Json& reply);
};

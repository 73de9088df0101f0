// The reason why a profile could not be read, replaced or uploaded.
#pragma once
#include <string>
#include <vector>

struct ProfileError {
    enum class Code {
        ClientUpdateRequired = 10,  // Saved by a newer version of the game.
        BrokenFile = 20,            // Missing or unreadable.
        ConnectionIssue = 30,
        Internal = 40,
        SupportIssue = 45,
        Unknown = 50
    };
    Code ErrorCode = Code::Unknown;
    std::string ErrorMessage;                 // For the log.
    std::string LocalizedMessageKey = {};     // Key of a text for the player. Empty: the usual text for the error code.
    std::vector<std::string> Arguments = {};  // Values for the placeholders in that text.

    std::string ToString() const;  // For example "[BrokenFile] resource not founded: user.profile".
};

struct SyncProfileErrorsParser {
    static std::string GetLocalizedMessage(const ProfileError& error);
};

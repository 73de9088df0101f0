// The reason why a profile could not be read, replaced or uploaded.
#pragma once
#include <string>
#include <vector>

struct ProfileError {
    enum class Code {
        ClientUpdateRequired = 10,  // Saved by a newer version of the game.
        BrokenFile = 20,            // There is no save, or the support team's data is wrong.
        ConnectionIssue = 30,
        Internal = 40,  // For example, a save can't be written.
        SupportIssue = 45,
        Unknown = 50  // Also used if a save can't be read.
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

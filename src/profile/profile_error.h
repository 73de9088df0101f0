// Why a profile could not be read, replaced or sent.
#pragma once
#include <string>
#include <vector>

struct ProfileError {
    enum class Code {
        ClientUpdateRequired = 10,  // a newer game has saved it
        BrokenFile = 20,            // there is nothing, or nothing that can be read
        ConnectionIssue = 30,
        Internal = 40,
        SupportIssue = 45,
        Unknown = 50
    };
    Code ErrorCode = Code::Unknown;
    std::string ErrorMessage;                 // for the log
    std::string LocalizedMessageKey = {};     // of a text that tells the player more than the code does
    std::vector<std::string> Arguments = {};  // of that text

    std::string ToString() const;  // "[BrokenFile] resource not founded: user.profile"
};

struct SyncProfileErrorsParser {
    static std::string GetLocalizedMessage(const ProfileError& error);
};

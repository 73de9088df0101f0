#include "profile/profile_error.h"
#include <fmt/format.h>
#include "core/localization.h"

std::string ProfileError::ToString() const {
    const char* name = "Unknown";
    switch (ErrorCode) {
        case Code::ClientUpdateRequired:
            name = "ClientUpdateRequired";
            break;
        case Code::BrokenFile:
            name = "BrokenFile";
            break;
        case Code::ConnectionIssue:
            name = "ConnectionIssue";
            break;
        case Code::Internal:
            name = "Internal";
            break;
        case Code::SupportIssue:
            name = "SupportIssue";
            break;
        case Code::Unknown:
            break;
    }
    return fmt::format("[{}] {}", name, ErrorMessage);
}

std::string SyncProfileErrorsParser::GetLocalizedMessage(const ProfileError& error) {
    std::string key = error.LocalizedMessageKey;
    if (key.empty()) {
        using enum ProfileError::Code;
        key = error.ErrorCode == ClientUpdateRequired                     ? "sync.profile.error.client.update.required"
              : error.ErrorCode == BrokenFile                             ? "sync.profile.error.broken.file"
              : error.ErrorCode == Internal || error.ErrorCode == Unknown ? "sync.profile.error.unknown"
                                                                          : "sync.profile.error.connection.issue";
    }
    return Format(LocalizationService::Get(key, key), error.Arguments);
}

// Converts a profile's ClientID into the form that servers use: without hyphens.
#pragma once
#include <string>

inline std::string InstallId(std::string clientId) {
    std::erase(clientId, '-');
    return clientId;
}

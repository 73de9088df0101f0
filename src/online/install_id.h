// A profile's client id as servers know it.
#pragma once
#include <string>

inline std::string InstallId(std::string clientId) {
    std::erase(clientId, '-');
    return clientId;
}

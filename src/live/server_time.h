// Time servers for the game clock (core/secured_time.h): first the game's own server, then the publisher's.
#pragma once
#include "core/secured_time.h"

class KvoServerTimeProvider : public IServerTimeProvider {
public:
    static constexpr double TIMEOUT_SECONDS = 5;
    explicit KvoServerTimeProvider(std::string url) : url_(std::move(url)) {}
    void GetServerTime(Later<bool, std::int64_t> on_done) override;

private:
    std::string url_;
};

std::vector<std::shared_ptr<IServerTimeProvider>> ServerTimeProviders();  // Empty if no address is set.

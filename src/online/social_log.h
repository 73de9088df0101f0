// The last 200 results of sign-ins, the publisher's profile screen and shared links, for the developer tools. Never
// contains access tokens.
#pragma once
#include <deque>
#include <string>

struct SocialLog {
    static constexpr std::size_t kMost = 200;
    struct Answer {
        std::string Method, Response;
    };
    static inline std::deque<Answer> ResponseLogs;  // Oldest first.
    static void RegisterResponse(std::string method, std::string response) {
        if (ResponseLogs.size() == kMost) ResponseLogs.pop_front();
        ResponseLogs.push_back({std::move(method), std::move(response)});
    }
};

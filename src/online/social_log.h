// What signing in, the publisher's profile screen and shared links were answered, the last 200: the game's makers page
// through it. Never with what lets a player in.
#pragma once
#include <deque>
#include <string>

struct SocialLog {
    static constexpr std::size_t kMost = 200;
    struct Answer {
        std::string Method, Response;
    };
    static inline std::deque<Answer> ResponseLogs;  // the oldest first
    static void RegisterResponse(std::string method, std::string response) {
        if (ResponseLogs.size() == kMost) ResponseLogs.pop_front();
        ResponseLogs.push_back({std::move(method), std::move(response)});
    }
};

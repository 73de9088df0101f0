// Cache of servers' responses about the player and their friends, to avoid repeated requests. Kept in the preferences,
// also after a restart. Each response is a list of records. `about`: the player's id, and further parameters of the
// request.
//
//     if (const auto friends = ResponseCache::Find<SocialUser>(ResponseCache::kFriends, user, 60)) ...
#pragma once
#include <cmath>
#include <limits>
#include "core/record.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/preferences.h"
#include "engine/system/time.h"

struct ResponseCache {
    static constexpr std::string_view kFriends = "GetFriendsAsync", kGifts = "GiftGetAsync",
                                      kPositions = "UserPositionGetAsync";
    // This entry has no content. It exists if the server had a save from another device when it last responded.
    static constexpr std::string_view kOtherSave = "OtherIsland";
    static constexpr double kAnyAge = std::numeric_limits<double>::infinity();

    template <class T>
    static void Keep(std::string_view question, const std::string& about, const std::vector<T>& items) {
        Answer<T> answer{about, DeviceClock::Unix(), items};
        Json json;
        WriteRecord(answer, json);
        Preferences::Set(question, JsonText::Write(json));
    }
    // Null if the response is missing or older than `seconds`. A date in the future counts as old, too: the clock was
    // wrong.
    template <class T>
    static std::optional<std::vector<T>> Find(std::string_view question, const std::string& about, double seconds) {
        Answer<T> answer;
        if (!ParseRecord(Preferences::Text(question, ""), answer) || answer.About != about) return {};
        const auto age = static_cast<double>(DeviceClock::Unix() - answer.At);
        return std::abs(age) <= seconds ? std::optional(std::move(answer.Items)) : std::nullopt;
    }
    static void Drop(std::string_view question) { Preferences::Delete(question); }
    static void DropAll() {
        for (const auto question : {kFriends, kGifts, kPositions, kOtherSave}) Drop(question);
    }

private:
    template <class T>
    struct Answer {
        std::string About;
        std::int64_t At = 0;  // In Unix seconds.
        std::vector<T> Items;
        void Describe(Members& m) { m("About", About)("At", At)("Items", Items); }
    };
};

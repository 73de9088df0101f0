// What servers answered lately about a player and her friends: nobody asks the same again for a while, also after a
// restart of the game. Each answer is a list of records. `about` says whose it is, and what else the question named.
//
//     if (const auto friends = KeptAnswers::Find<SocialUser>(KeptAnswers::kFriends, user, 60)) ...
#pragma once
#include <cmath>
#include <limits>
#include "core/record.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/preferences.h"
#include "engine/system/time.h"

struct KeptAnswers {
    static constexpr std::string_view kFriends = "GetFriendsAsync", kGifts = "GiftGetAsync",
                                      kPositions = "UserPositionGetAsync";
    static constexpr std::string_view kOtherIsland = "OtherIsland";  // is there: it is asked again, but may be silent
    static constexpr double kAnyAge = std::numeric_limits<double>::infinity();

    template <class T>
    static void Keep(std::string_view question, const std::string& about, const std::vector<T>& items) {
        Answer<T> answer{about, DeviceClock::Unix(), items};
        Json json;
        WriteRecord(answer, json);
        Preferences::Set(question, JsonText::Write(json));
    }
    // One from the future is old, too: the clock was wrong.
    template <class T>
    static std::optional<std::vector<T>> Find(std::string_view question, const std::string& about, double seconds) {
        Answer<T> answer;
        if (!ParseRecord(Preferences::Text(question, ""), answer) || answer.About != about) return {};
        const auto age = static_cast<double>(DeviceClock::Unix() - answer.At);
        return std::abs(age) <= seconds ? std::optional(std::move(answer.Items)) : std::nullopt;
    }
    static void Drop(std::string_view question) { Preferences::Delete(question); }
    static void DropAll() {
        for (const auto question : {kFriends, kGifts, kPositions, kOtherIsland}) Drop(question);
    }

private:
    template <class T>
    struct Answer {
        std::string About;
        std::int64_t At = 0;  // Unix seconds
        std::vector<T> Items;
        void Describe(Members& m) { m("About", About)("At", At)("Items", Items); }
    };
};

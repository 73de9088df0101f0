// What must not be lost when another island takes the place of the one that is played.
#pragma once
#include "profile/profile_data_mapper.h"
#include "profile/user_profile.h"

struct IslandChange {
    // What is played now, to its slot. Lessons that hold saving leave what was saved before them.
    static Done SavePlayed();

    // Purchases that were paid for and not handed out yet. They stay with whoever paid, whichever island goes on: what
    // was bought for those that she gives up goes over to the one that she keeps, and a guest who is owed something
    // isn't forgotten when somebody signs out. So do small islands that were bought for money: there is one of each, so
    // it is owed where she hasn't got it; and so is what came to an island of this device while the server was silent,
    // and might have told of another. Answers whether anything came.
    static bool BringPaid(std::string_view slot, const UserProfile& to);
    static bool BringPaid(std::shared_ptr<IProfileDataMapper> copy, const UserProfile& to);  // the server's
    static bool IsPaid(std::string_view slot);                                               // something there is
    static void ForgetPaid(std::string_view slot);
};

#include "profile/saved_part.h"
#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "profile/fresh_profile.h"
#include "profile/profile_manager.h"

namespace {

int day_in_the_game = 0;

struct DayPart : SavedPart<DayPart> {
    int Day = 0;
    void Describe(Members& m) override { m("Day", Day); }
    void Collect() override { Day = day_in_the_game; }
};
const InRecords<DayPart> registered(
    "DailyRewardSaveComponent");  // stored by older games, and kept as it is by this one

TEST(SavedPart, TakesThePlaceOfItsStandInAndCollectsOnceTheBoardStands) {
    EXPECT_FALSE(Saved<DayPart>());
    const auto profile = DefaultProfileBuilder::Create();
    profile->Add<DayPart>()->Day = 3;
    const auto data = std::make_shared<BsonStringDataMapper>();
    ProfileService::SetManager(New<ProfileManager>(data, profile));
    const auto saved_day = [&] {
        ProfileService::Current()->SaveMeanwhile();
        ProfileService::Current()->FinishSaving();
        return ReadProfile(data->Data()).value()->GetComponent<DayPart>()->Day;
    };
    day_in_the_game = 5;
    EXPECT_EQ(saved_day(), 3);
    profile->SetAllowDataCollect(true);
    EXPECT_EQ(saved_day(), 5);
    EXPECT_EQ(Saved<DayPart>()->Day, 5);
    EXPECT_THROW(InRecords<DayPart>("DailyRewardSaveComponent"), std::logic_error) << "the name is taken";
}

// Fails as often as it is told to.
struct FullDisk : BsonStringDataMapper {
    int full = 0;
    Done Save(std::string_view bson) override {
        if (full > 0) return --full, tl::unexpected(std::string("no room"));
        return BsonStringDataMapper::Save(bson);
    }
};

TEST(SavedPart, WhatIsntOnDiskYetStaysToBeSaved) {
    const auto disk = std::make_shared<FullDisk>();
    const auto game = New<ProfileManager>(disk, DefaultProfileBuilder::Create());
    EXPECT_FALSE(game->AnythingToSave());
    SomethingToSave();
    disk->full = 2;
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(game->AnythingToSave());
        game->SaveMeanwhile();
        game->FinishSaving();
    }
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 2);
    EXPECT_TRUE(game->AnythingToSave());
    game->SaveMeanwhile();
    SomethingToSave();  // too late for this one
    game->FinishSaving();
    EXPECT_TRUE(game->AnythingToSave());
    game->UploadCurrentProfile(BackendUploadMode::NoUpload);
    EXPECT_FALSE(game->AnythingToSave());
}

}  // namespace

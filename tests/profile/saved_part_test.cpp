#include "profile/saved_part.h"
#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "profile/base_information.h"
#include "profile/fresh_profile.h"
#include "profile/profile_manager.h"
#include "profile/user_purchases.h"

namespace {

int day_in_the_game = 0;

struct DayPart : SavedPart<DayPart> {
    int Day = 0;
    void Describe(Members& m) override { m("Day", Day); }
    void Collect() override { Day = day_in_the_game; }
};
// DayPart must replace the game's stand-in of this name, which only keeps saved data (kept_saves.cpp).
const InRecords<DayPart> registered("DailyRewardSaveComponent");

TEST(SavedPart, ReplacesItsStandInAndCollectsOnlyOnceTheBoardIsReady) {
    EXPECT_FALSE(Saved<DayPart>());
    const auto profile = DefaultProfileBuilder::Create();
    profile->Add<DayPart>()->Day = 3;
    const auto data = std::make_shared<BsonStringDataMapper>();
    ProfileService::SetManager(New<ProfileManager>(data, profile));
    const auto saved_day = [&] {
        ProfileService::Current()->SaveInBackground();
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

// The next `full` saves fail, as on a full disk.
struct FullDisk : BsonStringDataMapper {
    int full = 0;
    Done Save(std::string_view bson) override {
        if (full > 0) return --full, tl::unexpected(std::string("no room"));
        return BsonStringDataMapper::Save(bson);
    }
};

TEST(SavedPart, ChangesCountAsUnsavedUntilTheyAreOnDisk) {
    const auto disk = std::make_shared<FullDisk>();
    const auto game = New<ProfileManager>(disk, DefaultProfileBuilder::Create());
    EXPECT_FALSE(game->AnythingToSave());
    MarkUnsaved();
    disk->full = 2;
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(game->AnythingToSave());
        game->SaveInBackground();
        game->FinishSaving();
    }
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    EXPECT_TRUE(game->AnythingToSave());
    game->SaveInBackground();
    // This change comes too late for the save that is running.
    MarkUnsaved();
    game->FinishSaving();
    EXPECT_TRUE(game->AnythingToSave());
    game->UploadCurrentProfile(BackendUploadMode::NoUpload);
    EXPECT_FALSE(game->AnythingToSave());
}

TEST(SavedPart, SavingIsPausedUntilAllLessonsHaveEnded) {
    const auto disk = std::make_shared<FullDisk>();
    const auto game = New<ProfileManager>(disk, DefaultProfileBuilder::Create());
    auto lesson = game->HoldSaving(), another = game->HoldSaving();
    MarkUnsaved();
    for (auto* hold : {&lesson, &another}) {
        EXPECT_TRUE(game->ReadOnly());
        EXPECT_FALSE(game->AnythingToSave());
        game->UploadCurrentProfile(BackendUploadMode::NoUpload);
        EXPECT_TRUE(disk->Data().empty());
        hold->reset();
    }
    EXPECT_TRUE(game->AnythingToSave());
    game->SetReadOnly();
    lesson = game->HoldSaving();
    lesson.reset();
    EXPECT_TRUE(game->ReadOnly()) << "that is for good";
}

TEST(SavedPart, UploadsDuringALessonSendTheSaveFromBeforeIt) {
    struct Cloud : IProfileCloud {
        void Upload(std::string, std::string bson, bool, Later<std::string> on_done) override {
            sent.push_back(std::move(bson));
            on_done("");
        }
        std::vector<std::string> sent;
    };
    const auto cloud = New<Cloud>();
    ProfileCloudService::SetManager(cloud);
    const auto disk = std::make_shared<FullDisk>();
    const auto game = New<ProfileManager>(disk, DefaultProfileBuilder::Create());
    const auto lesson = game->HoldSaving();
    game->UploadCurrentProfile(BackendUploadMode::SafeUpload);
    EXPECT_TRUE(cloud->sent.empty()) << "nothing was saved";
    ASSERT_TRUE(game->Save(*disk));
    game->CurrentProfile()->GetStorageItem("Coins").Amount = 5;
    std::string answer;
    game->UploadCurrentProfile(BackendUploadMode::ForceUpload, Always{[&](const std::string& a) { answer = a; }});
    EXPECT_EQ(cloud->sent, std::vector{disk->Data()});
    EXPECT_EQ(answer, "readonly");
    game->SetReadOnly();
    game->UploadCurrentProfile(BackendUploadMode::ForceUpload);
    EXPECT_EQ(cloud->sent.size(), 1U) << "its place is another's";
}

// Saved parts that throw an error while `ads_broken` or `goods_broken` is set.
bool ads_broken = false, goods_broken = false;
struct Ads : SavedPart<Ads> {
    int Seen = 1;
    void Describe(Members& m) override {
        m("Seen", Seen);
        if (!m.Reading() && ads_broken) throw std::runtime_error("no ads");
    }
};
struct Goods : SavedPart<Goods> {
    int Count = 1;
    void Describe(Members& m) override { m("Count", Count); }
    void Collect() override {
        if (goods_broken) throw std::runtime_error("no goods");
    }
};
// A save may lose the component of this name (CanBeLost() in user_profile.cpp). Registered as a stand-in, since the
// game's own class already has the name.
const InRecords<Ads> ads("AdSaveComponent", true);
const InRecords<Goods> goods("GoodsOfThisTest");

TEST(SavedPart, OnlyErrorsInImportantPartsPreventSaving) {
    const auto disk = std::make_shared<FullDisk>();
    const auto profile = DefaultProfileBuilder::Create();
    profile->RegisterComponent(New<Ads>());
    profile->RegisterComponent(New<Goods>());
    profile->SetAllowDataCollect(true);
    const auto game = New<ProfileManager>(disk, profile);
    const auto save = [&] {
        MarkUnsaved();
        game->SaveInBackground();
        game->FinishSaving();
        return std::pair(ReadProfile(disk->Data()).value()->Version, game->AnythingToSave());
    };
    ads_broken = true;
    EXPECT_EQ(save(), std::pair(1, false));
    goods_broken = true;
    EXPECT_EQ(save(), std::pair(1, true)) << "the last whole save stays, and it is tried again";
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    goods_broken = ads_broken = false;
    EXPECT_EQ(save(), std::pair(3, false));
}

TEST(SavedPart, SavesThatCouldntBeReadAgainArentWritten) {
    const auto disk = std::make_shared<FullDisk>();
    const auto profile = DefaultProfileBuilder::Create();
    profile->BaseInformation()->IapsList = {std::string(9 << 20, 'x')};
    New<ProfileManager>(disk, profile)->UploadCurrentProfile(BackendUploadMode::NoUpload);
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    EXPECT_TRUE(disk->Data().empty());
}

}  // namespace

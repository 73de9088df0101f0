#include "engine/system/bundles.h"
#include <gtest/gtest.h>
#include <thread>
#include "engine/scene/frame.h"
#include "engine/system/resources.h"
#include "engine/system/zip.h"
#include "support/storage.h"

namespace {
class BundlesTest : public Storage {
protected:
    BundlesTest() { Resources::SetFolder(temp.path); }
    ~BundlesTest() override {
        Bundles::Close("music");
        Resources::SetFolder({});
    }
    // Returns the error, or "" on success.
    std::string Keep(const std::string& name, const std::string& version, const std::string& archive) {
        std::optional<std::string> answer;
        Bundles::Keep(name, version, archive, Always{[&](const Done& done) { answer = done ? "" : done.error(); }});
        EXPECT_FALSE(answer) << "answered inside the call";
        while (!answer) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame::Step(0);
        }
        return *answer;
    }
    static std::string Song(const std::string& text) { return Zip::Pack({{"songs/a.txt", text}}); }
};
}  // namespace

TEST_F(BundlesTest, AreKeptByVersionAndReadLikeResources) {
    EXPECT_FALSE(Bundles::Open("music", "1"));
    EXPECT_EQ(Keep("music", "1", Song("one")), "");
    EXPECT_TRUE(Bundles::Has("music", "1"));
    EXPECT_EQ(Resources::Read("bundles/music/songs/a.txt"), std::nullopt) << "not open yet";
    EXPECT_TRUE(Bundles::Open("music", "1"));
    EXPECT_TRUE(Bundles::IsOpen("music"));
    EXPECT_EQ(Resources::Read("bundles/music/songs/a.txt"), "one");
    EXPECT_EQ(Resources::Read("bundles/music/../1/songs/a.txt"), std::nullopt);

    EXPECT_EQ(Keep("music", "2", Song("two")), "");
    EXPECT_TRUE(Bundles::Open("music", "2"));
    Bundles::Drop("music", "2");
    EXPECT_FALSE(Bundles::Has("music", "1"));
    EXPECT_EQ(Resources::Read("bundles/music/songs/a.txt"), "two");
    Bundles::Close("music");
    EXPECT_FALSE(Bundles::IsOpen("music"));
    Bundles::DropAll();
    EXPECT_FALSE(Bundles::Has("music", "2"));
    EXPECT_GT(Bundles::FreeSpace(), 0u);
}

TEST_F(BundlesTest, InvalidArchivesAreRejectedAndLeaveNoFiles) {
    EXPECT_EQ(Keep("music", "1", Song("one")), "");
    const std::string cut = Song("two").substr(0, 60);
    for (const auto& [name, version, archive] : {std::tuple{"music", "1", cut},
                                                 {"music", "1", Zip::Pack({{"a", ""}, {"a/b", ""}})},
                                                 {"music", "2", ""},
                                                 {"..", "2", Song("two")},
                                                 {"music", "../2", Song("two")}})
        EXPECT_NE(Keep(name, version, archive), "") << name << version;
    EXPECT_TRUE(Bundles::Open("music", "1"));
    EXPECT_EQ(Resources::Read("bundles/music/songs/a.txt"), "one");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(Files::DataFolder() / "bundles/music"), {}), 1);
}

TEST_F(BundlesTest, BundlesShippedWithTheGameAreAlwaysOpen) {
    ASSERT_TRUE(Files::Write(temp.path / "bundles/music/songs/a.txt", "own"));
    EXPECT_TRUE(Bundles::IsOpen("music"));
    EXPECT_EQ(Keep("music", "1", Song("one")), "");
    EXPECT_TRUE(Bundles::Open("music", "1"));
    EXPECT_EQ(Resources::Read("bundles/music/songs/a.txt"), "one");
    Bundles::Close("music");
    EXPECT_EQ(Resources::Read("bundles/music/songs/a.txt"), "own");
}

#include <gtest/gtest.h>
#include <fstream>
#include "core/audio_service.h"
#include "core/pool_container.h"
#include "core/settings.h"
#include "engine/audio/audio_source.h"
#include "engine/scene/frame.h"
#include "engine/system/resources.h"
#include "support/storage.h"

namespace {

struct ContentTest : Storage {
    ContentTest() { Resources::SetFolder(temp.path); }
    ~ContentTest() override { Resources::SetFolder({}); }
    void Put(const std::string& name, const std::string& text) {
        std::filesystem::create_directories((temp.path / name).parent_path());
        std::ofstream(temp.path / name, std::ios::binary) << text;
    }
};

TEST_F(ContentTest, IsFoundByNameInBundlesFirst) {
    Put("qv/content.data", R"([{"Uid":"bubble","ResourcePath":"views/board/BubbleView"}])");
    Put("templates/views/board/BubbleView.json", "{}");
    Put("templates/Other.json", "{}");
    auto content = New<ContentManager>();
    EXPECT_EQ(content->FileOf("bubble"), "templates/views/board/BubbleView.json");
    EXPECT_EQ(content->FileOf("Other"), "templates/Other.json");
    EXPECT_EQ(content->FileOf("Nothing"), std::nullopt);
    EXPECT_EQ(content->FileOf("../Other"), std::nullopt);

    content->AddBundleToSearch("event");
    Put("bundles/event/BubbleView.json", "{}");
    EXPECT_EQ(content->FileOf("bubble"), "templates/views/board/BubbleView.json") << "a missing bundle ends the search";
    Put("bundles/res/Some.json", "{}");
    EXPECT_EQ(content->FileOf("bubble"), "bundles/event/BubbleView.json");
}

TEST_F(ContentTest, ObjectsReturnedToAPoolAreReused) {
    Put("templates/Sound.json", R"({"AudioSource":{"volume":0.5}})");
    Put("templates/Broken.json", "{");
    ContentService::SetManager(New<ContentManager>());
    auto pools = New<JxPoolContainer>();
    const auto first = pools->Create<AudioSource>("Sound");
    ASSERT_TRUE(first);
    EXPECT_EQ(first->Volume(), 0.5f);
    auto* object = first->Owner();
    pools->Return(*object, 0.5);
    Frame::Step(0.4);
    EXPECT_NE(pools->Take("Sound"), object);
    Frame::Step(0.1);
    EXPECT_EQ(pools->Take("Sound"), object);
    EXPECT_FALSE(first) << "handles of its last use are none";
    pools->Return(*object);
    EXPECT_THROW(pools->Return(*object), std::logic_error);

    pools->Return(*pools->Take("Sound"), 0);
    EXPECT_NE(pools->Take("Sound"), object);
    Frame::Step(0.1);
    EXPECT_EQ(pools->Take("Sound"), object);
    pools->Return(*object, 5);
    Tween::KillAll();
    EXPECT_EQ(pools->Take("Sound"), object) << "what is left of a wait doesn't keep it away for ever";

    auto* row = Scene::Add("list")->AddChild("row");
    row->SetActive(false);
    auto* copy = pools->Take(*row);
    EXPECT_TRUE(copy->IsOn());
    pools->Return(*copy);
    EXPECT_EQ(pools->Take(*row), copy);
    pools->Return(*copy);
    const Handle idle = copy;
    row->Destroy();
    ObjectDeleter::EndFrame();
    pools->Take(*Scene::Add("another row"));
    ObjectDeleter::EndFrame();
    EXPECT_FALSE(idle) << "rows of a list that is gone don't stay for ever";

    EXPECT_FALSE(pools->Take("Nothing"));
    EXPECT_FALSE(pools->Take("Broken"));
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
}

// A WAV file with one second of silence: 8 bits, 8000 Hz.
std::string Wave() {
    std::string wave("RIFF\x64\x1f\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x40\x1f\0\0\1\0\x08\0data\x40\x1f\0\0",
                     44);
    return wave + std::string(8000, '\x80');
}

TEST_F(ContentTest, PlaysSoundsAtThePlayersVolume) {
    Put("qv/audio.data",
        R"([{"Uid":"Tap","ClipName":"tap.wav","DefaultVolume":0.8},{"Uid":"Lost","ClipName":"lost.wav"}])");
    Put("tap.wav", Wave());
    Preferences::Set("USER_SETTINGS_SOUND_TAG_SOUND", 0.5f);
    auto audio = New<JxAudioManager>();
    const auto volume = [] { return Scene::Root().GetBelow<AudioSource>()->Volume(); };
    EXPECT_FALSE(audio->Play("Lost"));
    EXPECT_FALSE(audio->Play("Unknown"));
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    EXPECT_TRUE(audio->Play("Tap", false, 1));
    EXPECT_FALSE(audio->Play("Tap", false, 1));
    EXPECT_FLOAT_EQ(volume(), 0.4f);
    Preferences::Set("USER_SETTINGS_SOUND_TAG_SOUND", 1.f);
    audio->UpdateVolumes();
    EXPECT_FLOAT_EQ(volume(), 0.8f);
    audio->Mute("Sound", true);
    EXPECT_EQ(volume(), 0);
    EXPECT_EQ(Preferences::Float("USER_SETTINGS_SOUND_TAG_SOUND"), 1) << "the player's setting stays";
    Frame::Step(0.1);
    EXPECT_FALSE(audio->Play("Tap")) << "it would come out in its middle";
    audio->Mute("Sound", false);

    Tween::KillAll();  // As in a reload of the game: sounds must still end.
    audio->Stop("Tap");
    EXPECT_EQ(volume(), 0) << "it fades out: cut off, it would click";
    EXPECT_FALSE(audio->IsPlaying("Tap"));
    EXPECT_TRUE(audio->Play("Tap", false, 1));
    EXPECT_FALSE(audio->Play("Tap")) << "in the same moment it would only be louder";
    Frame::Step(0.1);
    EXPECT_TRUE(audio->Play("Tap", false, -1, 2));
    const auto pitches = [] {
        std::set<float> all;
        for (const auto* source : Scene::Root().AllBelow<AudioSource>()) all.insert(source->Pitch());
        return all;
    };
    EXPECT_EQ(pitches(), (std::set<float>{1, 2}));
    audio->Stop("Tap");
    Frame::Step(0.1);
    EXPECT_TRUE(audio->Play("Tap"));
    EXPECT_EQ(pitches(), std::set<float>{1}) << "the next sound has its own again";
    audio->Stop("Tap");
}

TEST(VersionTest, IsComparedByItsFirstThreeParts) {
    const std::pair<const char*, std::int64_t> cases[] = {
        {"2.15.3", 20'150'003}, {"2.15.3.7", 20'150'003}, {"2.15", -1}, {"2.x.3", -1}, {"", -1}};
    for (auto [text, number] : cases) EXPECT_EQ(QvProjectVersionSettings::VersionToLong(text), number) << text;
    QvProjectVersionSettings version;
    version.RevisionId = "0123456789";
    version.Tag = "Beta";
    EXPECT_EQ(version.CurrentVersion(), "1.0.0.0.0123456.beta");
}

}  // namespace

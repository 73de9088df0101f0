#include <gtest/gtest.h>
#include <sndfile.h>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <numbers>
#include <thread>
#include "engine/audio/audio_device.h"
#include "engine/audio/audio_source.h"
#include "engine/scene/frame.h"
#include "engine/scene/tween.h"
#include "engine/system/files.h"
#include "engine/system/resources.h"
#include "support/temp_folder.h"

namespace {
// The sound device of all tests: OpenAL's wave driver, which records into a file. The driver can't open the file until
// a test creates `folder`, as if the device was plugged in later.
struct Loudspeaker {
    const TempFolder temp;
    const std::filesystem::path folder = temp.path / "folder", config = temp.path / "alsoft.conf";
    Loudspeaker() {
        std::ofstream(config) << "drivers = wave\n[wave]\nfile = " << (folder / "heard.wav").string() << '\n';
    }
};

class Audio : public testing::Test {
protected:
    Audio() {
        // OpenAL reads this variable only once, so all tests share one configuration.
        setenv("ALSOFT_CONF", loudspeaker.config.c_str(), 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        Resources::SetFolder(temp.path);
        SF_INFO info{};
        info.samplerate = 44100;
        info.channels = 1;
        info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
        SNDFILE* file = sf_open((temp.path / "tone.wav").c_str(), SFM_WRITE, &info);
        std::vector<short> tone(44100 / 2);
        for (std::size_t i = 0; i < tone.size(); ++i)  // A sine tone of 441 Hz.
            tone[i] = static_cast<short>(10000 * std::sin(std::numbers::pi / 50 * static_cast<double>(i)));
        sf_writef_short(file, tone.data(), static_cast<sf_count_t>(tone.size()));
        sf_close(file);
    }
    ~Audio() override {
        source = nullptr;
        Scene::Clear();
        ObjectDeleter::EndFrame();
        AudioDevice::Close();
        Resources::SetFolder({});
    }
    AudioSource* Source(const std::string& name = "tone.wav") {
        source = Scene::Add("source")->Add<AudioSource>();
        source->SetClip(Clip::Load(name));
        return source;
    }
    void WaitUntilDecoded() {
        for (int i = 0; i < 10'000 && !source->GetClip()->Ready(); ++i) {
            Frame::Step(0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(source->GetClip()->Ready());
    }
    static constexpr int kSilence = 1;  // The loudest noise of OpenAL's mixer.
    struct Heard {
        int loudest = 0, waves = 0;
    };
    static Heard Hear(double seconds) {
        Heard h;
        int last = 0;
        for (const int s : AudioDevice::Recorded(seconds)) {
            h.loudest = std::max(h.loudest, s);
            h.waves += last <= 0 && s > 0;
            last = s;
        }
        return h;
    }
    static inline const Loudspeaker loudspeaker;
    TempFolder temp;
    AudioSource* source = nullptr;
};
}  // namespace

TEST_F(Audio, PlaybackTimeAdvancesWithoutASoundDevice) {
    Source();
    EXPECT_DOUBLE_EQ(source->GetClip()->Length(), 0.5);
    EXPECT_FALSE(source->IsPlaying());
    source->Play();
    Frame::Step(0.2);
    EXPECT_TRUE(source->IsPlaying());
    source->SetPitch(2);
    Frame::Step(0.1);
    EXPECT_NEAR(source->Time(), 0.4, 1e-6);
    Frame::Step(0.1);
    EXPECT_FALSE(source->IsPlaying());
    source->SetTime(0.2);
    source->Play();
    Frame::Step(0.1);
    EXPECT_NEAR(source->Time(), 0.4, 1e-6);
    source->SetTime(0);
    EXPECT_EQ(source->Time(), 0);
    source->Stop();
    source->SetLoop(true);
    source->Play();
    Frame::Step(10.1);
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_NEAR(source->Time(), 0.2, 1e-6);
    source->Owner()->SetActive(false);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(Audio, LoadingAnInvalidFileLogsOneErrorAndReturnsNull) {
    ASSERT_TRUE(Files::Write(temp.path / "noise.ogg", "this is no sound"));
    for (const auto* name : {"noise.ogg", "missing.ogg", "../tone.wav"}) {
        LogBook::errors = 0;
        EXPECT_EQ(Clip::Load(name), nullptr);
        EXPECT_EQ(LogBook::errors, 1);
        EXPECT_NE(LogBook::last.find(name), std::string::npos);
    }
    LogBook::errors = 0;
    Source("tone.wav")->SetClip(nullptr);
    source->Play();
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(Audio, VolumePitchAndLoopAffectTheOutput) {
    if (!AudioDevice::Record()) GTEST_SKIP() << "this machine mixes no sound";
    Source()->Play();
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_LE(Hear(0.1).loudest, kSilence) << "not decoded yet";
    WaitUntilDecoded();
    Hear(0.05);
    const Heard plain = Hear(0.1);
    EXPECT_NEAR(plain.loudest, 10000, 1000);
    EXPECT_NEAR(plain.waves, 44, 2);

    source->SetVolume(0.5f);
    source->SetPitch(2);
    Hear(0.05);
    const Heard changed = Hear(0.1);
    EXPECT_NEAR(changed.loudest, 5000, 500);
    EXPECT_NEAR(changed.waves, 88, 3);
    Hear(0.5);
    EXPECT_FALSE(source->IsPlaying());

    source->SetLoop(true);
    source->Play();
    Hear(1);
    EXPECT_GT(Hear(0.1).loudest, 4000);
    Tween(source).Append(To(source, &AudioSource::Volume, &AudioSource::SetVolume, 0, 1));
    Frame::Step(0.5);
    EXPECT_LT(source->Volume(), 0.5f);
    Frame::Step(0.5);
    Hear(0.05);
    EXPECT_LE(Hear(0.1).loudest, kSilence) << "faded out";

    source->SetVolume(1);
    source->Stop();
    Hear(0.05);
    EXPECT_LE(Hear(0.1).loudest, kSilence);
}

TEST_F(Audio, ContinuesAtTheSamePositionOnANewDevice) {
    if (!AudioDevice::Record()) GTEST_SKIP() << "this machine mixes no sound";
    Source()->SetLoop(true);
    source->Play();
    WaitUntilDecoded();
    EXPECT_GT(Hear(0.1).loudest, 9000);
    Frame::Step(1.2);
    ASSERT_TRUE(AudioDevice::Record()) << "the first one is gone with all that it held";
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_NEAR(source->Time(), 0.2, 1e-6);
    WaitUntilDecoded();
    Hear(0.05);
    EXPECT_NEAR(Hear(0.1).waves, 44, 2);
    source->Stop();
    Hear(0.05);
    EXPECT_LE(Hear(0.1).loudest, kSilence);
}

TEST_F(Audio, PlaysOnADeviceThatIsConnectedLater) {
    setenv("SDL_AUDIODRIVER", "", 1);
    Source()->SetLoop(true);
    source->Play();
    ASSERT_FALSE(AudioDevice::Ready());
    create_directory(loudspeaker.folder);
    Frame::Step(10.1);
    EXPECT_FALSE(AudioDevice::Ready()) << "a frame waited for it";
    WaitUntilDecoded();
    // No frame runs during the loop below, so only the sound device can change the time.
    const double begun = source->Time();
    for (int i = 0; i < 10'000 && source->Time() == begun; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_NE(source->Time(), begun);
    remove_all(loudspeaker.folder);
}

#include "sounds.h"

#include "support/temp_folder.h"

#include <gtest/gtest.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <vector>

namespace {
std::vector<float> Samples(const std::filesystem::path& file) {
    SF_INFO info{};
    SNDFILE* sound = sf_open(file.c_str(), SFM_READ, &info);
    std::vector<float> samples(size_t(info.frames * info.channels));
    EXPECT_EQ(sf_readf_float(sound, samples.data(), info.frames), info.frames);
    sf_close(sound);
    return samples;
}
}  // namespace

TEST(Sounds, DontClipEndInSilenceAndLoopWithoutAClick) {
    const TempFolder folder;
    std::ofstream(folder.path / "sounds.json") << R"({"tap": {"marimba": "@100 C5 E5", "wood": "@100 C5"},
        "round": {"loop": true, "step": 0.25, "strings": "C3+G3 _ _ _ E3+C4 _ _ _"}})";
    WriteSounds(folder.path, folder.path);

    const std::vector<float> tap = Samples(folder.path / "sounds/tap.ogg"),
                             round = Samples(folder.path / "sounds/round.ogg");
    ASSERT_GT(tap.size(), 10'000u);
    const auto [lowest, highest] = std::minmax_element(tap.begin(), tap.end());
    EXPECT_LT(std::max(-*lowest, *highest), 1) << "it is cut off where it is loudest";
    EXPECT_LT(std::abs(tap.front()), 0.01f) << "nothing is left of the sound made before";
    EXPECT_LT(std::abs(tap.back()), 0.001f);

    ASSERT_EQ(round.size(), 2u * 2 * 22050);
    // Difference between two neighbouring samples of the left channel.
    const auto step = [&](size_t k) { return std::abs(round[k % round.size()] - round[k - 2]); };
    float before = 0;
    for (size_t k = round.size() - 40; k < round.size(); k += 2) before = std::max(before, step(k));
    EXPECT_LE(step(round.size()), before * 2);
}

TEST(Sounds, AreEquallyLoudWithEveryInstrument) {
    const TempFolder folder;
    std::ofstream(folder.path / "sounds.json") << R"({"long": {"vibraphone": "@90 C5 E5 G5", "volume": 0.6},
        "short": {"kalimba": "@50 C5 .. E5", "volume": 0.6}, "soft": {"vibraphone": "@90 C5 E5 G5", "volume": 0.3}})";
    WriteSounds(folder.path, folder.path);
    // The power of the sound. It isn't weighted by pitch, as the ear is equally sensitive to all these notes.
    const auto loudness = [&](const char* name) {
        std::vector<float> samples = Samples(folder.path / "sounds" / name);
        samples.resize(44100 * 4 / 10);
        double power = 0;
        for (const float sample : samples) power += double(sample) * double(sample);
        return std::sqrt(power);
    };
    EXPECT_NEAR(loudness("short.ogg") / loudness("long.ogg"), 1, 0.3);
    EXPECT_NEAR(loudness("soft.ogg") / loudness("long.ogg"), 0.5, 0.02);
}

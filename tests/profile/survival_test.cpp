// Tests saves when the device is switched off while the game writes them, and when files are damaged.
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include "core/currency.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/preferences.h"
#include "engine/system/random.h"
#include "profile/fresh_profile.h"
#include "profile/profile_slots.h"
#include "profile/user_purchases.h"
#include "profile/user_settings.h"
#include "support/temp_folder.h"

namespace {

ProfileSlots::Loaded Load() { return ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID)); }

// Adds a coin and a crystal and saves, again and again. `saved`: the number of coins in the last complete save.
[[noreturn]] void PlayUntilKilled(std::atomic<int>& saved) {
    const auto game = Load().manager;
    auto& coins = game->CurrentProfile()->GetStorageItem(Currency::Coins).Amount;
    auto& crystals = game->CurrentProfile()->GetStorageItem(Currency::Crystals).Amount;
    for (;;) {
        coins = ++crystals;
        game->UploadCurrentProfile(BackendUploadMode::NoUpload);
        saved = coins;
    }
}

TEST(Survival, AGameThatIsKilledWhileItSavesGoesOnFromItsLastSave) {
    auto* saved =
        new (mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))
            std::atomic<int>(0);
    // In memory, saves don't wait for the disk, so the kill can hit any step of a save.
    const std::filesystem::path memory = "/dev/shm";
    const TempFolder folder(std::filesystem::exists(memory) ? memory : std::filesystem::temp_directory_path());
    Files::SetDataFolder(folder.path);
    Random random(7);
    for (int run = 0; run < 200; ++run) {
        const int before = *saved;
        const pid_t player = fork();
        if (player == 0) PlayUntilKilled(*saved);
        ASSERT_GT(player, 0);
        while (*saved == before && waitpid(player, nullptr, WNOHANG) == 0) usleep(100);
        usleep(static_cast<useconds_t>(random.Below(3000)));
        kill(player, SIGKILL);
        waitpid(player, nullptr, 0);

        const auto loaded = Load();
        ASSERT_FALSE(loaded.error) << loaded.error->ToString();
        const int coins = loaded.manager->CurrentProfile()->GetStorageItem(Currency::Coins).Amount;
        ASSERT_EQ(coins, loaded.manager->CurrentProfile()->GetStorageItem(Currency::Crystals).Amount);
        ASSERT_TRUE(coins == *saved || coins == *saved + 1) << coins << " after " << *saved;
        *saved = coins;
        ObjectDeleter::EndFrame();
    }
    munmap(saved, sizeof *saved);
}

class Vandal {
public:
    explicit Vandal(int seed) : random_(seed) {}

    std::string Damage(std::string bytes) {
        for (int n = random_.Between(1, 4); n > 0 && !bytes.empty(); --n) {
            const auto at = static_cast<std::size_t>(random_.Below(static_cast<int>(bytes.size())));
            switch (random_.Below(4)) {
                case 0:
                    bytes.resize(at);
                    break;
                case 1:
                    bytes[at] ^= static_cast<char>(1 << random_.Below(8));
                    break;
                case 2:
                    bytes.insert(at, bytes.substr(at / 2, 40));
                    break;
                default:
                    bytes[at] = static_cast<char>(random_.Below(256));
            }
        }
        return bytes;
    }
    // Replaces one value of the document by a value of a wrong type or size.
    void Damage(Json& document) {
        auto* at = &document;
        while (at->is_structured() && !at->empty() && random_.Below(8) > 0)
            at = &*std::next(at->begin(), random_.Below(static_cast<int>(at->size())));
        const Json strange[] = {nullptr,
                                -1,
                                5'000'000'000,
                                1e300,
                                true,
                                "",
                                "\xFF;,\xEF\xBF\xBD"
                                "FFFF",
                                "-1,-1,-1,-1,-1",
                                std::string(70000, '\x7F'),
                                Json::array(),
                                Json::object(),
                                {{"ComponentsCache", *at}}};
        const Json value = strange[random_.Below(static_cast<int>(std::size(strange)))];
        *at = value;
    }

private:
    Random random_;
};

// To run this test for an hour: SOAK_MINUTES=60 ./test profile 'Survival.Damaged*'
TEST(Survival, DamagedFilesGiveAnErrorButNoCrash) {
    BsonStringDataMapper data;
    EXPECT_TRUE(New<ProfileManager>(nullptr, DefaultProfileBuilder::Create())->Save(data));
    const Json documents[] = {*Bson::Read(data.Data()), Json::parse(std::ifstream("tests/profile/save_1882.json"))};
    const char* minutes = std::getenv("SOAK_MINUTES");
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(minutes ? std::atoi(minutes) * 60 : 0);
    int refused = 0, rounds = 0;
    for (; rounds < 2000 || std::chrono::steady_clock::now() < end; ++rounds) {
        Vandal vandal(rounds);
        std::string bytes;
        if (rounds % 2) {
            Json changed = documents[rounds / 2 % 2];
            vandal.Damage(changed);
            if (!changed.is_object()) continue;
            bytes = Bson::Write(changed);
        } else {
            bytes = vandal.Damage(data.Data());
        }
        const auto read = ReadProfile(bytes);
        refused += !read;
        // If the game accepts the damaged save, it must also be able to save it again.
        if (read) {
            BsonStringDataMapper again;
            ASSERT_TRUE(New<ProfileManager>(nullptr, *read)->Save(again)) << "round " << rounds;
            ASSERT_TRUE(ReadProfile(again.Data())) << "round " << rounds;
        }
        ObjectDeleter::EndFrame();
    }
    EXPECT_GT(refused, rounds / 4);
    EXPECT_LT(refused, rounds);
}

// A single wrong bit in the name of a member could remove all coins without an error, as unknown members are ignored.
TEST(Survival, ASingleWrongBitIsNoticed) {
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID);
    const auto game = Load().manager;
    game->CurrentProfile()->GetStorageItem(Currency::Coins).Amount = 1234;
    ASSERT_TRUE(game->SaveNow());
    // Changes one bit, but not the time of the file: as if the disk itself had failed.
    const auto flip = [](const std::filesystem::path& file, Random& random) {
        const auto time = std::filesystem::last_write_time(file);
        auto bytes = *Files::Read(file);
        bytes[static_cast<std::size_t>(random.Below(static_cast<int>(bytes.size())))] ^=
            static_cast<char>(1 << random.Below(8));
        std::ofstream(file, std::ios::binary) << bytes;
        std::filesystem::last_write_time(file, time);
    };
    const auto copy = [](const std::filesystem::path& from, const std::filesystem::path& to) {
        std::filesystem::remove_all(to);
        std::filesystem::create_directory(to);
        for (const auto& file : std::filesystem::directory_iterator(from)) {
            const auto there = to / file.path().filename();
            std::filesystem::copy_file(file, there);
            std::filesystem::last_write_time(there, file.last_write_time());
        }
    };
    const std::filesystem::path folder = StorageBinaryFileDataMapper::RootDir(), whole = folder.string() + ".whole";
    const std::filesystem::path sum = folder / "user.profile.sum";
    copy(folder, whole);
    for (int round = 0; round < 600; ++round) {
        Random random(round);
        copy(whole, folder);
        flip(round % 3 == 0 ? slot->Path() : round % 3 == 1 ? slot->BackupPath() : sum, random);
        const auto loaded = Load();
        ASSERT_FALSE(loaded.error) << round;
        ASSERT_EQ(loaded.manager->CurrentProfile()->GetStorageItem(Currency::Coins).Amount, 1234) << round;
        if (round % 3) continue;
        flip(slot->BackupPath(), random);
        ASSERT_TRUE(Load().IsDamaged()) << round;
        ObjectDeleter::EndFrame();
    }
    std::filesystem::remove_all(whole);
}

static Json WholeFile() {
    BsonStringDataMapper data;
    EXPECT_TRUE(New<ProfileManager>(nullptr, DefaultProfileBuilder::Create())->Save(data));
    return *Bson::Read(data.Data());
}

TEST(Survival, ASaveWithoutItsIslandIsAnErrorNotANewGame) {
    const Json whole = WholeFile();
    ASSERT_TRUE(ReadProfile(Bson::Write(whole)));
    for (const char* lost : {"", "/MainFieldSaveComponent", "/MainFieldSaveComponent/ComponentsCache/FieldDefComponent",
                             "/EventGame1SaveComponent/ComponentsCache/FogSaveComponent"}) {
        const Json::json_pointer path(std::string("/ComponentsCache") + lost);
        Json cut = whole;
        cut.at(path.parent_pointer()).erase(path.back());
        const auto read = ReadProfile(Bson::Write(cut));
        EXPECT_FALSE(read) << lost;
    }
}

TEST(Survival, MusicThatWasTurnedOffStaysOffAfterARestart) {
    UserSettingsComponent::SetVolume("Music", 0);
    Preferences::Reload();
    EXPECT_EQ(UserSettingsComponent::GetVolume("Music"), 0);
}

TEST(Survival, TooLargeOrTooDeeplyNestedSavesAreRejected) {
    for (const int letters : {1 << 20, 9 << 20}) {
        Json file = WholeFile();
        file["ClientID"] = std::string(static_cast<std::size_t>(letters), 'x');
        EXPECT_EQ(ReadProfile(Bson::Write(file)).has_value(), letters < 8 << 20);
    }
    for (const int depth : {20, 60}) {
        Json nested = 1;
        for (int i = 0; i < depth; ++i) nested = {{"more", nested}};
        Json file = WholeFile();
        file["more"] = nested;
        EXPECT_EQ(ReadProfile(Bson::Write(file)).has_value(), depth < 50);
    }
}

}  // namespace

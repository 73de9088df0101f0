// Tests that a sudden end of the game loses only a few seconds, as when the battery is empty or the system ends the
// process. A robot plays in a separate process, which is killed at a random moment. The save must then hold a state
// that the robot's game had shortly before, and the next process must start with this state.
#include <fcntl.h>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <atomic>
#include <csignal>
#include "app/application_initializer.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "engine/scene/frame.h"
#include "fields/field_def.h"
#include "profile/profile_manager.h"
#include "profile/profile_slots.h"
#include "profile/saved_part.h"
#include "profile/user_purchases.h"
#include "robot/robot.h"
#include "robot/soak.h"
#include "robot/wild_island.h"
#include "support/opened_game.h"
#include "world/life.h"

namespace {

// A hash of balances and pieces. Building sites may be finished as soon as the game opens, which gives experience.
// `built`: counts all sites as finished buildings, and leaves out experience.
std::size_t State(UserProfile& profile, bool built = false) {
    std::string text;
    for (const auto name : {Currency::Coins, Currency::Crystals, Currency::Mana, Currency::Level, Currency::Experience})
        if (!built || name != Currency::Experience) text += std::to_string(profile.GetStorageItem(name).Amount) + " ";
    std::map<int, std::size_t> pieces;
    for (const auto& item : *profile.Field()->GetComponent<FieldDefComponent>()->Pieces)
        if (item.Id != PieceType::LockedEmpty)
            pieces[item.Id + (built && PieceType::Is(item.Id, PieceTypeFilter::Fake))] += item.Positions.size();
    for (const auto& [type, amount] : pieces) text += std::to_string(type) + ":" + std::to_string(amount) + " ";
    return std::hash<std::string>()(text);
}

// Records the state after each frame. The diary is in a file that both processes map into their memory.
struct Diary {
    std::atomic<int> frames;
    std::atomic<int> merges;
    std::size_t first;            // The state at the start of the process.
    std::size_t states[1 << 14];  // The states after each frame. Old ones are overwritten.

    static Diary& Open(const std::string& file) {
        const int descriptor = ::open(file.c_str(), O_RDWR | O_CREAT, 0600);
        if (descriptor < 0 || ftruncate(descriptor, sizeof(Diary)) != 0)
            throw std::runtime_error("can't create the diary's file");
        auto* diary = mmap(nullptr, sizeof(Diary), PROT_READ | PROT_WRITE, MAP_SHARED, descriptor, 0);
        close(descriptor);
        return *static_cast<Diary*>(diary);
    }
    // The number of frames since the game had this state last. -1 if never.
    int Age(std::size_t state) const {
        for (int i = frames - 1; i >= 0 && i > frames - static_cast<int>(std::size(states)); --i)
            if (states[i % std::size(states)] == state) return frames - 1 - i;
        return -1;
    }
};

// Writes the diary, in the same part of the frame in which the game saves.
class Writer : public Behaviour {
public:
    explicit Writer(Diary& diary) : diary_(diary) {}
    void OnStart() override { StartRoutine(Write()); }

private:
    Routine Write() {
        for (;;) {
            const auto profile = ProfileService::Current()->CurrentProfile();
            profile->Collect();
            diary_.states[diary_.frames % std::size(diary_.states)] = State(*profile);
            ++diary_.frames;
            co_await NextFrame();
        }
    }
    Diary& diary_;
};

// Does a step of work on a random tree, or takes the rewards of the last step.
void WorkSomewhere(Random& random) {
    const auto& logic = *BoardService::Current()->FirstBoard()->BoardLogic();
    const auto& trees = logic.GetComponent<PiecePositionsCacheComponent>()->GetPiecePositionsByType(PieceType::OB1_A);
    if (trees.empty()) return;
    const auto tree = logic.GetPieceAt(trees[static_cast<std::size_t>(random.Below(static_cast<int>(trees.size())))]);
    const auto life = tree ? tree->GetComponent<WorkplaceLifeComponent>() : nullptr;
    if (!life) return;
    if (life->Rewards->IsComplete()) life->Rewards->GetInBubble();
    else if (!life->Locker()->IsLocked()) life->Work(false);
}

TEST(Killed, DISABLED_Player) {
    const char* folder = std::getenv("KILLED_PLAYER");
    ASSERT_TRUE(folder);
    auto& diary = Diary::Open(std::string(folder) + "/diary");
    Files::SetDataFolder(folder);
    const int seed = diary.merges + 1;
    Random::Shared() = Random(seed);
    ApplicationInitializer::Launch();
    while (!UIService::Current() || !UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
    // Recorded now: as soon as the game is open, completed quests pay their rewards.
    const auto profile = ProfileService::Current()->CurrentProfile();
    profile->Collect();
    diary.first = State(*profile, true);
    RunUntilOpen();
    Scene::Add("Writer")->Add<Writer>(diary);
    const auto hand = New<ScreenHand>();
    Random random(seed);
    const auto robot = New<Robot>(*BoardService::Current()->FirstBoard(), *hand, seed);
    for (int merges = 0;; merges = robot->Merges()) {
        WorkSomewhere(random);
        // Ignores all faults: the robot doesn't know which pieces trees give.
        robot->Play();
        diary.merges += robot->Merges() - merges;
    }
}

void KillAgainAndAgain(int seed, int& merges) {
    const std::filesystem::path memory = "/dev/shm";
    const TempFolder folder(std::filesystem::exists(memory) ? memory : std::filesystem::temp_directory_path());
    auto& diary = Diary::Open(folder.path / "diary");
    Random random(seed);
    Files::SetDataFolder(folder.path);
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID);
    const auto island = WildIsland(random);
    island->GetStorageItem(Currency::Worker).Amount = 2;
    island->GetStorageItem(Currency::Energy).Amount = 1'000'000;
    New<ProfileManager>(slot, island)->UploadCurrentProfile(BackendUploadMode::NoUpload);
    std::size_t saved = State(*island), built = State(*island, true);
    for (int run = 0; run < 12; ++run) {
        SCOPED_TRACE("run " + std::to_string(run));
        diary.frames = 0;
        const pid_t player = fork();
        if (player == 0) {
            setenv("KILLED_PLAYER", folder.path.c_str(), 1);
            setenv("TEST_FOLDER", folder.path.c_str(), 1);
            execl("/proc/self/exe", "player", "--gtest_filter=Killed.DISABLED_Player",
                  "--gtest_also_run_disabled_tests", "--gtest_brief=1", nullptr);
            _exit(1);
        }
        const int least = random.Between(1, 3000);
        for (int waits = 0; diary.frames < least && waits < 100'000 && waitpid(player, nullptr, WNOHANG) == 0;
             waits += diary.frames > 0)  // Doesn't count the start, which may take long.
            usleep(300);
        ASSERT_EQ(waitpid(player, nullptr, WNOHANG), 0) << "the game ended by itself";
        kill(player, SIGKILL);
        waitpid(player, nullptr, 0);
        ASSERT_EQ(diary.first, built) << "the game hasn't started with the saved state";

        const auto loaded = ProfileSlots::Load(slot);
        ASSERT_FALSE(loaded.error) << loaded.error->ToString();
        const auto before = std::exchange(saved, State(*loaded.manager->CurrentProfile()));
        built = State(*loaded.manager->CurrentProfile(), true);
        // `age` is 0 if the game was killed before its first save.
        const int age = saved == before && diary.frames < 600 ? 0 : diary.Age(saved);
        ASSERT_GE(age, 0) << "the save has a state that the game never had";
        ASSERT_LT(age, 600) << "the save is more than ten seconds old";
        ObjectDeleter::EndFrame();
    }
    merges += diary.merges;
    munmap(&diary, sizeof diary);
}

TEST(KilledSoak, TheSaveIsAtMostTenSecondsOldWhenTheGameIsKilled) {
    int merges = 0;
    Soak islands("islands", 1);
    while (islands.Next()) KillAgainAndAgain(islands.Seed(), merges);
    // A long run plays each game in a process of its own. A single board may be full, without merges.
    if (HasFailure() || islands.IsLong()) return;
    EXPECT_GT(merges, 10) << "the robot has merged too little";
}

}  // namespace

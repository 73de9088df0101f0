// Batteries die and systems throw games out without a word. A robot plays in a process of its own until it is killed at
// some moment; who looks at its save must find the island and the balances as the player had them seconds before, and
// so must the next player.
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

// Balances and pieces. Buildings may be finished the moment the game opens, which gives experience: `built` counts them
// as if they were, and no experience.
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

struct Diary {  // stands in a file that both processes see
    std::atomic<int> frames;
    std::atomic<int> merges;
    std::size_t first;            // the state in which the player found the game
    std::size_t states[1 << 14];  // after each frame

    static Diary& Open(const std::string& file) {
        const int descriptor = ::open(file.c_str(), O_RDWR | O_CREAT, 0600);
        if (descriptor < 0 || ftruncate(descriptor, sizeof(Diary)) != 0) throw std::runtime_error("no diary");
        auto* diary = mmap(nullptr, sizeof(Diary), PROT_READ | PROT_WRITE, MAP_SHARED, descriptor, 0);
        close(descriptor);
        return *static_cast<Diary*>(diary);
    }
    // How many frames before its end the player was in that state; -1: never.
    int Age(std::size_t state) const {
        for (int i = frames - 1; i >= 0 && i > frames - static_cast<int>(std::size(states)); --i)
            if (states[i % std::size(states)] == state) return frames - 1 - i;
        return -1;
    }
};

class Writer : public Behaviour {  // in the same part of the frame in which the game saves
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

// Fells a tree a little, or takes what one has dropped.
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
    const auto profile =
        ProfileService::Current()->CurrentProfile();  // as she finds it, before quests that are done pay
    profile->Collect();
    diary.first = State(*profile, true);
    RunUntilOpen();
    Scene::Add("Writer")->Add<Writer>(diary);
    const auto hand = New<ScreenHand>();
    Random random(seed);
    const auto robot = New<Robot>(*BoardService::Current()->FirstBoard(), *hand, seed);
    for (int merges = 0;; merges = robot->Merges()) {
        WorkSomewhere(random);
        robot->Play();  // what it thinks of the board is another test's: it doesn't know what trees drop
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
            execl("/proc/self/exe", "player", "--gtest_filter=Killed.DISABLED_Player",
                  "--gtest_also_run_disabled_tests", "--gtest_brief=1", nullptr);
            _exit(1);
        }
        const int least = random.Between(1, 3000);
        for (int waits = 0; diary.frames < least && waits < 100'000 && waitpid(player, nullptr, WNOHANG) == 0;
             waits += diary.frames > 0)  // it may take long to open
            usleep(300);
        ASSERT_EQ(waitpid(player, nullptr, WNOHANG), 0) << "the game ended by itself";
        kill(player, SIGKILL);
        waitpid(player, nullptr, 0);
        ASSERT_EQ(diary.first, built) << "the game began with another state than was saved";

        const auto loaded = ProfileSlots::Load(slot);
        ASSERT_FALSE(loaded.error) << loaded.error->ToString();
        const auto before = std::exchange(saved, State(*loaded.manager->CurrentProfile()));
        built = State(*loaded.manager->CurrentProfile(), true);
        const int age = saved == before && diary.frames < 600 ? 0 : diary.Age(saved);  // killed before its first save
        ASSERT_GE(age, 0) << "saved was what the player never had";
        ASSERT_LT(age, 600) << "more than ten seconds are lost";
        Undertaker::EndFrame();
    }
    merges += diary.merges;
    munmap(&diary, sizeof diary);
}

TEST(KilledSoak, LosesSecondsAtMost) {
    int merges = 0;
    Soak islands("islands", 1);
    while (islands.Next()) KillAgainAndAgain(islands.Seed(), merges);
    if (HasFailure() || islands.IsLong()) return;  // the only one may be full
    EXPECT_GT(merges, 10) << "it hardly plays";
}

}  // namespace

// Tests the first visit of a new player. `./test --days N [--seed S]` goes on with three visits a day. After each
// visit, it prints the player's progress, the seconds without a quest to work on, everything that is new, and what the
// player is waiting for. At the end, it prints the windows that opened by themselves (with the seconds since the last
// other window), all offers, and the results of each week. The store is open, but the player buys nothing for real
// money.
//
// Environment variables:
//     PLAYER_TALKS=1       prints all actions
//     PLAYER_MINUTES=N     length of a visit, 10 by default
//     PLAYER_VIDEOS=1      also takes gifts for video ads
//     PLAYER_SAVES=FOLDER  copies the game's data folder there after each visit
//     PLAYER_FROM=FOLDER   continues with such a copy
#include "robot/player.h"
#include <fmt/ranges.h>
#include <gtest/gtest.h>
#include <cstdlib>
#include "engine/app/application.h"
#include "engine/draw/sprites.h"
#include "engine/system/resources.h"
#include "engine/system/time.h"
#include "fields/fogs_data_manager.h"
#include "merge/board_manipulator.h"
#include "monetization/offer_save.h"
#include "monetization/store_stand_in.h"
#include "robot/newcomer.h"
#include "robot/soak.h"
#include "support/lessons.h"
#include "support/opened_game.h"
#include "support/thumb.h"
#include "tutorial/progress.h"

namespace {
// All offers that the player got. Look() finds them in the save, and must be called from time to time.
class OffersMade {
public:
    void Look() {
        const auto save = Saved<OfferSaveComponent>();
        for (const auto& offer : save->Active)
            if (!Open(offer.Uid)) all_.push_back({offer.Uid, offer.Time.Sortable(), ""});
        for (const auto& offer : save->Complete) {
            const auto ended = offer.Time.Sortable();
            if (auto* open = save->Find(save->Active, offer.Uid) ? nullptr : Open(offer.Uid)) open->ended = ended;
            else if (std::ranges::none_of(all_, [&](auto& run) { return run.uid == offer.Uid && run.ended == ended; }))
                all_.push_back({offer.Uid, "", ended});
        }
    }
    void Print() const {
        for (const auto& [uid, began, ended] : all_)
            std::printf("  offer %-28s %-19s to %s\n", uid.c_str(), began.c_str(), ended.c_str());
    }

private:
    struct Run {
        std::string uid, began, ended;
    };
    Run* Open(const std::string& uid) {
        const auto found = std::ranges::find_if(all_, [&](auto& run) { return run.uid == uid && run.ended.empty(); });
        return found == all_.end() ? nullptr : &*found;
    }
    std::vector<Run> all_;
};

// Shows whether the player still makes progress, by weeks of 21 visits. Errands don't count as quests.
class Weeks {
public:
    explicit Weeks(const Player& player) : player_(player), done_(player.QuestsDone()), fogs_(Fogs()) {}
    void Look(bool is_new) {
        if (visits_++ % 21 == 0) weeks_.emplace_back();
        auto& week = weeks_.back();
        const int fogs = Fogs();
        week.fogs += fogs - std::exchange(fogs_, fogs);
        week.dull += !is_new;
        week.longest = std::max(week.longest, player_.Now() - done_at_);
        const int done = player_.QuestsDone() - std::exchange(done_, player_.QuestsDone());
        if (done > 0) done_at_ = player_.Now();
        week.quests += done;
    }
    void Print() const {
        std::puts("  week  quests  fogs  visits without anything new  longest without a finished quest");
        for (std::size_t n = 0; n < weeks_.size(); ++n)
            std::printf("%6zu%8d%6d%29d%28.1f days\n", n + 1, weeks_[n].quests, weeks_[n].fogs, weeks_[n].dull,
                        weeks_[n].longest / 86400);
    }

private:
    struct Week {
        int quests = 0, fogs = 0, dull = 0;
        double longest = 0;
    };
    static int Fogs() { return static_cast<int>(GameData<FogsDataManager>()->ClearedFogPositions().size()); }
    const Player& player_;
    int done_, fogs_, visits_ = 0;
    std::vector<Week> weeks_;
    double done_at_ = 0;
};

// Starts the game with a new island, or with the save in the folder PLAYER_FROM.
void Begin() {
    std::shared_ptr<UserProfile> left;
    if (const char* folder = std::getenv("PLAYER_FROM")) {
        Files::SetDataFolder(folder);
        const auto slot = ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID));
        left = Share(&*slot.manager->CurrentProfile());
    }
    DeviceClock::Hold(left ? DateTime::OfUnix(std::stoll(left->Timestamp)) : DateTime::Of(2026, 5, 1, 8));
    TutorialDataManager::IsEnabled = true;
    BeginGame(left);
    RunUntilOpen(true);
}

TEST(Player, FinishesEightQuestsInTheFirstVisitAndNeverGetsStuck) {
    const int visits = 3 * Setting("PLAYER_DAYS", 0);
    StoreStandIn::is_open = visits > 0;
    Random::Shared() = Random(Setting("PLAYER_SEED", 1));
    Begin();
    Player player;
    Weeks weeks(player);
    player.watches_videos = Setting("PLAYER_VIDEOS", 0);
    if (Setting("PLAYER_TALKS", 0)) player.OnAct = [](const std::string& what) { std::puts(what.c_str()); };
    player.Play(60 * Setting("PLAYER_MINUTES", 10));
    ASSERT_EQ(player.Stuck(), "") << player.Worries();
    const auto before = player.Owns();
    // Nothing is saved in the middle of a lesson. After a restart, the lesson begins again.
    const bool mid_lesson = ProfileService::Current()->ReadOnly();
    player.Leave(0);
    if (!mid_lesson) { EXPECT_EQ(player.Owns(), before) << "leaving the game changed what the player owns"; }
    EXPECT_GE(player.QuestsDone(), 8) << player.Worries();
    if (visits > 0) std::puts(Player::Columns().c_str());
    OffersMade offers;
    std::set<std::string> found;
    for (int visit = 1; visit <= visits; ++visit) {
        offers.Look();
        std::vector<std::string> news;
        std::ranges::set_difference(player.Found(), found, std::back_inserter(news));
        found = player.Found();
        std::printf("%s%7.0f%5zu%s; new: %s\n", player.Standing().c_str(), player.StoodStill(), news.size(),
                    player.Worries().c_str(), fmt::format("{}", fmt::join(news, ", ")).c_str());
        std::fflush(stdout);
        weeks.Look(!news.empty());
        player.Leave(visit % 3 == 0 ? 14 * 3600 : 5 * 3600);
        player.Play(60 * Setting("PLAYER_MINUTES", 10));
        ASSERT_EQ(player.Stuck(), "") << player.Worries();
        offers.Look();
        if (const char* folder = std::getenv("PLAYER_SAVES")) {
            ProfileService::Current()->FinishSaving();
            std::filesystem::copy(Files::DataFolder(), std::filesystem::path(folder) / std::to_string(visit),
                                  std::filesystem::copy_options::recursive);
        }
    }
    if (visits > 0) std::puts((player.Events() + '\n' + player.Uninvited()).c_str());
    offers.Print();
    if (visits > 0) weeks.Print();
    TutorialDataManager::IsEnabled = false;
    DeviceClock::Release();
}

// Four visits on four days. Meanwhile, eye.cpp checks that all pieces are visible.
TEST(PlayerSoak, SeesAllPiecesDuringVisitsOnFourDays) {
    for (Soak players("players", 0); players.Next();) {
        Random::Shared() = Random(players.Seed());
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
        TutorialDataManager::IsEnabled = true;
        BeginGame(nullptr);
        RunUntilOpen(true);
        Player player;
        for (int visit = 0; visit < 4 && player.Stuck().empty(); ++visit) {
            if (visit > 0) player.Leave(24 * 3600);
            player.Play(600);
        }
        EXPECT_EQ(player.Stuck(), "") << player.Worries();
        Application::OnQuit();
        EndGame();
        TutorialDataManager::IsEnabled = false;
        DeviceClock::Release();
    }
}

// New players who drag from picture to picture (newcomer.h), with different seeds.
class Newcomer : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Seeds, Newcomer, testing::Range(1, 6));
TEST_P(Newcomer, CanMergePiecesByDraggingOnePictureOntoAnother) {
    Sprites::Load(Resources::Find("pictures/pictures.tsv")->parent_path());
    Random::Shared() = Random(Setting("PLAYER_SEED", GetParam()));
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 8));
    TutorialDataManager::IsEnabled = true;
    BeginGame(nullptr);
    RunUntilOpen(true);
    const auto hand = New<NewcomersHand>();
    Player newcomer(hand);
    newcomer.Play(20 * 60);
    EXPECT_EQ(newcomer.Stuck(), "") << newcomer.Worries();
    EXPECT_GT(hand->merges, 20);
    EXPECT_EQ(hand->refused, std::vector<std::string>());
    Sprites::Clear();
    TutorialDataManager::IsEnabled = false;
    DeviceClock::Release();
}

TEST(NewcomersFinger, TouchesTheBedAndNotTheFogBehindIt) {
    Sprites::Load(Resources::Find("pictures/pictures.tsv")->parent_path());
    const BoardPosition at_its_edge{18, 18, 1};
    OpenGame(TaughtPlayer{.Pieces = {{PieceType::PR_C4, {at_its_edge}}}, .Fogs = 1}.Profile());
    const auto& board = *BoardService::Current()->FirstBoard();
    const auto bed = board.BoardLogic()->GetPieceAt(at_its_edge)->ActorView();
    const Vec2 foot = board.BoardDef()->GetPiecePosition(at_its_edge.X, at_its_edge.Y).Flat();
    auto& camera = *board.BoardDef()->ViewCamera;
    camera.SetPosition(foot);
    Frame::Step(1 / 60.0);
    Thumb::Down(0, camera.ToScreen(foot + bed->Outline().At({0.5F, 0.8F})));
    Frame::Step(1 / 60.0);
    EXPECT_EQ(board.GetComponent<BoardManipulatorComponent>()->GetSelectedBoardElementView(), bed);
    Thumb::Up(0, camera.ToScreen(foot));
    Sprites::Clear();
}
}  // namespace

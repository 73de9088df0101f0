// Tests later lessons: islands for sale, Fergal Clover, and the pieces that are left over from a season.
#include "app/start_graph.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_type.h"
#include "core/event_games.h"
#include "merge/basic_actions.h"
#include "merge/board_manipulator.h"
#include "support/events_of.h"
#include "tutorial/taught_island.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/neighbours/leprechaun.h"

namespace {
struct LaterLessons : TaughtIsland {
    ~LaterLessons() override { DeviceClock::Release(); }
};
}  // namespace

TEST_F(LaterLessons, OfferOnlyIslandsWhoseConditionIsMet) {
    Begin(-3);
    Pass(3);
    const auto islands = Board().GetComponent<IslandsForSale>();
    EXPECT_EQ(islands->GetState(0), IslandState::Fog);
    EXPECT_EQ(islands->GetState(1), IslandState::Offered) << "the first merge is done";
    EXPECT_EQ(islands->GetState(2), IslandState::Fog);
}

TEST_F(LaterLessons, IntroduceFergalWhenNoWindowIsOpen) {
    LessonIsland::Of(19).Open();
    Pass(1);
    EXPECT_TRUE(Board().GetComponent<BoardManipulatorComponent>()->Locker()->IsLocked());
    UIService::Current()->ShowWindow("SettingsWindow");
    Pass(3);
    EXPECT_FALSE(UIService::Current()->IsShown("QuestStartWindow")) << "nobody talks over a window";
    UIService::Current()->CloseWindow("SettingsWindow");
    Pass(2);
    const auto fergal =
        Board().BoardLogic()->GetComponent<CustomTouchableBoardObjectLogicComponent>()->GetView<LeprechaunView>();
    EXPECT_TRUE(fergal->IsShowed());
    EXPECT_TRUE(UIService::Current()->IsShown("QuestStartWindow"));
    EXPECT_TRUE(IsOver(19));
    EXPECT_FALSE(Board().GetComponent<BoardManipulatorComponent>()->Locker()->IsLocked());
}

TEST_F(LaterLessons, PointAtVisiblePiecesLeftOverFromAPastSeason) {
    Begin(20, {{PieceType::A1, {{20, 15, 1}}}});
    EXPECT_FALSE(TutorialDataManager::Current()->IsStarted(20));
    struct Spring : IEventGames {  // The next season has begun.
        bool IsInProgress(EventGameType type) const override { return type == EventGameType::SeasonalSpring; }
        const CurrencyPair* RewardForBuilding(int) const override { return nullptr; }
    };
    EventGamesService::SetManager(New<Spring>());
    auto& finder = *Board().BoardLogic()->EmptyCellsFinder();
    const auto cells = finder.FindNear({22, 14, 1}, 3);
    finder.IsHidden = [&](BoardPosition cell) { return cell == cells[1]; };
    for (const auto& [type, at] :
         {std::pair{PieceType::SN_A1, cells[0]}, {PieceType::SN_B1, cells[1]}, {PieceType::SN_B2, cells[2]}})
        Board().ActionExecutor()->AddAction(New<CreatePieceAtAction>(type, at));
    Pass(3);
    const auto treasure = At(cells[2]);
    ASSERT_TRUE(treasure);
    EXPECT_EQ(PointedAt(), treasure) << "one that she can see";
    Board().Events().Raise(PieceBubbleOpened{At(cells[0])});
    Pass(1);
    EXPECT_FALSE(IsOver(20)) << "that one is no leftover";
    Board().Events().Raise(PieceBubbleOpened{treasure});
    Pass(1);
    EXPECT_TRUE(IsOver(20));
}

TEST_F(LaterLessons, ContinueWhenThePlayerReturnsFromAnotherIsland) {
    Begin(Lesson::Leftovers);
    const auto go_to = [](const char* island) {
        ReloadScene(island);
        while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
        RunUntilOpen();
        Pass(4);
    };
    ASSERT_TRUE(PointedAt());
    go_to("event1");
    EXPECT_FALSE(IsOver(Lesson::Leftovers));
    go_to("main");
    EXPECT_TRUE(PointedAt());
}

TEST_F(LaterLessons, IncludeLeftoversIfASeasonEndedWhileThePlayerWasAway) {
    DeviceClock::Hold(kNoon);
    TutorialDataManager::IsEnabled = true;
    OpenGame(TaughtPlayer{.Pieces = {}, .Lesson = Lesson::ExtraBuilder, .Level = 12}.Profile());
    ComeToDay(10);
    Pass(1);
    ASSERT_TRUE(EventGamesService::IsInProgress(EventGameType::SeasonalSpring));
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    DeviceClock::Step(TimeSpan::Of(30 * 86400));
    Kill();
    std::vector<int> lessons;
    for (const auto& step : Board().GetComponent<TutorialLogicComponent>()->Steps()) lessons.push_back(step->Index);
    EXPECT_EQ(lessons, (std::vector<int>{Lesson::ExtraBuilder, Lesson::Leftovers}));
}

// Tests what must hold for every lesson: it shows the player what to do, also after the game was killed, and ends when
// the player has done it.
#include "board/piece_type.h"
#include "tutorial/finger.h"
#include "tutorial/taught_island.h"
#include "views/open_question.h"
#include "world/life.h"

namespace {
using namespace PieceType;
const BoardPosition kThere{22, 14, 1};

struct EveryLesson : TaughtIsland {
    static bool ShowsTheWay() {
        return ArrowsOnScreen() > 0 || !Scene::Root().AllBelow<HintArrowView>().empty() ||
               !Scene::Root().AllBelow<TutorialMergeFinger>().empty();
    }
};
}  // namespace

TEST_F(EveryLesson, ShowsWhatToDoAgainAfterTheGameWasKilled) {
    for (const auto& island : LessonIsland::All()) {
        SCOPED_TRACE(island.sight);
        // Lesson 9 waits longer: first the player reads the thanks for a quest.
        const double seconds = island.lesson == 9 ? 13 : 6;
        const bool goes_by_itself = island.lesson == Lesson::Builders || island.lesson == Lesson::Leprechaun;
        island.Open();
        Pass(seconds);
        EXPECT_EQ(IsOver(island.lesson), goes_by_itself);
        EXPECT_NE(ShowsTheWay(), goes_by_itself);
        Kill();
        island.begin();
        Pass(seconds);
        EXPECT_EQ(IsOver(island.lesson), goes_by_itself);
        EXPECT_NE(ShowsTheWay(), goes_by_itself);
    }
}

TEST_F(EveryLesson, EndsWhenThePlayerHasDoneWhatItShows) {
    const auto work = [] { At(kThere)->GetComponent<WorkplaceLifeComponent>()->Work(false); };
    const auto hurry = [] {
        if (const auto site = At(kThere)->GetComponent<PieceStateComponent>()) site->Timer()->Complete();
    };
    const auto tap = [] {
        for (const auto& [cell, piece] : Board().BoardLogic()->BoardEntities())
            if (const auto taps = piece->GetComponent<TouchReactionComponent>();
                taps && cell == piece->CachedPosition() && HintArrowView::Of(*piece))
                taps->Touch(cell);
    };
    const struct {
        int lesson;
        std::function<void()> goes;
        Placed pieces = {};
    } cases[] = {
        {7, [] { Visit("CodexWindow"); }},
        {13, tap, {{MN_A1, {kThere}}}},
        {16, [] { Visit("ExtraWorkerWindow"); }},
        {17, tap},
        {18, tap, {{PR_C1, {kThere}}, {A2, {{22, 11, 1}}}}},
        {21, work},
        {22, work},
        {23, tap},
        {23, hurry},
    };
    for (const auto& [lesson, goes, pieces] : cases) {
        SCOPED_TRACE(lesson);
        Begin(lesson, pieces);
        Pass(2);
        EXPECT_TRUE(ShowsTheWay());
        EXPECT_FALSE(IsOver(lesson));
        goes();
        Pass(1);
        goes();
        Pass(1);
        for (const auto& window : UIService::Current()->ShowedWindows())
            if (!UIWindowType::IsIgnore(window)) UIService::Current()->CloseWindow(window);
        Pass(3);
        EXPECT_TRUE(IsOver(lesson));
        EXPECT_FALSE(ShowsTheWay());
    }
}

TEST_F(EveryLesson, HidesItsArrowWhileTheBubbleOfThePieceIsOpen) {
    for (const int lesson : {21, 22}) {
        SCOPED_TRACE(lesson);
        Begin(lesson);
        Pass(2);
        EXPECT_TRUE(ShowsTheWay());
        At(kThere)->GetComponent<TouchReactionComponent>()->Touch(kThere);
        Pass(1);
        EXPECT_FALSE(ShowsTheWay());
        EXPECT_TRUE(BoardPart<OpenQuestion>()->Close());
        Pass(1);
        EXPECT_TRUE(ShowsTheWay());
    }
}

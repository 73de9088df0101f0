#include "render/board_renderer.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "render/no_board_animation_processor.h"
#include "support/test_board.h"

struct FogFalls : BoardAnimation {
    FogFalls(std::vector<int>& started, int number, std::function<void(BoardRenderer&)> then = {})
        : started(started), number(number), then(std::move(then)) {}
    std::vector<int>& started;
    int number;
    std::function<void(BoardRenderer&)> then;
    void Animate(BoardRenderer& renderer) override {
        started.push_back(number);
        if (then) then(renderer);
    }
};

namespace {
using testing::ElementsAre;
using enum PieceType::Id;

struct RendererTest : testing::Test, TestBoard {
    BoardRenderer& renderer = *board->GetComponent<BoardRenderer>();
};

TEST_F(RendererTest, EachCellHasAtMostOneView) {
    const auto piece = Put(A1, 3, 4), other = Put(B1, 5, 4);
    const auto view = renderer.CreatePieceAt(*piece, {3, 4, 0});
    EXPECT_EQ(renderer.GetBoardPosition(*view), At(3, 4)) << "on the piece's own layer";
    EXPECT_FALSE(renderer.CreatePieceAt(*piece, At(3, 4)));
    EXPECT_FALSE(renderer.SwapElements(At(3, 4), At(5, 4)));
    const Handle<BoardElementView> second = renderer.CreatePieceAt(*other, At(5, 4));
    EXPECT_FALSE(renderer.MoveElement(At(3, 4), At(5, 4)));
    EXPECT_TRUE(renderer.SwapElements(At(3, 4), At(5, 4)));
    EXPECT_EQ(renderer.GetElementAt(At(3, 4)), second);
    EXPECT_TRUE(renderer.MoveElement(At(5, 4), At(7, 7)));
    EXPECT_TRUE(renderer.RemoveElementAt(At(7, 7), false));
    EXPECT_TRUE(view) << "off the board, still there";
    EXPECT_EQ(renderer.GetBoardPosition(*view), BoardPosition::Default);
    renderer.DestroyElement(*view);
    EXPECT_FALSE(view);
}

TEST_F(RendererTest, TheLatestAnimationStartsFirstAndNoneStartsTwice) {
    std::vector<int> started, ended;
    std::shared_ptr<BoardAnimation> one, two, three;
    one = New<FogFalls>(started, 1);
    two = New<FogFalls>(started, 2);
    three = New<FogFalls>(started, 3, [&](auto& r) { three->CompleteAnimation(r), two->CompleteAnimation(r); });
    for (auto& animation : {one, two, three}) {
        animation->OnComplete.Connect(board.Get(), [&](BoardAnimation& a) {
            EXPECT_TRUE(std::ranges::find(renderer.GetAnimationsQueue(), Share(&a)) !=
                        renderer.GetAnimationsQueue().end());
            ended.push_back(static_cast<FogFalls&>(a).number);
        });
        renderer.AddAnimationToQueue(animation);
    }
    renderer.PerformAnimations();
    EXPECT_THAT(started, ElementsAre(3, 1)) << "the second was over before its turn";
    EXPECT_THAT(ended, ElementsAre(3, 2));
    EXPECT_TRUE(renderer.IsPerformingAnimation<FogFalls>());
    renderer.PerformAnimations();
    EXPECT_THAT(started, ElementsAre(3, 1)) << "nothing starts twice";
    one->CompleteAnimation(renderer);
    EXPECT_THAT(ended, ElementsAre(3, 2, 1));
    EXPECT_TRUE(renderer.GetAnimationsQueue().empty());
}

TEST_F(RendererTest, AnAnimationCompletesEvenIfItFailsToStart) {
    std::vector<int> started;
    const auto fails = New<FogFalls>(started, 1, [](BoardRenderer&) { throw std::runtime_error("on purpose"); });
    int ended = 0;
    fails->OnComplete.Connect(board.Get(), [&] { ++ended; });
    renderer.AddAnimationToQueue(New<FogFalls>(started, 2));
    renderer.AddAnimationToQueue(fails);
    renderer.PerformAnimations();
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    EXPECT_EQ(ended, 1);
    EXPECT_THAT(started, ElementsAre(1, 2)) << "the other animation starts, too";
    EXPECT_EQ(renderer.GetAnimationsQueue().size(), 1U);
}

TEST_F(RendererTest, QueuedActionsWaitForNamedAnimations) {
    const auto queue = New<QueueManager>();
    queue->AddConditionProcessor(New<NoBoardAnimationInProgressQueueConditionProcessorComponent>());
    queue->Run();
    std::vector<int> started;
    const auto fog = New<FogFalls>(started, 1);
    renderer.AddAnimationToQueue(fog);
    int done = 0;
    const auto add = [&](const char* id, const char* animation) {
        const auto action = New<QueueActionComponent>();
        action->Uid = id;
        action->AddCondition(NoBoardAnimationInProgressQueueConditionComponent({animation}));
        action->SetAction({queue.get(), [&] { ++done; }});
        queue->AddAction(action);
    };
    add("other", "MistFalls");
    add("waits", "FogFalls");
    Frame::Step(0.1);
    EXPECT_EQ(done, 1);
    renderer.PerformAnimations();
    fog->CompleteAnimation(renderer);
    Frame::Step(0.1);
    EXPECT_EQ(done, 2);
}
}  // namespace

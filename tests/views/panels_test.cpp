// Tests the panels above a piece: which of them are visible, and whether they follow the piece.
#include <gtest/gtest.h>
#include "board/empty_cells_finder.h"
#include "render/board_renderer.h"
#include "support/test_board.h"
#include "views/view_definition.h"

namespace {
using enum PieceType::Id;

struct PanelsTest : testing::Test, TestBoard {
    PanelsTest() {
        OrderedMap<int, std::string> elements{{A1, "A1Piece"},
                                              {static_cast<int>(ViewType::UIContainer), "UIBoardViewContainer"}};
        for (const auto type : {ViewType::Warning, ViewType::Bubble, ViewType::BoardTimer, ViewType::RewardsBubble,
                                ViewType::OrderBubble})
            elements.emplace(static_cast<int>(type), "Warning");
        renderer.Init(elements, *Scene::Add("views"));
        Water(10, 10, 6, 6);
        piece = Put(A1, 12, 12);
        Open();
        views = &ViewDefinitionComponent::Of(*piece);
    }
    Handle<UIBoardView> Show(ViewType type, int priority) const {
        const auto view = views->AddView(type);
        view->SetPriority(priority);
        view->Change(true);
        return view;
    }
    static void Wait(double seconds) {
        for (; seconds > 0; seconds -= 0.05) Frame::Step(0.05);
    }
    static bool Seen(const Handle<UIBoardView>& view) { return view && view->GetViewTransform().SeenAlpha() > 0.5F; }

    BoardRenderer& renderer = *board->GetComponent<BoardRenderer>();
    Handle<Piece> piece;
    Handle<ViewDefinitionComponent> views;
};

TEST_F(PanelsTest, OnlyPinnedPanelsAndTheHighestPriorityGroupAreVisible) {
    const auto bubble = Show(ViewType::Bubble, 0);
    EXPECT_EQ(views->AddView(ViewType::Bubble), bubble);
    Wait(0.4);
    EXPECT_TRUE(Seen(bubble));
    const auto timer = Show(ViewType::BoardTimer, 10), reward = Show(ViewType::RewardsBubble, 12);
    const auto pinned = Show(ViewType::Warning, -1);
    Wait(0.4);
    EXPECT_TRUE(!Seen(bubble) && bubble->IsShow() && Seen(timer) && Seen(reward) && Seen(pinned));

    views->OnDrag(false);
    Wait(0.4);
    EXPECT_TRUE(!Seen(timer) && !Seen(pinned));
    views->OnDrag(true);
    Wait(0.4);
    EXPECT_TRUE(!Seen(bubble) && Seen(timer) && Seen(pinned));

    int hidden = 0;
    timer->OnHide = Always{[&] { ++hidden; }};
    timer->Change(false), reward->Change(false), pinned->Change(false);
    Wait(0.6);
    EXPECT_TRUE(Seen(bubble) && Seen(pinned)) << "what waited comes back, what is pinned stays";
    EXPECT_TRUE(!timer && !reward) << "back in the pool";
    EXPECT_EQ(hidden, 1);
    EXPECT_EQ(views->GetViews().size(), 2U);
}

TEST_F(PanelsTest, NoPanelAppearsWhileThePieceIsDragged) {
    hand->Drag(At(12, 12), At(13, 13));  // Dragging must also work for a piece without panels.
    PlayerHand::Watch();
    const auto waits = Show(ViewType::Warning, 0), bubble = Show(ViewType::Bubble, 10);
    Wait(0.4);
    hand->Down(hand->Middle(At(13, 13)));
    hand->Move(hand->Middle(At(14, 14)));
    Wait(0.4);
    EXPECT_FALSE(Seen(bubble));
    const auto pinned = Show(ViewType::RewardsBubble, -1);
    bubble->Change(false);
    Wait(0.6);
    EXPECT_TRUE(!Seen(waits) && !Seen(pinned));
    hand->Up();
    PlayerHand::Watch();
    EXPECT_TRUE(Seen(waits) && Seen(pinned));
}

TEST_F(PanelsTest, ALowerPanelAddedDuringADragAppearsAfterTheHigherOneCloses) {
    hand->Drag(At(12, 12), At(13, 13));
    PlayerHand::Watch();
    hand->Down(hand->Middle(At(13, 13)));
    hand->Move(hand->Middle(At(14, 14)));
    Wait(0.4);
    const auto waits = Show(ViewType::Warning, 0);
    Wait(0.4);
    const auto bubble = Show(ViewType::Bubble, 10);
    Wait(0.4);
    hand->Up();
    PlayerHand::Watch();
    EXPECT_TRUE(Seen(bubble));
    bubble->Change(false);
    Wait(1);
    EXPECT_TRUE(Seen(waits));
}

TEST_F(PanelsTest, APanelThatIsNeverShownIsRemovedSoon) {
    const auto view = views->AddView(ViewType::Bubble);
    Wait(0.25);
    EXPECT_FALSE(view);
    EXPECT_TRUE(views->GetViews().empty());
}

TEST_F(PanelsTest, PanelsMoveAndDisappearWithTheirPiece) {
    const auto view = Show(ViewType::Bubble, 0);
    const auto at = [&] { return view->Owner()->WorldPosition().Flat(); };
    const auto middle = [&](int x, int y) { return hand->Middle(At(x, y)); };
    const Vec2 above = at() - middle(12, 12);
    hand->Drag(At(12, 12), At(14, 14));
    PlayerHand::Watch();
    ASSERT_EQ(TypeAt(14, 14), A1);
    EXPECT_LT((at() - middle(14, 14) - above).Length(), 0.01F);
    EXPECT_TRUE(Seen(view));
    EXPECT_FALSE(renderer.GetElementAt({12, 12, BoardLayer::UI}));

    Logic().RemovePieceAt(At(14, 14));
    EXPECT_FALSE(view);
    EXPECT_FALSE(renderer.GetElementAt({14, 14, BoardLayer::UI}));
}

TEST_F(PanelsTest, APanelNearTheUpperEdgeOfTheScreenIsBelowItsPiece) {
    const auto view = Show(ViewType::Bubble, 0);
    view->SetOffset({0, 1});
    const Vec2 piece = hand->Middle(At(12, 12));
    const auto is_above = [&](Vec2 looks_at) {
        hand->looks_at = looks_at;
        view->FitToScreen();
        const Rect panel = view->Bounds();
        EXPECT_LE(hand->ToScreen(panel.High()).y, hand->ScreenSize().y);
        EXPECT_FALSE(panel.Has(piece)) << "it hides what it speaks of";
        return panel.bottom > piece.y;
    };
    EXPECT_TRUE(is_above(piece));
    EXPECT_FALSE(is_above(piece - Vec2{0, 22}));
    EXPECT_TRUE(is_above(piece)) << "the board has moved back";
}

TEST_F(PanelsTest, CellsBehindATimerOrAnOrderCountAsHidden) {
    const auto hides = [&] {
        return std::ranges::any_of(BoardPosition::GetRect(At(10, 10), 6, 6), Logic().EmptyCellsFinder()->IsHidden);
    };
    for (const auto type : {ViewType::BoardTimer, ViewType::OrderBubble}) {
        EXPECT_FALSE(hides());
        const auto panel = Show(type, 0);
        panel->SetOffset({0, 1});
        EXPECT_TRUE(hides()) << static_cast<int>(type);
        panel->Change(false);
        Wait(0.6);
    }
}

TEST_F(PanelsTest, TheBoardCanBeDestroyedWhileAPanelClosesAndAPieceFlies) {
    Show(ViewType::Bubble, 0)->Change(false);
    Wait(0.1);
    hand->Drag(At(12, 12), At(30, 30));
    ASSERT_TRUE(piece->ActorView()->IsOutOfPlace()) << "it flies home";
    BoardService::Current()->Cleanup();
    Frame::Step(1);
    EXPECT_FALSE(piece);
}
}  // namespace

// Tests in the running game: the broom, pieces that are dragged onto the board from a list, fogs that ask for
// lamplight, and balloons that sell copies of pieces.
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/ui/controls.h"
#include "fields/fogs_data_manager.h"
#include "merge/basic_actions.h"
#include "merge/broom.h"
#include "merge/merge_rule.h"
#include "merge/new_piece.h"
#include "pieces/pieces_data_manager.h"
#include "pieces/touch_reaction.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "render/board_camera.h"
#include "robot/hand.h"
#include "support/events_of.h"
#include "support/opened_game.h"
#include "support/texts.h"
#include "support/thumb.h"
#include "support/watcher.h"
#include "trade/flights.h"
#include "ui/message.h"
#include "views/ui_board_view.h"
#include "views/view_definition.h"
#include "world/life.h"
#include "world/sky/clone_balloon_view.h"
#include "world/sky/clone_balloons.h"
#include "world/wonders/upgradeable.h"

namespace {
using enum PieceType::Id;

struct BoardTools : testing::Test {
    BoardTools() {
        Drawing::screen = {1920, 1080};
        LoadTexts();
        OpenGame();
        board = BoardService::Current()->FirstBoard();
        EXPECT_TRUE(Hand::Watch());
    }
    ~BoardTools() override { Touch::CancelAll(); }

    static void Press(const Button& button) {
        Tap(*button.Owner());
        Wait(1);
    }
    static Button& PartOf(const char* window, const char* part) {
        return *UIService::Current()->GetShowed(window)->Owner()->Find(part)->Get<Button>();
    }
    Vec2 Pixel(BoardPosition cell) const { return board->BoardDef()->GetScreenPosition(cell.X, cell.Y); }
    void Pull(Vec2 from, BoardPosition to) const {
        Thumb::Down(0, from);
        for (const double way : {0.3, 0.7, 1.0}) {
            Thumb::Move(0, from + (Pixel(to) - from) * way);
            Frame::Step(1 / 60.0);
        }
        Thumb::Up(0, Pixel(to));
        Wait(1);
    }
    void Sweep(BoardPosition at) const {
        Pull(ScreenPoint(*PartOf("MainWindow", "bottomButtonsCanvasGroups/removeCanvasGroup").Owner()->box), at);
    }
    int TypeAt(BoardPosition at) const {
        const auto piece = board->BoardLogic()->GetPieceAt(at);
        return piece ? piece->PieceType() : PieceType::None;
    }
    int Count(int type) const { return board->BoardLogic()->PositionsCache()->GetCountByType(type); }

    Handle<BoardController> board;
    BoardPosition piece{23, 12, BoardLayer::Piece};
};

TEST_F(BoardTools, TheBroomRemovesAPieceOnlyAfterConfirmation) {
    const auto& broom = *board->GetComponent<BroomComponent>();
    const auto is_asking = [] { return UIService::Current()->IsShown("MessageWindow"); };
    const auto free = board->BoardLogic()->EmptyCellsFinder()->FindNear(piece, 1).at(0);
    Sweep(free);
    EXPECT_FALSE(is_asking() || broom.IsOut()) << "there is nothing to sweep";

    auto& camera = *board->BoardDef()->ViewCamera;
    const Vec2 looks_at = camera.Owner()->Position().Flat();
    camera.SetPosition(looks_at + Vec2{0, 12});
    Wait(0.1);
    ASSERT_LT(Pixel(piece).y, -1);
    Sweep(piece);
    EXPECT_FALSE(is_asking() || broom.IsOut()) << "nobody sees what lies outside the window";
    camera.SetPosition(looks_at);
    Wait(0.1);

    Sweep(piece);
    ASSERT_TRUE(is_asking());
    Press(PartOf("MessageWindow", "panel/buttonsPanel/btnCancel"));
    EXPECT_FALSE(broom.IsOut());
    EXPECT_NE(TypeAt(piece), PieceType::None);

    Sweep(piece);
    ASSERT_TRUE(is_asking());
    Press(PartOf("MessageWindow", "panel/buttonsPanel/btnAccept"));
    Wait(3);
    EXPECT_EQ(TypeAt(piece), PieceType::None);
    EXPECT_FALSE(broom.IsOut() || board->BoardLogic()->IsLockedCell(piece));
}

TEST_F(BoardTools, TheBroomCanRemoveBedsAndPartsOfParcelsButNoHouses) {
    const auto free = board->BoardLogic()->EmptyCellsFinder()->FindNear(piece, 5);
    for (const auto& [type, at] :
         {std::pair(+PR_A4, free.at(0)), std::pair(+A5, free.at(1)), std::pair(+OB_PR_A, free.at(2)),
          std::pair(+HL1_A, free.at(3)), std::pair(+E1_AR, free.at(4))})
        board->ActionExecutor()->PerformAction(New<SpawnPieceAtAction>(type, at));
    CurrencyHelper::Grant({{"Energy", 20}, {"WorkerLimit", 1}, {"Worker", 1}});
    Wait(2);
    const auto& broom = *board->GetComponent<BroomComponent>();
    EXPECT_TRUE(broom.CanSweep(free[0]));
    EXPECT_FALSE(broom.CanSweep(free[1]));
    EXPECT_TRUE(broom.CanSweep(free[2])) << "fallow ground is nobody's treasure";
    EXPECT_TRUE(broom.CanSweep(free[3])) << "no more of them may come";
    EXPECT_TRUE(broom.CanSweep(free[4])) << "there are as many as islands that she has finished";
    ASSERT_TRUE(board->BoardLogic()->GetPieceAt(free[2])->GetComponent<WorkplaceLifeComponent>()->Work(false));
    EXPECT_FALSE(broom.CanSweep(free[2])) << "a builder digs there";
}

TEST_F(BoardTools, ANewPieceCanBeDroppedOnlyOnAFreeCell) {
    const auto free = board->BoardLogic()->EmptyCellsFinder()->FindNear(piece, 1).at(0);
    const int before = TypeAt(piece), all = Count(C2);
    const auto bring = [&](BoardPosition to) {
        ASSERT_TRUE(board->GetComponent<NewPieceComponent>()->Take(0, C2));
        Pull(ScreenPoint(*PartOf("MainWindow", "bottomButtonsCanvasGroups/orderBaseButton").Owner()->box), to);
    };
    const auto seen = [&] {
        return board->GetComponent<BoardRenderer>()->ViewRoot().AllBelow<PieceBoardElementView>().size();
    };
    const auto others = seen();
    std::size_t in_hand = 0;
    board->GetComponent<NewPieceComponent>()->OnBegin.Connect(Always{[&] { in_hand = seen() - others; }});
    bring(piece);
    EXPECT_EQ(in_hand, 1U);
    EXPECT_EQ(TypeAt(piece), before);
    bring(free);
    EXPECT_EQ(TypeAt(free), C2);
    EXPECT_EQ(Count(C2), all + 1);
}

TEST_F(BoardTools, TappingAFogMovesTheCameraUntilNoPanelHidesIt) {
    CurrencyHelper::Grant({{"Level", 20}, {"Mana", 1000}});
    Wait(5);
    Handle<Piece> fog;
    Handle<UIBoardView> question;
    for (const auto& [at, def] : GameData<FogsDataManager>()->VisibleFogPositions()) {
        const auto there = board->BoardLogic()->GetPieceAt(at.SetZ(BoardLayer::Piece));
        const auto asks = ViewDefinitionComponent::Of(*there).GetView<UIBoardView>(ViewType::Bubble);
        if (asks && asks->IsShow()) fog = there, question = asks;
    }
    ASSERT_TRUE(question);
    auto& camera = *board->BoardDef()->ViewCamera;
    const auto at = fog->CachedPosition();
    const Vec2 middle = board->BoardDef()->GetPiecePosition(at.X, at.Y).Flat();
    camera.SetPosition(middle + camera.ToWorld(Drawing::screen * 0.5) - camera.ToWorld({100, 540}));
    Wait(0.1);
    const auto is_in_the_way = [&] {
        const auto* hit = Touch::Hit(camera.ToScreen(question->GetViewTransform().InWorld({0.5F, 0.5F}).Flat()));
        return hit && hit->Owner()->GetAbove<UIBoardView>() == question.Get();
    };
    EXPECT_FALSE(is_in_the_way());
    fog->GetComponent<TouchReactionComponent>()->Touch(at);
    Wait(1.5);
    EXPECT_TRUE(camera.UncoveredArea().Has(camera.ToScreen(middle)));
    EXPECT_TRUE(is_in_the_way());
}

TEST_F(BoardTools, ABalloonSellsOneCopyOfAPieceAndThenDisappears) {
    const auto balloons = board->BoardLogic()->GetComponent<CloneBalloonsComponent>();
    const auto make = [&](int type, bool first) {
        board->Events().Raise(PieceMade{type, piece, first});
        Wait(5);
    };
    make(A4, true);
    EXPECT_TRUE(balloons->Balloons().empty()) << "it isn't worth a copy";
    const auto wonder = board->CreatePieceFromType(BM);
    const auto room = *board->BoardLogic()->EmptyCellsFinder()->Find2x2Area(piece);
    ASSERT_TRUE(board->BoardLogic()->AddPieceToBoard(room[0].X, room[0].Y, wonder));
    wonder->GetComponent<UpgradeablePieceComponent>()->AddPoints(100000, false);
    make(B9, true);
    EXPECT_TRUE(balloons->Balloons().empty()) << "its wonder needs no more";
    GameData<CodexDataManager>()->UnlockPiece(NPC_B, false);
    make(NPC_B3, true);
    EXPECT_TRUE(balloons->Balloons().empty()) << "its islander is awake";
    make(A7, true);
    make(A7, false);
    ASSERT_EQ(balloons->Balloons().size(), 1U);
    const auto balloon = balloons->Balloons()[0];
    const Vec2 at = balloon->At();
    Wait(1);
    EXPECT_GT((balloon->At() - at).Length(), 0.3F) << "it drifts";

    CurrencyHelper::Grant({{"Crystals", 500}});
    const CurrencyPair price = CloneOffer{A7, true}.Price();
    EXPECT_EQ(price.Amount, GetPieceDef(A7)->ClonePrice->Amount / 2);
    const int before = CurrencyHelper::Balance(Currency::Crystals), copies = Count(A7);
    ASSERT_TRUE(balloons->OnClick(*balloon));
    Wait(1);
    const Vec2 waits = balloon->At();
    UIService::Current()->OnBackButtonPress();
    Wait(0.6);
    EXPECT_LT((balloon->At() - waits).Length(), 0.3F) << "it waited for the answer";
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), before);
    ASSERT_TRUE(balloon->IsTouchable());

    balloons->OnClick(*balloon);
    Wait(1);
    Press(PartOf("CloneWindow", "panel/content/#ButtonBuy"));
    Wait(3);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Crystals), before - price.Amount);
    EXPECT_EQ(Count(A7), copies + 1);
    EXPECT_TRUE(balloons->Balloons().empty());
}

TEST_F(BoardTools, BalloonsMoveToWhereNoPanelHidesThem) {
    constexpr std::uint32_t kPanels = ~0xFFU;
    DeviceClock::Hold(kNoon);
    auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 20;
    OpenGame(profile);
    board = BoardService::Current()->FirstBoard();
    ComeToDay(9);  // Several events run then, and each has a button.
    for (int i = 0; i < 3; ++i, Wait(0.5)) DeviceClock::Step(TimeSpan::Of(1));
    // Waits, and closes the windows that events open by themselves.
    const auto wait = [](int seconds) {
        for (int i = 0; i < seconds; ++i, Wait(1))
            for (const auto& name : UIService::Current()->ShowedWindows())
                if (!UIWindowType::IsIgnore(name)) UIService::Current()->GetShowed(name)->CloseNow();
    };
    wait(20);
    const auto balloons = board->BoardLogic()->GetComponent<CloneBalloonsComponent>();
    auto& camera = dynamic_cast<BoardCamera&>(*board->BoardDef()->ViewCamera);
    for (const Vec2 screen : {Vec2{1280, 592}, {1280, 960}})
        for (const float zoom : {0.0F, 0.5F, 1.0F}) {
            Drawing::screen = screen;
            camera.ZoomTo(zoom, camera.ToWorld(screen * 0.5), 0.1, Ease::Linear);
            Wait(1);
            int covered = 0;
            for (const Vec2 part :
                 {Vec2{0.05F, 0.5F}, {0.2F, 0.06F}, {0.4F, 0.06F}, {0.9F, 0.08F}, {0.97F, 0.2F}, {0.4F, 0.97F}}) {
                covered += Touch::Hit(screen * part, kPanels) != nullptr;
                balloons->Launch(A7, false, camera.ToWorld(screen * part));
                wait(6);
                const auto balloon = balloons->Balloons().at(0);
                EXPECT_TRUE(Rect::Of({}, screen).Has(camera.ToScreen(balloon->At())));
                for (const Vec2 edge :
                     {Vec2{-1.5F, -0.4F}, {0, -0.7F}, {1.5F, -0.4F}, {-1.6F, 2}, {0, 2}, {1.6F, 2}, {0, 4}}) {
                    const auto* hides = Touch::Hit(camera.ToScreen(balloon->At() + edge), kPanels);
                    EXPECT_FALSE(hides) << hides->Owner()->name << " at " << edge.x << ", " << edge.y << "; screen of "
                                        << screen.y << ", zoom " << zoom << ", from " << part.x << ", " << part.y;
                }
                balloon->Vanish();
                Wait(1.5);
            }
            EXPECT_GE(covered, 5);
        }
    DeviceClock::Release();
}

TEST_F(BoardTools, BalloonsAreRestoredAfterAReload) {
    board->BoardLogic()->GetComponent<CloneBalloonsComponent>()->Launch(B7, true, {55, -9});
    ReloadScene("main");
    while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
    RunUntilOpen();
    const auto all = BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<CloneBalloonsComponent>();
    ASSERT_EQ(all->Balloons().size(), 1U);
    EXPECT_EQ(all->Balloons()[0]->Payload(), B7);
    EXPECT_TRUE(all->Balloons()[0]->IsSale() && all->Balloons()[0]->IsTouchable());
}
}  // namespace

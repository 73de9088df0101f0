// Tests what the hints for players point at, when they appear, and how fireflies react to taps.
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/camera_manipulator.h"
#include "board/first_board.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/workers.h"
#include "fields/fog_piece.h"
#include "fields/fogs_data_manager.h"
#include "merge/board_manipulator.h"
#include "pieces/touch_reaction.h"
#include "quests/task_kinds.h"
#include "render/piece_board_element_view.h"
#include "robot/hand.h"
#include "support/thumb.h"
#include "trade/orders.h"
#include "tutorial/hints/task_hints.h"
#include "tutorial/taught_island.h"
#include "ui/hint_line.h"
#include "views/open_question.h"
#include "views/view_definition.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/sky/fireflies.h"
#include "world/sky/firefly_view.h"

namespace {
using namespace PieceType;
struct HintsTest : TaughtIsland {};

std::shared_ptr<TaskEntity> Task(const std::string& kind, const std::string& more) {
    const auto text = "[{\"$type\":\"Task" + kind + "Entity, GameAssembly\",\"Id\":\"1\"" + more + "}]";
    return JsonStringDataMapper(text).LoadData<std::vector<std::shared_ptr<TaskEntity>>>()->front();
}
int Arrows() {
    int count = 0;
    for (const auto& [cell, piece] : HintsTest::Board().BoardLogic()->BoardEntities())
        count += static_cast<bool>(HintArrowView::Of(*piece));
    return count;
}
std::string About(const char* piece) { return std::string(",\"PieceUid\":\"") + piece + "\""; }
}  // namespace

TEST_F(HintsTest, TaskHintsPointAtTheMostUsefulPiece) {
    const BoardPosition a{20, 13, 1}, b{21, 13, 1}, c{22, 13, 1}, d{20, 15, 1}, e{22, 15, 1};
    const struct {
        const char *kind, *piece;
        Placed there;
        int found;
    } cases[] = {
        // The hint points at the lowest piece that can become an A4.
        {"CreatePiece", "A4", {{A3, {a}}, {A1, {b}}, {A5, {c}}, {B1, {d}}}, A1},
        {"CreatePiece", "A4", {{A4Fake, {a}}, {A1, {b}}, {A5Fake, {c}}}, A4Fake},  // The site only needs a builder.
        {"CreatePiece", "A4", {{A4, {a}}, {A5, {c}}, {OB1_B, {d}}, {OB1_A, {e}}}, OB1_A},
        {"CreatePiece", "A6", {{A1, {a}}, {A3, {b, c, d}}, {A4, {e}}}, A3},  // Three A3 can be merged.
        {"CreatePiece", "A6", {{A1, {a, b, c}}, {A4Fake, {d}}}, A4Fake},
        {"CreatePiece", "A4", {{A1, {a}}, {OB1_A, {b}}}, OB1_A},  // One A1 can't be merged.
        {"CreatePiece", "NPC_B", {{NPC_A, {a}}, {CH_NPC, {b}}}, CH_NPC},
        {"CreatePiece", "NPC_B", {{NPC_B1, {a}}, {NPC_B2, {b, c, d}}}, NPC_B2},
        // For portraits, the highest tree.
        {"CreatePiece", "NPC_B", {{NPC_B1, {a}}, {OB1_A, {b}}, {OB3_A, {d}}}, OB3_A},
        {"CreatePiece", "NPC_B", {{NPC_B1, {a}}, {OB3_A, {b}}, {CH1_A, {d}}}, CH1_A},
        {"CreatePiece", "PR_C4", {{PR_C1, {a}}, {SK1_PR, {d}}}, SK1_PR},
        {"CreatePiece", "PR_C5", {{PR_C1, {a, b, c}}, {PR_C4, {d}}}, PR_C4},
        {"KillTree", "OB1_B", {{OB1_A, {a}}, {OB1_B, {b}}}, OB1_B},
        {"OpenChest", "", {{A1, {a, b, c}}, {CH1_A, {d}}}, CH1_A},
        // CH1_A is locked by the raccoon, Enemy1.
        {"OpenChest", "", {{Enemy1, {a}}, {CH1_A, {b}}, {CH1_TR, {d}}}, CH1_TR},
        {"Match", "", {{A1, {a, b}}, {PR_C1, {c, d, e}}}, PR_C1},  // Two A1 are not enough.
        {"Match", "", {{A8, {a, b, c}}, {CH1_A, {d}}}, CH1_A},     // Three A8 can't be merged.
        {"KillField", "", {{PR_C4, {a}}, {OB_PR_C, {b}}, {OB1_A, {d}}}, OB_PR_C},
        // Without a fallow bed, the hint points at a bed that will lie fallow later.
        {"KillField", "", {{PR_C4, {a}}, {OB1_A, {d}}}, PR_C4},
        {"UseWorker", "", {{A3, {a}}, {A4Fake, {b}}, {OB1_A, {c}}}, A4Fake},
        {"CollectIngredient", "PR_C5", {{PR_C1, {a}}, {PR_A5, {b}}, {PR_C4, {d}}}, PR_C4},
        {"CollectIngredient", "PR_C5", {{PR_C1, {a, b}}, {SK1_PR, {d}}}, SK1_PR},
        {"CollectIngredient", "PR_C5", {{PR_C1, {a, b, c}}, {SK1_PR, {d}}}, PR_C1},
        {"CollectIngredient", "", {{PR_C1, {a, b, c}}, {SK1_PR, {d}}}, PR_C1},
    };
    for (const auto& [kind, piece, there, found] : cases) {
        SCOPED_TRACE(std::string(kind) + " " + piece);
        Open({"Fog 1_1"}, there);
        Task(kind, *piece ? About(piece) : "")->Hint();
        const auto pointed = PointedAt();
        ASSERT_TRUE(pointed);
        EXPECT_EQ(pointed->PieceType(), found);
    }
}

TEST_F(HintsTest, TaskHintsPointAtASiteThatStillNeedsABuilder) {
    const BoardPosition crumb{20, 13, 1}, built{20, 15, 1}, waits{22, 15, 1};
    Open({"Fog 1_1"}, {{A1, {crumb, {21, 13, 1}, {22, 13, 1}}}, {A4Fake, {built, waits}}});
    LessonIsland::Build(built);
    const auto found = [](const char* piece, const char* kind = "CreatePiece") {
        if (const auto before = PointedAt()) HintArrowView::RemoveFrom(*before);
        Task(kind, About(piece))->Hint();
        return PointedAt() ? PointedAt()->CachedPosition() : BoardPosition::Default;
    };
    for (int i = 0; i < 5; ++i) {  // The hint chooses among several pieces at random.
        EXPECT_EQ(found("A4"), waits);
        EXPECT_EQ(found("A6"), waits);
        EXPECT_EQ(found("A4", "UseWorker"), waits);
    }
    CurrencyHelper::Spend({"Worker", CurrencyHelper::Balance("Worker")});
    EXPECT_EQ(found("A4"), waits) << "it lacks nothing else";
    EXPECT_EQ(At(found("A6"))->PieceType(), A1) << "these can be merged meanwhile";
}

TEST_F(HintsTest, TaskHintsPointAtABusySiteIfNothingElseIsLeft) {
    const BoardPosition site{20, 13, 1};
    Open({}, {});
    std::vector<std::string> fogs;
    for (const auto& [center, fog] : GameData<FogsDataManager>()->VisibleFogPositions()) fogs.push_back(fog->Uid);
    Open(fogs, {{A4Fake, {site}}});
    LessonIsland::Build(site);
    Task("UseWorker", "")->Hint();
    EXPECT_EQ(PointedAt(), At(site));
}

TEST_F(HintsTest, TaskHintsIgnorePiecesOnAnIslandUntilItIsBought) {
    const BoardPosition chest{20, 13, 1};
    Open({"Fog 1_1"}, {{CH1_A, {chest}}});
    const auto islands = Board().GetComponent<IslandsForSale>();
    islands->SpawnPieces(0);
    Pass(3);
    const auto& logic = *Board().BoardLogic();
    const auto for_sale = logic.PositionsCache()->GetPiecePositionsByType(CH_NPC);
    ASSERT_FALSE(for_sale.empty());
    EXPECT_TRUE(logic.PositionsCache()->GetUnlockedPiecePositionsByType(CH_NPC).empty());
    Task("OpenChest", About("CH_NPC"))->Hint();
    EXPECT_FALSE(PointedAt());
    islands->Open(0);
    Pass(3);
    EXPECT_EQ(logic.PositionsCache()->GetUnlockedPiecePositionsByType(CH_NPC), for_sale);
    Task("OpenChest", About("CH_NPC"))->Hint();
    ASSERT_TRUE(PointedAt());
    EXPECT_EQ(PointedAt()->PieceType(), CH_NPC);
}

TEST_F(HintsTest, AnArrowFollowsItsPieceUntilThePlayerTapsIt) {
    Open({}, {{A1, {{20, 13, 1}, {22, 13, 1}}}});
    const auto piece = At({20, 13, 1});
    const auto arrow = HintArrowView::Over(*piece, {.loop = true});
    EXPECT_EQ(HintArrowView::Over(*piece), arrow);
    Pass(6);
    const auto before = arrow->Owner()->Position().x;
    Board().BoardLogic()->MovePieceFromTo({20, 13, 1}, {20, 15, 1});
    Pass(0.1);
    EXPECT_GT(arrow->Owner()->Position().x, before);
    piece->ActorView()->OnTap({20, 15, 1}, {});
    EXPECT_FALSE(HintArrowView::Of(*piece));
    Pass(1);
    EXPECT_FALSE(arrow);

    const auto other = HintArrowView::Over(*At({22, 13, 1}), {.loop = true});
    Board().BoardLogic()->RemovePieceAt({22, 13, 1});
    Pass(1);
    EXPECT_FALSE(other);
}

TEST_F(HintsTest, ArrowsAreEquallyHighAboveRipeBedsMarkedAndOtherPieces) {
    const BoardPosition bed{20, 13, 1}, crumb{22, 13, 1}, marked{24, 13, 1};
    Open({"Fog 1_1"}, {{PR_C4, {bed}}, {A1, {crumb, marked}}});
    ViewDefinitionComponent::Of(*At(marked)).AddView(ViewType::WarningWorkshop)->Change(true);
    Pass(1);
    const auto height = [](BoardPosition cell) {
        const auto arrow = HintArrowView::Over(*At(cell), {.loop = true});
        Pass(1);
        return arrow->Owner()->Position().y - At(cell)->ActorView()->Owner()->Position().y;
    };
    EXPECT_NEAR(height(bed), height(crumb), 0.01);
    EXPECT_NEAR(height(marked), height(crumb), 0.01);
}

TEST_F(HintsTest, ArrowsAppearByThemselvesOnlyWhenThePlayerHesitates) {
    const BoardPosition site{20, 15, 1};
    Open({"Fog 1_1"}, {{PR_A4, {{20, 13, 1}}}, {CH_Free, {{22, 13, 1}}}, {A4Fake, {site}}});
    const auto touch = [] {
        Thumb::Down(0, {5, 5});
        Pass(0.1);
        Thumb::Up(0, {5, 5});
    };
    Board().Events().Raise(TryUnlockItem{PR_A4});
    Board().Events().Raise(TryUnlockItem{CH_Free});
    for (int i = 0; i < 10; ++i) {
        touch();
        Pass(2);
        EXPECT_EQ(Arrows(), 0) << "she is busy";
    }
    Pass(2);
    ASSERT_TRUE(PointedAt());
    EXPECT_EQ(PointedAt()->PieceType(), PR_A4);
    EXPECT_EQ(Arrows(), 1) << "one at a time";
    touch();
    EXPECT_EQ(Arrows(), 0) << "she goes on";
    At(site)->GetComponent<TouchReactionComponent>()->Touch(site);
    Pass(10);
    EXPECT_EQ(Arrows(), 0) << "she reads what it costs to build";
    Board().Events().Raise(ClosePieceUI{});
    Pass(1);
    ASSERT_TRUE(PointedAt());
    EXPECT_EQ(PointedAt()->PieceType(), CH_Free);
    Pass(60);
    EXPECT_EQ(Arrows(), 0) << "it doesn't nag";
}

TEST_F(HintsTest, TheCameraMovesToTheNextFogWhenThePlayerCanFirstPayForIt) {
    const BoardPosition site{20, 13, 1};
    Open({"Fog 1_1"}, {{A4Fake, {site}}});
    Pass(5);
    const auto fogs = GameData<FogsDataManager>();
    const auto next = fogs->GetNextFog();
    const auto& definition = *Board().BoardDef();
    const auto camera = definition.ViewCamera;
    const Vec2 fog = definition.GetSectorCenterWorldPosition(next->GetCenter().X, next->GetCenter().Y).Flat();
    const Vec2 away = definition.GetPiecePosition(site.X, site.Y).Flat() * 2 - fog;
    const auto is_led = [&] { return camera->UncoveredArea().Has(camera->ToScreen(fog)); };
    const auto earn = [&](int lamplight) {
        CurrencyHelper::Grant({{Currency::Mana, lamplight}});
        Pass(5);
    };
    camera->SetPosition(away);
    Pass(1);
    ASSERT_FALSE(is_led());
    earn(next->Price.Amount - 1 - CurrencyHelper::Balance(Currency::Mana));
    EXPECT_FALSE(is_led()) << "it isn't enough";
    At(site)->GetComponent<TouchReactionComponent>()->Touch(site);
    Pass(0.5);
    ASSERT_TRUE(BoardPart<OpenQuestion>()->IsThere());
    earn(1);
    EXPECT_FALSE(is_led()) << "she is asked whether to build";
    Board().Events().Raise(ClosePieceUI{});
    Pass(5);
    EXPECT_TRUE(is_led());
    camera->SetPosition(away);
    earn(1);
    EXPECT_FALSE(is_led()) << "she knows";
}

TEST_F(HintsTest, MissingLamplightShowsAMessageIfNoHintCanBeGiven) {
    Open({"Fog 1_1"}, {});
    const auto says = [] {
        Board().Events().Raise(LamplightMissing{4});
        Pass(1);
        return UIService::Current()->IsShown("MessageWindow");
    };
    EXPECT_FALSE(says()) << "the button of orders is shown";
    GameData<OrdersDataManager>()->Locker()->Lock(Board());
    EXPECT_TRUE(says());
}

TEST_F(HintsTest, IfAllBuildersAreStillUnderAFogAnArrowPointsAtIt) {
    const BoardPosition tree{20, 13, 1};
    const auto says = [&](const char* cleared) {
        Open({cleared}, {{OB1_A, {tree}}});
        CurrencyHelper::Spend({"Worker", CurrencyHelper::Balance("Worker")});
        EXPECT_FALSE(Board().GetComponent<WorkersComponent>()->Get(tree, nullptr));
        std::vector<std::string> lines;
        const auto window = UIService::Current()->GetShowed("MessageSetWindow");
        for (const auto* line : window->Owner()->Parent()->Parent()->AllBelow<Label>()) lines.push_back(line->Text());
        Pass(3);
        return lines;
    };
    const auto text = [](const char* key) { return std::vector{LocalizationService::Get(key)}; };
    const auto awake = says("Fog 1_1");
    EXPECT_EQ(awake, text("message.error.workerBusy"));
    EXPECT_FALSE(HintArrowView::Latest()) << "they have left it";

    const auto asleep = says("Fog 2_1");
    EXPECT_EQ(asleep, text("message.error.workerAsleep"));
    ASSERT_TRUE(HintArrowView::Latest());
    const auto fog = *GameData<FogsDataManager>()->GetFogPositionByUid("Fog 1_1");
    const Vec2 middle = Board().BoardDef()->GetSectorCenterWorldPosition(fog.X, fog.Y).Flat();
    EXPECT_LT((HintArrowView::Latest()->Owner()->WorldPosition().Flat() - middle).Length(), 2);
}

TEST_F(HintsTest, HintLinesNextToATouchDontCoverThePanels) {
    Open({"Fog 1_1"}, {});
    const Rect free = Board().BoardDef()->ViewCamera->UncoveredArea();
    ASSERT_GT(free.left, 0);
    for (const float x : {free.left, free.right}) {
        Thumb::Down(0, {x, 500});
        Thumb::Up(0);
        HintLine::AddError("Three make one <sprite name=Coins>");
        Pass(0.1);
        const auto window = UIService::Current()->GetShowed("MessageSetWindow");
        const auto& plate = *window->Owner()->Parent()->Parent()->GetBelow<Label>()->Owner()->Parent();
        const auto* eye = Touch::CameraOf(plate);
        EXPECT_GT(eye->ToScreen(plate.box->InWorld({0, 0}).Flat()).x, free.left);
        EXPECT_LT(eye->ToScreen(plate.box->InWorld({1, 0}).Flat()).x, free.right);
    }
}

TEST_F(HintsTest, ArrowsPointAtTopPiecesOfAChainOnlyIfAPlinthNeedsThem) {
    const auto seconds = [](const Placed& there) {
        Open({"Fog 1_1", "Fog 2_1"}, there);
        for (int i = 0; i < 20; ++i, Pass(1))
            if (Arrows() > 0) return i;
        return -1;
    };
    EXPECT_EQ(seconds({{A8, {{20, 15, 1}, {22, 13, 1}}}}), -1) << "there is no plinth";
    EXPECT_GE(seconds({{A8, {{20, 15, 1}, {22, 13, 1}}}, {AMFake, {{23, 15, 1}}}}), 2);
    EXPECT_EQ(Arrows(), 1);
}

TEST_F(HintsTest, TheFireflyTaskPointsAtAFireflyOrSaysWhyThereIsNone) {
    Open({"Fog 1_1"}, {});
    CurrencyHelper::Grant({{"Firefly", 3}});  // The player has caught fireflies before.
    auto& fireflies = *Board().BoardLogic()->GetComponent<FireflyLogicComponent>();
    auto& camera = *Board().BoardDef()->ViewCamera;
    const auto task = Task("CollectFirefly", "");
    const auto lines = [] {
        return UIService::Current()->GetShowed("MessageSetWindow")->Owner()->Parent()->Parent()->AllBelow<Label>();
    };
    task->Hint();
    EXPECT_EQ(lines().size(), 1U);
    Pass(6);

    fireflies.SendWave();
    const auto first = fireflies.Flying().front();
    const Vec2 there = Board().BoardDef()->GetPiecePosition(20, 13).Flat();
    first->Stop();
    first->Owner()->SetPosition({there.x, there.y, first->Owner()->Position().z});
    first->GoOn();
    camera.SetPosition(there + Vec2{20, -8});
    task->Hint();
    EXPECT_TRUE(lines().empty());
    Pass(3);
    const auto has_arrow = [](auto& view) { return view->Owner()->Find("arrow")->IsActive(); };
    EXPECT_TRUE(has_arrow(first));
    EXPECT_TRUE(camera.UncoveredArea().Has(camera.ToScreen(first->At())));
    fireflies.OnClick(*first);
    EXPECT_TRUE(std::ranges::none_of(fireflies.Flying(), has_arrow));
}

TEST_F(HintsTest, FirefliesComeSoonAfterALongOpenWindowIsClosed) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    Open({"Fog 1_1"}, {});
    const auto wait = [](double minutes) {
        for (; minutes > 0; minutes -= 1) {
            DeviceClock::Step(TimeSpan::Of(60));
            Pass(0.1);
        }
    };
    UIService::Current()->ShowWindow("ConfirmationWindow");
    wait(30);
    UIService::Current()->CloseWindow("ConfirmationWindow");
    Pass(1);
    wait(3);
    EXPECT_FALSE(Board().BoardLogic()->GetComponent<FireflyLogicComponent>()->Flying().empty());
    DeviceClock::Release();
}

TEST_F(HintsTest, FirefliesReactToTapsButLetDragsMoveThePieceBelow) {
    const BoardPosition from{20, 13, 1}, to{22, 14, 1};
    Open({"Fog 1_1"}, {{A1, {from}}});
    auto& fireflies = *Board().BoardLogic()->GetComponent<FireflyLogicComponent>();
    const auto above = Board().BoardDef()->GetPiecePosition(from.X, from.Y).Flat();
    const auto firefly = fireflies.CreateStatic(above, {"Coins", 7});
    Pass(1);
    const auto hand = New<ScreenHand>();
    hand->Drag(from, to, 5);
    Pass(1);
    ASSERT_TRUE(At(to));
    EXPECT_EQ(At(to)->PieceType(), A1);
    EXPECT_EQ(firefly->Home(), above);

    auto& lessons = *Board().GetComponent<TutorialLogicComponent>();
    lessons.LockAll();
    hand->Tap(from);
    EXPECT_EQ(fireflies.Resting().size(), 1U) << "a lesson needs the finger";
    lessons.UnlockAll();
    const int before = CurrencyHelper::Balance("Coins");
    hand->Tap(from);
    EXPECT_EQ(CurrencyHelper::Balance("Coins"), before + 7);
}

TEST_F(HintsTest, ADraggedFireflyFliesOnIfALessonBegins) {
    Open({"Fog 1_1"}, {});
    auto& fireflies = *Board().BoardLogic()->GetComponent<FireflyLogicComponent>();
    const auto& definition = *Board().BoardDef();
    const auto at = definition.GetPiecePosition(21, 13);
    fireflies.SendWave();
    const auto firefly = fireflies.Flying().front();
    definition.ViewCamera->SetPosition(at.Flat());
    firefly->Owner()->SetPosition({at.x, at.y, firefly->Owner()->Position().z});
    Pass(0.05);
    const Vec2 finger = definition.ViewCamera->ToScreen(firefly->Owner()->Position());
    Thumb::Down(0, finger);
    for (const float way : {100.0F, 200.0F}) {
        Pass(0.05);
        Thumb::Move(0, finger + Vec2{way, 0});
    }
    Pass(0.05);
    EXPECT_GT(firefly->At().x, at.x + 1);
    Board().GetComponent<TutorialLogicComponent>()->LockAll();
    Thumb::Up(0, finger + Vec2{200, 0});
    Pass(0.1);
    const Vec2 dropped = firefly->At();
    Pass(2);
    EXPECT_GT(firefly->At().x, dropped.x + 0.1F);
}

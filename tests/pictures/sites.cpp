// Moments for screenshots: pieces at work, such as building sites, beds, trees, mines and wonders.
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/event_games.h"
#include "core/lessons.h"
#include "economy/ads.h"
#include "economy/currency_helper.h"
#include "engine/app/moment.h"
#include "engine/ui/controls.h"
#include "engine/ui/touch.h"
#include "merge/basic_actions.h"
#include "merge/broom.h"
#include "merge/merge_rule.h"
#include "pieces/match_action_builder.h"
#include "pieces/touch_reaction.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "support/opened_game.h"
#include "trade/customer.h"
#include "trade/flights.h"
#include "ui/ui_manager.h"
#include "world/buildings/building.h"
#include "world/buildings/helper.h"
#include "world/garden/bed.h"
#include "world/garden/obstacles.h"
#include "world/garden/retirement.h"
#include "world/mines/mine.h"
#include "world/sky/air_ship_view.h"
#include "world/sky/air_ships.h"
#include "world/sky/clone_balloon_view.h"
#include "world/sky/clone_balloons.h"
#include "world/wonders/making_life.h"
#include "world/wonders/upgradeable.h"
#include "world/wonders/wonder.h"

namespace {
Handle<Piece> Put(int type, BoardPosition at) {
    const auto board = BoardService::Current()->FirstBoard();
    const int side = PieceType::Is(type, PieceTypeFilter::Multicellular) ? 2 : 1;
    for (const auto& cell : BoardPosition::GetRect(at, side, side))
        if (board->BoardLogic()->GetPieceAt(cell)) {
            board->BoardLogic()->RemovePieceAt(cell);
            board->GetComponent<BoardRenderer>()->RemoveElementAt(cell, true);
        }
    board->ActionExecutor()->AddAction(New<CreatePieceAtAction>(type, at));
    Moment::Frames(40);
    return board->BoardLogic()->GetPieceAt(at);
}
void Tap(const Handle<Piece>& piece) { piece->GetComponent<TouchReactionComponent>()->Touch(piece->CachedPosition()); }

// Four building sites: one asks for a builder, one is being built, one hasn't been started, and one is nearly finished.
const Moment building("building", [] {
    OpenGame();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"Worker", 2}});
    const auto site = Put(PieceType::A5Fake, {20, 15, 1}), other = Put(PieceType::A7Fake, {22, 17, 1});
    const auto quick = Put(PieceType::A4Fake, {24, 14, 1});
    Put(PieceType::A6Fake, {18, 17, 1});
    other->GetComponent<PieceStateComponent>()->Work();
    quick->GetComponent<PieceStateComponent>()->Work();
    Tap(site);
    Moment::Frames(100);
});
// Three red-caps: one shows how much time it has left, one has used a part of its time, and one is dragged to a
// building site.
const Moment helpers("helpers", [] {
    Moment::Show("main");
    const auto asked = Put(PieceType::Boost_WR, {17, 15, 1}), spent = Put(PieceType::Boost_WR, {22, 15, 1});
    const auto site = Put(PieceType::A7Fake, {24, 17, 1});
    spent->GetComponent<BaseWorkerPieceBoardObserver>()->Use(site->CachedPosition(), false);
    Moment::Frames(200);
    for (const int x : {18, 20}) Put(PieceType::A7Fake, {x, 16, 1});
    const auto brought = Put(PieceType::Boost_WR, {19, 15, 1});
    brought->ActorView()->OnDragStart(brought->CachedPosition(), {});
    Tap(asked);
    Moment::Frames(60);
});
// No builder is free, so the bubble of the building site offers the red-cap.
const Moment helper_asked("helpers-asked", [] {
    Moment::Show("main");
    CurrencyHelper::Spend({"Worker", 1});
    Put(PieceType::Boost_WR, {17, 15, 1});
    Put(PieceType::A7Fake, {18, 16, 1});
    Moment::Frames(60);
});
const Moment built("built", [] {  // The new building appears, with the animation of a merge.
    OpenGame();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"Worker", 2}});
    const auto site = Put(PieceType::A5Fake, {20, 15, 1});
    site->GetComponent<PieceStateComponent>()->Work();
    site->GetComponent<PieceStateComponent>()->Timer()->Complete();
    Moment::Frames(30);
});
const Moment skipping("skipping", [] {
    OpenGame();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"Worker", 2}});
    const auto site = Put(PieceType::A7Fake, {20, 15, 1});
    site->GetComponent<PieceStateComponent>()->Work();
    Moment::Frames(30);
    Tap(site);
    Moment::Frames(100);
});
struct VideoAds : IAds {
    bool IsAvailable(std::string_view) override { return true; }
    void Play(std::string_view, Later<>, Later<>) override {}
};
void OfferVideoAd() {
    Moment::Show("main");
    AdsService::SetManager(New<VideoAds>());
    CurrencyHelper::Grant({{"Worker", 2}});
    Put(PieceType::A8Fake, {20, 12, 1})->GetComponent<PieceStateComponent>()->Work();
    Moment::Frames(100);
}
const Moment film("film-offered", OfferVideoAd);
const Moment skip_by_film("skipping-by-film", [] {
    OfferVideoAd();
    Tap(BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt({20, 12, 1}));
    Moment::Frames(60);
});
void BeginBoosts() {  // Starts all short events at once, while the player looks at the board.
    CurrencyHelper::Grant({{"Coins", 2000}});
    const auto events = EventGamesService::Current();
    events->Rules = {0.5F, 0.4F, 0.5F, 12};
    events->OnRulesChanged();
    for (int i = 0; i < 2; ++i) {
        DeviceClock::Step(TimeSpan::Of(1));
        Moment::Frames(12);
    }
}
// Short events change the time left of a building, the open bubble of a site, and the time until the next energy.
const Moment boosts("event-boosts", [] {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    Moment::Show("main");
    CurrencyHelper::Grant({{"Worker", 2}});
    CurrencyHelper::Spend({"Energy", 20});
    Put(PieceType::A7Fake, {20, 12, 1})->GetComponent<PieceStateComponent>()->Work();
    Put(PieceType::A8Fake, {23, 14, 1});
    BeginBoosts();
});
const Moment bed_in_boost("event-boosts-bed", [] {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    Moment::Show("harvest");
    BeginBoosts();
});
const Moment skip_for_coins("skipping-for-coins", [] {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    Moment::Show("skipping");
    BeginBoosts();
});
const Moment harvest("harvest", [] {
    OpenGame();
    Moment::Frames(60);
    Put(PieceType::PR_A4, {20, 15, 1});
    const auto resting = Put(PieceType::PR_C4, {22, 17, 1});
    Tap(resting);
    Moment::Frames(100);
    Tap(resting);
    Moment::Frames(40);
});
// At the same time, fruit flies to the kitchen, an islander hands out a dish, and the player opens another dish.
const Moment kitchen("kitchen", [] {
    Moment::Show("main");
    std::vector<Handle<Piece>> fruit;
    for (const int x : {23, 24, 25}) fruit.push_back(Put(PieceType::PR_C5, {x, 15, 1}));
    const auto dish = Put(PieceType::RC_H, {20, 15, 1}),
               cook = Handle(CustomerComponent::Of(PieceType::NPC_C)->ContextPiece());
    Tap(cook);
    Tap(dish);
    Moment::Frames(16);
    for (const auto& one : fruit) {
        Tap(one);
        Moment::Frames(8);
    }
    Moment::Frames(10);
});
// The player completes an islander's portrait. Other parts of the portrait turn into coins.
const Moment wakes("islander-wakes", [] {
    Moment::Show("main");
    const Cells parts{{20, 13, 1}, {21, 13, 1}, {22, 13, 1}};
    for (const auto& part : parts) Put(PieceType::NPC_D7, part);
    Put(PieceType::NPC_D2, {23, 15, 1});
    const auto board = BoardService::Current()->FirstBoard();
    board->ActionExecutor()->AddAction(board->BoardLogic()->GetComponent<MatchActionBuilderComponent>()->GetMatchAction(
        parts, PieceType::NPC_D7, parts[1]));
    Moment::Frames(72);
});
// Three mines: one is being worked, one has caved in and asks for a builder, and one is locked.
const Moment mines("mines", [] {
    OpenGame();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"Worker", 2}, {"Coins", 500}});
    Put(PieceType::MN_A2Fake, {24, 13, 1});
    Put(PieceType::MN_C, {18, 17, 1});
    const auto mine = Put(PieceType::MN_A1, {21, 15, 1});
    mine->GetComponent<WorkplaceLifeComponent>()->Work(false);
    Moment::Frames(20);
});
const Moment chest("chest", [] {
    OpenGame();
    Moment::Frames(60);
    Tap(Put(PieceType::CH2_A, {20, 15, 1}));
    Moment::Frames(60);
});
// This chest can give more kinds of pieces than the window has room for.
const Moment rich_chest("chest-of-portraits", [] {
    Moment::Show("main");
    Tap(Put(PieceType::CH_NPC, {20, 12, 1}));
    Moment::Frames(60);
});
const Moment locked_mine("locked-mine", [] {
    OpenGame();
    Moment::Frames(60);
    Tap(Put(PieceType::MN_C, {20, 15, 1}));
    Moment::Frames(60);
});
const Moment airship("airship", [] {
    OpenGame();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"A4", 1}, {"CH1_A", 1}, {"Boost_CR1", 2}});
    Moment::Frames(200);
});
const Moment freight("airship-with-plinth", [] {
    OpenGame();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"AMFake", 1}});
    Moment::Frames(200);
});
// An arrow points at the air ship, as the player is looking for a piece in it.
const Moment pointed("airship-pointed", [] {
    Moment::Show("airship");
    const auto ships = BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<AirShipLogicComponent>();
    ships->FindWithPayload(PieceType::A4)->ShowArrow();
    Moment::Frames(100);
});
const Moment unloads("airship-unloads", [] {
    Moment::Show("airship");
    const auto ships = BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<AirShipLogicComponent>();
    ships->OnClick(*ships->FindWithPayload(PieceType::A4));
    Moment::Frames(8);
});
const Moment money("money", [] {
    OpenGame();
    Moment::Frames(60);
    Put(PieceType::Soft3, {19, 13, 1}), Put(PieceType::Hard3, {20, 14, 1}), Put(PieceType::Mana2, {21, 13, 1});
    Put(PieceType::Infinity1, {21, 16, 1}), Put(PieceType::Worker1, {23, 14, 1});
    Moment::Frames(60);
    Tap(BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt({19, 13, 1}));
    Moment::Frames(30);
});
// Three trees: one has a finished step, one is being worked, and one asks for its first step.
const Moment trees("trees", [] {
    OpenGame();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"Worker", 2}});
    const auto resting = Put(PieceType::OB4_A, {25, 13, 1}), fresh = Put(PieceType::OB3_A, {20, 15, 1});
    const auto working = Put(PieceType::OB9_A, {22, 18, 1});
    resting->GetComponent<WorkplaceLifeComponent>()->Work(false);
    Moment::Frames(180);
    Tap(resting);
    Moment::Frames(120);
    working->GetComponent<WorkplaceLifeComponent>()->Work(false);
    Tap(fresh);
    Moment::Frames(40);
});
// Only the last step of the tree is left. It takes longer than the others.
const Moment last_step("tree-last-step", [] {
    Moment::Show("main");
    const auto tree = Put(PieceType::OB9_A, {29, 10, 1});
    const auto life = tree->GetComponent<WorkplaceLifeComponent>();
    life->CompleteSteps(life->HP - 1);
    Tap(tree);
    Moment::Frames(60);
});
// A big tree falls and leaves its stump. A young tree disappears completely.
const Moment felled("tree-falls", [] {
    OpenGame();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"Worker", 2}});
    const auto tree = Put(PieceType::OB6_A, {20, 15, 1}), young = Put(PieceType::OB2_A, {22, 17, 1});
    for (const auto& one : {tree, young}) {
        const auto life = one->GetComponent<WorkplaceLifeComponent>();
        life->CompleteSteps(life->HP - (one == tree ? 2 : 1));
        life->Work(false);
    }
    young->GetComponent<WorkplaceLifeComponent>()->TimerWork->Complete();
    Moment::Frames(40);
    Tap(young);
    Moment::Frames(20);
    tree->GetComponent<WorkplaceLifeComponent>()->TimerWork->Complete();
    Moment::Frames(5);
});
const Moment opened("chest-opens", [] {
    OpenGame();
    Moment::Frames(60);
    Put(PieceType::CH3_A, {20, 15, 1})->GetComponent<RewardsStoreComponent>()->Drop(false);
    Moment::Frames(10);
});
const Moment unchained("mine-unchained", [] {  // The wonder that the mine needs has been built.
    OpenGame();
    Moment::Frames(60);
    Put(PieceType::MN_C, {20, 15, 1});
    Put(PieceType::Parse(GameData<PiecesMineDataManager>()->GetMine(PieceType::MN_C1)->LockedByMonument), {24, 15, 1});
    Moment::Frames(30);
});
const Moment monument("monument", [] {  // A wonder, and a plinth with two of its four houses.
    OpenGame();
    Moment::Frames(60);
    const auto board = BoardService::Current()->FirstBoard();
    for (const auto& at : BoardPosition::GetRect({19, 14, 1}, 6, 4))
        if (board->BoardLogic()->RemovePieceAt(at)) board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
    const auto wonder = Put(PieceType::AM, {22, 15, 1}), plinth = Put(PieceType::AMFake, {19, 15, 1});
    plinth->GetComponent<UpgradeablePieceComponent>()->AddPoints(2, true);
    wonder->GetComponent<UpgradeablePieceComponent>()->AddPoints(3000, true);
    Tap(wonder);
    Moment::Frames(90);
});

// Drags the broom from its button on the main screen to this cell.
void PullBroom(BoardPosition onto) {
    Moment::Show("main");
    const auto main = UIService::Current()->GetShowed("MainWindow");
    const Vec2 from = ScreenPoint(*main->Owner()->Find("bottomButtonsCanvasGroups/removeCanvasGroup")->box);
    const Vec2 to = BoardService::Current()->FirstBoard()->BoardDef()->GetScreenPosition(onto.X, onto.Y);
    Touch::Down(0, from);
    for (int step = 1; step <= 10; ++step) {
        Touch::Move(0, from + (to - from) * (step / 10.0));
        Moment::Frames(1);
    }
    Moment::Frames(30);
}
const Moment broom("broom", [] { PullBroom({19, 14, 1}); });
const Moment broom_refused("broom-refused", [] { PullBroom({20, 12, 1}); });
const Moment broom_asks("broom-asks", [] {
    PullBroom({19, 14, 1});
    Touch::Up(0, Touch::Find(0)->at);
    Moment::Frames(60);
});
const Moment broom_hint("broom-hint", [] {
    Moment::Show("main");
    BoardService::Current()->FirstBoard()->GetComponent<BroomComponent>()->Explain();
    Moment::Frames(60);
});
void RaiseBalloon() {
    Moment::Show("main");
    BoardService::Current()->FirstBoard()->Events().Raise(PieceMade{PieceType::A7, {20, 9, 1}, true});
    Moment::Frames(300);
}
const Moment clone_balloon("clone-balloon", [] { RaiseBalloon(); });
const Moment clone_window("clone-window", [] {
    RaiseBalloon();
    const auto balloons = BoardService::Current()->FirstBoard()->BoardLogic()->GetComponent<CloneBalloonsComponent>();
    balloons->OnClick(*balloons->Balloons().at(0));
    Moment::Frames(60);
});
const Moment wonder_help("wonder-help", [] {
    Moment::Show("main");
    UIService::Current()->ShowWindow(HelpMonument{PieceType::CM});
    Moment::Frames(60);
});
const Moment wonder_growth("wonder-growth", [] {
    Moment::Show("main");
    const auto wonder = Put(PieceType::AM, {22, 12, 1});
    wonder->GetComponent<UpgradeablePieceComponent>()->AddPoints(6000, true);
    wonder->GetComponent<MakingLifeComponent>()->TimerCooldown->Delay = 7200;
    wonder->GetComponent<MakingLifeComponent>()->TimerCooldown->Start();
    Tap(wonder);
    Moment::Frames(60);
});
const Moment wonder_growth_explained("wonder-growth-explained", [] {
    Moment::Show("wonder-growth");
    UIService::Current()->GetShowed(UpgradeMonument::kWindow)->Owner()->Find("#ButtonHelp")->Get<Button>()->OnClick(0);
    Moment::Frames(90);
});
const Moment crystal("crystal", [] {
    Moment::Show("main");
    for (const int x : {22, 23}) Put(PieceType::A4, {x, 14, 1});
    const auto orb = BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt({24, 15, 1});
    orb->ActorView()->OnDragStart(orb->CachedPosition(), {});
    Moment::Frames(40);
});
// The player taps a bed before the lesson about it.
const Moment too_early("harvest-too-early", [] {
    struct Story : ITutorialProgress {
        bool IsCompeted(int) const override { return false; }
        bool IsStarted(int) const override { return false; }
    };
    Moment::Show("main");
    TutorialProgressService::SetManager(New<Story>());
    Tap(Put(PieceType::PR_C4, {20, 9, 1}));
    Moment::Frames(60);
    TutorialProgressService::SetManager(nullptr);
});
const Moment retired("retired", [] {  // Strawberries have retired: their pieces turn into coins.
    Moment::Show("main");
    for (int level = 0; level < 4; ++level) Put(PieceType::PR_C1 + level, {20 + level, 14, 1});
    const auto before = ObstaclesDataManager::CheckProductionDead;
    ObstaclesDataManager::CheckProductionDead = [](int piece) { return piece / 100 == PieceType::PR_C1 / 100; };
    BoardService::Current()->FirstBoard()->ActionExecutor()->AddAction(New<ReplacePRAction>());
    Moment::Frames(60);
    ObstaclesDataManager::CheckProductionDead = before;
});
}  // namespace

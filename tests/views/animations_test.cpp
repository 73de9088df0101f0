#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <set>
#include "board/multicellular_piece_board_observer.h"
#include "core/audio_service.h"
#include "merge/drops.h"
#include "merge/group_actions.h"
#include "render/board_renderer.h"
#include "render/match_hover_animation.h"
#include "support/test_board.h"
#include "views/animations/animation_overrides.h"
#include "views/animations/merge_animations.h"
#include "views/animations/move_animations.h"
#include "views/animations/spawn_animations.h"
#include "views/effects.h"

namespace {
using enum PieceType::Id;
using testing::ElementsAre;

struct AnimationsTest : testing::Test, TestBoard {
    BoardRenderer& renderer = *board->GetComponent<BoardRenderer>();

    Handle<Piece> Show(int type, int x, int y) {
        const auto piece = Put(type, x, y);
        EXPECT_TRUE(renderer.CreatePieceAt(*piece, At(x, y)));
        return piece;
    }
    // Starts the animation. Returns after how many seconds it is complete.
    double Length(const std::shared_ptr<BoardAnimation>& animation) {
        int ended = 0;
        animation->OnComplete.Connect(Always{[&] { ++ended; }});
        renderer.AddAnimationToQueue(animation);
        renderer.PerformAnimations();
        int steps = 0;
        for (; ended == 0 && steps < 500; ++steps) Frame::Step(0.01);
        EXPECT_EQ(ended, 1);
        EXPECT_TRUE(renderer.GetAnimationsQueue().empty());
        for (int i = 0; i < 100; ++i) Frame::Step(0.01);
        EXPECT_EQ(ended, 1) << "once";
        return steps * 0.01;
    }
    // Checks that each piece has its own view, in the right cell and with its normal size.
    void ExpectInPlace(const std::vector<Handle<Piece>>& pieces) {
        for (const auto& piece : pieces) {
            const auto cell = piece->CachedPosition();
            const auto view = piece->ActorView();
            ASSERT_TRUE(view) << cell.ToString();
            EXPECT_EQ(renderer.GetElementAt(cell), view) << cell.ToString();
            EXPECT_FALSE(view->IsOutOfPlace()) << cell.ToString();
            EXPECT_EQ(view->Owner()->Scale(), Vec3(1, 1, 1)) << cell.ToString();
        }
    }
    void Move(const Handle<Piece>& piece, int x, int y) { Logic().MovePieceFromTo(piece->CachedPosition(), At(x, y)); }
};

TEST_F(AnimationsTest, PiecesMoveAndSwap) {
    const auto a = Show(A1, 10, 10), b = Show(B1, 11, 10);
    Move(a, 15, 15);
    EXPECT_NEAR(Length(New<MovePieceFromToAnimation>(At(10, 10), At(15, 15))), 0.4, 0.011);
    ExpectInPlace({a, b});

    Logic().SwapPieces(a->CachedPosition(), b->CachedPosition());
    EXPECT_NEAR(Length(New<SwapPiecesAnimation>(At(15, 15), At(11, 10))), 0.4, 0.011);
    ExpectInPlace({a, b});

    Move(b, 16, 15);  // Makes room for `a`.
    Move(a, 15, 15);
    const std::vector from{At(15, 15), At(11, 10)}, to{At(16, 15), At(15, 15)};
    EXPECT_NEAR(Length(New<MovePiecesFromToAnimation>(from, to)), 0.4, 0.011);
    ExpectInPlace({a, b});

    EXPECT_EQ(Length(New<MovePiecesFromToAnimation>(from, std::vector{At(1, 1)})), 0);
    EXPECT_NEAR(Length(New<MovePieceFromToAnimation>(At(1, 1), At(2, 2))), 0, 0.011) << "nothing stands there";
}

TEST_F(AnimationsTest, ALargePieceSwapsPlacesWithSmallOnes) {
    const auto large = Show(AM, 10, 10), a = Show(A1, 12, 10), b = Show(B1, 12, 11);
    const auto swap = New<MulticellularSwapPiecesAnimation>();
    swap->MulticellularPiece = Share(&*large);
    swap->AllPieces = {4, swap->MulticellularPiece};
    swap->AllPieces.push_back(Share(&*a));
    swap->AllPieces.push_back(Share(&*b));
    swap->FromPositions = large->Multicellular()->RealPositions();
    swap->To = At(11, 10);
    for (int x = 10; x <= 12; ++x)
        for (int y = 10; y <= 11; ++y) Logic().RemovePieceFromBoardSilent(At(x, y));
    const auto stand = [&](const Handle<Piece>& piece, int x, int y) {
        Logic().AddPieceToBoardSilent(x, y, Share(&*piece));
        piece->Observers()->OnMovedFromToFinish(piece->CachedPosition(), At(x, y));
    };
    stand(large, 11, 10), stand(a, 10, 10), stand(b, 10, 11);
    EXPECT_NEAR(Length(swap), 0.6, 0.011) << "the second one starts half a flight later";
    ExpectInPlace({large, a, b});
}

TEST_F(AnimationsTest, ARefusedPieceReturnsToItsCellAndEndsOlderAnimations) {
    const auto a = Show(A1, 10, 10);
    const auto away = [&] { a->ActorView()->Owner()->SetPosition({3, 3, 0}); };
    away();
    EXPECT_NEAR(Length(New<ResetPiecePositionAnimation>(At(10, 10))), 0.4, 0.011);
    ExpectInPlace({a});
    EXPECT_EQ(Length(New<ResetPiecePositionAnimation>(At(20, 20))), 0) << "nobody is there";

    away();
    int ended = 0;
    const auto first = New<ResetPiecePositionAnimation>(At(10, 10));
    first->OnComplete.Connect(Always{[&] { ++ended; }});
    renderer.AddAnimationToQueue(first);
    renderer.PerformAnimations();
    Frame::Step(0.1);
    Length(New<ResetPiecePositionAnimation>(At(10, 10)));
    EXPECT_EQ(ended, 1);

    away();  // Now the view is removed while it is moving.
    renderer.AddAnimationToQueue(New<ResetPiecePositionAnimation>(At(10, 10)));
    renderer.PerformAnimations();
    Frame::Step(0.1);
    renderer.RemoveElementAt(At(10, 10), true);
    EXPECT_TRUE(renderer.GetAnimationsQueue().empty());
}

TEST_F(AnimationsTest, APieceThatFliesBackCanBeDraggedAgain) {
    Water(10, 10, 6, 6);
    const auto a = Put(A1, 11, 11);
    Open();
    hand->Drag(At(11, 11), At(20, 20));
    for (int i = 0; i < 6; ++i) Frame::Step(1 / 60.0);
    ASSERT_TRUE(a->ActorView()->IsOutOfPlace());
    const Vec2 middle = hand->Middle(At(14, 14)), finger = middle - Vec2{0, 0.5F};
    hand->Down(hand->Middle(At(11, 11)));
    hand->Move(finger - Vec2{0, 1});
    hand->Move(finger);
    Frame::Step(1 / 60.0);
    EXPECT_LT((a->ActorView()->Owner()->Position().Flat() - middle).Length(), 0.01F) << "nothing else moves it";
    hand->Up();
    EXPECT_TRUE(PlayerHand::Watch());
}

TEST_F(AnimationsTest, NewPiecesGrowOrJump) {
    const auto a = Put(A1, 10, 10), b = Put(B1, 14, 10);
    const auto grow = New<SpawnPieceAtAnimation>(Share(&*a), At(10, 10));
    grow->Delay = 0.5;
    grow->AnimationResource = "NoSuchEffect";
    EXPECT_NEAR(Length(grow), 0.9, 0.011);
    EXPECT_NEAR(Length(New<SpawnPiceAndJumpAnimation>(Share(&*b), At(10, 10), At(14, 10))), 0.7, 0.011);
    ExpectInPlace({a, b});
    Logic().RemovePieceAt(At(10, 10));
    EXPECT_EQ(Length(New<SpawnPieceAtAnimation>(Share(&*a), At(10, 10))), 0) << "it is gone again";
}

TEST_F(AnimationsTest, CollapsedPiecesReturnTheirViewsToThePool) {
    const auto a = Show(A1, 10, 10), b = Show(A1, 11, 10);
    const std::vector<Handle<BoardElementView>> views{a->ActorView(), b->ActorView()};
    const auto collapse = New<CollapsePieceToAnimation>();
    collapse->Positions = {At(10, 10), At(11, 10), At(12, 10)};  // The last cell is empty.
    collapse->To = At(11, 10);
    Logic().RemovePiecesAt(collapse->Positions);
    EXPECT_NEAR(Length(collapse), 0.3, 0.021);
    for (const auto& view : views) EXPECT_FALSE(view) << "back in its pool";
}

TEST_F(AnimationsTest, MergedPiecesFlyTogetherAndTheNewPiecesGrow) {
    const auto a = Show(A1, 10, 10), b = Show(A1, 11, 10), target = Show(A1, 12, 10);
    const std::vector<Handle<BoardElementView>> views{a->ActorView(), b->ActorView(), target->ActorView()};
    const std::vector cells{At(10, 10), At(11, 10), At(12, 10)};
    Logic().RemovePiecesAt(cells);
    const auto made = Put(A2, 12, 10), other = Put(A2, 11, 10);
    const auto fly = New<MatchPieceToAnimation>();
    fly->To = At(12, 10);
    fly->Positions = cells;
    fly->NextPieces = {Share(&*made)};
    EXPECT_NEAR(Length(fly), 0.375, 0.011);
    for (const auto& view : views) EXPECT_FALSE(view) << "back in its pool";

    const auto spawn = New<MatchSpawnPiecesAtAnimation>();
    spawn->Pieces = {Share(&*other), Share(&*made)};
    EXPECT_NEAR(Length(spawn), 0.5, 0.011);
    ExpectInPlace({made, other});
}

TEST_F(AnimationsTest, MergesOfThreeFourAndFiveHaveDifferentSounds) {
    const auto audio = New<JxAudioManager>();
    JxAudioService::SetManager(audio);
    const std::pair<int, std::string_view> cases[] = {
        {1, "none: it was built"}, {3, SoundId::MergeMain}, {4, SoundId::MergeFour}, {6, SoundId::MergeFive}};
    for (const auto& [count, tune] : cases) {
        const auto fly = New<MatchPieceToAnimation>();
        for (int i = 0; i < count; ++i) fly->Positions.push_back(Show(A1, 10 + i, 10)->CachedPosition());
        fly->To = At(10, 10);
        Logic().RemovePiecesAt(fly->Positions);
        renderer.AddAnimationToQueue(fly);
        renderer.PerformAnimations();
        for (const auto sound : {SoundId::MergeMain, SoundId::MergeFour, SoundId::MergeFive})
            EXPECT_EQ(audio->IsPlaying(sound), sound == tune) << count << sound;
        for (int i = 0; i < 300; ++i) Frame::Step(0.01);
    }
    JxAudioService::SetManager(nullptr);
}

TEST_F(AnimationsTest, TwoLargeMergesAtOnceBothShowABanner) {
    hand->SetPosition(hand->Middle(At(13, 15)));
    for (const int y : {10, 20}) {
        for (const int x : {10, 11, 12, 13, 16}) Show(A1, x, y);
        board->ActionExecutor()->AddAction(NewDrop(At(16, y), At(13, y)));
        for (int i = 0; i < 10; ++i) Frame::Step(0.01);  // The pieces of the first merge are still flying.
    }
    std::set<int> rows;
    for (int i = 0; i < 60; ++i) {
        Frame::Step(0.01);
        for (const auto* cheers : Scene::Root().AllBelow<SuperSpawnAnimationView>())
            rows.insert(cheers->Owner()->Position().y > hand->Middle(At(13, 15)).y ? 20 : 10);
    }
    EXPECT_THAT(rows, ElementsAre(10, 20));
    EXPECT_TRUE(PlayerHand::Watch());
}

TEST_F(AnimationsTest, TheBannerOfALargeMergeStaysOnTheScreen) {
    const Vec2 corner = hand->Middle(At(13, 10));
    hand->SetPosition(corner - hand->ToWorld(hand->ScreenSize()));
    Effects::Announce(*board, {At(12, 10), At(13, 10)}, A2, 5);
    const auto all = Scene::Root().AllBelow<SuperSpawnAnimationView>();
    ASSERT_EQ(all.size(), 1);
    const Vec2 inwards = corner - all[0]->Owner()->Position().Flat();
    EXPECT_TRUE(inwards.x > 3 && inwards.y > 4);
    EXPECT_GT(all[0]->Owner()->Get<SortingGroup>()->SortingOrder(),
              all[0]->GetLayerIndexBy(At(20, 5).SetZ(BoardLayer::UI)))
        << "a nearer tree's bar lies over them";
}

TEST_F(AnimationsTest, TheBannerOfALargeMergeDoesntCoverTheBubbleOfASite) {
    hand->SetPosition(hand->Middle(At(13, 10)));
    Show(A4Fake, 13, 10);
    Show(A2, 16, 10);
    for (const auto& [x, made] : {std::pair{13, A4Fake}, std::pair{16, A2}})
        Effects::Announce(*board, {At(x, 10)}, made, 5);
    const auto all = Scene::Root().AllBelow<SuperSpawnAnimationView>();
    ASSERT_EQ(all.size(), 2);
    EXPECT_LT(all[0]->Owner()->Position().y, hand->Middle(At(13, 10)).y);
    EXPECT_GE(all[1]->Owner()->Position().y, hand->Middle(At(16, 10)).y - 0.01);

    const Vec2 site = hand->Middle(At(13, 10));
    // Announces a merge at the site, which lies `edge` units above the middle of the screen. Returns how far the banner
    // is above the site.
    const auto banner_near = [&](float edge) {
        hand->SetPosition(site - Vec2{0, edge});
        Effects::Announce(*board, {At(13, 10)}, A4Fake, 5);
        const auto* banner = Scene::Root().AllBelow<SuperSpawnAnimationView>().back()->Owner()->Find("banner");
        for (int i = 0; i < 60; ++i) Frame::Step(0.01);
        return banner->WorldPosition().y - site.y;
    };
    EXPECT_NEAR(banner_near(-21), 1, 0.5) << "across the site, which asks above it";
    EXPECT_NEAR(banner_near(19), 1, 0.5) << "the same, but it asks below it";
    EXPECT_LT(banner_near(20.5), -7) << "below both";
    board->BoardLogic()->GetPieceAt(At(13, 10))->Add<TransientPieceComponent>();
    EXPECT_GT(banner_near(20.5), -7) << "it stands at once, and asks nobody";
}

TEST_F(AnimationsTest, PiecesThatWouldMergeLeanTowardsTheDraggedOne) {
    const auto dragged = Show(A1, 20, 20), hovered = Show(A1, 10, 10), far = Show(A1, 13, 10);
    auto* body = far->ActorView()->Owner()->Find("View");
    const auto rest = body->Position();
    const auto hover = [&] {
        const auto preview = New<MatchHoverAnimation>();
        preview->From = At(20, 20);
        preview->HoverPosition = At(10, 10);
        preview->PiecePositions = {At(20, 20), At(10, 10), At(13, 10)};
        renderer.AddAnimationToQueue(preview);
        renderer.PerformAnimations();
        for (int i = 0; i < 40; ++i) Frame::Step(0.01);
        EXPECT_NEAR((body->Position() - rest).Flat().Length(), 0.175, 0.001) << "three rings away";
        for (const auto& piece : {dragged, hovered, far}) EXPECT_TRUE(piece->ActorView()->IsHighlighted());
        return preview;
    };
    hover()->StopAnimation(renderer);
    EXPECT_EQ(body->Position(), rest) << "at once";
    for (const auto& piece : {dragged, hovered, far}) EXPECT_FALSE(piece->ActorView()->IsHighlighted());

    hover()->RevertAnimation(renderer);
    Frame::Step(0.1);
    EXPECT_NE(body->Position(), rest) << "on its way";
    hover()->StopAnimation(renderer);
    EXPECT_EQ(body->Position(), rest);

    const auto preview = hover();
    renderer.RemoveElementAt(At(13, 10), true);
    EXPECT_EQ(body->Position(), rest) << "its view serves another piece next";
    preview->StopAnimation(renderer);
    EXPECT_TRUE(renderer.GetAnimationsQueue().empty());
}

TEST_F(AnimationsTest, ADraggedPieceIsShownAboveTheCellWhereItWouldLand) {
    const auto piece = Show(A1, 20, 20);
    Put(PieceType::Empty, 12, 12);
    const auto view = piece->ActorView();
    auto *body = view->Owner()->Find("View"), *frame = view->Owner()->Find("selection");
    const auto* under = frame->Get<Renderer>();
    const auto place = [&](int x, int y) { return board->BoardDef()->GetPiecePosition(x, y).Flat(); };

    view->OnDragStart(At(20, 20), place(20, 20));
    view->OnDrag(At(10, 10), place(10, 10));
    view->Owner()->SetPosition(place(10, 10) + Vec2{0.4F, 0.2F});
    Frame::Step(0.01);
    EXPECT_GT((body->WorldPosition() - view->Owner()->WorldPosition()).Flat().Length(), 5) << "it doesn't jump";
    for (int i = 0; i < 40; ++i) Frame::Step(0.01);
    EXPECT_NEAR((body->WorldPosition() - view->Owner()->WorldPosition()).Flat().Length(), 1.05F, 0.01F);
    EXPECT_LT((frame->WorldPosition().Flat() - place(10, 10)).Length(), 1e-4F);
    EXPECT_GT(body->Position().y, 0.3F);
    EXPECT_LT(under->SortingOrder(), view->GetLayerIndexBy(At(0, 39))) << "no piece lies under it";
    view->OnDrag(At(12, 12), place(12, 12));
    EXPECT_GT(under->SortingOrder(), view->GetLayerIndexBy(At(39, 0))) << "a refusal is seen above all that is there";

    view->OnDragEnd(At(12, 12), place(12, 12));
    renderer.RemoveElementAt(At(20, 20), true);
    for (const auto* part : {body, frame}) EXPECT_EQ(part->Position(), Vec3()) << "it serves another piece next";
    EXPECT_EQ(body->Scale(), Vec3(1, 1, 1));
    EXPECT_EQ(body->Turn(), Vec3());
}

TEST_F(AnimationsTest, TheBoardCanBeDestroyedWhileADroppedPieceStillFalls) {
    const auto piece = Share(&*Show(A1, 20, 20));
    const auto kept = Share(&*board);
    const auto at = hand->Middle(At(20, 20));
    piece->ActorView()->OnDragStart(At(20, 20), at);
    for (int i = 0; i < 20; ++i) Frame::Step(0.01);
    piece->ActorView()->OnDragEnd(At(20, 20), at);
    BoardService::Current()->Cleanup();
    for (int i = 0; i < 60; ++i) Frame::Step(0.01);
    EXPECT_FALSE(piece->IsValidPieceAt(At(20, 20)));
}

TEST_F(AnimationsTest, PiecesCanAppearAndDisappearWithNamedEffects) {
    const auto a = Put(A1, 10, 10);
    const auto spawn = New<SpawnPieceAtAnimation>(Share(&*a), At(10, 10));
    spawn->AnimationResource = "SpawnFakeMineAnimation";
    EXPECT_NEAR(Length(spawn), 0.5, 0.011);
    ExpectInPlace({a});

    EXPECT_NEAR(Length(New<BouncePieceAnimation>(At(10, 10))), 0.3, 0.011);
    ExpectInPlace({a});

    const auto collapse = New<CollapsePieceToAnimation>();
    collapse->Positions = {At(10, 10)};
    collapse->To = At(11, 10);
    collapse->AnimationResourceSearch = [](int) { return "DestroyObstacleAnimation"; };
    Logic().RemovePieceAt(At(10, 10));
    EXPECT_NEAR(Length(collapse), 0.55, 0.011);
    for (const auto* part : Show(A1, 12, 12)->ActorView()->Owner()->AllBelow<SpriteRenderer>())
        EXPECT_GT(part->Alpha(), 0.5) << "the next piece with that view can be seen";
}

TEST_F(AnimationsTest, APieceRemovedBetweenTwoBoardStepsStillShowsItsEffect) {
    Show(Worker1, 10, 10);
    const auto leave = New<CollapsePieceToAction>();
    leave->To = At(10, 10);
    leave->Positions = {At(10, 10)};
    leave->AnimationResourceSearch = AnimationOverrideDataService::OnDestroyFromBoard;
    board->ActionExecutor()->PerformAction(leave);
    Frame::Step(0.01);
    renderer.PerformAnimations();
    for (int i = 0; i < 25; ++i) Frame::Step(0.01);
    EXPECT_FALSE(Scene::Root().AllBelow<AnimationView>().empty());
}

TEST_F(AnimationsTest, EveryNamedEffectExists) {
    const AnimationOverrideDataManager& table = *AnimationOverrideDataService::Current();
    std::set<std::string> names;
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Default))
        for (const auto occasion :
             {&AnimationDef::OnMergeSpawn, &AnimationDef::OnDestroyFromBoard, &AnimationDef::OnReplace})
            names.insert(table.FindAnimation(type, occasion));
    for (const int merged : {5, 10, 15}) names.insert(table.FindSuperSpawnAnimation(A1, merged));
    names.erase("");
    EXPECT_GE(names.size(), 14U);
    for (const auto& name : names) EXPECT_TRUE(renderer.CreateBoardElement<AnimationView>(name)) << name;
    for (const char* name :
         {"MergeParticleSystem", "ExplosionParticleSystem", "SmolderingParticles", "TrailMergeParticles"})
        EXPECT_TRUE(renderer.CreateBoardElement<ParticleView>(name)) << name;
}

TEST_F(AnimationsTest, LightRaysEndByThemselves) {
    int ended = 0;
    const auto rays = GodRayView::Show(At(10, 10), 1, Always{[&] { ++ended; }});
    for (int i = 0; i < 68; ++i) Frame::Step(0.1);
    EXPECT_EQ(ended, 0);
    for (int i = 0; i < 3; ++i) Frame::Step(0.1);
    EXPECT_EQ(ended, 1);
    renderer.DestroyElement(*rays);
}

TEST_F(AnimationsTest, LightRaysEndWhenTheirPieceMovesOrDisappears) {
    std::set<int> ended;
    std::vector<Handle<GodRayView>> rays;
    for (const int x : {10, 12, 14}) {
        Show(A1, x, 10);
        rays.push_back(GodRayView::Show(At(x, 10), 60, Always{[&ended, x] { ended.insert(x); }}));
    }
    const auto wait = [] {
        for (int i = 0; i < 65; ++i) Frame::Step(0.1);
    };
    wait();
    EXPECT_THAT(ended, ElementsAre());
    Logic().RemovePieceAt(At(10, 10));
    Move(Logic().GetPieceAt(At(12, 10)), 12, 12);
    wait();
    EXPECT_THAT(ended, ElementsAre(10, 12));
    for (const auto& view : rays) renderer.DestroyElement(*view);
}

TEST_F(AnimationsTest, ThePulseOfAGlowingMaterialRestartsWhenItIsShown) {
    Frame::Step(0.3);
    const auto glow = New<Material>(Look{.pulse_light = 1, .pulse_speed = 2});
    auto* object = Scene::Add("glowing");
    object->Add<SpriteRenderer>()->SetMaterial(glow);
    object->Add<QvOffsetForTimeShaderAnimation>();
    const double wave = glow->Get().pulse_start + 2 * Clock::Now();
    EXPECT_NEAR(wave, std::round(wave), 1e-4);
}

TEST_F(AnimationsTest, EffectsDependOnThePieceTypeAndTheOccasion) {
    const auto table = New<AnimationOverrideDataManager>();
    const auto leaving = [&](int type) { return table->FindAnimation(type, &AnimationDef::OnDestroyFromBoard); };
    EXPECT_EQ(leaving(Soft3), "DestroySoftCurrencyAnimation");
    EXPECT_EQ(leaving(OB1_A), "DestroyObstacleAnimation");
    EXPECT_EQ(leaving(A1), "");
    EXPECT_EQ(table->FindSuperSpawnAnimation(A1, 10), "SuperSpawnAnimation_10");
    EXPECT_EQ(table->FindSuperSpawnAnimation(A1, 20), "SuperSpawnAnimation_15");
    EXPECT_EQ(table->FindSuperSpawnAnimation(OB1_A, 5), "");
}
}  // namespace

#include "engine/scene/moves.h"
#include "support/said.h"

namespace {
class Flyer : public Object {
public:
    double x = 0, alpha = 1;
    int shown = 0;
    double X() const { return x; }
    void SetX(double v) { x = v; }
    int Shown() const { return shown; }
    void SetShown(int v) { shown = v; }
    void Fly() {
        Tween(this)
            .Append(To(this, &Flyer::X, &Flyer::SetX, 10, 0.5).Ease(Ease::Linear))
            .Call([] { said += 'a'; })
            .Append(To(this, &Flyer::X, &Flyer::SetX, 0, 0.5))
            .CallAt(0.5, [] { said += 'b'; })
            .OnComplete([] { said += 'c'; })
            .OnEnd([] { said += 'e'; });
    }
};
}  // namespace

class TweenTest : public testing::Test {
protected:
    std::shared_ptr<Flyer> owner = New<Flyer>();
    Flyer* v = owner.get();
    void SetUp() override { said.clear(); }
};

TEST_F(TweenTest, RunsPartsInOrderAndReadsStartValuesWhenAPartBegins) {
    v->Fly();
    EXPECT_TRUE(Said(""));
    Steps(4);
    EXPECT_NEAR(v->x, 8, 1e-9);
    Steps(1);
    EXPECT_TRUE(Said("ab")) << "calls at equal times in the order added";
    Steps(5);
    EXPECT_TRUE(Said("ce"));
    EXPECT_NEAR(v->x, 0, 1e-9);
    EXPECT_FALSE(Tween::Runs(v));
}

TEST_F(TweenTest, KillStopsAndCompleteFinishes) {
    v->Fly();
    Steps(3);
    Tween::Kill(v);
    EXPECT_TRUE(Said("e"));
    EXPECT_NEAR(v->x, 6, 1e-9);
    Steps(3);
    EXPECT_TRUE(Said(""));
    v->x = 0;
    v->Fly();
    Steps(1);
    Tween::Complete(v);
    EXPECT_TRUE(Said("abce"));
    EXPECT_EQ(v->x, 0);
    Tween(v).OnComplete([] { said += 'z'; });  // An empty tween completes in the next frame.
    EXPECT_TRUE(Said(""));
    Steps(1);
    EXPECT_TRUE(Said("z"));
}

TEST_F(TweenTest, CallbacksCanEndOrRestartTheirOwnTween) {
    int steps = 0;
    Tween(v)
        .Append(Count(0, 10, 1.0,
                      [&](int k) {
                          ++steps;
                          if (k >= 5) {
                              Tween::Kill(v);
                              Tween(v).Call([] { said += 'n'; });
                          }
                      })
                    .Ease(Ease::Linear))
        .OnComplete([] { said += 'X'; })
        .OnEnd([] { said += 'e'; });
    Steps(10);
    EXPECT_EQ(steps, 5);
    EXPECT_TRUE(Said("en"));
    Tween(v)
        .Call([&] {
            said += '1';
            Tween::Complete(v);
            said += '4';
        })
        .Wait(1)
        .Call([] { said += '2'; })
        .OnComplete([] { said += '3'; });
    Steps(1);
    EXPECT_TRUE(Said("1234"));
    Steps(20);
    EXPECT_TRUE(Said(""));
    int rounds = 0;
    Tween(v)
        .Wait(0.2)
        .Call([&] {
            said += 'r';
            if (++rounds < 3) Tween::Restart(v);
        })
        .OnComplete([] { said += 'c'; });
    Steps(12);
    EXPECT_TRUE(Said("rrrc"));
}

TEST_F(TweenTest, InnerTweensEndWhenTheOuterTweenIsKilled) {
    Tween(v)
        .Append(To(v, &Flyer::X, &Flyer::SetX, 5, 0.2).OnEnd([&] {
            said += 'n';
            Tween(v).Call([] { said += 'N'; });
        }))
        .Wait(1)
        .OnEnd([] { said += 'o'; });
    Steps(4);
    EXPECT_TRUE(Said(""));
    Tween::Kill(v);
    EXPECT_TRUE(Said("no"));
    Steps(1);
    EXPECT_TRUE(Said("N")) << "what the end starts under the killed tag lives";
    Tween inner(v);
    inner.Wait(0.2).Call([] { said += 'i'; }).OnComplete([] { said += 'j'; });
    Tween(v).Append(inner).Call([] { said += 'k'; });
    Steps(2);
    EXPECT_TRUE(Said("ijk"));
}

TEST_F(TweenTest, RunsStepCallbacksExceptWhilePaused) {
    const auto say = [](char c) { return [c] { said += c; }; };
    Tween inner(v);
    inner.Append(To(v, &Flyer::X, &Flyer::SetX, 2, 0.2).OnStart(say('s')).OnStep(say('x')).OnComplete(say('c')));
    Tween(v).Insert(0.2, inner).OnStep(say('.'));
    Steps(1);
    EXPECT_TRUE(Said("."));
    Tween::Pause(v);
    Steps(5);
    EXPECT_TRUE(Said(""));
    EXPECT_TRUE(Tween::Runs(v));
    Tween::Pause(v, false);
    Steps(3);
    EXPECT_TRUE(Said("sx.x.xc."));
    EXPECT_EQ(v->x, 2);
}

TEST_F(TweenTest, Loops) {
    Tween(v).Call([] { said += '.'; }).Wait(0.3).Loop();
    Steps(1);
    EXPECT_TRUE(Said(".")) << "the first call comes with the first tick";
    Steps(9);
    EXPECT_TRUE(Said("..."));
    Tween::Complete(v);
    EXPECT_FALSE(Tween::Runs(v)) << "an endless one is killed";

    Tween(v).Append(To(v, &Flyer::X, &Flyer::SetX, 10, 1).Ease(Ease::Linear)).Loop(3);
    Steps(15);
    EXPECT_NEAR(v->x, 5, 1e-6);
    Tween::Complete(v);
    EXPECT_EQ(v->x, 10);
    v->x = 0;
    Tween(v).Append(To(v, &Flyer::X, &Flyer::SetX, 10, 1).Ease(Ease::Linear)).Call([] { said += 'f'; }).Yoyo(4);
    for (int way = 0; way < 4; ++way) {
        Steps(5);
        EXPECT_NEAR(v->x, 5, 1e-6);
        Steps(5);
    }
    EXPECT_NEAR(v->x, 0, 1e-6);
    EXPECT_TRUE(Said("ff")) << "calls run on the ways there";
}

TEST_F(TweenTest, NeverCompletesIfAnInnerTweenIsEndless) {
    for (const int endless : {-1, std::numeric_limits<int>::max()}) {
        v->x = 0;
        Tween(v)
            .Insert(0.5, To(v, &Flyer::X, &Flyer::SetX, 10, 1).Ease(Ease::Linear).Yoyo(endless))
            .OnComplete([] { said += 'X'; })
            .OnEnd([] { said += 'e'; });
        Steps(41);
        EXPECT_NEAR(v->x, 4, 1e-6);
        Tween::Complete(v);
        EXPECT_TRUE(Said("e"));
        EXPECT_NEAR(v->x, 4, 1e-6) << "it has no end to go to";
    }
}

TEST_F(TweenTest, CanStartInTheMiddle) {
    Tween(v).Append(To(v, &Flyer::X, &Flyer::SetX, 10, 1).Ease(Ease::Linear)).Loop().StartAt(0.7);
    Steps(1);
    EXPECT_NEAR(v->x, 8, 1e-6);
    Steps(4);
    EXPECT_NEAR(v->x, 2, 1e-6);
    Tween::Restart(v);
    Steps(1);
    EXPECT_NEAR(v->x, 1, 1e-6);
}

TEST_F(TweenTest, EndsWhenItsOwnerIsDestroyedOrReturnsToItsPool) {
    auto pooled = New<Flyer>();
    pooled->BeginUse(true);
    pooled->Fly();
    Steps(2);
    pooled->BeginUse(true);
    Steps(20);
    EXPECT_TRUE(Said(""));
    Tween(v).Tagged(pooled).Wait(1).OnEnd([] { said += 'k'; });
    pooled->BeginUse(true);
    Tween::Kill(pooled);
    EXPECT_TRUE(Said("")) << "the tag belonged to an earlier use";
    pooled->Fly();
    pooled.reset();
    Steps(11);
    EXPECT_TRUE(Said("k"));

    auto flown = New<Flyer>();
    const Handle seen = flown;
    Tween(v).Tagged(flown).Wait(1).OnEnd([] { said += 'k'; });
    flown.reset();
    Steps(1);
    EXPECT_TRUE(Tween::Runs(seen)) << "a tag outlives its object";
    Tween::Kill(Handle<Flyer>());
    EXPECT_TRUE(Said(""));
    Tween::Kill(seen);
    EXPECT_TRUE(Said("k"));
    Tween(v).Append(To(seen, &Flyer::X, &Flyer::SetX, 5, 0.1)).OnComplete([] { said += 'c'; });
    Steps(1);
    EXPECT_TRUE(Said("c")) << "time runs on without its target";

    Tween(v).Tagged("mine 3").Append(To(v, &Flyer::Shown, &Flyer::SetShown, 100, 1));
    EXPECT_TRUE(Tween::Runs("mine 3"));
    EXPECT_FALSE(Tween::Runs(v));
    Tween running = Tween(v).Wait(1);
    Steps(10);
    EXPECT_EQ(v->shown, 100);
    EXPECT_THROW(running.Wait(1), std::logic_error);
}

TEST(Moves, JumpsKeepTheZPositionAndPathsPassAllPoints) {
    auto* o = Scene::Add("o");
    o->SetPosition({0, 0, 3});
    Tween(o).Append(JumpTo(o, {10, 0, 3}, 2, 2, 1).Ease(Ease::Linear));
    Steps(1, 0.25);
    EXPECT_NEAR(o->Position().y, 2, 1e-5);
    Steps(1, 0.25);
    EXPECT_NEAR(o->Position().y, 0, 1e-5);
    Steps(2, 0.25);
    EXPECT_EQ(o->Position(), Vec3(10, 0, 3));
    Tween(o).Append(FollowPath(o, {{10, 10, 3}, {0, 10, 3}}, 1).Ease(Ease::Linear));
    Steps(1, 0.5);
    EXPECT_NEAR(o->Position().x, 10, 0.2);
    EXPECT_NEAR(o->Position().y, 10, 0.2);
    Steps(1, 0.5);
    EXPECT_EQ(o->Position(), Vec3(0, 10, 3));
    Tween(o).Append(MoveBy(o, {4, 0, 0}, 1));
    Tween(o).Append(MoveBy(o, {0, 2, 0}, 1));
    Steps(10);
    EXPECT_NEAR(o->Position().x, 4, 1e-5);
    EXPECT_NEAR(o->Position().y, 12, 1e-5);
    Tween(o).Insert(0, ScaleXTo(o, 2, 1)).Insert(0, ScaleYTo(o, 3, 1));
    Steps(10);
    EXPECT_EQ(o->Scale(), Vec3(2, 3, 1));
    Tween(o).Insert(0, MoveXTo(o, 1, 1)).Insert(0, MoveYTo(o, 2, 1)).Insert(0, TurnTo(o, {0, 0, 90}, 1));
    Steps(10);
    EXPECT_EQ(o->Position(), Vec3(1, 2, 3));
    EXPECT_EQ(o->Turn(), Vec3(0, 0, 90));
}

TEST(Eases, BeginAtZeroAndEndAtOne) {
    for (const auto ease :
         {Ease::Linear,     Ease::InSine,    Ease::OutSine,    Ease::InOutSine,    Ease::InQuad,   Ease::OutQuad,
          Ease::InOutQuad,  Ease::InCubic,   Ease::OutCubic,   Ease::InOutCubic,   Ease::InQuart,  Ease::OutQuart,
          Ease::InOutQuart, Ease::InExpo,    Ease::OutExpo,    Ease::InOutExpo,    Ease::InBack,   Ease::OutBack,
          Ease::InOutBack,  Ease::InElastic, Ease::OutElastic, Ease::InOutElastic, Ease::OutBounce}) {
        EXPECT_NEAR(ease(0), 0, 1e-3);
        EXPECT_NEAR(ease(1), 1, 1e-3);
    }
    EXPECT_NEAR(Ease::OutQuad(0.25), 0.4375, 1e-9);
    EXPECT_NEAR(Ease::OutBack.By(5)(0.5), 1.5, 1e-9);
}

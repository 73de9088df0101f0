#include <gtest/gtest.h>
#include <thread>
#include "engine/scene/fields.h"
#include "engine/scene/frame.h"
#include "engine/scene/frame_budget.h"
#include "engine/scene/moves.h"
#include "engine/scene/pool.h"
#include "engine/scene/scene_load.h"

struct Probe : Behaviour {
    std::string heard;
    void OnCreated() override { heard += 'c'; }
    void OnEnabled() override { heard += 'e'; }
    void OnDisabled() override { heard += 'd'; }
    void OnStart() override { heard += 's'; }
    void Update() override { heard += 'u'; }
    void LateUpdate() override { heard += 'l'; }
    void OnDestroyed() override { heard += 'x'; }
};

// Runs `meddle` in one of its hooks, given by its letter: 'c' OnCreated, 'e' OnEnabled, 'd' OnDisabled, 'x'
// OnDestroyed.
struct Meddler : Probe {
    char when;
    std::function<void(SceneObject&)> meddle;
    Meddler(char when, std::function<void(SceneObject&)> meddle) : when(when), meddle(std::move(meddle)) {}
    void OnCreated() override { Hook('c'); }
    void OnEnabled() override { Hook('e'); }
    void OnDisabled() override { Hook('d'); }
    void OnDestroyed() override { Hook('x'); }
    void Hook(char hook) {
        heard += hook;
        if (hook == when) meddle(*Owner());
    }
};

TEST(Scene, HooksOfChildrenRunWhenTheirParentIsSwitchedOnOrOff) {
    auto parent = New<SceneObject>("parent");
    auto* probe = parent->AddChild("child")->Add<Probe>();
    EXPECT_EQ(probe->heard, "");
    Scene::Add(parent);
    EXPECT_EQ(probe->heard, "ce");
    parent->SetActive(false);
    parent->SetActive(true);
    EXPECT_EQ(probe->heard, "cede");
    Handle<Probe> handle = probe;
    parent->Destroy();
    EXPECT_FALSE(handle);
    EXPECT_EQ(probe->heard, "cededx");
    Frame::Step(0.1);
}

TEST(Scene, HooksRunInPairsEvenIfTheyDestroyOrDisableTheirObject) {
    const auto destroy = [](SceneObject& o) { o.Destroy(); };
    const auto off = [](SceneObject& o) { o.SetActive(false); };
    const auto again = [](SceneObject& o) {
        if (!o.IsOn()) o.SetActive(true);
    };
    const struct {
        char when;
        std::function<void(SceneObject&)> meddle;
        // Hooks that run when the object is added, switched off and destroyed.
        const char* heard;
    } kCases[] = {{'c', destroy, "cx"},   {'c', off, "cx"},       {'e', destroy, "cedx"}, {'e', off, "cedx"},
                  {'d', destroy, "cedx"}, {'d', again, "cededx"}, {'x', destroy, "cedx"}};
    for (const auto& c : kCases) {
        const auto object = New<SceneObject>();
        auto* meddler = object->Add<Meddler>(c.when, c.meddle);
        Scene::Add(object);
        object->SetActive(false);
        object->Destroy();
        EXPECT_EQ(meddler->heard, c.heard) << "in " << c.when;
        Frame::Step(0.1);
    }
}

TEST(Scene, BehavioursStartOnceAndAreUpdatedOnlyWhileActive) {
    auto* object = Scene::Add("probe");
    auto* probe = object->Add<Probe>();
    Frame::Step(0.1);
    Frame::Step(0.1);
    object->SetActive(false);
    Frame::Step(0.1);
    object->SetActive(true);
    Frame::Step(0.1);
    EXPECT_EQ(probe->heard, "cesululdeul");
}

TEST(Scene, ObjectsKeepTheirWorldTransformUnderANewParent) {
    auto* tilted = Scene::Add("tilted");
    tilted->SetPosition({3, 1, 2});
    tilted->SetTurn({40, -25, 70});
    tilted->SetScale({2, 2, 2});
    auto* plain = Scene::Add("plain");
    plain->SetPosition({-5, 0, 0});
    plain->SetTurn({0, 0, 90});
    auto* child = tilted->AddChild("child");
    child->SetPosition({1, 2, 3});
    child->SetTurn({10, 20, 30});
    child->SetScale({-1, 1.5F, 1});
    const Vec3 corner = child->World() * Vec3{1, 2, 3};
    const auto near = [](const Vec3& a, const Vec3& b) {
        return std::abs(a.x - b.x) + std::abs(a.y - b.y) + std::abs(a.z - b.z) < 1e-4;
    };
    child->SetParent(*plain, Keep::World);
    EXPECT_TRUE(near(child->World() * Vec3{1, 2, 3}, corner));
    child->SetScale({0, 0, 0});
    child->SetParent(*tilted, Keep::World);
    child->SetScale({-1, 1.5F, 1});
    EXPECT_TRUE(near(child->World() * Vec3{1, 2, 3}, corner)) << "what has no size for the moment still keeps its turn";
    child->SetParent(*plain, Keep::Nothing);
    EXPECT_EQ(child->WorldPosition(), plain->WorldPosition());

    // The parent is flat, as windows and bubbles are while they pop up.
    for (const Vec3 flat : {Vec3{1, 1, 0}, Vec3{0, 1, 1}, Vec3{0, 0, 0}}) {
        plain->SetScale(flat);
        child->SetParent(*tilted, Keep::World);
        child->SetWorldPosition({-4, 2, 5});
        child->SetParent(*plain, Keep::World);
        plain->SetScale({1, 1, 1});
        EXPECT_TRUE(near(child->WorldPosition(), {-4, 2, 5})) << "it comes to stand there as " << flat.x << " grows";
    }
}

TEST(Scene, SiblingIndexIsClampedToTheValidRange) {
    auto* parent = Scene::Add("parent");
    for (const char* name : {"a", "b", "c"}) parent->AddChild(name);
    const auto order = [&] {
        std::string all;
        for (auto& child : parent->Children()) all += child->name;
        return all;
    };
    auto* b = parent->Find("b");
    b->SetSiblingIndex(-7);
    EXPECT_EQ(order(), "bac");
    b->SetSiblingIndex(9);
    EXPECT_EQ(order(), "acb");
    b->SetSiblingIndex(1);
    EXPECT_EQ(order(), "abc");
    EXPECT_EQ(b->SiblingIndex(), 1U);
}

TEST(Scene, LeavingASceneDestroysAllObjectsNotMarkedToStay) {
    struct Registry : Behaviour {
        int left = 0;
        void OnCreated() override {
            Scene::OnLeft.Connect(this, [this] { ++left; });
        }
    };
    auto* registry = Scene::Add("registry");
    registry->stays = true;
    const Handle heard = registry->Add<Registry>();
    const Handle board = Scene::Add("board"), piece = board->AddChild("piece");
    Scene::Leave();
    EXPECT_FALSE(board || piece);
    ASSERT_TRUE(heard);
    EXPECT_EQ(heard->left, 1);
    EXPECT_EQ(Scene::Root().GetBelow<Registry>(), heard.Get());
}

TEST(Scene, LoadsOverSeveralFramesWhileTheOldSceneStillRuns) {
    FrameBudget::measures = true;
    const Handle launcher = Scene::Add("launcher");
    int ready = 0, steps = 0, done = 0;
    const std::vector<Later<>> needs(
        20, Always{[&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(4));  // 20 of these calls take longer than one frame.
            ++ready;
        }});
    const auto load = SceneLoad::Begin(needs, Always{[&] {
                                           EXPECT_EQ(ready, 20);
                                           EXPECT_FALSE(launcher);
                                           Scene::Add("Main");
                                       }},
                                       Always{[&] { ++done; }});
    for (float last = 0; launcher; ++steps) {
        ASSERT_GT(load->Progress(), last);
        ASSERT_LT(last = load->Progress(), 1);
        Tween::KillAll();  // As in a reload of the game: the load must go on.
        Frame::Step(0.1);
    }
    EXPECT_GT(steps, 3);
    Frame::Step(0.1);
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(load);
    EXPECT_TRUE(Scene::Root().Find("Main"));
    EXPECT_EQ(Scene::Root().Children().size(), 1U);
    FrameBudget::measures = false;
}

namespace {
struct Bubble : Behaviour {
    int clicks = 0, ticks = 0;
    std::string heard;
    Signal<> OnClick;
    Handle<SceneObject> label;
    // Runs once per object, so this connection lasts as long as the object.
    void OnCreated() override {
        label = Owner()->Children()[0].get();
        OnClick.Connect(this, [this] { ++clicks; });
    }
    // This connection ends when the object returns to the pool.
    void Show(Signal<>& timer) {
        timer.Connect(this, [this] { ++ticks; });
    }
    void OnTaken() override { heard += 't'; }
    void OnReturned() override { heard += Owner()->IsActive() ? 'r' : '?'; }
};
std::shared_ptr<SceneObject> NewBubble() {
    auto o = New<SceneObject>("bubble");
    o->Add<Bubble>();
    o->AddChild("label");
    return o;
}
}  // namespace

TEST(Pools, CallbacksAndTweensEndWhenTheObjectIsReturned) {
    Pool pool(NewBubble);
    Signal<> first, second;
    auto* object = Scene::Add(pool.Take());
    auto* bubble = object->Get<Bubble>();
    const Handle seen = bubble;
    bubble->Show(first);
    const Later<> answer{bubble, [bubble] { bubble->ticks += 100; }};
    Tween(bubble).Wait(0.3).Call([bubble] { bubble->ticks += 1000; });
    object->SetActive(false);
    object->SetActive(true);
    pool.Return(*object);
    EXPECT_FALSE(seen);
    ASSERT_EQ(Scene::Add(pool.Take()), object) << "the last one given back comes first";
    bubble->Show(second);
    first();
    answer();
    for (int i = 0; i < 5; ++i) Frame::Step(0.1);
    EXPECT_EQ(bubble->ticks, 0);
    second();
    bubble->OnClick();
    EXPECT_EQ(bubble->ticks, 1);
    EXPECT_EQ(bubble->clicks, 1);
    EXPECT_TRUE(bubble->label);
    EXPECT_EQ(bubble->heard, "trt");
    pool.Return(*object);
    EXPECT_THROW(pool.Return(*object), std::logic_error);
}

// Tweens of other objects may move a pooled object, or a part of it. They must end when the object returns to the pool,
// since it is then used for something else.
TEST(Pools, TweensOfOtherObjectsStopWhenTheMovedObjectIsReturned) {
    Pool pool(NewBubble);
    auto* effect = Scene::Add("effect");
    const Vec3 far{8, 8, 8};
    using Motion = Part (*)(SceneObject*, const Vec3&);
    const Motion motions[]{[](SceneObject* o, const Vec3& to) { return MoveTo(o, to, 1); },
                           [](SceneObject* o, const Vec3& to) { return MoveBy(o, to, 1); },
                           [](SceneObject* o, const Vec3& to) { return JumpTo(o, to, 1, 1, 1); },
                           [](SceneObject* o, const Vec3& to) { return FollowPath(o, {to}, 1); },
                           [](SceneObject* o, const Vec3& to) { return ScaleTo(o, to, 1); }};
    for (const bool of_whole : {true, false})
        for (const auto& motion : motions) {
            SCOPED_TRACE(std::to_string(&motion - motions) + (of_whole ? " of all" : " of a part"));
            auto* object = Scene::Add(pool.Take());
            auto* moved = of_whole ? object : object->Find("label");
            Tween(effect).Append(motion(moved, far));
            Frame::Step(0.1);
            EXPECT_TRUE(moved->Position() != Vec3() || moved->Scale() != Vec3(1, 1, 1));
            pool.Return(*object);
            ASSERT_EQ(Scene::Add(pool.Take()), object);
            moved->SetPosition({});
            moved->SetScale({1, 1, 1});
            Frame::Step(0.1);
            Frame::Step(2);
            EXPECT_EQ(moved->Position(), Vec3());
            EXPECT_EQ(moved->Scale(), Vec3(1, 1, 1));
            pool.Return(*object);
        }
}

TEST(Pools, CallbacksConnectedInOnStartLastForAllUses) {
    static Signal<> language;
    struct Caption : Behaviour {
        int changed = 0;
        void OnStart() override {
            language.Connect(this, [this] { ++changed; });
        }
    };
    Pool pool([] {
        auto o = New<SceneObject>("row");
        o->Add<Caption>();
        return o;
    });
    auto* row = Scene::Add(pool.Take());
    for (int use = 0; use < 3; ++use) {
        Frame::Step(0.1);
        pool.Return(*row);
        language();
        Scene::Add(pool.Take());
    }
    EXPECT_EQ(row->Get<Caption>()->changed, 3);
}

TEST(Pools, ObjectsCanBeReturnedWhileTheirParentIsDeactivated) {
    Pool pool([] { return New<SceneObject>("row"); });
    auto* list = Scene::Add("list");
    std::vector<Handle<SceneObject>> rows;
    for (int i = 0; i < 4; ++i) {
        rows.emplace_back(list->AddChild(pool.Take()));
        rows.back()->Add<Meddler>('d', [&](SceneObject& row) {
            EXPECT_EQ(row.Parent(), list) << "it still stands where it stood";
            pool.Return(row);
        });
    }
    list->SetActive(false);
    EXPECT_TRUE(list->Children().empty());
    for (auto& row : rows) EXPECT_FALSE(row);
}

TEST(Pools, HandlesAreNullIfAnObjectDestroysItselfInOnCreated) {
    Pool pool([] {
        auto o = New<SceneObject>("bubble");
        o->Add<Meddler>('c', [](SceneObject& bubble) { bubble.Destroy(); });
        return o;
    });
    const auto object = pool.Take();
    const Handle seen = object->Get<Meddler>();
    Scene::Add(object);
    EXPECT_FALSE(seen);
}

TEST(Pools, ForgetObjectsDestroyedWithTheirScene) {
    Pool pool(NewBubble);
    const Handle object = Scene::Add(pool.Take());
    SceneObject* raw = object.Get();
    Scene::Leave();
    EXPECT_THROW(pool.Return(*raw), std::logic_error);
    Frame::Step(0.1);
    EXPECT_EQ(Object::Count(), 1) << "only the scene's root is left";
}

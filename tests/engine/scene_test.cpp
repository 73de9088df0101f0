#include <gtest/gtest.h>
#include <thread>
#include "engine/scene/fields.h"
#include "engine/scene/frame.h"
#include "engine/scene/frame_share.h"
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

// Does something to its object inside one of its hooks.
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
        if (hook == when) meddle(*Where());
    }
};

TEST(Scene, HooksFollowTheSwitchesOfParents) {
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

TEST(Scene, HooksComeInPairsWhateverTheyDoThemselves) {
    const auto destroy = [](SceneObject& o) { o.Destroy(); };
    const auto off = [](SceneObject& o) { o.SetActive(false); };
    const auto again = [](SceneObject& o) {
        if (!o.IsOn()) o.SetActive(true);
    };
    const struct {
        char when;
        std::function<void(SceneObject&)> meddle;
        const char* heard;  // when it is added, switched off and destroyed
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

TEST(Scene, BehavioursStartOnceAndAreUpdatedWhileTheyLive) {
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

TEST(Scene, KeepsTheWholePlacementUnderANewParent) {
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

    for (const Vec3 flat : {Vec3{1, 1, 0}, Vec3{0, 1, 1}, Vec3{0, 0, 0}}) {  // as windows and bubbles pop up
        plain->SetScale(flat);
        child->SetParent(*tilted, Keep::World);
        child->SetWorldPosition({-4, 2, 5});
        child->SetParent(*plain, Keep::World);
        plain->SetScale({1, 1, 1});
        EXPECT_TRUE(near(child->WorldPosition(), {-4, 2, 5})) << "it comes to stand there as " << flat.x << " grows";
    }
}

TEST(Scene, SiblingsKeepToTheirRange) {
    auto* parent = Scene::Add("parent");
    for (const char* name : {"a", "b", "c"}) parent->AddChild(name);
    const auto order = [&] {
        std::string all;
        for (auto& child : parent->Children()) all += child->name;
        return all;
    };
    auto* b = parent->Find("b");
    b->SetSibling(-7);
    EXPECT_EQ(order(), "bac");
    b->SetSibling(9);
    EXPECT_EQ(order(), "acb");
    b->SetSibling(1);
    EXPECT_EQ(order(), "abc");
    EXPECT_EQ(b->Sibling(), 1U);
}

TEST(Scene, LeavingItTakesAllThatDoesNotStay) {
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

TEST(Scene, LoadsOverFramesWhileThePresentOneGoesOn) {
    FrameShare::measures = true;
    const Handle launcher = Scene::Add("launcher");
    int ready = 0, steps = 0, done = 0;
    const std::vector<Later<>> needs(
        20, Always{[&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(4));  // too much for one frame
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
        Tween::KillAll();  // as a reload of the game does
        Frame::Step(0.1);
    }
    EXPECT_GT(steps, 3);
    Frame::Step(0.1);
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(load);
    EXPECT_TRUE(Scene::Root().Find("Main"));
    EXPECT_EQ(Scene::Root().Children().size(), 1U);
    FrameShare::measures = false;
}

namespace {
struct Bubble : Behaviour {
    int clicks = 0, ticks = 0;
    std::string heard;
    Signal<> OnClick;
    Handle<SceneObject> label;
    void OnCreated() override {  // lasts as long as the object
        label = Where()->Children()[0].get();
        OnClick.Connect(this, [this] { ++clicks; });
    }
    void Show(Signal<>& timer) {
        timer.Connect(this, [this] { ++ticks; });
    }  // lasts for this use
    void OnTaken() override { heard += 't'; }
    void OnReturned() override { heard += Where()->IsActive() ? 'r' : '?'; }
};
std::shared_ptr<SceneObject> NewBubble() {
    auto o = New<SceneObject>("bubble");
    o->Add<Bubble>();
    o->AddChild("label");
    return o;
}
}  // namespace

TEST(Pools, WhatIsBoundInOneUseEndsWithIt) {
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

// An effect fades or moves a picture that isn't its own, and which meanwhile serves somebody else.
TEST(Pools, WhatOthersMoveRestsOnceItIsGivenBack) {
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

TEST(Pools, WhatIsBoundOnceLastsAsLongAsTheObject) {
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

TEST(Pools, TakeRowsBackThatLeaveTogether) {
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

TEST(Pools, KeepNoHandleToWhatEndsAsItIsMade) {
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

TEST(Pools, ForgetWhatASceneTookAlong) {
    Pool pool(NewBubble);
    const Handle object = Scene::Add(pool.Take());
    SceneObject* raw = object.Get();
    Scene::Leave();
    EXPECT_THROW(pool.Return(*raw), std::logic_error);
    Frame::Step(0.1);
    EXPECT_EQ(Object::Count(), 1) << "only the scene's root is left";
}

#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/draw/renderers.h"
#include "engine/scene/frame.h"
#include "engine/scene/moves.h"
#include "engine/ui/graphic.h"

// Part of the address sanitizer, used to count allocations. Null if the tests are built without the sanitizer.
extern "C" __attribute__((weak)) int __sanitizer_install_malloc_and_free_hooks(void (*allocated)(const volatile void*,
                                                                                                 std::size_t),
                                                                               void (*freed)(const volatile void*));

namespace {
// Number of allocations by this thread.
thread_local int allocated = 0;
const bool listening = __sanitizer_install_malloc_and_free_hooks &&
                       __sanitizer_install_malloc_and_free_hooks([](const volatile void*, std::size_t) { ++allocated; },
                                                                 [](const volatile void*) {});

std::shared_ptr<const Sprite> White() {
    auto white = std::make_shared<Sprite>();
    white->name = "white";
    white->uv = {0, 0.01F, 0.01F, 0};
    white->box = {-27.5F, -27.5F, 27.5F, 27.5F};  // One world unit wide and high.
    return white;
}

class DrawingTest : public testing::Test {
protected:
    std::shared_ptr<const Sprite> white = White();
    CountingDevice* chip = nullptr;
    SceneObject* scene = Scene::Add("scene");

    void SetUp() override {
        auto device = std::make_unique<CountingDevice>();
        chip = device.get();
        Drawing::Open(std::move(device));
    }
    void TearDown() override {
        Scene::Clear();
        ObjectDeleter::EndFrame();
        Drawing::device.reset();
    }
    SpriteRenderer* Add(SceneObject* parent, const char* name, int order = 0, const Vec3& at = {}) {
        auto* o = parent->AddChild(name);
        o->SetPosition(at);
        auto* r = o->Add<SpriteRenderer>();
        r->SetSprite(white);
        r->SetSortingOrder(order);
        return r;
    }
    std::string Drawn() {
        Drawing::Frame(100, 100, 0);
        std::string names;
        for (const Renderer* r : Drawing::Order()) names += r->Owner()->name;
        return names;
    }
};
}  // namespace

TEST_F(DrawingTest, SortsByQueueLayerOrderDepthAndAge) {
    // The names are the expected drawing order. Most sprites are added in the opposite order, so that age alone would
    // sort them wrongly.
    Add(scene, "9")->SetSortingLayer(1);
    Add(scene, "8", 70000)->SetQueue(2501);
    Add(scene, "7", 5, {0, 0, -9});
    Add(scene, "5", -3)->SetQueue(3001);
    Add(scene, "3", -3, {0, 0, 1});
    Add(scene, "4", -3, {0, 0, 1.0001F});  // Farther only by a rounding error: age decides.
    Add(scene, "2", -3, {0, 0, 2});
    Add(scene, "1", 32000, {0, 0, -9})->SetQueue(2002);
    Add(scene, "0", 32000)->SetQueue(2001);
    // A sorting group takes one place in the drawing order. Two of its items are sorted with the whole scene: "z",
    // which leaves the group, and "e", which has an early queue.
    auto* piece = scene->AddChild("piece");
    piece->Add<SortingGroup>()->SetSortingOrder(4);
    Add(piece, "b", 90000);
    Add(piece, "a", -90000);
    Add(piece, "z", 6)->SetLeavesGroup(true);
    Add(piece, "e", 40000)->SetQueue(2500);
    // A canvas takes one place, too, and draws its items in tree order.
    auto* bubble = scene->AddChild("bubble");
    auto* canvas = bubble->Add<Canvas>();
    canvas->SetSortingOrder(100000);
    auto* panel = Add(bubble, "P", 9)->Owner();
    Add(panel, "i", 8);
    Add(bubble, "t", -7);
    EXPECT_EQ(Drawn(), "e012345ab7z8Pit9");
    panel->SetSiblingIndex(1);
    EXPECT_EQ(Drawn(), "e012345ab7z8tPi9");
    canvas->SetSortingOrder(-4);
    piece->Get<SortingGroup>()->SetSortingOrder(-5);
    EXPECT_EQ(Drawn(), "e01abtPi23457z89");
    panel->Destroy();
    piece->SetActive(false);
    EXPECT_EQ(Drawn(), "01t2345789");
}

TEST_F(DrawingTest, ASortingGroupHidesItsPartsButCanBeRemovedWithoutThem) {
    Add(scene, "1", 1);
    Add(scene, "3", 3);
    auto* piece = scene->AddChild("piece");
    auto* group = piece->Add<SortingGroup>();
    group->SetSortingOrder(2);
    Add(piece, "a", 5);
    auto* effect = piece->AddChild("effect");
    auto* inner = effect->Add<SortingGroup>();
    inner->SetSortingOrder(-1);
    Add(effect, "x", 9);
    EXPECT_EQ(Drawn(), "1xa3");
    effect->Remove(*inner);
    EXPECT_EQ(Drawn(), "1ax3");
    group->SetShown(false);
    EXPECT_EQ(Drawn(), "13");
    piece->SetPosition({1, 0});
    EXPECT_EQ(Drawn(), "13");
    group->SetShown(true);
    EXPECT_EQ(Drawn(), "1ax3");
    piece->Remove(*group);
    EXPECT_EQ(Drawn(), "13ax");
}

TEST_F(DrawingTest, MaterialsAreSharedUntilARendererRequestsItsOwn) {
    Templates templates;
    templates.read = [](const std::string& name) { return Json{{"SpriteRenderer", {{"material", name}}}}; };
    const auto sepia = Material::Named("UiSepia");
    auto* first = Scene::Add(templates.Copy("UiSepia"))->Get<SpriteRenderer>();
    auto* second = Scene::Add(templates.Copy("UiSepia"))->Get<SpriteRenderer>();
    ASSERT_TRUE(sepia && first->SharedMaterial() == sepia && second->SharedMaterial() == sepia);
    first->OwnMaterial().SetAlpha(0.25F);
    EXPECT_TRUE(first->SharedMaterial()->Get().sepia == sepia->Get().sepia && sepia->Alpha() == 1);
    const Material& own = first->OwnMaterial();
    EXPECT_EQ(&own, &first->OwnMaterial());
    auto* copy = Scene::Add(Templates::Copy(*first->Owner()))->Get<SpriteRenderer>();
    first->OwnMaterial().SetAlpha(0.5F);
    EXPECT_TRUE(first->SharedMaterial()->Alpha() == 0.5F && copy->SharedMaterial()->Alpha() == 0.25F);
    Tween(scene)
        .Append(LookTo(&first->OwnMaterial(), &Look::cover, {1, 1, 1, 0.2F}, 1).Ease(Ease::Linear))
        .Insert(0, FadeTo(&first->OwnMaterial(), 1, 1).Ease(Ease::Linear));
    Frame::Step(0.5);
    EXPECT_NEAR(first->SharedMaterial()->Get().cover.a, (sepia->Get().cover.a + 0.2) / 2, 1e-6);
    EXPECT_NEAR(first->SharedMaterial()->Alpha(), 0.75, 1e-6);

    std::vector<std::shared_ptr<Material>> all(1600 * 5);
    for (auto& m : all) EXPECT_NO_THROW(m = New<Material>()) << "each part of a full board may fade alone";

    EXPECT_EQ(templates.Copy("UiSepai"), nullptr);
    EXPECT_NE(LogBook::last.find("UiSepai"), std::string::npos) << LogBook::last;
    LogBook::errors = 0;
}

TEST_F(DrawingTest, CopiesHaveTheCurrentSpriteAndColorOfTheOriginal) {
    Sprites::Add(white);
    const Color red{1, 0, 0, 0.5F};
    auto* sprite = Add(scene, "sprite");
    auto* o = scene->AddChild("image");
    o->Add<Box>();
    auto* image = o->Add<Image>();
    image->SetSprite("white");
    for (Renderer* r : {static_cast<Renderer*>(sprite), static_cast<Renderer*>(image)}) r->SetColor(red);
    const auto* second = Scene::Add(Templates::Copy(*scene));
    const auto* sprite_copy = second->GetBelow<SpriteRenderer>();
    const auto* image_copy = second->GetBelow<Image>();
    EXPECT_TRUE(sprite_copy->GetSprite() == white && sprite_copy->GetColor() == red);
    EXPECT_TRUE(image_copy->GetSprite() == white && image_copy->GetColor() == red);
    Sprites::Clear();
}

TEST_F(DrawingTest, ParticlesNotifyOnceWhenTheyHaveEnded) {
    auto* o = scene->AddChild("sparks");
    o->SetActive(false);
    auto* sparks = o->Add<Particles>();
    sparks->rate = 0;
    sparks->burst = 3;
    sparks->life = {0.5F, 0.5F};
    int ends = 0;
    sparks->OnEnded.Connect(sparks, [&] { ++ends; });
    const auto wait = [](int tenths) {
        while (tenths-- > 0) Frame::Step(0.1);
    };
    o->SetActive(true);
    wait(4);
    EXPECT_EQ(ends, 0);
    wait(9);
    EXPECT_EQ(ends, 1) << "a burst is over with its last spark, and only once";
    sparks->Play();
    wait(9);
    EXPECT_EQ(ends, 2) << "it can be played again";
    sparks->rate = 100;
    wait(9);
    Particles::FadeAway(*scene, 0.2F);
    wait(1);
    EXPECT_EQ(ends, 2);
    wait(9);
    EXPECT_EQ(ends, 3) << "a stream, when it was ended and what was out is gone";
    sparks->SetEmitting(true);
    wait(1);
    sparks->Stop();
    wait(9);
    EXPECT_EQ(ends, 4);
    sparks->rate = 1e30F;  // A typo in a template must not freeze the game.
    sparks->SetEmitting(true);
    wait(1);
    EXPECT_EQ(ends, 4);
}

TEST_F(DrawingTest, UnchangedSpritesAreNotSortedOrUploadedAgain) {
    auto* camera = scene->AddChild("camera")->Add<Camera>();
    camera->mask = 1;
    auto glow = New<Material>(Look{.pulse_alpha = 0.5F});
    std::vector<SpriteRenderer*> all;
    for (int i = 0; i < 400; ++i) {
        all.push_back(Add(scene, "s", i % 7, {static_cast<float>(i % 20 - 10), static_cast<float>(i / 20 - 10), 0}));
        if (i % 3 == 0) all.back()->SetMaterial(glow);
    }
    const auto frame = [&](double time) {
        Drawing::counts = {};
        chip->counts = {};
        Drawing::Frame(100, 100, time);
    };
    frame(0);
    EXPECT_TRUE(Drawing::counts.built == 400 && Drawing::counts.sorted == 1 && Drawing::counts.listed == 1);
    EXPECT_EQ(chip->indices, 15 * 15 * 6) << "what it sees and a quarter more around, no more";
    frame(1);
    EXPECT_EQ(Drawing::counts.built + Drawing::counts.sorted + Drawing::counts.listed + chip->counts.uploads, 0);
    EXPECT_EQ(chip->counts.draws, 1);
    if (!__sanitizer_install_malloc_and_free_hooks) GTEST_SKIP() << "memory is only counted with the sanitizer";
    ASSERT_TRUE(listening && allocated > 400);
    allocated = 0;
    Frame::Step(0.016);
    frame(1.1);
    EXPECT_EQ(allocated, 0) << "pieces of memory";
    camera->Owner()->SetPosition({0.2F, 0.1F});
    frame(2);
    EXPECT_EQ(Drawing::counts.listed + chip->counts.uploads, 0) << "moving the camera a little is free too";
    glow->Set(&Look::sepia, 1.0F);
    frame(3);
    EXPECT_TRUE(Drawing::counts.built == 0 && chip->counts.uploads == 1) << "one look for all who share it";
    all[210]->Owner()->SetPosition({0.5F, 0.5F});
    frame(4);
    EXPECT_TRUE(Drawing::counts.built == 1 && Drawing::counts.listed == 0);
    EXPECT_EQ(chip->counts.bytes, 4 * sizeof(Vertex));
    all[210]->Owner()->SetPosition({50, 0});
    frame(5);
    EXPECT_EQ(Drawing::counts.listed, 1);
    EXPECT_EQ(chip->indices, (16 * 16 - 1) * 6);
    all[209]->Owner()->SetLayer(3);
    frame(6);
    EXPECT_EQ(chip->indices, (16 * 16 - 2) * 6) << "the camera's mask leaves it out";
}

TEST_F(DrawingTest, AFrameIsDrawnOnlyIfSomethingVisibleHasChanged) {
    auto* camera = scene->AddChild("camera")->Add<Camera>();
    auto* sprite = Add(scene, "sprite");
    const auto plain = New<Material>(), glow = New<Material>(Look{.pulse_light = 0.5F});
    sprite->SetMaterial(plain);
    const auto drawn = [](int frames = 1) {
        int count = 0;
        while (frames-- > 0) count += Drawing::Frame(100, 100, 0, false);
        return count;
    };
    const auto changes = [&](const std::function<void()>& change) {
        drawn(3);
        EXPECT_EQ(drawn(3), 0);
        change();
        return drawn(3);
    };
    EXPECT_EQ(changes([&] { sprite->SetColor({1, 0, 0, 1}); }), 1);
    EXPECT_EQ(changes([&] { plain->Set(&Look::sepia, 1.0F); }), 1);
    EXPECT_EQ(changes([&] { camera->Owner()->SetPosition({0.01F, 0}); }), 1);
    EXPECT_EQ(changes([&] { camera->size = 6; }), 1);
    EXPECT_EQ(changes([&] { Drawing::device->Put(0, 0, 0, 8, 8, nullptr); }), 1);
    EXPECT_EQ(changes([&] { plain->Set(&Look::pulse_alpha, 0.5F); }), 3) << "it goes on by itself";
    plain->Set({});
    EXPECT_EQ(changes([&] { sprite->SetMaterial(glow); }), 3);
    sprite->Owner()->SetActive(false);
    EXPECT_EQ(changes([&] { EXPECT_TRUE(Drawing::Frame(100, 100, 0)) << "when told to"; }), 0);

    for (int device = 0; device < 2; ++device) {
        Drawing::Open(std::make_unique<CountingDevice>());
        EXPECT_EQ(drawn(), 1) << "one that is new has shown nothing yet";
    }
}

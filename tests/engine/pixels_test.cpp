// Tests the pixels on the screen, drawn offscreen with OpenGL ES: by the graphics chip, or by a software renderer.
#include <SDL.h>
#include <gtest/gtest.h>
#include "engine/draw/renderers.h"
#include "engine/ui/box.h"

namespace {
constexpr int kSize = 64;
const Color kRed{1, 0, 0}, kGreen{0, 1, 0}, kBlue{0, 0, 1}, kWhite;

// The screen has 64 x 64 pixels, each one world unit wide, with (0, 0) in the middle. The texture page is white above
// and blue below.
class PixelsTest : public testing::Test {
protected:
    std::shared_ptr<Sprite> white = std::make_shared<Sprite>();
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    SceneObject* scene = Scene::Add("scene");
    Camera* camera = nullptr;

    void SetUp() override {
        SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
        ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0) << SDL_GetError();
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        window = SDL_CreateWindow("", 0, 0, kSize, kSize, SDL_WINDOW_OPENGL);
        ASSERT_TRUE(window && (context = SDL_GL_CreateContext(window))) << SDL_GetError();
        Drawing::Open(NewGlesDevice());
        constexpr std::size_t kBytes = std::size_t{Device::kPage} * Device::kPage * 4;
        std::vector<std::uint8_t> texels(kBytes, 255);
        for (std::size_t i = kBytes / 2; i < kBytes; i += 4) texels[i] = texels[i + 1] = 0;
        static const int page = *Drawing::NewPage();
        Drawing::device->Put(page, 0, 0, Device::kPage, Device::kPage, texels.data());
        white->page = static_cast<std::uint8_t>(page);
        white->name = "white";
        white->uv = {0.1F, 0.3F, 0.3F, 0.1F};
        white->box = {-8, -8, 8, 8};
        camera = scene->AddChild("camera")->Add<Camera>();
        camera->size = kSize / 2;
        camera->clear = kGreen;
    }
    void TearDown() override {
        Scene::Clear();
        ObjectDeleter::EndFrame();
        Sprites::Clear();
        Drawing::device.reset();
        SDL_GL_DeleteContext(context);
        SDL_DestroyWindow(window);
        SDL_Quit();
    }
    SpriteRenderer* Add(SceneObject* parent, const Color& color, Vec2 at, Vec2 size = {16, 16}) {
        auto* r = parent->AddChild("sprite")->Add<SpriteRenderer>();
        r->Owner()->SetPosition(at);
        r->SetSprite(white);
        r->SetSize(size);
        r->SetColor(color);
        return r;
    }
    void Draw() {
        Drawing::Frame(kSize, kSize, 0);
        pixels_ = Drawing::device->Read(kSize, kSize);
    }
    void Expect(Vec2 at, const Color& color, const char* what) const {
        const auto first = static_cast<std::size_t>((kSize / 2 - 1 - static_cast<int>(at.y)) * kSize + kSize / 2 +
                                                    static_cast<int>(at.x)) *
                           4;
        const float wanted[] = {color.r, color.g, color.b};
        for (std::size_t i = 0; i < 3; ++i)
            EXPECT_NEAR(pixels_[first + i] / 255.0, wanted[i], 0.01) << what << ", channel " << i;
    }

private:
    std::vector<std::uint8_t> pixels_;
};
}  // namespace

TEST_F(PixelsTest, DrawsSpritesMaterialsAndRenderTextures) {
    Add(scene, kRed, {-20, 20});
    Add(scene, kBlue, {-14, 20})->SetSortingOrder(-1);
    Add(scene, kWhite.Faded(0.25F), {0, 20});
    auto blue = std::make_shared<Sprite>(*white);
    blue->uv = {0.1F, 0.9F, 0.3F, 0.7F};
    auto* grey = Add(scene, kWhite, {20, 20});
    grey->SetSprite(blue);
    grey->SetMaterial(New<Material>(Look{.saturation = 0}));
    Add(scene, kBlue, {20, 0})->SetMaterial(New<Material>(Look{.light = {1, 0, 0, 0}}));

    // A second camera draws into a picture. One sprite shows the picture; another one is a white sheet with holes where
    // the picture is opaque.
    auto* away = Add(scene, kRed, {-12, 12}, {8, 8})->Owner();  // In the upper left of the second camera's view.
    away->SetLayer(5);
    auto* second = scene->AddChild("second")->Add<Camera>();
    second->mask = 1U << 5;
    second->size = 16;
    second->clear = Color{0, 0, 0, 0};
    second->picture = Sprites::NewRenderTexture(32, 32);
    camera->mask = ~second->mask;
    for (const float x : {-16.0F, 16.0F}) {
        auto* shown = Add(scene, kWhite, {x, -16}, {32, 32});
        shown->SetSprite(second->picture);
        shown->SetPaint(x < 0 ? Paint::Sprite : Paint::Hole);
    }
    Draw();
    Expect({-20, 20}, kRed, "a sprite");
    Expect({-13, 20}, kRed, "the higher order lies above");
    Expect({-10, 20}, kBlue, "the rest of the lower one");
    Expect({0, 20}, {0.25F, 1, 0.25F}, "one that lets the ground through");
    Expect({20, 20}, {0.114F, 0.114F, 0.114F}, "a grey one");
    Expect({20, 0}, {1, 0, 1}, "a lit one");
    Expect({-28, -4}, kRed, "what the second camera saw, the right way up");
    Expect({-28, -28}, kGreen, "and nothing where it saw nothing");
    Expect({4, -4}, kGreen, "the hole");
    Expect({4, -28}, kWhite, "the sheet around it");
}

TEST_F(PixelsTest, DrawsColorOverlaysAndMeshes) {
    auto blue = std::make_shared<Sprite>(*white);
    blue->uv = {0.1F, 0.9F, 0.3F, 0.7F};
    const auto flat = Material::Named("UIOneColor");
    const auto pale = New<Material>(Look{.cover = {1, 1, 1, 0.2F}});
    Add(scene, kWhite, {-20, 20})->SetMaterial(flat);
    auto* other = Add(scene, kRed, {0, 20});
    other->SetSprite(blue);
    other->SetMaterial(flat);
    auto* soft = Add(scene, kWhite.Faded(0.5F), {20, 20});
    soft->SetSprite(blue);
    soft->SetMaterial(pale);

    const auto ground = New<Mesh>();
    ground->AddQuad({-28, -28, -12, -12}, white, white->uv);
    ground->AddQuad({-8, -28, 8, -12}, blue, blue->uv);
    scene->AddChild("ground")->Add<MeshRenderer>()->SetMesh(ground);
    Draw();
    const Color one = flat->Get().cover;
    Expect({-20, 20}, one, "one colour, whatever the picture shows");
    Expect({0, 20}, one, "and whatever it is tinted");
    Expect({20, 20}, {0.1F, 0.6F, 0.5F}, "a fifth white, half there");
    Expect({-20, -20}, kWhite, "a mesh");
    Expect({0, -20}, kBlue, "its other half shows another picture");
    for (std::size_t i = 4; i < 8; ++i) ground->colors[i] = kWhite.Faded(0);
    ground->OnChanged();
    Draw();
    Expect({-20, -20}, kWhite, "half of it was recoloured");
    Expect({0, -20}, kGreen, "it is no longer seen");
}

TEST_F(PixelsTest, CamerasConvertBetweenWorldAndScreenPositions) {
    auto* rig = camera->Owner();
    rig->SetScale({3, 3, 1});  // The camera's scale must have no effect.
    rig->SetTurn({0, 0, 90});
    rig->SetPosition({5, -3, -10});
    Add(scene, kRed, {12, 9}, {4, 4});
    Draw();
    const Vec2 pixel = camera->ToScreen({12, 9}), middle{kSize / 2, kSize / 2};
    Expect(pixel - middle, kRed, "where the camera says");
    EXPECT_LT((pixel - middle - Vec2{12, -7}).Length(), 0.001F);
    EXPECT_LT((camera->ToWorld(pixel) - Vec2{12, 9}).Length(), 0.001F);

    auto* other = scene->AddChild("other")->Add<Camera>();
    other->picture = Sprites::NewRenderTexture(32, 16);
    other->size = 4;
    EXPECT_EQ(other->ToScreen({8, 4}), (Vec2{32, 16})) << "its own picture counts, not the screen";
}

TEST_F(PixelsTest, BoxesFadeAndClipTheSpritesAndParticlesInThem) {
    auto* window = scene->AddChild("window");
    window->Add<Box>()->SetSize({20, 20});
    window->box->clips = true;
    auto* card = window->AddChild("card");
    card->Add<Box>();
    Add(card->AddChild("piece"), kRed, {10, 0});
    Sprites::Add(white);
    auto* sparks = card->AddChild("sparks")->Add<Particles>();
    sparks->sprite = "white";
    sparks->rate = 0;
    sparks->burst = 3000;  // Enough to cover the whole screen.
    sparks->area = {40, 40};
    sparks->speed = {};
    sparks->size = {1, 1};
    sparks->color = sparks->end_color = kBlue;
    sparks->fade = {1, 1};
    sparks->SetSortingOrder(-1);
    sparks->Play();
    Draw();
    Expect({5, 0}, kRed, "inside");
    for (int at = 12; at < 32; ++at) {
        Expect({static_cast<float>(at), 0}, kGreen, "cut off");
        Expect({0, static_cast<float>(-at)}, kGreen, "no spark outside");
    }
    sparks->Stop();
    window->box->SetAlpha(0.5F);
    Draw();
    Expect({5, 0}, {0.5F, 0.5F, 0}, "half faded");
    window->box->SetAlpha(0);
    Draw();
    Expect({5, 0}, kGreen, "faded away");
}

// The whole way, without a display: pictures from files, drawn by the real device, and looked at on the screen.
#include <SDL.h>
#include <gtest/gtest.h>
#include "engine/app/application.h"
#include "engine/draw/renderers.h"
#include "engine/system/files.h"
#include "engine/system/preferences.h"
#include "engine/ui/graphic.h"
#include "engine/ui/touch.h"
#include "support/temp_folder.h"

namespace {
constexpr int kSide = 64;

// A flag, red above green, and a white square.
void WriteBook(const std::filesystem::path& folder) {
    PictureBook::Texels flag(64 * 64 * 4, 255), white(32 * 32 * 4, 255);
    for (std::size_t i = 0; i < flag.size(); i += 4) flag[i + (i < flag.size() / 2 ? 1 : 0)] = flag[i + 2] = 0;
    ASSERT_TRUE(PictureBook::Write(
        folder,
        {{{64, 64}, {32, 32}},
         {{"flag", 0, 0, 0, 64, 64, {-16, -16, 16, 16}, {}}, {"white", 1, 0, 0, 32, 32, {-8, -8, 8, 8}, {}}}},
        {flag, white}));
}

class ScreenTest : public testing::Test {
protected:
    TempFolder pictures;

    void SetUp() override {
        WriteBook(pictures.path);
        ASSERT_TRUE(Application::Open({"test", kSide, kSide, pictures.path}));
        auto* camera = Scene::Add("camera")->Add<Camera>();
        camera->size = kSide / 2;  // a unit is a pixel
        camera->clear = Color{};
    }
    void TearDown() override {
        Scene::Clear();
        Undertaker::EndFrame();
        Application::Close();
    }
    static void Show(std::shared_ptr<const Sprite> sprite, const Vec3& at) {
        auto* shown = Scene::Add("sprite")->Add<SpriteRenderer>();
        shown->SetSprite(std::move(sprite));
        shown->SetSize({24, 24});
        shown->Where()->SetPosition(at);
    }
    // From the middle of the screen, y up, as "rgb" with a digit for each, 0 to 9.
    static std::string At(int x, int y) {
        const auto pixels = Drawing::device->Read(kSide, kSide);
        std::string color;
        for (std::size_t i = 0; i < 3; ++i)
            color += std::to_string(
                (pixels[static_cast<std::size_t>((kSide / 2 - 1 - y) * kSide + kSide / 2 + x) * 4 + i] * 9 + 127) /
                255);
        return color;
    }
};
}  // namespace

TEST_F(ScreenTest, PicturesFromFilesStandUpright) {
    Show(Sprites::Get("flag"), {-16, 16});

    // One that was downloaded: what the screen shows so far.
    Application::Frame(0.01);
    const auto png = pictures.path / "downloaded.png";
    ASSERT_EQ(Application::SavePicture(png), "");
    const auto downloaded = Sprites::FromBytes(*Files::Read(png));
    ASSERT_TRUE(downloaded) << downloaded.error();
    EXPECT_EQ((*downloaded)->box, (Rect{-32, -32, 32, 32}));
    Show(*downloaded, {0, -16});

    Application::Frame(0.01);
    EXPECT_EQ(At(-16, 22) + " " + At(-16, 10), "900 090");
    EXPECT_EQ(At(-6, -8) + " " + At(-6, -12) + " " + At(-6, -20), "900 090 999");
}

// More pictures than the first pages hold, and then the system takes the chip away: all looks as it did.
TEST_F(ScreenTest, PicturesStayWhenPagesAreAddedAndWhenTheChipForgetsAll) {
    constexpr int kCount = 12, kSide = Device::kPage;
    PictureBook book;
    PictureBook::Texels blue(std::size_t{kSide} * kSide * 4, 255);
    for (std::size_t i = 0; i < blue.size(); i += 4) blue[i] = blue[i + 1] = 0;
    for (int i = 0; i < kCount; ++i) {
        book.sheets.push_back({kSide, kSide});
        book.pictures.push_back({"large" + std::to_string(i), i, 0, 0, kSide, kSide, {-8, -8, 8, 8}, {}});
    }
    const TempFolder more;
    ASSERT_TRUE(PictureBook::Write(more.path, book, std::vector(kCount, blue)));
    Sprites::Load(more.path);

    Show(Sprites::Get("flag"), {-16, 16});
    std::vector<std::shared_ptr<const Sprite>> held;
    for (int i = 0; i < kCount; ++i) held.push_back(Sprites::Get("large" + std::to_string(i)));
    Show(held.back(), {16, -16});
    const auto png = more.path / "downloaded.png";
    ASSERT_EQ(Application::SavePicture(png), "");
    Show(*Sprites::FromBytes(*Files::Read(png)), {0, -36});  // white, as the screen still is
    for (const char* when : {"more pages", "a chip that knows nothing"}) {
        Application::Frame(0.01);
        EXPECT_EQ(At(-16, 22) + " " + At(-16, 10) + " " + At(16, -16) + " " + At(0, -10), "900 090 009 999") << when;
        auto* window = SDL_GL_GetCurrentWindow();
        SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
        ASSERT_TRUE(SDL_GL_CreateContext(window)) << SDL_GetError();
        SDL_Event event{};
        event.type = SDL_RENDER_DEVICE_RESET;
        SDL_PushEvent(&event);
    }
    Application::Frame(0.01);
}

TEST_F(ScreenTest, HalfFadedBoxesFadeAsOnePicture) {
    auto* group = Scene::Add("group");
    group->Add<Box>();
    group->Add<Canvas>();
    const auto add = [&](float side, const Color& color) {
        auto* o = group->AddChild("image");
        o->Add<Box>()->SetSize({side, side});
        auto* image = o->Add<Image>();
        image->SetSprite("white");
        image->SetColor(color);
    };
    add(40, {1, 0, 0, 1});
    add(20, {0, 1, 0, 1});
    for (const auto& [alpha, inner, outer] :
         {std::tuple{0.4F, "595", "955"}, {0.25F, "797", "977"}, {1.0F, "090", "900"}, {0.0F, "999", "999"}}) {
        group->box->SetAlpha(alpha);
        Application::Frame(0.01);
        EXPECT_EQ(At(0, 0), inner) << alpha << ": nothing below shows through";
        EXPECT_EQ(At(15, 15), outer) << alpha;
        EXPECT_EQ(At(25, 0), "999") << alpha;
    }
}

TEST_F(ScreenTest, PausesAndEndsInsideTheSystemsOwnNotice) {
    std::string heard;
    auto listener = New<Object>();
    Application::OnPause.Connect(listener.get(), [&](bool on) { heard += on ? "pause " : "back "; });
    Application::OnQuit.Connect(listener.get(), [&] { heard += "quit "; });
    Preferences::Set("volume", 0.5F);
    for (const auto type : {SDL_APP_WILLENTERBACKGROUND, SDL_APP_DIDENTERFOREGROUND, SDL_APP_TERMINATING}) {
        SDL_Event event{};
        event.type = type;
        SDL_PushEvent(&event);
    }
    EXPECT_EQ(heard, "pause back quit ");
    Preferences::Reload();
    EXPECT_EQ(Preferences::Float("volume"), 0.5F) << "written in time";
    Application::Run();
    EXPECT_EQ(heard, "pause back quit ") << "once is enough";
}

TEST_F(ScreenTest, TellsOfTheFocusAndTheBackKey) {
    Application::Frame(0.01);
    std::string heard;
    auto listener = New<Object>();
    Application::OnFocus.Connect(listener.get(), [&](bool on) { heard += on ? "here " : "away "; });
    Application::OnBack.Connect(listener.get(), [&] { heard += "back "; });
    Application::OnPause.Connect(listener.get(), [&] { heard += "pause "; });
    const auto send = [&](Uint32 type, SDL_WindowEventID what, SDL_Keycode key) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_WINDOWEVENT) event.window.event = static_cast<Uint8>(what);
        else event.key.keysym.sym = key;
        SDL_PushEvent(&event);
        Application::Frame(0.01);
        return std::exchange(heard, {});
    };
    EXPECT_EQ(send(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_LOST, 0), "away ");
    EXPECT_EQ(send(SDL_WINDOWEVENT, SDL_WINDOWEVENT_FOCUS_GAINED, 0), "here ");
    EXPECT_EQ(send(SDL_KEYDOWN, SDL_WINDOWEVENT_NONE, SDLK_AC_BACK), "");
    EXPECT_EQ(send(SDL_KEYUP, SDL_WINDOWEVENT_NONE, SDLK_AC_BACK), "back ");

    struct Writer : TouchPart {
        bool Type(const SDL_Event&) override { return true; }
    };
    Touch::SetFocus(Scene::Add("writer")->Add<Writer>());
    EXPECT_EQ(send(SDL_KEYUP, SDL_WINDOWEVENT_NONE, SDLK_ESCAPE), "");
}

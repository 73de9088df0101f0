#include "engine/app/application.h"
#include <SDL.h>
#include <png.h>
#include <chrono>
#include <cstdlib>
#include <thread>
#include "engine/audio/audio_device.h"
#include "engine/base/clock.h"
#include "engine/draw/drawing.h"
#include "engine/draw/sprites.h"
#include "engine/scene/frame.h"
#include "engine/scene/frame_share.h"
#include "engine/system/preferences.h"
#include "engine/system/time.h"
#include "engine/text/text_book.h"
#include "engine/ui/touch.h"

Signal<bool> Application::OnPause, Application::OnFocus;
Signal<> Application::OnQuit, Application::OnBack;
Signal<const std::string&> Application::OnKey;
Later<> Application::OnClose;

namespace {
SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;
bool quits = false, ended = false, paused = false, offscreen = false, unseen = false;
bool drawn = false;      // in this frame
double hurry = 0;        // seconds left
double touched = 0;      // when she last touched anything, by Clock::RealNow()
std::int64_t awake = 0;  // when the last frame began, by DeviceClock::Monotonic()
bool covered = true;     // the window may have lost its picture

void Pause(bool on) {
    if (paused == on) return;
    paused = on;
    awake = DeviceClock::Monotonic();  // a phone sleeps inside the frame in which she leaves, and told of it
    if (on) Touch::CancelAll();
    else covered = true;
    AudioDevice::Pause(on);
    Application::OnPause(on);
    if (on) Preferences::Flush();
}

// A computer that falls asleep tells nobody. Once it is awake again, she has left and is back.
void NoticeSleep() {
    constexpr std::int64_t kAsleep = 10'000;  // ms from frame to frame
    const auto before = std::exchange(awake, DeviceClock::Monotonic());
    if (paused || awake - before < kAsleep) return;
    Application::slept = TimeSpan::OfMillis(awake - before).Seconds();
    Pause(true);
    Application::slept = 0;
    Pause(false);
}

void End() {
    if (std::exchange(ended, true)) return;
    Application::OnQuit();
    Preferences::Flush();
}

// X's library ends the program as soon as its server or our window is gone, in the middle of a frame: no destructor
// bears that. So we end first, with all saved.
void EndWithoutDisplay() {
    if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11") return;
    using Handler = int (*)(void*, void*);
    constexpr Handler kEnd = [](void*, void*) -> int {
        End();
        std::_Exit(EXIT_FAILURE);
    };
    void* const x = SDL_LoadObject("libX11.so.6");
    for (const char* kind : {"XSetIOErrorHandler", "XSetErrorHandler"})
        if (void* const set = x ? SDL_LoadFunction(x, kind) : nullptr)
            reinterpret_cast<Handler (*)(Handler)>(set)(kEnd);
}

// Where the screen's free part is small, the window fits into it together with its frame.
void FitIntoScreen() {
    SDL_Rect free;
    if (offscreen || SDL_GetDisplayUsableBounds(std::max(0, SDL_GetWindowDisplayIndex(window)), &free) != 0) return;
    int width = 0, height = 0, top = 0, left = 0, bottom = 0, right = 0;
    SDL_GetWindowSize(window, &width, &height);
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    free = {free.x + left, free.y + top, free.w - left - right, free.h - top - bottom};
    if (width <= free.w && height <= free.h) return;
    width = std::min(width, free.w);
    height = std::min(height, free.h);
    SDL_SetWindowSize(window, width, height);
    SDL_SetWindowPosition(window, free.x + (free.w - width) / 2, free.y + (free.h - height) / 2);
}

// The screen doesn't go dark while she plays. A game that lies there open is no reason to keep it lit, or unlocked.
void KeepScreenLit() {
    constexpr double kThinks = 120;  // seconds without a touch
    const bool plays = !paused && Clock::RealNow() - touched < kThinks;
    if (plays && SDL_IsScreenSaverEnabled()) SDL_DisableScreenSaver();
    if (!plays && !SDL_IsScreenSaverEnabled()) SDL_EnableScreenSaver();
}

void Measure() {
    Drawing::screen = Application::Size();
    Touch::dots_per_inch = Application::GetDisplay().dots_per_inch;
}

// Called inside the system's own notice; the queue may come too late.
int Watch(void*, SDL_Event* event) {
    if (event->type == SDL_APP_WILLENTERBACKGROUND) Pause(true);
    if (event->type == SDL_APP_DIDENTERFOREGROUND) Pause(false);
    if (event->type == SDL_APP_TERMINATING) {
        Application::Quit();
        End();
    }
    return 0;
}

void Hear(const SDL_Event& event) {
    if (event.type >= SDL_KEYDOWN && event.type < SDL_CLIPBOARDUPDATE)
        touched = Clock::RealNow();  // keys, mouse, fingers
    if (event.type == SDL_QUIT) Application::OnClose ? Application::OnClose() : Application::Quit();
    if (event.type == SDL_RENDER_DEVICE_RESET) {  // back from the background, with a context that knows nothing
        context = SDL_GL_GetCurrentContext();
        Drawing::Restart();
        covered = true;
    }
    if (event.type == SDL_WINDOWEVENT) {
        const auto what = event.window.event;
        if (what == SDL_WINDOWEVENT_MINIMIZED || what == SDL_WINDOWEVENT_HIDDEN) Pause(true);
        if (what == SDL_WINDOWEVENT_RESTORED || what == SDL_WINDOWEVENT_SHOWN) Pause(false);
        if (what == SDL_WINDOWEVENT_EXPOSED) covered = true;
        if (what == SDL_WINDOWEVENT_SIZE_CHANGED || what == SDL_WINDOWEVENT_DISPLAY_CHANGED) Measure();
        if (what == SDL_WINDOWEVENT_FOCUS_GAINED) {
            Pause(false);  // she plays in it, whatever else the desktop forgets to tell
            Application::OnFocus(true);
        }
        if (what == SDL_WINDOWEVENT_FOCUS_LOST) {
            Touch::CancelAll();
            Application::OnFocus(false);
        }
    }
    const bool wanted = Touch::Hear(event);  // a field that is written in is left first
    if (!wanted && event.type == SDL_KEYUP &&
        (event.key.keysym.sym == SDLK_AC_BACK || event.key.keysym.sym == SDLK_ESCAPE))
        Application::OnBack();
    if (!wanted && event.type == SDL_KEYDOWN && event.key.repeat == 0)
        Application::OnKey(SDL_GetKeyName(event.key.keysym.sym));
}

void Draw() {
    if (!window || unseen || paused) return;
    const Vec2 size = Application::Size();
    drawn = Drawing::Frame(static_cast<int>(size.x), static_cast<int>(size.y), Clock::Now(), covered);
    covered = false;
}
const bool registered = Frame::Join(Frame::kDraw, Draw);
}  // namespace

bool Application::Open(const Options& options) {
    quits = ended = paused = false;
    covered = true;
    touched = Clock::RealNow();
    Sprites::Load(options.pictures);
    const auto set = [](const char* name) { return !std::string_view(std::getenv(name) ?: "").empty(); };
    if (!set("SDL_VIDEODRIVER") && !set("DISPLAY") && !set("WAYLAND_DISPLAY"))
        SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());  // in the desktop's list of who keeps the screen lit
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");  // on phones
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");                       // a finger is no mouse as well
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    const auto fail = [] {
        LogBook::Error(std::string("the window can't be opened: ") + SDL_GetError());
        Close();
        return false;
    };
    if (SDL_Init(SDL_INIT_VIDEO) != 0) return fail();
    offscreen = std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen";  // also where no display answers
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                              options.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window || !(context = SDL_GL_CreateContext(window))) return fail();
    SDL_SetWindowMinimumSize(window, std::min(options.width, 800), std::min(options.height, 480));
    EndWithoutDisplay();
    SDL_GL_SetSwapInterval(1);
    Measure();
    SDL_AddEventWatch(Watch, nullptr);
    try {
        Drawing::Open(NewGlesDevice());
    } catch (const std::exception& e) {
        LogBook::Error(e.what());
        Close();
        return false;
    }
    return Texts().Load();
}
void Application::Close() {
    SDL_DelEventWatch(Watch, nullptr);
    Drawing::device.reset();
    Sprites::Clear();
    AudioDevice::Close();
    if (context) SDL_GL_DeleteContext(std::exchange(context, nullptr));
    if (window) SDL_DestroyWindow(std::exchange(window, nullptr));
    SDL_Quit();
}

void Application::Frame(double real_seconds) {
    for (SDL_Event event; window && SDL_PollEvent(&event);) Hear(event);
    if (window) KeepScreenLit();
    ::Frame::Step(real_seconds);
    if (std::exchange(drawn, false)) SDL_GL_SwapWindow(window);
}
void Application::Skip(int frames, double real_seconds) {
    unseen = true;
    while (frames-- > 0) Frame(real_seconds);
    unseen = false;
}
void Application::Hurry(double seconds) {
    hurry = seconds;
    if (window) SDL_GL_SetSwapInterval(hurry > 0 ? 0 : 1);
}
void Application::Run() {
    using Steady = std::chrono::steady_clock;
    constexpr auto kFrame = std::chrono::microseconds(16'600);
    constexpr double kHitch = 0.1, kSlowest = 0.5;
    double usual = 0;                                          // that a frame takes here
    constexpr auto kInAHurry = std::chrono::milliseconds(50);  // from picture to picture
    FrameShare::measures = true;
    SDL_PumpEvents();  // by now the system has said how wide the window's frame is
    FitIntoScreen();
    awake = DeviceClock::Monotonic();
    for (auto last = Steady::now(), seen = last; !quits;) {
        const auto now = Steady::now();
        NoticeSleep();
        unseen = hurry > 0 && (!unseen || now - seen < kInAHurry);
        if (!unseen) seen = now;
        const double passed = std::chrono::duration<double>(now - last).count();
        // After a hitch the game goes on where it was, it doesn't leap. Where all frames take long, none is a hitch.
        Frame(std::min(passed, std::max(kHitch, 2 * usual)));
        usual += (std::min(passed, kSlowest) - usual) / 20;
        last = now;
        if (hurry > 0 && !paused) {
            const double left = hurry - std::chrono::duration<double>(Steady::now() - now).count();
            if (left <= 0) Hurry(0);
            else hurry = left;
            continue;
        }
        std::this_thread::sleep_until(now + (paused ? 10 : 1) * kFrame);  // also where the screen doesn't hold us back
    }
    unseen = false;
    End();
}
void Application::Quit() { quits = true; }

Vec2 Application::Size() {
    int w = 0, h = 0;
    if (window) SDL_GL_GetDrawableSize(window, &w, &h);
    return {static_cast<float>(w), static_cast<float>(h)};
}
Application::Display Application::GetDisplay() {
    Display display;
    const int index = std::max(0, window ? SDL_GetWindowDisplayIndex(window) : 0);
    if (SDL_DisplayMode mode; SDL_GetCurrentDisplayMode(index, &mode) == 0)
        display = {mode.w, mode.h, mode.refresh_rate};
    if (float dots = 0; SDL_GetDisplayDPI(index, &dots, nullptr, nullptr) == 0 && dots > 0)
        display.dots_per_inch = dots;
    return display;
}
bool Application::Offscreen() { return offscreen; }

std::string Application::SavePicture(const std::filesystem::path& png) {
    const Vec2 size = Size();
    const int w = static_cast<int>(size.x), h = static_cast<int>(size.y);
    auto rgba = Drawing::device->Read(w, h);
    for (std::size_t i = 3; i < rgba.size(); i += 4) rgba[i] = 255;
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(w);
    image.height = static_cast<png_uint_32>(h);
    image.format = PNG_FORMAT_RGBA;
    return png_image_write_to_file(&image, png.c_str(), 0, rgba.data(), 0, nullptr) ? "" : image.message;
}

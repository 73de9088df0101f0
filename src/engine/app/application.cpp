#include "engine/app/application.h"
#include <SDL.h>
#include <png.h>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <thread>
#include "engine/audio/audio_device.h"
#include "engine/base/clock.h"
#include "engine/draw/drawing.h"
#include "engine/draw/sprites.h"
#include "engine/scene/frame.h"
#include "engine/scene/frame_budget.h"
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
std::atomic<bool> quits = false;
std::thread::id game_thread;  // The one that has called Application::Open().
bool ended = false, paused = false, offscreen = false, skips_drawing = false;
bool drawn = false;  // True if this frame was drawn, so that the window must show it.
double hurry_seconds_left = 0;
double last_input = 0;           // Time of the last key, mouse or touch event, by Clock::RealNow().
std::int64_t last_frame_ms = 0;  // Start of the last frame, by DeviceClock::Monotonic().
bool must_redraw = true;         // Draw the next frame even if nothing has changed: the window may be empty.

void Pause(bool on) {
    if (paused == on || quits) return;
    paused = on;
    last_frame_ms = DeviceClock::Monotonic();  // So that NoticeSleep() doesn't report this pause again.
    if (on) Touch::CancelAll();
    else must_redraw = true;
    AudioDevice::Pause(on);
    Application::OnPause(on);
    if (on) Preferences::Flush();
}

// A computer doesn't announce that it goes to sleep. After it wakes up, report that the player left and is back.
void NoticeSleep() {
    constexpr std::int64_t kAsleep = 10'000;  // In ms. A longer time between two frames counts as sleep.
    const auto before = std::exchange(last_frame_ms, DeviceClock::Monotonic());
    if (last_frame_ms - before < kAsleep) return;
    Drawing::SendAll();  // Some graphics drivers lose the textures while the computer sleeps.
    must_redraw = true;
    if (paused) return;
    Application::slept = TimeSpan::OfMillis(last_frame_ms - before).Seconds();
    Pause(true);
    Application::slept = 0;
    Pause(false);
}

void End() {
    if (std::exchange(ended, true)) return;
    Application::OnQuit();
    Preferences::Flush();
}

// If the X server or our window disappears, Xlib ends the program in the middle of a frame, where destructors would
// crash. These handlers are called first: they save everything and exit without destructors.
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

// Shrinks the window if it doesn't fit on the free part of the screen, together with its title bar and borders. On
// very large screens, makes it two or more times as large.
void FitIntoScreen() {
    SDL_Rect free;
    if (offscreen || SDL_GetDisplayUsableBounds(std::max(0, SDL_GetWindowDisplayIndex(window)), &free) != 0) return;
    int width = 0, height = 0, top = 0, left = 0, bottom = 0, right = 0;
    SDL_GetWindowSize(window, &width, &height);
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    free = {free.x + left, free.y + top, free.w - left - right, free.h - top - bottom};
    // Without this, the window would be as small as a phone on a 4K laptop. It never fills the whole screen, because on
    // Wayland, SDL doesn't know the size of panels and title bars.
    const int scale = std::max(1, std::min((free.w - 1) / width, (free.h - 1) / height));
    if (scale == 1 && width <= free.w && height <= free.h) return;
    width = std::min(width * scale, free.w);
    height = std::min(height * scale, free.h);
    SDL_SetWindowSize(window, width, height);
    SDL_SetWindowPosition(window, free.x + (free.w - width) / 2, free.y + (free.h - height) / 2);
}

// Keeps the screen on while the player is active. Without input, the device may turn the screen off and lock itself.
void KeepScreenLit() {
    constexpr double kIdleSeconds = 120;
    const bool plays = !paused && Clock::RealNow() - last_input < kIdleSeconds;
    if (plays && SDL_IsScreenSaverEnabled()) SDL_DisableScreenSaver();
    if (!plays && !SDL_IsScreenSaverEnabled()) SDL_EnableScreenSaver();
}

void Measure() {
    Drawing::screen = Application::Size();
    Touch::dots_per_inch = Application::GetDisplay().dots_per_inch;
}

// Called by SDL inside the system's callback. The event queue would be too late: the process may be suspended first.
int Watch(void*, SDL_Event* event) {
    if (event->type == SDL_APP_WILLENTERBACKGROUND) Pause(true);
    if (event->type == SDL_APP_DIDENTERFOREGROUND) Pause(false);
    if (event->type == SDL_APP_TERMINATING) {
        Application::Quit();
        // Android sends this on another thread, and then lets the game continue for a moment: Run() calls End().
        if (std::this_thread::get_id() == game_thread) End();
    }
    return 0;
}

void HandleEvent(const SDL_Event& event) {
    if (event.type >= SDL_KEYDOWN && event.type < SDL_CLIPBOARDUPDATE)
        last_input = Clock::RealNow();  // The player has used a key, the mouse or a touch.
    if (event.type == SDL_QUIT) Application::OnClose ? Application::OnClose() : Application::Quit();
    if (event.type == SDL_RENDER_DEVICE_RESET) {  // The GL context was replaced: all textures are lost.
        context = SDL_GL_GetCurrentContext();
        Drawing::Restart();
        must_redraw = true;
    }
    if (event.type == SDL_WINDOWEVENT) {
        const auto what = event.window.event;
        if (what == SDL_WINDOWEVENT_MINIMIZED || what == SDL_WINDOWEVENT_HIDDEN) Pause(true);
        if (what == SDL_WINDOWEVENT_RESTORED || what == SDL_WINDOWEVENT_SHOWN) Pause(false);
        if (what == SDL_WINDOWEVENT_EXPOSED) must_redraw = true;
        if (what == SDL_WINDOWEVENT_SIZE_CHANGED || what == SDL_WINDOWEVENT_DISPLAY_CHANGED) Measure();
        if (what == SDL_WINDOWEVENT_FOCUS_GAINED) {
            Pause(false);  // Some desktops don't report that the window is visible again.
            Application::OnFocus(true);
        }
        if (what == SDL_WINDOWEVENT_FOCUS_LOST) {
            Touch::CancelAll();
            Application::OnFocus(false);
        }
    }
    const bool wanted = Touch::HandleEvent(event);  // For keys: true if a text field has used the key.
    if (!wanted && event.type == SDL_KEYUP &&
        (event.key.keysym.sym == SDLK_AC_BACK || event.key.keysym.sym == SDLK_ESCAPE))
        Application::OnBack();
    if (!wanted && event.type == SDL_KEYDOWN && event.key.repeat == 0)
        Application::OnKey(SDL_GetKeyName(event.key.keysym.sym));
}

void Draw() {
    if (!window || skips_drawing || paused) return;
    const Vec2 size = Application::Size();
    drawn = Drawing::Frame(static_cast<int>(size.x), static_cast<int>(size.y), Clock::Now(), must_redraw);
    must_redraw = false;
}
const bool registered = Frame::Join(Frame::kDraw, Draw);
}  // namespace

bool Application::Open(const Options& options) {
    quits = ended = paused = false;
    game_thread = std::this_thread::get_id();
    must_redraw = true;
    last_input = Clock::RealNow();
    Sprites::Load(options.pictures);
    const auto set = [](const char* name) { return !std::string_view(std::getenv(name) ?: "").empty(); };
    if (!set("SDL_VIDEODRIVER") && !set("DISPLAY") && !set("WAYLAND_DISPLAY"))
        SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    // The desktop shows this name among the programs that keep the screen on.
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");  // Has an effect only on phones.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");                       // Don't report touches as mouse events, too.
    SDL_SetHint("SDL_PEN_TOUCH_EVENTS", "0");  // SDL 3 would report a pen as a mouse and a finger at once.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");  // Otherwise, KDE turns off all desktop effects.
    const auto fail = [] {
        LogBook::Error(std::string("the window can't be opened: ") + SDL_GetError());
        Close();
        return false;
    };
    if (SDL_Init(SDL_INIT_VIDEO) != 0) return fail();
    SDL_StopTextInput();  // Otherwise, an on-screen keyboard may cover the game. TextField starts text input.
    // A closed terminal sends SIGHUP, and so does systemd at the end of a session, right after SIGTERM. Without this,
    // the game would end before it has saved.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    // If no display responds, SDL chooses the driver "offscreen".
    offscreen = std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen";
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);  // By default, SDL asks for 3.1, which many chips lack.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                              options.height, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window || !(context = SDL_GL_CreateContext(window))) {
        if (set("LIBGL_ALWAYS_SOFTWARE")) return fail();
        Close();
        SDL_setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);  // The chip lacks OpenGL ES 3. Mesa can also draw without it.
        return Open(options);
    }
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
    for (SDL_Event event; window && SDL_PollEvent(&event);) HandleEvent(event);
    if (window) KeepScreenLit();
    ::Frame::Step(real_seconds);
    if (std::exchange(drawn, false)) SDL_GL_SwapWindow(window);
}
void Application::Skip(int frames, double real_seconds) {
    skips_drawing = true;
    while (frames-- > 0) Frame(real_seconds);
    skips_drawing = false;
}
void Application::Hurry(double seconds) {
    hurry_seconds_left = seconds;
    if (window) SDL_GL_SetSwapInterval(hurry_seconds_left > 0 ? 0 : 1);
}
void Application::Run() {
    using Steady = std::chrono::steady_clock;
    constexpr auto kFrame = std::chrono::microseconds(16'600);
    constexpr double kHitch = 0.1, kSlowest = 0.5;
    double average_frame_seconds = 0;
    constexpr auto kHurryDrawInterval = std::chrono::milliseconds(50);
    FrameBudget::measures = true;
    SDL_PumpEvents();  // After these events, SDL knows the size of the window's borders.
    FitIntoScreen();
    last_frame_ms = DeviceClock::Monotonic();
    for (auto last = Steady::now(), last_drawn = last; !quits;) {
        const auto now = Steady::now();
        NoticeSleep();
        skips_drawing = hurry_seconds_left > 0 && (!skips_drawing || now - last_drawn < kHurryDrawInterval);
        if (!skips_drawing) last_drawn = now;
        const double passed = std::chrono::duration<double>(now - last).count();
        // After a hitch, the game must not jump ahead: one frame counts as at most 0.1 s, or on slow devices as twice
        // the average frame.
        Frame(std::min(passed, std::max(kHitch, 2 * average_frame_seconds)));
        average_frame_seconds += (std::min(passed, kSlowest) - average_frame_seconds) / 20;
        last = now;
        if (hurry_seconds_left > 0 && !paused) {
            const double left = hurry_seconds_left - std::chrono::duration<double>(Steady::now() - now).count();
            if (left <= 0) Hurry(0);
            else hurry_seconds_left = left;
            continue;
        }
        std::this_thread::sleep_until(now + (paused ? 10 : 1) * kFrame);  // Limits the frame rate if there is no vsync.
    }
    skips_drawing = false;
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
    // Without a screen, there is no density: SDL 2 reports an error, but SDL 3 reports 96 dpi.
    if (float dots = 0; !offscreen && SDL_GetDisplayDPI(index, &dots, nullptr, nullptr) == 0 && dots > 0)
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

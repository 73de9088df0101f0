#include "engine/audio/audio_device.h"
#include <AL/alc.h>
#include <AL/alext.h>
#include <SDL_loadso.h>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string_view>
#include "engine/base/log.h"
#include "engine/scene/frame.h"
#include "engine/system/main_thread.h"
#include "engine/system/resources.h"

Signal<bool> AudioDevice::OnOpen;

namespace {
// An open OpenAL device with its context. Both are closed when the last owner is gone.
struct Output {
    ALCdevice* const device;
    ALCcontext* const context;

    Output(ALCdevice* opened, const ALCint* attributes)
        : device(opened), context(opened ? alcCreateContext(opened, attributes) : nullptr) {}
    ~Output() {
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
    }
    Output(const Output&) = delete;
};
std::shared_ptr<const Output> output;  // Null: the game is silent.
bool was_asked = false, is_paused = false;

template <class F>
F Function(const char* name) {
    return reinterpret_cast<F>(alcGetProcAddress(output ? output->device : nullptr, name));
}

bool Use(std::shared_ptr<const Output> next) {
    output = next->context && alcMakeContextCurrent(next->context) ? std::move(next) : nullptr;
    was_asked = true;
    return output != nullptr;
}

void Ignore(const char*, int, const char*, int, const char*, ...) {}
// Linux only: stops ALSA from printing an error for each missing sound card, and clears its cached configuration, which
// remembers that no sound server was running.
void ResetAlsa() {
    static void* const alsa = SDL_LoadObject("libasound.so.2");
    if (!alsa) return;
    if (void* const listen = SDL_LoadFunction(alsa, "snd_lib_error_set_handler"))
        reinterpret_cast<int (*)(decltype(&Ignore))>(listen)(Ignore);
    if (void* const forget = SDL_LoadFunction(alsa, "snd_config_update_free_global"))
        reinterpret_cast<int (*)()>(forget)();
}

// Opens the system's sound device. This can take 250 ms, so it may be done on any thread.
std::shared_ptr<const Output> Find() {
    constexpr ALCint kAsRecorded[] = {ALC_HRTF_SOFT, ALC_FALSE, 0};  // Turns off the 3D effect for headphones.
    ResetAlsa();
    return std::make_shared<const Output>(alcOpenDevice(nullptr), kAsRecorded);
}

bool Wanted() {  // False with SDL_AUDIODRIVER=dummy, SDL's setting for no sound.
    const char* driver = std::getenv("SDL_AUDIODRIVER");
    return !driver || std::string_view(driver) != "dummy";
}
bool IsMissing() { return was_asked && !is_paused && (output ? AudioDevice::Lost() : Wanted()); }

// Looks for a new device in the background: every second if the current one was lost, every ten seconds if there has
// been none.
void FindNewDevice() {
    static double last_search = 0;
    static bool is_searching = false;
    if (is_searching || Clock::RealNow() - last_search < (output ? 1 : 10)) return;
    last_search = Clock::RealNow();
    if (!IsMissing()) return;
    is_searching = true;
    const auto take = [](const std::shared_ptr<const Output>& found) {
        is_searching = false;
        if (!found->context || !IsMissing()) return;
        AudioDevice::Close();
        if (Use(found)) AudioDevice::OnOpen(true);
    };
    Background::Run(Find, Always{take});
}
// Joins kInput, the phase after kAnswers: the result of the last search arrives before the next search may begin.
const bool registered = Frame::Join(Frame::kInput, FindNewDevice);

// By default, OpenAL Soft doesn't let the system move the game's sound to another output: the sound would end when a
// headset is unplugged. Our settings file allows the move. Players with OpenAL settings of their own keep them.
void AllowOutputChange() {
    const char *home = std::getenv("HOME"), *settings = std::getenv("XDG_CONFIG_HOME");
    const std::filesystem::path at_home = home ? home : "";
    const auto folder = settings && *settings ? std::filesystem::path(settings) : at_home / ".config";
    std::error_code unreadable;
    const bool has_own = exists(folder / "alsoft.conf", unreadable) || exists(at_home / ".alsoftrc", unreadable);
    if (const auto ours = has_own ? std::nullopt : Resources::Find("qv/sound_device.conf"))
        setenv("ALSOFT_CONF", ours->c_str(), 0);
}
}  // namespace

bool AudioDevice::Ready() {
    if (!was_asked && Wanted()) {
        AllowOutputChange();
        // Turns off the logs of the sound libraries: a missing device is no error.
        for (const char* log_level : {"ALSOFT_LOGLEVEL", "PIPEWIRE_DEBUG"}) setenv(log_level, "0", 0);
        if (!Use(Find())) LogBook::Warning("no audio device: the game is silent");
    }
    was_asked = true;
    return output != nullptr;
}

bool AudioDevice::Lost() {
    ALCint connected = ALC_TRUE;
    if (output) alcGetIntegerv(output->device, ALC_CONNECTED, 1, &connected);
    return !connected;
}

void AudioDevice::Pause(bool on) {
    is_paused = on;
    if (!output) return;
    using Call = void (*)(ALCdevice*);
    if (const auto call = Function<Call>(on ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT")) call(output->device);
}

bool AudioDevice::IsPaused() { return is_paused; }

void AudioDevice::Close() {
    if (output) OnOpen(false);
    alcMakeContextCurrent(nullptr);
    output = nullptr;
    was_asked = false;
}

bool AudioDevice::Record() {
    Close();
    const auto open = Function<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT");
    const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_MONO_SOFT, ALC_FORMAT_TYPE_SOFT,
                             ALC_SHORT_SOFT,           ALC_FREQUENCY, kRecordRate,
                             ALC_OUTPUT_LIMITER_SOFT,  ALC_FALSE,     0};
    if (!Use(std::make_shared<const Output>(open ? open(nullptr) : nullptr, format))) return false;
    OnOpen(true);
    return true;
}

std::vector<std::int16_t> AudioDevice::Recorded(double seconds) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(seconds * kRecordRate));
    Function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT")(output->device, samples.data(),
                                                             static_cast<ALCsizei>(samples.size()));
    return samples;
}

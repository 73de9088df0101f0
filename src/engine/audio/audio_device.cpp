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
#include "engine/system/answers.h"
#include "engine/system/resources.h"

Signal<bool> AudioDevice::OnOpen;

namespace {
// What takes our sounds; closed with its last owner.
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
std::shared_ptr<const Output> output;  // none: silence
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
// The library of Linux's sound cards lists each that isn't there, and remembers that no sound server ran.
void AskCardsAnew() {
    static void* const cards = SDL_LoadObject("libasound.so.2");
    if (!cards) return;
    if (void* const listen = SDL_LoadFunction(cards, "snd_lib_error_set_handler"))
        reinterpret_cast<int (*)(decltype(&Ignore))>(listen)(Ignore);
    if (void* const forget = SDL_LoadFunction(cards, "snd_config_update_free_global"))
        reinterpret_cast<int (*)()>(forget)();
}

// On any thread: it can take a quarter of a second.
std::shared_ptr<const Output> Find() {
    constexpr ALCint kAsRecorded[] = {ALC_HRTF_SOFT, ALC_FALSE, 0};  // on headphones too: nothing comes from behind
    AskCardsAnew();
    return std::make_shared<const Output>(alcOpenDevice(nullptr), kAsRecorded);
}

bool Wanted() {  // the same setting that silences all else
    const char* driver = std::getenv("SDL_AUDIODRIVER");
    return !driver || std::string_view(driver) != "dummy";
}
bool IsMissing() { return was_asked && !is_paused && (output ? AudioDevice::Lost() : Wanted()); }

// Looks for another device: each second once the sound server is gone, each ten seconds while none has answered yet.
void Follow() {
    static double looked = 0;
    static bool looks = false;
    if (looks || Clock::RealNow() - looked < (output ? 1 : 10)) return;
    looked = Clock::RealNow();
    if (!IsMissing()) return;
    looks = true;
    const auto take = [](const std::shared_ptr<const Output>& found) {
        looks = false;
        if (!found->context || !IsMissing()) return;
        AudioDevice::Close();
        if (Use(found)) AudioDevice::OnOpen(true);
    };
    Background::Run(Find, Always{take});
}
const bool registered = Frame::Join(Frame::kInput, Follow);  // after the answers: what it finds comes a frame later

// Without a word of ours the sound can't follow the player to another loudspeaker: it ends with the headset that it
// began in. Who has settings of her own keeps them.
void LetItMove() {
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
        LetItMove();
        for (const char* talks : {"ALSOFT_LOGLEVEL", "PIPEWIRE_DEBUG"}) setenv(talks, "0", 0);  // silence is no error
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

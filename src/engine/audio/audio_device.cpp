#include "engine/audio/audio_device.h"
#include <AL/alc.h>
#include <AL/alext.h>
#include <fcntl.h>
#include <unistd.h>
#include <cstdlib>
#include <filesystem>
#include <string_view>
#include "engine/base/log.h"
#include "engine/system/resources.h"

namespace {
ALCdevice* device = nullptr;
ALCcontext* context = nullptr;
bool asked = false;

template <class F>
F Function(const char* name) {
    return reinterpret_cast<F>(alcGetProcAddress(device, name));
}

bool Start(const ALCint* attributes) {
    context = device ? alcCreateContext(device, attributes) : nullptr;
    if (context && alcMakeContextCurrent(context)) return true;
    AudioDevice::Close();
    return false;
}

// While it lives, nothing is written to the terminal: the sound libraries list every card that isn't there.
class Hush {
public:
    Hush() : terminal_(dup(STDERR_FILENO)) {
        const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
        dup2(nowhere, STDERR_FILENO);
        close(nowhere);
    }
    ~Hush() {
        dup2(terminal_, STDERR_FILENO);
        close(terminal_);
    }
    Hush(const Hush&) = delete;

private:
    int terminal_;
};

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

bool Wanted() {  // the same setting that silences all else
    const char* driver = std::getenv("SDL_AUDIODRIVER");
    return !driver || std::string_view(driver) != "dummy";
}
}  // namespace

bool AudioDevice::Ready() {
    if (asked) return context != nullptr;
    if (Wanted()) {
        LetItMove();
        {
            const Hush hush;
            device = alcOpenDevice(nullptr);
        }
        const ALCint as_recorded[] = {ALC_HRTF_SOFT, ALC_FALSE, 0};  // on headphones too: nothing comes from behind
        if (!Start(as_recorded)) LogBook::Warning("no audio device: the game is silent");
    }
    asked = true;
    return context != nullptr;
}

void AudioDevice::Pause(bool on) {
    if (!context) return;
    using Call = void (*)(ALCdevice*);
    if (const auto call = Function<Call>(on ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT")) call(device);
}

void AudioDevice::Close() {
    alcMakeContextCurrent(nullptr);
    if (context) alcDestroyContext(context);
    if (device) alcCloseDevice(device);
    context = nullptr;
    device = nullptr;
    asked = false;
}

bool AudioDevice::Record() {
    Close();
    const auto open = Function<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT");
    device = open ? open(nullptr) : nullptr;
    const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_MONO_SOFT, ALC_FORMAT_TYPE_SOFT,
                             ALC_SHORT_SOFT,           ALC_FREQUENCY, kRecordRate,
                             ALC_OUTPUT_LIMITER_SOFT,  ALC_FALSE,     0};
    asked = Start(format);
    return asked;
}

std::vector<std::int16_t> AudioDevice::Recorded(double seconds) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(seconds * kRecordRate));
    Function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT")(device, samples.data(),
                                                             static_cast<ALCsizei>(samples.size()));
    return samples;
}

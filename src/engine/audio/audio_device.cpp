#include "engine/audio/audio_device.h"
#include <AL/alc.h>
#include <AL/alext.h>
#include <fcntl.h>
#include <unistd.h>
#include <cstdlib>
#include <filesystem>
#include <string_view>
#include "engine/base/log.h"
#include "engine/scene/frame.h"
#include "engine/system/resources.h"

Signal<bool> AudioDevice::OnOpen;

namespace {
ALCdevice* device = nullptr;
ALCcontext* context = nullptr;
bool asked = false, paused = false;
constexpr ALCint kAsRecorded[] = {ALC_HRTF_SOFT, ALC_FALSE, 0};  // on headphones too: nothing comes from behind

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
ALCdevice* Find() {
    const Hush hush;
    return alcOpenDevice(nullptr);
}

// Looks each second whether the sound server is gone, and whether there is one again.
void Follow() {
    static double looked = 0;
    if (!context || paused || Clock::RealNow() - looked < 1) return;
    looked = Clock::RealNow();
    ALCdevice* const next = AudioDevice::Lost() ? Find() : nullptr;
    if (!next) return;
    AudioDevice::Close();
    device = next;
    asked = Start(kAsRecorded);
    if (asked) AudioDevice::OnOpen(true);
}
const bool joined = Frame::Join(Frame::kAnswers, Follow);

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
        device = Find();
        if (!Start(kAsRecorded)) LogBook::Warning("no audio device: the game is silent");
    }
    asked = true;
    return context != nullptr;
}

bool AudioDevice::Lost() {
    ALCint connected = ALC_TRUE;
    if (context) alcGetIntegerv(device, ALC_CONNECTED, 1, &connected);
    return !connected;
}

void AudioDevice::Pause(bool on) {
    paused = on;
    if (!context) return;
    using Call = void (*)(ALCdevice*);
    if (const auto call = Function<Call>(on ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT")) call(device);
}

void AudioDevice::Close() {
    if (context) OnOpen(false);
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
    if (asked) OnOpen(true);
    return asked;
}

std::vector<std::int16_t> AudioDevice::Recorded(double seconds) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(seconds * kRecordRate));
    Function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT")(device, samples.data(),
                                                             static_cast<ALCsizei>(samples.size()));
    return samples;
}

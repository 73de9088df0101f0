#include "engine/audio/clip.h"
#include <AL/al.h>
#include <sndfile.h>
#include "engine/audio/audio_device.h"
#include "engine/system/main_thread.h"
#include "engine/system/resources.h"

namespace {
constexpr sf_count_t kMaxSamples = 32'000'000;  // Enough for six minutes of stereo.

struct SoundFile {
    SF_INFO info{};
    SNDFILE* file;
    explicit SoundFile(const std::string& path) : file(sf_open(path.c_str(), SFM_READ, &info)) {}
    ~SoundFile() {
        if (file) sf_close(file);
    }
    SoundFile(const SoundFile&) = delete;

    std::string Fault() const {
        if (!file) return sf_strerror(nullptr);
        if (info.frames <= 0) return "it is empty";
        if (info.channels > 2) return "it has more than two channels";
        if (info.frames > kMaxSamples / info.channels) return "it is too long";
        return {};
    }
};
}  // namespace

std::shared_ptr<Clip> Clip::Load(const std::string& name) {
    const auto path = Resources::Find(name);
    if (!path) {
        LogBook::Error("sound " + name + ": there is no such resource");
        return nullptr;
    }
    const SoundFile head(*path);
    if (const std::string fault = head.Fault(); !fault.empty()) {
        LogBook::Error("sound " + name + ": " + fault);
        return nullptr;
    }
    auto clip = New<Clip>(name, static_cast<double>(head.info.frames) / head.info.samplerate);
    if (AudioDevice::Ready()) clip->OnDevice(true);
    return clip;
}

Clip::Clip(std::string name, double length) : name_(std::move(name)), length_(length) {
    AudioDevice::OnOpen.Connect(this, &Clip::OnDevice);
}

void Clip::OnDevice(bool open) {
    buffer_ = 0;
    if (const auto path = open ? Resources::Find(name_) : std::nullopt)
        Background::Run([path = path->string()] { return Decode(path); }, {this, &Clip::OnDecoded});
}

Clip::Sound Clip::Decode(const std::string& path) {
    const SoundFile file(path);
    Sound sound{{}, file.info.channels, file.info.samplerate, file.Fault()};
    if (!sound.error.empty()) return sound;
    sound.samples.resize(static_cast<std::size_t>(file.info.frames * file.info.channels));
    if (sf_readf_short(file.file, sound.samples.data(), file.info.frames) != file.info.frames)
        sound.error = "the file is incomplete";
    return sound;
}

void Clip::OnDecoded(const Sound& sound) {
    if (!sound.error.empty()) {
        LogBook::Error("sound " + name_ + ": " + sound.error);
        return;
    }
    if (buffer_ || !AudioDevice::Ready()) return;
    alGenBuffers(1, &buffer_);
    alBufferData(buffer_, sound.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, sound.samples.data(),
                 static_cast<ALsizei>(sound.samples.size() * sizeof(std::int16_t)), sound.rate);
    OnReady();
}

Clip::~Clip() {
    if (buffer_) alDeleteBuffers(1, &buffer_);
}

#include "engine/audio/audio_source.h"
#include <AL/al.h>
#include <algorithm>
#include <cmath>
#include "engine/audio/audio_device.h"
#include "engine/base/clock.h"

static const InTemplates<AudioSource> registered("AudioSource");

void AudioSource::Describe(Fields<AudioSource>& f) {
    f.Field("volume", &AudioSource::volume_).Field("pitch", &AudioSource::pitch_).Field("loop", &AudioSource::loop_);
}

void AudioSource::SetClip(std::shared_ptr<Clip> clip) {
    Stop();
    clip_ = std::move(clip);
}

void AudioSource::Play() {
    if (!clip_) return;
    const double from = playing_ ? 0 : from_;
    Stop();
    playing_ = true;
    from_ = from;
    since_ = Clock::RealNow();
    if (clip_->Ready()) Begin();
    ready_ = clip_->OnReady.Connect(this, [this] {
        if (!source_ && IsPlaying()) Begin();
    });
    device_ = AudioDevice::OnOpen.Connect(this, &AudioSource::OnDevice);
}

// When the device closes, remembers the position that the clip has reached. The next device continues from there.
void AudioSource::OnDevice(bool open) {
    if (open || !source_) return;
    source_ = 0;
    from_ = Time();
    since_ = Clock::RealNow();
}

void AudioSource::Begin() {
    alGetError();
    alGenSources(1, &source_);
    if (alGetError() != AL_NO_ERROR) {  // True if the device already plays as many sounds as it can.
        source_ = 0;
        return;
    }
    alSourcei(source_, AL_BUFFER, static_cast<ALint>(clip_->buffer_));
    alSourcef(source_, AL_SEC_OFFSET, static_cast<float>(from_));
    Apply();
    alSourcePlay(source_);
}

void AudioSource::Apply() {
    if (!source_) return;
    alSourcef(source_, AL_GAIN, volume_);
    alSourcef(source_, AL_PITCH, pitch_);
    alSourcei(source_, AL_LOOPING, loop_);
}

void AudioSource::Stop() {
    ready_.Stop();
    if (source_) alDeleteSources(1, &source_);
    source_ = 0;
    playing_ = false;
    from_ = 0;
}

bool AudioSource::IsPlaying() const {
    if (!playing_) return false;
    if (!source_) return !IsOver();
    ALint state = 0;
    alGetSourcei(source_, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING || (AudioDevice::Lost() && !IsOver());
}

double AudioSource::Passed() const { return from_ + (Clock::RealNow() - since_) * pitch_; }

double AudioSource::Time() const {
    if (!playing_) return from_;
    if (!source_) return loop_ ? std::fmod(Passed(), clip_->Length()) : std::min(Passed(), clip_->Length());
    float seconds = 0;
    alGetSourcef(source_, AL_SEC_OFFSET, &seconds);
    return seconds;
}

void AudioSource::SetLoop(bool on) {
    loop_ = on;
    Apply();
}
void AudioSource::SetVolume(float volume) {
    volume_ = std::max(volume, 0.0f);
    Apply();
}

void AudioSource::SetPitch(float pitch) {
    from_ = Time();
    since_ = Clock::RealNow();
    pitch_ = std::max(pitch, 0.01f);
    Apply();
}

void AudioSource::SetTime(double seconds) {
    if (!IsPlaying()) Stop();  // If the clip has ended, reset `playing_`: otherwise Play() would begin at 0.
    from_ = clip_ ? std::clamp(seconds, 0.0, clip_->Length()) : 0;
    since_ = Clock::RealNow();
    if (source_) alSourcef(source_, AL_SEC_OFFSET, static_cast<float>(from_));
}

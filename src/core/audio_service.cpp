#include "core/audio_service.h"
#include <algorithm>
#include "core/data_mapper.h"
#include "engine/audio/audio_device.h"
#include "engine/audio/audio_source.h"
#include "engine/base/clock.h"
#include "engine/base/holds.h"
#include "engine/scene/tween.h"
#include "engine/system/preferences.h"
#include "engine/system/resources.h"

JxAudioManager::JxAudioManager() {
    if (auto sounds = ResourceConfigDataMapper("qv/audio.data").LoadData<std::vector<Sound>>())
        sounds_ = *std::move(sounds);
    else LogBook::Error(sounds.error());
}

const JxAudioManager::Sound* JxAudioManager::Find(std::string_view id) const {
    const auto found = std::ranges::find(sounds_, id, &Sound::Uid);
    return found == sounds_.end() ? nullptr : &*found;
}

float JxAudioManager::Volume(const Playing& playing) const {
    const auto& tag = playing.sound->Tag;
    if (Holds(muted_, tag)) return 0;
    return Preferences::Float(SettingKey(tag), 1) * playing.sound->DefaultVolume * playing.volume;
}
std::string JxAudioManager::SettingKey(std::string_view tag) {
    std::string key = "USER_SETTINGS_SOUND_TAG_";
    for (const char c : tag) key += static_cast<char>(c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c);
    return key;
}

// Collects the sources whose sounds have ended, so that new sounds can use them. Called before each use instead of by a
// tween, because a reload of the game ends all tweens, but not the sounds.
void JxAudioManager::RecycleEndedSources() {
    const double faded = Clock::RealNow() - 0.05;  // Sounds stopped before this time are silent by now.
    std::erase_if(stopped_, [&](auto& stopped) {
        if (stopped.at > faded) return false;
        if (stopped.source) {
            stopped.source->Stop();
            idle_.push_back(stopped.source);
        }
        return true;
    });
    std::erase_if(playing_, [this](auto& playing) {
        if (playing.source && playing.source->IsPlaying()) return false;
        if (playing.source) idle_.push_back(playing.source);
        return true;
    });
}
Handle<AudioSource> JxAudioManager::TakeSource() {
    std::erase_if(idle_, [](auto& source) { return !source; });
    if (idle_.empty()) {
        auto* object = Scene::Add("audio.source");
        object->stays = true;
        return object->Add<AudioSource>();
    }
    const auto source = idle_.back();
    idle_.pop_back();
    return source;
}

bool JxAudioManager::Play(std::string_view id, bool looped, int limit, float pitch) {
    RecycleEndedSources();
    const auto* sound = Find(id);
    if (!sound) LogBook::Error("art/sounds.json has no sound " + std::string(id));
    if (!sound || !Resources::Find(sound->ClipName)) return false;
    if (!looped && (AudioDevice::IsPaused() || Holds(muted_, sound->Tag))) return false;
    if (limit >= 0 && std::ranges::count(playing_, sound, &Playing::sound) >= limit) return false;
    constexpr double kSameMoment = 0.05;
    const double now = Clock::RealNow();
    const auto is_heard = [&](auto& playing) { return playing.sound == sound && now - playing.began < kSameMoment; };
    if (std::ranges::any_of(playing_, is_heard)) return false;
    auto& clip = clips_[sound->ClipName];
    if (!clip) clip = Clip::Load(sound->ClipName);
    if (!clip) return false;
    const auto& playing = playing_.emplace_back(sound, TakeSource(), now);
    // Stop the fade of the source's last sound: it would change the volume of the new one.
    Tween::Kill(playing.source);
    playing.source->SetClip(clip);
    playing.source->SetLoop(looped);
    playing.source->SetPitch(pitch);
    playing.source->SetVolume(Volume(playing));
    playing.source->Play();
    return true;
}

void JxAudioManager::Stop(std::string_view id) {
    std::erase_if(playing_, [&](auto& playing) {
        if (playing.sound->Uid != id) return false;
        if (playing.source) {
            Tween::Kill(playing.source);
            // Don't stop the source at once: an abrupt end would click. At volume 0, OpenAL fades out within some
            // milliseconds.
            playing.source->SetVolume(0);
            stopped_.emplace_back(playing.source, Clock::RealNow());
        }
        return true;
    });
}
bool JxAudioManager::IsPlaying(std::string_view id) const {
    return std::ranges::any_of(playing_, [&](auto& playing) {
        return playing.sound->Uid == id && playing.source && playing.source->IsPlaying();
    });
}

void JxAudioManager::SetVolume(std::string_view id, float volume, float fade_seconds) {
    RecycleEndedSources();
    for (auto& playing : playing_) {
        if (playing.sound->Uid != id) continue;
        playing.volume = volume;
        auto* source = playing.source.Get();
        Tween::Kill(source);
        if (fade_seconds <= 0) source->SetVolume(Volume(playing));
        else
            Tween(source).Append(
                To(source, &AudioSource::Volume, &AudioSource::SetVolume, Volume(playing), fade_seconds)
                    .Ease(Ease::InOutSine));
    }
}
void JxAudioManager::UpdateVolumes() {
    RecycleEndedSources();
    for (auto& playing : playing_) {
        Tween::Kill(playing.source);
        playing.source->SetVolume(Volume(playing));
    }
}
void JxAudioManager::Mute(std::string_view tag, bool on) {
    std::erase(muted_, tag);
    if (on) muted_.emplace_back(tag);
    UpdateVolumes();
}

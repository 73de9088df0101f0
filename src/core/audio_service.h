// Plays sounds and music by id: PlaySound(SoundId::ChestOpen). The build makes the ids from art/sounds.json, and also
// the table qv/audio.data, which has each sound's file and tag. The player sets a volume for each tag: "Sound" for
// effects, "Music" for music.
#pragma once
#include <unordered_map>
#include "core/record.h"
#include "core/service.h"
#include "core/sound_ids.h"

class AudioSource;
class Clip;

class JxAudioManager : public Object {
public:
    JxAudioManager();  // Reads the table. Without it, nothing plays.

    // Starts a sound. Returns false if the sound doesn't start, which happens if
    // - the sound is unknown, which also logs an error,
    // - it is already playing `limit` times (-1: no limit),
    // - it started less than 0.05 s ago: starting it again would only make it louder, or
    // - it isn't looped, and it is muted or the game is in the background.
    bool Play(std::string_view id, bool looped = false, int limit = -1, float pitch = 1);
    void Stop(std::string_view id);
    bool IsPlaying(std::string_view id) const;
    // Changes the volume of a sound that is playing. The volumes of the table and of the player's settings still apply.
    void SetVolume(std::string_view id, float volume, float fade_seconds = 0);
    void UpdateVolumes();                                 // Call when the player has changed the settings.
    static std::string SettingKey(std::string_view tag);  // The key of the tag's volume in the preferences.
    void Mute(std::string_view tag, bool on);             // Silences the tag without changing the player's settings.

private:
    struct Sound {
        std::string Uid, ClipName;
        float DefaultVolume = 1;
        std::string Tag = "Sound";
        void Describe(Members& m) { m("Uid", Uid)("ClipName", ClipName)("DefaultVolume", DefaultVolume)("Tag", Tag); }
    };
    struct Playing {
        const Sound* sound;
        Handle<AudioSource> source;
        double began;
        float volume = 1;
    };
    const Sound* Find(std::string_view id) const;
    float Volume(const Playing& playing) const;
    Handle<AudioSource> TakeSource();
    void RecycleEndedSources();

    std::vector<Sound> sounds_;
    std::unordered_map<std::string, std::shared_ptr<Clip>> clips_;  // By file name; loaded when first played.
    std::vector<Playing> playing_;
    struct Stopped {
        Handle<AudioSource> source;
        double at;
    };
    std::vector<Stopped> stopped_;  // Sources that fade out and can't be reused yet.
    std::vector<Handle<AudioSource>> idle_;
    std::vector<std::string> muted_;
};

class JxAudioService : public QvService<JxAudioManager> {};

// Plays a sound once. A `pitch` of 2 is one octave higher.
inline void PlaySound(std::string_view id, float pitch = 1) {
    if (auto audio = JxAudioService::Current()) audio->Play(id, false, -1, pitch);
}

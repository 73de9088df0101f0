// AudioSource: plays one clip at a time. Stops when its object is switched off. Volume and pitch can be tweened:
//   Tween(this).Append(To(source, &AudioSource::Volume, &AudioSource::SetVolume, 0, 2));
// Without an audio device, IsPlaying() and Time() behave as if the clip were audible, so that code which waits for the
// end of a clip continues.
#pragma once
#include "engine/audio/clip.h"
#include "engine/scene/fields.h"

class AudioSource : public Behaviour {
public:
    void SetClip(std::shared_ptr<Clip> clip);  // Stops the current clip.
    Handle<Clip> GetClip() const { return clip_; }

    void Play();  // From the start, or from the position set by SetTime().
    void Stop();
    bool IsPlaying() const;

    bool Loop() const { return loop_; }
    float Volume() const { return volume_; }
    float Pitch() const { return pitch_; }
    double Time() const;  // Position in the clip, in seconds.
    void SetLoop(bool on);
    void SetVolume(float volume);  // 0: silent, 1: as recorded
    void SetPitch(float pitch);    // 2: an octave up, and twice as fast
    void SetTime(double seconds);

    void OnDisabled() override { Stop(); }
    ~AudioSource() override { Stop(); }
    static void Describe(Fields<AudioSource>& f);

private:
    void Begin();
    void Apply();
    void OnDevice(bool open);
    double Passed() const;  // The position in seconds that the clip would have reached if it had no end.
    bool IsOver() const { return !loop_ && Passed() >= clip_->Length(); }

    std::shared_ptr<Clip> clip_;
    float volume_ = 1, pitch_ = 1;
    bool loop_ = false, playing_ = false;
    double from_ = 0, since_ = 0;  // The clip was at `from_` seconds when Clock::RealNow() was `since_`.
    unsigned source_ = 0;
    Connection ready_, device_;
};

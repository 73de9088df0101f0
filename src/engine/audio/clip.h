// Clip: a sound, read from a resource. Its length is known at once; what it sounds like is decoded beside the game and
// comes a few frames later. Sources that play it meanwhile begin then.
#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/base/signal.h"

class Clip : public Object {
public:
    // None, with an error in the log, when there is no such resource or it is no sound.
    static std::shared_ptr<Clip> Load(const std::string& name);

    const std::string& Name() const { return name_; }
    double Length() const { return length_; }    // seconds
    bool Ready() const { return buffer_ != 0; }  // never without an audio device
    Signal<> OnReady;                            // again on each other device

    Clip(std::string name, double length);
    ~Clip() override;

private:
    friend class AudioSource;
    struct Sound {
        std::vector<std::int16_t> samples;
        int channels = 0, rate = 0;
        std::string error;
    };
    static Sound Decode(const std::string& path);
    void OnDevice(bool open);
    void OnDecoded(const Sound& sound);

    std::string name_;
    double length_;
    unsigned buffer_ = 0;
};

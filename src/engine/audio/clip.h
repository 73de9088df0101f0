// Clip: a sound from a resource. Its length is known at once; the samples are decoded on another thread and arrive some
// frames later. An AudioSource that already plays the clip starts when the samples arrive.
#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/base/signal.h"

class Clip : public Object {
public:
    // Null if the resource is missing or isn't a sound; the log has the error.
    static std::shared_ptr<Clip> Load(const std::string& name);

    const std::string& Name() const { return name_; }
    double Length() const { return length_; }    // In seconds.
    bool Ready() const { return buffer_ != 0; }  // True once decoded. Always false without an audio device.
    Signal<> OnReady;                            // Raised when decoded, and again for each new audio device.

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

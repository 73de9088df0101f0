#include "sounds.h"

#include "recipes.h"

#include <fluidsynth.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <stdexcept>

namespace {

constexpr const char* kFont = "/usr/share/sounds/sf2/FluidR3_GM.sf2";
constexpr int kRate = 44100, kDrums = 9;
constexpr double kRing = 0.7;   // seconds that a struck note may ring on
constexpr double kPeak = 0.56;  // soft: five decibels below full
constexpr double kSilence = 0.001;
constexpr double kSeam = 0.1;  // seconds in which the end of a loop goes over into its start

struct Instrument {
    int program;        // of General MIDI, or
    int drum = 0;       // a key of its drums
    bool held = false;  // sounds as long as it is played
};

const std::map<std::string, Instrument>& Instruments() {
    static const std::map<std::string, Instrument> kAll = {{"celesta", {8}},
                                                           {"glockenspiel", {9}},
                                                           {"musicbox", {10}},
                                                           {"vibraphone", {11}},
                                                           {"marimba", {12}},
                                                           {"xylophone", {13}},
                                                           {"bells", {14}},
                                                           {"pizzicato", {45}},
                                                           {"harp", {46}},
                                                           {"strings", {48, 0, true}},
                                                           {"panflute", {75, 0, true}},
                                                           {"kalimba", {108}},
                                                           {"wood", {115}},
                                                           {"sticks", {0, 31}},
                                                           {"triangle", {0, 81}}};
    return kAll;
}

struct Note {
    int channel, key, force;
    double from, to;
};

int Key(const std::string& name) {
    static const std::string kNames = "C.D.EF.G.A.B";
    const size_t tone = kNames.find(name.at(0));
    const bool sharp = name.size() > 2 && name[1] == '#';
    if (tone == std::string::npos || name[0] == '.') throw std::runtime_error("no such note: " + name);
    return 12 * (std::stoi(name.substr(sharp ? 2 : 1)) + 1) + int(tone) + sharp;
}

// Answers the length of the voice in seconds.
double Read(const std::string& voice, const Instrument& instrument, int channel, double step,
            std::vector<Note>& notes) {
    int force = 80;
    double now = 0;
    size_t sounding = notes.size();
    for (const std::string& word : Names(voice)) {
        if (word == "|") continue;
        if (word[0] == '@') {
            force = std::stoi(word.substr(1));
            continue;
        }
        if (word == "_") {
            for (size_t k = sounding; k < notes.size(); ++k) notes[k].to += step;
        } else if (word != ".") {
            sounding = notes.size();
            for (size_t at = 0; at < word.size();) {
                const size_t end = std::min(word.find('+', at), word.size());
                notes.push_back({channel, instrument.drum ? instrument.drum : Key(word.substr(at, end - at)), force,
                                 now, now + step + (instrument.held ? 0 : kRing)});
                at = end + 1;
            }
        }
        now += step;
    }
    return now;
}

class Band {
public:
    Band() : settings_(new_fluid_settings()) {
        fluid_set_log_function(FLUID_INFO, nullptr, nullptr);
        fluid_settings_setnum(settings_, "synth.sample-rate", kRate);
        fluid_settings_setint(settings_, "synth.dynamic-sample-loading", 1);
        fluid_settings_setnum(settings_, "synth.gain", 0.6);
        fluid_settings_setnum(settings_, "synth.reverb.level", 0.35);
        fluid_settings_setnum(settings_, "synth.reverb.room-size", 0.4);
    }
    ~Band() { delete_fluid_settings(settings_); }
    Band(const Band&) = delete;

    // Left and right in turn, trimmed and as loud as the others.
    std::vector<float> Play(const Wishes& sound) const {
        const std::unique_ptr<fluid_synth_t, decltype(&delete_fluid_synth)> synth(new_fluid_synth(settings_),
                                                                                  &delete_fluid_synth);
        if (fluid_synth_sfload(synth.get(), kFont, 1) < 0)
            throw std::runtime_error(std::string("cannot open ") + kFont);
        std::vector<Note> notes;
        double length = 0;
        int channel = 0;
        for (const auto& [name, voice] : sound.items()) {
            if (!voice.is_string()) continue;
            const auto found = Instruments().find(name);
            if (found == Instruments().end()) throw std::runtime_error("no instrument " + name);
            const int own = found->second.drum ? kDrums : channel == kDrums ? ++channel : channel;
            if (own != kDrums) fluid_synth_program_change(synth.get(), own, found->second.program), ++channel;
            length = std::max(length, Read(voice, found->second, own, NumberOf(sound, "step", 0.08), notes));
        }
        const bool loop = sound.value("loop", false);
        if (loop) {  // played three times; the second is kept, and what follows it is needed for the seam
            const size_t once = notes.size();
            for (size_t k = 0; k < 2 * once; ++k)
                notes.push_back(
                    {notes[k].channel, notes[k].key, notes[k].force, notes[k].from + length, notes[k].to + length});
        }
        std::vector<float> samples = Perform(synth.get(), notes, loop ? 2 * length + kSeam : length + 2.5);
        if (loop) Close(samples, size_t(length * kRate) * 2);
        else Trim(samples);
        float peak = 0;
        for (const float sample : samples) peak = std::max(peak, std::abs(sample));
        if (peak < kSilence) throw std::runtime_error("is silent");
        for (float& sample : samples) sample *= float(kPeak * NumberOf(sound, "volume", 1)) / peak;
        return samples;
    }

private:
    fluid_settings_t* settings_;

    static std::vector<float> Perform(fluid_synth_t* synth, const std::vector<Note>& notes, double length) {
        struct Move {
            double at;
            bool on;
            const Note* note;
        };
        std::vector<Move> moves;
        for (const Note& note : notes)
            moves.push_back({note.from, true, &note}), moves.push_back({note.to, false, &note});
        std::stable_sort(moves.begin(), moves.end(),
                         [](const Move& a, const Move& b) { return std::pair(a.at, a.on) < std::pair(b.at, b.on); });
        std::vector<float> samples(size_t(length * kRate) * 2);
        size_t next = 0;
        constexpr int kBlock = 64;
        for (size_t at = 0; at < samples.size() / 2; at += kBlock) {
            for (; next < moves.size() && moves[next].at * kRate <= double(at); ++next) {
                const Note& note = *moves[next].note;
                if (moves[next].on) fluid_synth_noteon(synth, note.channel, note.key, note.force);
                else fluid_synth_noteoff(synth, note.channel, note.key);
            }
            const int count = int(std::min<size_t>(kBlock, samples.size() / 2 - at));
            fluid_synth_write_float(synth, count, samples.data(), int(at) * 2, 2, samples.data(), int(at) * 2 + 1, 2);
        }
        return samples;
    }

    // Leaves one round, which starts as the next one would: no round sounds quite like the last.
    static void Close(std::vector<float>& samples, size_t round) {
        samples.erase(samples.begin(), samples.begin() + ptrdiff_t(round));
        const size_t seam = samples.size() - round;
        for (size_t k = 0; k < seam; ++k) {
            const float part = float(k / 2 * 2) / float(seam);
            samples[k] = samples[k] * part + samples[round + k] * (1 - part);
        }
        samples.resize(round);
    }

    static void Trim(std::vector<float>& samples) {
        size_t end = samples.size();
        while (end > 2 && std::abs(samples[end - 1]) < kSilence * 4) --end;
        samples.resize(end / 2 * 2);
        const size_t fade = std::min<size_t>(samples.size(), kRate / 5 * 2);  // a fifth of a second
        for (size_t k = 0; k < fade; ++k) samples[samples.size() - 1 - k] *= float(k / 2 * 2) / float(fade);
    }
};

void Save(const std::string& file, const std::vector<float>& samples, int channels) {
    SF_INFO info{};
    info.samplerate = kRate, info.channels = channels, info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
    SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
    if (!out) throw std::runtime_error("cannot write " + file);
    constexpr sf_count_t kPart = 4096;  // the library's encoder fails on long stretches
    const sf_count_t frames = sf_count_t(samples.size()) / channels;
    for (sf_count_t at = 0; at < frames; at += kPart)
        sf_writef_float(out, &samples[size_t(at) * size_t(channels)], std::min(kPart, frames - at));
    if (sf_close(out)) throw std::runtime_error("cannot write " + file);
}

}  // namespace

void WriteSounds(const std::string& art, const std::string& resources) {
    std::filesystem::create_directories(resources + "/sounds");
    const Band band;
    const Wishes sounds = ReadJson(art + "/sounds.json");
    for (const auto& [name, sound] : sounds.items()) {
        try {
            std::vector<float> samples = band.Play(sound);
            const bool music = sound.value("loop", false);
            if (!music) {  // effects come from one place: one channel
                for (size_t k = 0; k < samples.size() / 2; ++k) samples[k] = (samples[2 * k] + samples[2 * k + 1]) / 2;
                samples.resize(samples.size() / 2);
            }
            Save(resources + "/sounds/" + name + ".ogg", samples, music ? 2 : 1);
        } catch (const std::exception& error) { throw std::runtime_error("sound " + name + ": " + error.what()); }
    }
    std::printf("%zu sounds\n", sounds.size());
}

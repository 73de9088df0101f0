#include "sounds.h"

#include "recipes.h"

#include <fluidsynth.h>
#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <numeric>
#include <stdexcept>

namespace {

constexpr const char* kFont = "/usr/share/sounds/sf2/FluidR3_GM.sf2";
constexpr int kRate = 44100, kDrums = 9;  // `kDrums`: MIDI channel for drums, which isn't used.
constexpr double kRing = 0.7;             // How long a struck note may ring on, in seconds.
constexpr double kLoudness = 0.27;        // Wanted result of Loudness(): as loud as other games.
constexpr double kPeak = 0.95;            // Highest allowed sample: half a decibel below the maximum.
constexpr double kSilence = 0.001;
constexpr double kSeam = 0.1;  // Length of the crossfade from a loop's end to its start, in seconds.
constexpr double kEcho = 8;    // After this many seconds, a note can't be heard any more.

struct Instrument {
    int program;        // Number in General MIDI.
    bool held = false;  // Stops when the note ends. Other instruments ring on.
};

const std::map<std::string, Instrument>& Instruments() {
    static const std::map<std::string, Instrument> kAll = {
        {"celesta", {8}},        {"musicbox", {10}},       {"vibraphone", {11}}, {"marimba", {12}},
        {"xylophone", {13}},     {"bells", {14}},          {"pizzicato", {45}},  {"harp", {46}},
        {"strings", {48, true}}, {"panflute", {75, true}}, {"kalimba", {108}},   {"wood", {115}}};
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
    if (tone == std::string::npos || name[0] == '.') throw std::runtime_error("unknown note: " + name);
    return 12 * (std::stoi(name.substr(sharp ? 2 : 1)) + 1) + int(tone) + sharp;
}

// Adds the notes of a voice to `notes`. Returns the length of the voice in seconds.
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
        const bool rests = word[0] == '.', holds = word[0] == '_';
        const double from = now;
        now += step * double(rests || holds ? word.size() : 1);
        if (rests) continue;
        if (holds) {
            for (size_t k = sounding; k < notes.size(); ++k) notes[k].to += now - from;
            continue;
        }
        sounding = notes.size();
        for (size_t at = 0; at < word.size();) {
            const size_t end = std::min(word.find('+', at), word.size());
            notes.push_back(
                {channel, Key(word.substr(at, end - at)), force, from, now + (instrument.held ? 0 : kRing)});
            at = end + 1;
        }
    }
    return now;
}

struct Sound {
    std::vector<float> samples;
    int channels = 2;  // Samples of the channels alternate.
    int rate = kRate;
};

// Returns the loudness of the loudest 0.4 seconds, as defined by ITU-R BS.1770. Two filters imitate the ear: people
// hear high tones better, and very low tones not at all.
double Loudness(const Sound& sound) {
    struct Filter {
        double b0, b1, b2, a1, a2;  // Coefficients for the sample rate kRate.
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
        double operator()(double x) {
            const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
            x2 = x1, x1 = x, y2 = y1, y1 = y;
            return y;
        }
    };
    constexpr size_t kPart = kRate / 10, kParts = 4;
    const size_t channels = size_t(sound.channels);
    std::vector<double> power(sound.samples.size() / channels / kPart + kParts);  // For each tenth of a second.
    for (size_t channel = 0; channel < channels; ++channel) {
        Filter head{1.53090959, -2.65116903, 1.16916686, -1.66375011, 0.71265753},
            low{0.99460781, -1.98921562, 0.99460781, -1.98920104, 0.9892302};
        for (size_t k = channel; k < sound.samples.size(); k += channels) {
            const double heard = low(head(double(sound.samples[k])));
            power[k / channels / kPart] += heard * heard / double(kPart * kParts);
        }
    }
    double loudest = 0;
    for (size_t k = 0; k + kParts <= power.size(); ++k)
        loudest = std::max(loudest, std::accumulate(&power[k], &power[k] + kParts, 0.0));
    return std::sqrt(loudest);
}

class Band {
public:
    Band() {
        fluid_set_log_function(FLUID_INFO, nullptr, nullptr);
        // Nothing is played aloud. If FluidSynth looked for audio devices, it would print warnings about them.
        const char* none[] = {nullptr};
        fluid_audio_driver_register(none);
        settings_ = new_fluid_settings();
        fluid_settings_setnum(settings_, "synth.sample-rate", kRate);
        fluid_settings_setint(settings_, "synth.dynamic-sample-loading", 1);
        fluid_settings_setnum(settings_, "synth.gain", 0.6);
        fluid_settings_setnum(settings_, "synth.reverb.level", 0.35);
        fluid_settings_setnum(settings_, "synth.reverb.room-size", 0.4);
    }
    ~Band() { delete_fluid_settings(settings_); }
    Band(const Band&) = delete;

    // Plays a sound, cuts off the silence at its end, and sets the volume.
    Sound Play(const Wishes& wishes) const {
        const std::unique_ptr<fluid_synth_t, decltype(&delete_fluid_synth)> synth(new_fluid_synth(settings_),
                                                                                  &delete_fluid_synth);
        if (fluid_synth_sfload(synth.get(), kFont, 1) < 0)
            throw std::runtime_error(std::string("cannot open ") + kFont);
        std::vector<Note> notes;
        double length = 0;
        int channel = 0;
        for (const auto& [name, voice] : wishes.items()) {
            if (!voice.is_string()) continue;
            const auto found = Instruments().find(name);
            if (found == Instruments().end()) throw std::runtime_error("unknown instrument: " + name);
            if (channel == kDrums) ++channel;
            fluid_synth_program_change(synth.get(), channel, found->second.program);
            length = std::max(length, Read(voice, found->second, channel++, NumberOf(wishes, "step", 0.08), notes));
        }
        Sound sound;
        if (wishes.value("loop", false)) {
            sound.samples = Perform(synth.get(), ThreeRounds(notes, length), kEcho + length + kSeam);
            CutOutRound(sound.samples, size_t(length * kRate) * 2);
        } else {
            sound.samples = Perform(synth.get(), notes, length + 2.5);
            Trim(sound.samples);
            ToOneChannel(sound);  // Effects come from one place: mono is enough.
        }
        float peak = 0;
        for (const float sample : sound.samples) peak = std::max(peak, std::abs(sample));
        if (peak < kSilence) throw std::runtime_error("no note can be heard");
        const double wanted = kLoudness * NumberOf(wishes, "volume", 1) / Loudness(sound);
        for (float& sample : sound.samples) sample *= float(std::min(wanted, kPeak / double(peak)));
        if (sound.channels == 2) HalveRate(sound);
        return sound;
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
        // Number of notes that sound on each string. If a string is struck again, the end of the first note doesn't
        // stop it.
        std::map<std::pair<int, int>, int> strings;
        size_t next = 0;
        constexpr int kBlock = 64;
        for (size_t at = 0; at < samples.size() / 2; at += kBlock) {
            for (; next < moves.size() && moves[next].at * kRate <= double(at); ++next) {
                const Note& note = *moves[next].note;
                int& struck = strings[{note.channel, note.key}];
                if (moves[next].on) fluid_synth_noteon(synth, note.channel, note.key, note.force), ++struck;
                else if (--struck == 0) fluid_synth_noteoff(synth, note.channel, note.key);
            }
            const int count = int(std::min<size_t>(kBlock, samples.size() / 2 - at));
            fluid_synth_write_float(synth, count, samples.data(), int(at) * 2, 2, samples.data(), int(at) * 2 + 1, 2);
        }
        return samples;
    }

    // The notes of three rounds of a loop. The middle one begins at kEcho, so it contains the echo of the round before.
    static std::vector<Note> ThreeRounds(const std::vector<Note>& notes, double length) {
        std::vector<Note> all;
        for (const double later : {kEcho - length, kEcho, kEcho + length})
            for (const Note& note : notes)
                if (note.to + later > 0 && note.from + later < kEcho + length + kSeam)
                    all.push_back({note.channel, note.key, note.force, note.from + later, note.to + later});
        return all;
    }

    // Keeps only the middle one of the three rounds. Its start is a crossfade from the start of the next round:
    // otherwise the loop would click, since the synthesizer plays no two rounds exactly alike.
    static void CutOutRound(std::vector<float>& samples, size_t round) {
        samples.erase(samples.begin(), samples.begin() + ptrdiff_t(kEcho * kRate) * 2);
        const size_t seam = samples.size() - round;
        for (size_t k = 0; k < seam; ++k) {
            const float part = float(k / 2 * 2) / float(seam);
            samples[k] = samples[k] * part + samples[round + k] * (1 - part);
        }
        samples.resize(round);
    }

    // Halves the sample rate of music, which is long and has no very high tones.
    static void HalveRate(Sound& sound) {
        auto& samples = sound.samples;
        const size_t half = samples.size() / 4 * 2;
        for (size_t k = 0; k < half; ++k) {
            const size_t from = k / 2 * 4 + k % 2;
            samples[k] = (samples[from] + samples[from + 2]) / 2;
        }
        samples.resize(half);
        sound.rate /= 2;
    }

    static void ToOneChannel(Sound& sound) {
        auto& samples = sound.samples;
        for (size_t k = 0; k < samples.size() / 2; ++k) samples[k] = (samples[2 * k] + samples[2 * k + 1]) / 2;
        samples.resize(samples.size() / 2);
        sound.channels = 1;
    }

    static void Trim(std::vector<float>& samples) {
        size_t end = samples.size();
        while (end > 2 && std::abs(samples[end - 1]) < kSilence * 4) --end;
        samples.resize(end / 2 * 2);
        const size_t fade = std::min<size_t>(samples.size(), kRate / 5 * 2);  // A fifth of a second.
        for (size_t k = 0; k < fade; ++k) samples[samples.size() - 1 - k] *= float(k / 2 * 2) / float(fade);
    }
};

void Save(const std::string& file, const Sound& sound) {
    SF_INFO info{};
    info.samplerate = sound.rate, info.channels = sound.channels, info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
    SNDFILE* out = sf_open(file.c_str(), SFM_WRITE, &info);
    if (!out) throw std::runtime_error("cannot write " + file);
    constexpr sf_count_t kPart = 4096;  // The library's encoder fails if it gets too many samples at once.
    const sf_count_t frames = sf_count_t(sound.samples.size()) / sound.channels;
    bool whole = true;
    for (sf_count_t at = 0; at < frames; at += kPart) {
        const sf_count_t part = std::min(kPart, frames - at);
        whole &= sf_writef_float(out, &sound.samples[size_t(at) * size_t(sound.channels)], part) == part;
    }
    if (sf_close(out) || !whole) throw std::runtime_error("cannot write " + file);
}

}  // namespace

void WriteSounds(const std::string& art, const std::string& resources) {
    for (const char* folder : {"/sounds", "/qv"}) std::filesystem::create_directories(resources + folder);
    const Band band;
    const Wishes sounds = ReadJson(art + "/sounds.json");
    Wishes table = Wishes::array();
    for (const auto& [name, sound] : sounds.items()) {
        try {
            const std::string clip = "sounds/" + name + ".ogg", file = resources + "/" + clip;
            Save(file + ".new", band.Play(sound));
            TakePlace(file);
            table.push_back(
                {{"Uid", name}, {"ClipName", clip}, {"Tag", sound.value("music", false) ? "Music" : "Sound"}});
        } catch (const std::exception& error) { throw std::runtime_error("sound " + name + ": " + error.what()); }
    }
    std::ofstream(resources + "/qv/audio.data.new") << table.dump();
    TakePlace(resources + "/qv/audio.data");
    std::printf("%zu sounds\n", sounds.size());
}

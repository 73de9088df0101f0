// Authored motion, as data of a template: clips that move listed fields of parts, and states that follow one another.
//
//     "Animator": {"motion": {"start": "Idle", "states": {
//         "Idle": {"seconds": 2, "loop": true, "tracks": {"body/scale": [[0, 1], [1, 1.02, 0.98], [2, 1]]}},
//         "Hide": {"seconds": 0.2, "ease": "InBack",
//                  "tracks": {"body/scale": [[0, 1], [0.2, 0]], "glow/on": [[0, 0]]}}},
//       "ways": [{"to": "Hide", "when": "Hide"}]}}
//
// A track is "part/field", "part/Class.field", or either without a part; of an object itself "position", "turn",
// "scale" and "on". Its keys are [seconds, value...]: a single number stands for all that the field has, fewer leave
// the rest alone. What a state doesn't move stays as the last one left it.
#pragma once
#include <optional>
#include <set>
#include "engine/base/clock.h"
#include "engine/scene/fields.h"

struct MotionClip {
    using Track = std::vector<std::vector<float>>;
    float seconds = 0;
    bool loop = false;                // else it stands still at its end
    bool anywhere = false;            // begins at any moment of it, so that many don't move in step
    Ease::Fn ease = Ease::InOutSine;  // from key to key
    OrderedMap<std::string, Track> tracks;
    Time Begin() const;
    static void Describe(Fields<MotionClip>& f);
};

struct Motion {
    // To another state: once the trigger `when` is set, or while the value of that name lies within the bounds (without
    // bounds: isn't 0). Without `when`: at the end of the clip.
    struct Way {
        std::string to, when;
        std::optional<float> least, most;
        static void Describe(Fields<Way>& f);
    };
    struct State : MotionClip {
        std::vector<Way> ways;
        static void Describe(Fields<State>& f);
    };
    std::string start;
    OrderedMap<std::string, State> states;
    std::vector<Way> ways;  // from any state; asked first
    static void Describe(Fields<Motion>& f);
};

// A clip tied to the parts that it moves, which stand below one object.
class TiedClip {
public:
    static void Check(const MotionClip& clip, SceneObject& top);  // throws what is wrong with it
    void Tie(const MotionClip& clip, SceneObject& top);           // parts that are missing by now are left out
    void Show(Time moment) const;

private:
    struct Moved {
        const MotionClip::Track* track;
        Handle<SceneObject> part;
        enum { Position, Turn, Scale, On, Field } what;
        Handle<Behaviour> owner;  // of the field
        fields::Numbers numbers;
        void Show(float seconds, Ease::Fn ease) const;
    };
    static Moved Find(std::string_view name, const MotionClip::Track& track, SceneObject& top);
    const MotionClip* clip_ = nullptr;
    std::vector<Moved> moved_;
};

// Plays a motion. It begins at its start state whenever its object comes to life.
class Animator : public Behaviour {
public:
    static void Describe(Fields<Animator>& f);
    bool runs = true;
    Signal<std::string> OnEnter, OnExit;  // the state's name, when it becomes another

    void SetTrigger(std::string_view name) { triggers_.emplace(name); }  // stays until a way takes it
    void ResetTrigger(std::string_view name);
    void SetValue(std::string_view name, double value) { values_[std::string(name)] = value; }  // also true and false

    void Play(std::string_view state, double from = 0);  // at once; from: 0 to 1 of its clip
    bool Has(std::string_view state) const { return motion_ && motion_->states.contains(state); }
    const std::string& State() const { return state_; }
    double Seconds(std::string_view state) const;  // of its clip; 0 for an unknown one

    void OnRead() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void Update() override;

private:
    bool Takes(const Motion::Way& way);
    std::shared_ptr<const Motion> motion_;
    std::string state_;
    TiedClip clip_;
    Time time_ = 0;
    std::set<std::string, std::less<>> triggers_;
    OrderedMap<std::string, double> values_;
};

// Plays one clip, from the moment its object comes to life unless told otherwise.
class ClipPlayer : public Behaviour {
public:
    static void Describe(Fields<ClipPlayer>& f);
    bool plays = true;

    void Play();  // from its beginning
    void Stop() {
        playing_ = false;
        time_ = 0;
    }  // its parts stay as they are
    bool Playing() const { return playing_; }
    double Seconds() const { return clip_ ? clip_->seconds : 0; }
    void SetTime(double seconds) { time_ = Micro(seconds); }

    void OnRead() override;
    void OnEnabled() override;
    void OnDisabled() override { Stop(); }
    void Update() override;

private:
    std::shared_ptr<const MotionClip> clip_;
    TiedClip tied_;
    Time time_ = 0;
    bool playing_ = false;
};

// Animations as template data. A clip changes fields of objects over time. An Animator has several clips as states, and
// switches between them.
//
//     "Animator": {"motion": {"start": "Idle", "states": {
//         "Idle": {"seconds": 2, "loop": true, "tracks": {"body/scale": [[0, 1], [1, 1.02, 0.98], [2, 1]]}},
//         "Hide": {"seconds": 0.2, "ease": "InBack",
//                  "tracks": {"body/scale": [[0, 1], [0.2, 0]], "glow/on": [[0, 0]]}}},
//       "ways": [{"to": "Hide", "when": "Hide"}]}}
//
// The name of a track is a field of the Animator's object, such as "scale", or the path of another object and its
// field, such as "body/scale". Fields are "position", "turn" (rotation), "scale" and "on" of the object, or
// "Class.field" of one of its behaviours. A key is [seconds, value...]. A single value sets all components of the
// field; several values set its first components and leave the others unchanged. When the state changes, fields without
// a track in the new state keep their values.
#pragma once
#include <optional>
#include <set>
#include "engine/base/clock.h"
#include "engine/scene/fields.h"

struct MotionClip {
    using Track = std::vector<std::vector<float>>;
    float seconds = 0;
    bool loop = false;                // False: stops at the end.
    bool anywhere = false;            // True: starts at a random time, so that equal objects don't move in step.
    Ease::Fn ease = Ease::InOutSine;  // Easing from one key to the next.
    OrderedMap<std::string, Track> tracks;
    Time StartTime() const;
    static void Describe(Fields<MotionClip>& f);
};

struct Motion {
    // A transition to the state `to`. `when` is one of these:
    // - The name of a trigger: the transition takes place once the trigger is set.
    // - The name of a value: the transition takes place once the value is between `least` and `most`. If both limits
    // are missing, any value except 0 will do.
    // - Empty: the transition takes place at the end of the clip.
    struct Transition {
        std::string to, when;
        std::optional<float> least, most;
        static void Describe(Fields<Transition>& f);
    };
    struct State : MotionClip {
        std::vector<Transition> ways;
        static void Describe(Fields<State>& f);
    };
    std::string start;
    OrderedMap<std::string, State> states;
    std::vector<Transition> ways;  // Transitions from any state. Checked before those of the current state.
    static void Describe(Fields<Motion>& f);
};

// A clip together with the fields that it animates. The fields belong to one object and its descendants.
class BoundClip {
public:
    static void Check(const MotionClip& clip, SceneObject& top);  // Throws a TemplateError if the clip is invalid.
    // Finds the fields that the clip animates, in `top` and its descendants. Ignores tracks whose object or behaviour
    // is missing.
    void Bind(const MotionClip& clip, SceneObject& top);
    void Show(Time moment) const;

private:
    struct AnimatedField {
        const MotionClip::Track* track;
        Handle<SceneObject> part;
        enum { Position, Turn, Scale, On, Field } what;
        Handle<Behaviour> owner;  // The behaviour with the field. Null unless `what` is Field.
        fields::Numbers numbers;
        void Show(float seconds, Ease::Fn ease) const;
    };
    static AnimatedField Find(std::string_view name, const MotionClip::Track& track, SceneObject& top);
    const MotionClip* clip_ = nullptr;
    std::vector<AnimatedField> fields_;
};

// Plays the states of a Motion. Begins with the start state whenever its object is activated. Forgets all triggers and
// values when its object is deactivated.
class Animator : public Behaviour {
public:
    static void Describe(Fields<Animator>& f);
    bool runs = true;
    Signal<std::string> OnEnter, OnExit;  // Raised with the state's name, but not when a state is restarted.

    void SetTrigger(std::string_view name) { triggers_.emplace(name); }  // Stays set until a transition uses it.
    void ResetTrigger(std::string_view name);
    // Sets a value that transitions check (see `when`). A bool counts as 0 or 1.
    void SetValue(std::string_view name, double value) { values_[std::string(name)] = value; }

    void Play(std::string_view state, double from = 0);  // Starts a state now. `from`: fraction of its clip, 0 to 1.
    bool Has(std::string_view state) const { return motion_ && motion_->states.contains(state); }
    const std::string& State() const { return state_; }
    double Seconds(std::string_view state) const;  // Length of the state's clip. 0 if the state is unknown.

    void OnRead() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void Update() override;

private:
    // Returns true if the transition must take place now. In this case, also resets the transition's trigger.
    bool IsDue(const Motion::Transition& way);
    std::shared_ptr<const Motion> motion_;
    std::string state_;
    BoundClip clip_;
    Time time_ = 0;
    std::set<std::string, std::less<>> triggers_;
    OrderedMap<std::string, double> values_;
};

// Plays one clip. Starts when its object is activated, unless `plays` is false.
class ClipPlayer : public Behaviour {
public:
    static void Describe(Fields<ClipPlayer>& f);
    bool plays = true;

    void Play();  // Also restarts a clip that is playing.
    // The animated fields keep their values.
    void Stop() {
        playing_ = false;
        time_ = 0;
    }
    bool Playing() const { return playing_; }
    double Seconds() const { return clip_ ? clip_->seconds : 0; }
    void SetTime(double seconds) { time_ = Micro(seconds); }

    void OnRead() override;
    void OnEnabled() override;
    void OnDisabled() override { Stop(); }
    void Update() override;

private:
    std::shared_ptr<const MotionClip> clip_;
    BoundClip bound_clip_;
    Time time_ = 0;
    bool playing_ = false;
};

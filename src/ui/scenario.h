// A timeline for templates: at given times, it starts animations, sets triggers and values, and shows or hides parts.
//     {"Scenario": {"plays": true, "steps": [{"at": 0.3, "part": "bust", "state": "Leap"},
//                                            {"at": 0.5, "part": "glow", "show": true}]}}
#pragma once
#include "engine/base/later.h"
#include "engine/scene/fields.h"

class Scenario : public Behaviour {
public:
    static void Describe(Fields<Scenario>& f);
    // Plays from the beginning. The remaining steps of an earlier Play() are done at once.
    void Play(Later<> on_end = {});
    bool IsPlaying() const;
    void OnEnabled() override;

private:
    struct Step {
        float at = 0;                // In seconds since the start of the timeline.
        std::string part = {};       // Path of the object. Empty: this object.
        std::string state, trigger;  // State to play, and trigger to set, in the first animator on or inside `part`.
        float from = 0;              // Where to start in the state's clip, from 0 to 1.
        std::string value;           // Name of an animator value to set to `is`.
        bool is = true;
        std::optional<bool> show;
        static void Describe(Fields<Step>& f);
    };
    void Do(const Step& step);
    std::vector<Step> steps_;
    bool plays_ = false;  // True: plays whenever its object is activated.
};

// A timeline of a template: at set moments it starts animations, sets their triggers, and shows or hides parts.
//     {"Scenario": {"plays": true, "steps": [{"at": 0.3, "part": "bust", "state": "Leap"},
//                                            {"at": 0.5, "part": "glow", "show": true}]}}
#pragma once
#include "engine/base/later.h"
#include "engine/scene/fields.h"

class Scenario : public Behaviour {
public:
    static void Describe(Fields<Scenario>& f);
    void Play(Later<> on_end = {});  // from its beginning; one that still runs is ended first, with all its steps
    bool IsPlaying() const;
    void OnEnabled() override;

private:
    struct Step {
        float at = 0;                // seconds
        std::string part = {};       // none: this object
        std::string state, trigger;  // of the first animator there or below
        float from = 0;              // where in the state's clip: 0 to 1
        std::string value;           // of that animator, which becomes `is`
        bool is = true;
        std::optional<bool> show;
        static void Describe(Fields<Step>& f);
    };
    void Do(const Step& step);
    std::vector<Step> steps_;
    bool plays_ = false;  // by itself, whenever its object comes to life
};

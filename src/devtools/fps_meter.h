// How smoothly the game runs, in a corner of the screen.
#pragma once
#include "engine/scene/fields.h"
#include "engine/ui/label.h"

class FpsMeter : public Behaviour {
public:
    static void Describe(Fields<FpsMeter>& f) { f.Bind("#fps", &FpsMeter::fps_).Bind("#memory", &FpsMeter::memory_); }
    // Nothing, pictures a second, also the worst and the best, also the memory that the game takes; and from the start.
    static void ShowMore();
    void OnEnabled() override;
    void OnDisabled() override;
    void Update() override;

private:
    Handle<SceneObject> fps_, memory_;
    int frames_ = 0;
    double since_ = 0, last_ = 0, shortest_ = 0, longest_ = 0;
};

// FPS meter: shows the frame rate and the game's memory use at the bottom of the screen.
#pragma once
#include "engine/scene/fields.h"
#include "engine/ui/label.h"

class FpsMeter : public Behaviour {
public:
    static void Describe(Fields<FpsMeter>& f) { f.Bind("#fps", &FpsMeter::fps_).Bind("#memory", &FpsMeter::memory_); }
    // Switches to the next of four modes: nothing; average frame rate; average, lowest and highest; all this and the
    // memory use. After the last mode comes the first.
    static void ShowMore();
    void OnEnabled() override;
    void OnDisabled() override;
    void Update() override;

private:
    Handle<SceneObject> fps_, memory_;
    int frames_ = 0;
    double since_ = 0, last_ = 0, shortest_ = 0, longest_ = 0;
};

// What is seen before there are windows: pictures that follow each other, the children of splash.json. The launcher has
// the last one behind its own parts, so that these only seem to be added to it.
#pragma once
#include "engine/scene/fields.h"

class SplashScreen : public Behaviour {
public:
    static void Show();
    static void Describe(Fields<SplashScreen>& f) { f.Field("seconds", &SplashScreen::seconds_); }
    void OnStart() override;
    void Update() override;

private:
    double seconds_ = 1;  // that each picture has at least
    bool seen_ = false;   // all of them
};

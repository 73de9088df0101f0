// The first thing on the screen, before any window can be shown: the pictures of the template splash.json, one after
// another. The last picture is also the background of LauncherWindow, so the change to that window isn't visible.
#pragma once
#include "engine/scene/fields.h"

class SplashScreen : public Behaviour {
public:
    static void Show();
    static void Describe(Fields<SplashScreen>& f) { f.Field("seconds", &SplashScreen::seconds_per_picture_); }
    void OnStart() override;
    void Update() override;

private:
    double seconds_per_picture_ = 1;  // The last picture stays until LauncherWindow is open.
    bool all_shown_ = false;
};

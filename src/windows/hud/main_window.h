// The main screen: level, quests and buttons around the board, and the purse above it. A button is there as soon as the
// window that it opens exists.
#pragma once
#include "ui/ui_manager.h"

class MainWindow : public Window {
public:
    static void Describe(Fields<MainWindow>& f);
    void OnCreated() override;
    void OnShow() override;

    void FadeSides(bool visible);  // for whatever needs room: quests and all buttons

protected:
    void AnimateShow() override;

private:
    Handle<Box> quests_, left_, right_, bottom_;
    Handle<SceneObject> level_;
};
